/** What the choices of a form definition show and what an answer stores of them: texts, numbers, or records. */
import { firstFilled, titleOfRecord, translateStoredText } from '../helpers/text';
import { hasText, translateKey } from '../helpers/texts';
import { colorValue } from '../theme/color-value';

/** A colour or an icon of one answer. */
export interface ValueLook {
  key?: unknown;
  value?: string;
}

type AnyRecord = Record<string, unknown>;

/** What an answer holds when this is chosen. */
export function storedValueOf(choice: unknown): unknown {
  if (choice === null || typeof choice !== 'object') return choice;
  const { _id, value, title } = choice as AnyRecord;
  return firstFilled(_id, value, title) ?? '';
}

/** With `useTranslate` titles may be keys in any case of letters, beside texts that users wrote. */
export function titleOfChoice(choice: unknown, useTranslate = false): string {
  const title = choice !== null && typeof choice === 'object' ? titleOfRecord(choice as AnyRecord) : choice;
  const text = String(title ?? '');
  const key = text.toUpperCase();
  return useTranslate && hasText(key) ? translateKey(key) : translateStoredText(text);
}

/** The entry of `looks` for a value, such as its colour. */
export const lookOf = (looks: readonly ValueLook[] | null | undefined, value: unknown): string | undefined =>
  (looks?.length && looks.find(({ key }) => key === value)?.value) || undefined;

/** A colour as form definitions name it, by a token or outright, as a style takes it. */
export const cssColor = (color: string | undefined): string | undefined =>
  colorValue(color) ?? (color && CSS.supports('color', color) ? color : undefined);

/** The colour of a choice, by its value or by its title. */
export const colorOfValue = (colors: readonly ValueLook[] | null | undefined, choice: unknown): string | undefined =>
  cssColor(lookOf(colors, storedValueOf(choice)) ?? lookOf(colors, (choice as { title?: unknown } | null)?.title));
