/*
 * Checks which typed cards are accepted, and which id and brand they are handed on with.
 */
import { paymentCardOf } from './payment-card';

/**
 * Months count from 0, so this is 25 December 2026: "12/26" still holds until the month ends,
 * "11/26" is over.
 */
const now = new Date(2026, 11, 25);
it.each([
  ['4242 4242 4242 4242', '12/26', '123', { id: 'card_test_accepted', card: { brand: 'Visa', last4: '4242' } }],
  ['4000000000000002', '01/30', '123', { id: 'card_test_refused', card: { brand: 'Visa', last4: '0002' } }],
  // Browsers fill in the whole year.
  ['4242 4242 4242 4242', '12/2026', '123', { id: 'card_test_accepted', card: { brand: 'Visa', last4: '4242' } }],
  ['4242 4242 4242 4241', '12/26', '123', null],
  ['4242 4242 4242 4242', '11/26', '123', null],
  ['4242 4242 4242 4242', '13/27', '123', null],
  ['4242 4242 4242 4242', '12/27', '12', null],
])('a card %s, %s, %s', (number, expiry, cvc, expected) => {
  expect(paymentCardOf({ number, expiry, cvc }, now)).toEqual(expected);
});
