/** What may be typed into an input of some kind, and the keyboard that a phone shows for it. */
import { isIOSDevice } from '@helpers/device';
import { withDecimalSign } from '@helpers/format';
import { standardLanguageTag } from '@helpers/locales';
import { isEmptyValue } from '@helpers/objects';
import { currentLanguageCode } from '@helpers/texts';

export interface Typing {
  type: string;
  min?: string | number;
  step?: string | number;
  regex?: string | RegExp;
  autocapitalize?: string;
  inputMode?: string;
}

const isWhole = ({ step }: Typing): boolean => !isEmptyValue(step) && Number.isInteger(Number(step));

/** The attributes of the native input by which phones choose the keyboard and its suggestions. */
export function keyboardHints(typing: Typing) {
  const { type, min, autocapitalize = '', inputMode } = typing;
  const isPlain = type === 'text' && autocapitalize !== 'none' && autocapitalize !== 'off';
  // Keyboards with nothing but digits lack the minus: they are for fields that take no negative numbers.
  const digits = type === 'number' && !isEmptyValue(min) && Number(min) >= 0 && (isWhole(typing) ? 'numeric' : 'decimal');
  return {
    inputmode: inputMode || digits || undefined,
    autocapitalize: autocapitalize || (isPlain ? undefined : 'none'),
    autocorrect: isPlain ? undefined : 'off',
    spellcheck: isPlain ? undefined : 'false',
  };
}

/** Whether the field refuses a character. `hasText`: there is a text in the field already, if only a minus. */
export function refusesCharacter(typing: Typing, character: string, hasText: boolean): boolean {
  if (typing.regex && !new RegExp(typing.regex).test(character)) return true;
  if (typing.type !== 'number') return false;
  if (!/^[\p{Nd}.,-]+$/u.test(character)) return true;
  return (character === '-' && hasText) || (isWhole(typing) && /[.,]/.test(character));
}

/** Whether the field must undo what was typed: keyboards that suggest words can't be stopped beforehand. */
export function mustUndo({ type, regex }: Typing, { data, inputType }: InputEvent): boolean {
  if (type === 'number' && /[e+]/i.test(data ?? '')) return true;
  if (!regex || inputType !== 'insertCompositionText') return false;
  return [...(data ?? '')].some((character) => !new RegExp(regex).test(character));
}

const written = (number: number): string => number.toLocaleString(standardLanguageTag(currentLanguageCode()));

/** Whether a comma is the decimal sign in the user's language. */
export const typesDecimalComma = (): boolean => isIOSDevice() || written(1.5).includes(',');

/** "2.980" with another sign behind it: the first one parted thousands. */
export const isParted = (text: string): boolean => /^-?[1-9]\d*\.\d{3}$/.test(text);

/** Says how a number is read that could have thousands in the user's language: "1.199" is "= 1,199". Empty for others. */
export const readingOf = (text: string): string =>
  isParted(text) && written(12345)[2] === '.' ? `= ${withDecimalSign(text)}` : '';

/**
 * A copied number as an input for numbers takes it: "1 234,50 €" is 1234.50. The browser would drop the signs that it does not
 * know, and make 9990 of "99,90". The language tells whether "1.250" has thousands. Empty for other texts.
 */
export function readCopiedNumber(text: string): string {
  const number = text.replace(/[\s\p{Sc}]/gu, '');
  if (!/^-?\d[\d.,]*$/.test(number)) return '';
  const [whole, ...parts] = number.split(/[.,]/);
  const signs = new Set(number.replace(/[-\d]/g, ''));
  const partsThousands =
    signs.size < 2 && (parts.length > 1 || (isParted(number.replace(',', '.')) && signs.has(written(12345)[2])));
  const decimals = partsThousands ? undefined : parts.pop();
  if (parts.some(({ length }) => length !== 3)) return '';
  return [whole, ...parts].join('') + (decimals ? `.${decimals}` : '');
}
