/** "%KEY%" in a form definition stands for the translations that are stored under the key. */
export type FormTranslationKey = string;

const DIGITS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ';

/** The end of generated keys, which nobody can guess. The client's own keys are words. */
export const GENERATED_KEY = /_[A-Z\d]{9}$/;

/** "Store name" on the third page becomes "STORENAME_S2_" and nine random characters. */
export function generateTranslationKey(
  text: string | null | undefined,
  secondText?: string | null,
  { slideIndex, fieldIndex }: { slideIndex?: number | null; fieldIndex?: number | null } = {},
): FormTranslationKey {
  const place = (slideIndex ? `_S${slideIndex}` : '') + (fieldIndex ? `_F${fieldIndex}` : '');
  const random = Array.from(crypto.getRandomValues(new Uint8Array(9)), (byte) => DIGITS[byte % DIGITS.length]).join('');
  return `${startOf(text)}${place}${secondText ? `_${startOf(secondText)}` : ''}_${random}`;
}

const startOf = (text: string | null | undefined): string =>
  (text ?? '')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '')
    .slice(0, 9)
    .toUpperCase();
