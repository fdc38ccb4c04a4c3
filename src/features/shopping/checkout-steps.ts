/** The questions before an order, and what the commerce service gets of the answers. */
import type { CheckoutAddress } from '@contract/commerce';

/**
 * Describes one input. `name` is also the key under which the answer is kept, so renaming a field
 * means changing the code that reads that key.
 */
export interface StepField {
  name: string;
  label: string;
  autocomplete?: string;
  required?: boolean;
  type?: 'email' | 'country';
  /** Two short fields stand side by side. */
  isShort?: boolean;
}
/**
 * One flat record for all steps. The shipping and billing addresses lie side by side in it, told
 * apart only by the prefix of their keys.
 */
export type Answers = Record<string, string>;

/**
 * The checkout page reads exactly these three names when it sends the customer.
 */
export const PERSONAL: readonly StepField[] = [
  { name: 'first_name', label: 'FIRSTNAME', autocomplete: 'given-name', required: true, isShort: true },
  { name: 'last_name', label: 'LASTNAME', autocomplete: 'family-name', required: true, isShort: true },
  { name: 'email', label: 'EMAIL', autocomplete: 'email', type: 'email', required: true },
];

/**
 * The single list behind the inputs of both addresses and behind `getAddressFields`.
 * `toCheckoutAddress` repeats the names as strings, so the compiler does not notice if one is
 * renamed only here.
 */
const ADDRESS: readonly StepField[] = [
  { name: 'houseNumber', label: 'HOUSENUMBER', isShort: true },
  { name: 'street', label: 'STREET', autocomplete: 'address-line1', required: true, isShort: true },
  { name: 'town', label: 'ADDRESSEXTRA', autocomplete: 'address-line2' },
  { name: 'postcode', label: 'POSTCODE', autocomplete: 'postal-code', required: true, isShort: true },
  { name: 'city', label: 'CITY', autocomplete: 'address-level2', required: true, isShort: true },
  { name: 'county', label: 'COUNTY', isShort: true },
  { name: 'state', label: 'ADDRESSSTATE', autocomplete: 'address-level1', isShort: true },
  { name: 'country', label: 'COUNTRY', autocomplete: 'country', type: 'country' },
];
/**
 * Turns 'houseNumber' into 'billingHouseNumber'. Only the first letter is raised and the rest
 * stays as it is.
 */
const billingName = (name: string): string => `billing${name.charAt(0).toUpperCase()}${name.slice(1)}`;

/**
 * The prefix tells the browser which of the two addresses to fill in: 'address-line1' becomes
 * 'shipping address-line1' or 'billing address-line1'. A field without `autocomplete`, such as the
 * house number, stays without it.
 */
export const addressFields = (isBilling: boolean): StepField[] =>
  ADDRESS.map((field) => ({
    ...field,
    name: isBilling ? billingName(field.name) : field.name,
    autocomplete: field.autocomplete && `${isBilling ? 'billing' : 'shipping'} ${field.autocomplete}`,
  }));

/** Copies an address. `isBilling`: to the names of the billing address; `isPlainSource`: from the plain names. */
export function getAddressFields(source: Answers, isBilling: boolean, isPlainSource: boolean): Answers {
  // The result has a key for each address field, with an empty string where the source has no
  // answer.
  return Object.fromEntries(
    ADDRESS.map(({ name }) => {
      // With both flags true, 'street' is read and 'billingStreet' is written. With
      // `isPlainSource` false, the name that is read is the same as the one that is written.
      const target = isBilling ? billingName(name) : name;
      return [target, source[isPlainSource ? name : target] ?? ''];
    }),
  );
}

/**
 * Answers are trimmed before they are tested, so a country of spaces also becomes UNKNOWN. '12'
 * and 'Rue Mercière' are joined to '12 Rue Mercière', and the outer trim removes the space that a
 * missing house number would leave.
 */
export function toCheckoutAddress(answers: Answers, isBilling: boolean): CheckoutAddress {
  const of = (name: string): string => (answers[isBilling ? billingName(name) : name] ?? '').trim();
  return {
    address: `${of('houseNumber')} ${of('street')}`.trim(),
    address_1: of('town'),
    city: of('city'),
    postal_code: of('postcode'),
    country: of('country') || 'UNKNOWN',
    state: of('state') || 'UNKNOWN',
  };
}

// prettier-ignore
const COUNTRIES =
  'AD AE AF AG AI AL AM AO AR AT AU AW AZ BA BB BD BE BF BG BH BI BJ BM BN BO BR BS BT BW BY BZ CA CD CF CG CH CI CL CM CN CO CR ' +
  'CU CV CY CZ DE DJ DK DM DO DZ EC EE EG ER ES ET FI FJ FM FR GA GB GD GE GF GH GL GM GN GP GQ GR GT GW GY HK HN HR HT HU ID IE IL ' +
  'IN IQ IR IS IT JM JO JP KE KG KH KI KM KN KP KR KW KZ LA LB LC LI LK LR LS LT LU LV LY MA MC MD ME MG MH MK ML MM MN MO MQ MR ' +
  'MT MU MV MW MX MY MZ NA NC NE NG NI NL NO NP NR NZ OM PA PE PF PG PH PK PL PM PR PS PT PW PY QA RE RO RS RU RW SA SB SC SD SE SG ' +
  'SI SK SL SM SN SO SR SS ST SV SY SZ TD TG TH TJ TL TM TN TO TR TT TV TW TZ UA UG US UY UZ VA VC VE VN VU WF WS XK YE YT ZA ZM ZW';

export const countryName = (code: string, language: string): string => {
  // `of()` throws on a malformed code, so anything but two capital letters ends here. That
  // includes UNKNOWN, for which callers get an empty name that they can drop.
  if (!/^[A-Z]{2}$/.test(code)) return '';
  return new Intl.DisplayNames(language, { type: 'region' }).of(code) ?? code;
};

/**
 * Sorted by the translated name under the rules of that language, so the order differs from one
 * language to the next.
 */
export const countriesIn = (language: string): { code: string; name: string }[] =>
  COUNTRIES.split(' ')
    .map((code) => ({ code, name: countryName(code, language) }))
    .sort((one, other) => one.name.localeCompare(other.name, language));
