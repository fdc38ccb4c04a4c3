/*
 * Supplies what differs between the two editions of the demo: title, colour, currency, country,
 * time zone and phone numbers. Callers ask brandOf with the edition of their tenant and get a
 * fixed record. Its two phone functions turn a running number into a number in the country's way
 * of writing, so the same input gives the same result.
 */
import type { DemoTenant } from '../backend';

export interface Brand {
  title: string;
  colour: string;
  currency: string;
  /** The sign with which the client writes this currency. */
  currencySign: string;
  country: string;
  timezone: string;
  /** Phone numbers that are reserved for films and books: they ring nowhere. */
  phone(number: number): string;
  mobile(number: number): string;
}

/**
 * Keeps the last digits and fills up with zeros, so the length is fixed and large numbers start
 * again: 1234 with length 3 gives 234.
 */
const digits = (number: number, length: number) => String(number % 10 ** length).padStart(length, '0');
/**
 * Puts a space after each two digits except at the end: 1007 becomes 10 07.
 */
const pairs = (text: string) => text.replace(/(..)(?=.)/g, '$1 ');

const BRANDS: Record<DemoTenant['edition'], Brand> = {
  tolvarin: {
    title: 'Marigold Stores',
    colour: '#7577FF',
    currency: 'EUR',
    currencySign: '€',
    country: 'France',
    timezone: 'Europe/Paris',
    phone: (number) => `+33 4 65 71 ${pairs(digits(1000 + number, 4))}`,
    mobile: (number) => `+33 6 39 98 ${pairs(digits(2000 + number, 4))}`,
  },
  quelm: {
    title: 'Quill',
    colour: '#0B7A75',
    currency: 'GBP',
    currencySign: '£',
    country: 'United Kingdom',
    timezone: 'Europe/London',
    // Three digits leave room for 1000 numbers; number 900 comes to 1000 and is written as 000.
    phone: (number) => `+44 1632 960${digits(100 + number, 3)}`,
    mobile: (number) => `+44 7700 900${digits(200 + number, 3)}`,
  },
};

export function brandOf(edition: DemoTenant['edition']): Brand {
  return BRANDS[edition];
}
