/** Checks what is typed into a card field, and recognises the type of card. */
import { type PaymentCard, REFUSED_TEST_CARD, TEST_CARD } from '@contract/commerce';

const BRANDS: [RegExp, string][] = [
  [/^4/, 'Visa'],
  [/^(5[1-5]|2[2-7])/, 'Mastercard'],
  [/^3[47]/, 'American Express'],
];
/** The number of the test card that is always refused. */
const REFUSED = '4000000000000002';

export interface TypedCard {
  number: string;
  /** As "MM/YY". */
  expiry: string;
  cvc: string;
}

export const digitsOf = (text: string): string => text.replace(/\D/g, '');

/** Whether a card number is valid: its last digit is computed from the others. */
export function isCardNumber(digits: string): boolean {
  if (digits.length < 13 || digits.length > 19) return false;
  const sum = [...digits].reverse().reduce((total, digit, at) => {
    const value = Number(digit) * (at % 2 ? 2 : 1);
    return total + (value > 9 ? value - 9 : value);
  }, 0);
  return sum % 10 === 0;
}

export function isAhead(expiry: string, now = new Date()): boolean {
  const [, month, year] = /^(0[1-9]|1[0-2])\/?(?:20)?(\d\d)$/.exec(expiry.replace(/\s/g, '')) ?? [];
  return month !== undefined && new Date(2000 + Number(year), Number(month), 1) > now;
}

/**
 * The card as it is handed on, or null until everything is valid. As this is a test mode, one of two fixed ids stands for
 * the card.
 */
export function paymentCardOf({ number, expiry, cvc }: TypedCard, now?: Date): PaymentCard | null {
  const digits = digitsOf(number);
  if (!isCardNumber(digits) || !isAhead(expiry, now) || !/^\d{3,4}$/.test(cvc.trim())) return null;
  const brand = BRANDS.find(([pattern]) => pattern.test(digits))?.[1] ?? 'Card';
  return { id: digits === REFUSED ? REFUSED_TEST_CARD : TEST_CARD, card: { brand, last4: digits.slice(-4) } };
}
