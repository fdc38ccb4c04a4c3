/** The choices of a form definition may be texts, numbers or records: what is shown of them, and what an answer stores. */
import { firstFilled, titleOfRecord, translateStoredText } from '@helpers/text';
import { hasText, translateKey } from '@helpers/texts';
import { colorValue } from '../theme/color-value';

/** The colour or icon for one answer. */
export interface ValueLook {
  key?: unknown;
  value?: string;
}

type AnyRecord = Record<string, unknown>;

/** What is stored as the answer when this is chosen. */
export function storedValueOf(choice: unknown): unknown {
  if (choice === null || typeof choice !== 'object') return choice;
  const { _id, value, title } = choice as AnyRecord;
  return firstFilled(_id, value, title) ?? '';
}

/** With `useTranslate` titles may be text keys, in upper or lower case, beside texts that users wrote. */
export function titleOfChoice(choice: unknown, useTranslate = false): string {
  const title = choice !== null && typeof choice === 'object' ? titleOfRecord(choice as AnyRecord) : choice;
  const text = String(title ?? '');
  const key = text.toUpperCase();
  return useTranslate && hasText(key) ? translateKey(key) : translateStoredText(text);
}

/** The entry of `looks` for a value, such as its colour. */
export const lookOf = (looks: readonly ValueLook[] | null | undefined, value: unknown): string | undefined =>
  (looks?.length && looks.find(({ key }) => key === value)?.value) || undefined;

/** Form definitions name a colour by a theme token or as CSS; this gives it as CSS. */
export const cssColor = (color: string | undefined): string | undefined =>
  colorValue(color) ?? (color && CSS.supports('color', color) ? color : undefined);

/** The colour of a choice, found by the choice's value or its title. */
export const colorOfValue = (colors: readonly ValueLook[] | null | undefined, choice: unknown): string | undefined =>
  cssColor(lookOf(colors, storedValueOf(choice)) ?? lookOf(colors, (choice as { title?: unknown } | null)?.title));
