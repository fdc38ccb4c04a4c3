/*
 * Checks that an address gives the same result whether it is converted directly or first copied to
 * the billing names. The answers lack a country and a state, so the test also covers the empty
 * copy and the UNKNOWN that replaces it.
 */
import { getAddressFields, toCheckoutAddress } from './checkout-steps';

const answers = { houseNumber: '12', street: 'Rue Mercière', town: 'Stairs B', city: 'Lyon', postcode: '69002', county: 'Rhône' };

it('bills the same address when asked to, and knows what is missing', () => {
  const billing = getAddressFields(answers, true, true);
  expect(billing).toMatchObject({ billingStreet: 'Rue Mercière', billingCounty: 'Rhône', billingCountry: '' });
  const expected = { address: '12 Rue Mercière', address_1: 'Stairs B', city: 'Lyon', postal_code: '69002' };
  const unknown = { country: 'UNKNOWN', state: 'UNKNOWN' };
  expect([toCheckoutAddress(answers, false), toCheckoutAddress(billing, true)]).toEqual([
    { ...expected, ...unknown },
    { ...expected, ...unknown },
  ]);
});
