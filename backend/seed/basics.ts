/** Records that the client needs beside people and stores: currencies, languages, names of tags. */
import type { Seed } from '../backend';
import { organisationOf } from './organisation';

const CURRENCIES = [
  ['EUR', 'Euro', '€', 1],
  ['GBP', 'Pound sterling', '£', 0.86],
  ['USD', 'US dollar', '$', 1.09],
  ['CHF', 'Swiss franc', 'CHF', 0.95],
] as const;

const LANGUAGES = { en: 'English', fr: 'Français', de: 'Deutsch', es: 'Español', it: 'Italiano', nl: 'Nederlands' };

export const seed: Seed = (context) => {
  const { id } = context;
  const { companyGroupId } = organisationOf(context);
  const access = { group: [companyGroupId], _acl: { groups: { r: [companyGroupId], w: [] }, creator: null } };
  return {
    // These two belong to no tenant: both tenants bring the same records.
    currencies: CURRENCIES.map(([code, name, symbol, rate]) => ({ _id: code, code, name, symbol, rate })),
    language: Object.entries(LANGUAGES).map(([code, name]) => ({ _id: code, code, name })),
    tagGroups: [{ _id: id('tags', 'opening'), title: 'Opening times', tags: ['open on Sunday'], ...access }],
  };
};
