/** What may be typed into an input of some kind, and the keyboard that a phone shows for it. */
import { isIOSDevice } from '../helpers/device';
import { standardLanguageTag } from '../helpers/locales';
import { isEmptyValue } from '../helpers/objects';
import { currentLanguageCode } from '../helpers/texts';

export interface Typing {
  type: string;
  min?: string | number;
  step?: string | number;
  regex?: string | RegExp;
  autocapitalize?: string;
  inputMode?: string;
}

const isWhole = ({ step }: Typing): boolean => !isEmptyValue(step) && Number.isInteger(Number(step));

/** The attributes of the native input that choose the keyboard and its help. */
export function keyboardHints(typing: Typing) {
  const { type, min, autocapitalize = '', inputMode } = typing;
  const isPlain = type === 'text' && autocapitalize !== 'none' && autocapitalize !== 'off';
  // The keyboards with nothing but digits have no minus.
  const digits = type === 'number' && !isEmptyValue(min) && Number(min) >= 0 && (isWhole(typing) ? 'numeric' : 'decimal');
  return {
    inputmode: inputMode || digits || undefined,
    autocapitalize: autocapitalize || (isPlain ? undefined : 'none'),
    autocorrect: isPlain ? undefined : 'off',
    spellcheck: isPlain ? undefined : 'false',
  };
}

/** True for a character that the field does not take. `hasText`: something stands in it already, a minus included. */
export function refusesCharacter(typing: Typing, character: string, hasText: boolean): boolean {
  if (typing.regex && !new RegExp(typing.regex).test(character)) return true;
  if (typing.type !== 'number') return false;
  if (!/^[\p{Nd}.,-]+$/u.test(character)) return true;
  return (character === '-' && hasText) || (isWhole(typing) && /[.,]/.test(character));
}

/** True for what a keyboard has typed although the field does not take it: those that suggest words cannot be refused. */
export function mustUndo({ type, regex }: Typing, { data, inputType }: InputEvent): boolean {
  if (type === 'number' && /[e+]/i.test(data ?? '')) return true;
  if (!regex || inputType !== 'insertCompositionText') return false;
  return [...(data ?? '')].some((character) => !new RegExp(regex).test(character));
}

/** A comma means the decimal point. Browsers that speak another language than the user would drop it: 1,5 became 15. */
export const typesDecimalComma = (): boolean =>
  isIOSDevice() || (1.5).toLocaleString(standardLanguageTag(currentLanguageCode())).includes(',');
