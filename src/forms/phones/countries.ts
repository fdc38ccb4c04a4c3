/** The countries of the world with their flags and calling codes, and the country of the user. */
import { once } from '@helpers/async';
import { sendHostRequest } from '@helpers/host-bridge';
import { standardLanguageTag } from '@helpers/locales';
import { plainText } from '@helpers/plain-text';
import { currentLanguageCode } from '@helpers/texts';
import { type CountryCode, getCountries, getCountryCallingCode, isSupportedCountry } from 'libphonenumber-js/min';

export interface Country {
  code: CountryCode;
  flag: string;
  callingCode: string;
  name: string;
}

/**
 * Flags are written with special letters, one for each letter of the country's code. This is the distance from "A" to its
 * special letter.
 */
const FIRST_LETTER = 127397;

export const countryFlag = (code: string): string =>
  String.fromCodePoint(...[...code.toUpperCase()].map((letter) => FIRST_LETTER + letter.charCodeAt(0)));

/** The countries by language. Naming and sorting them takes a while, so it is done only once for each language. */
const lists = new Map<string, readonly Country[]>();

export function allCountries(): readonly Country[] {
  const language = standardLanguageTag(currentLanguageCode());
  const known = lists.get(language);
  if (known) return known;
  const names = new Intl.DisplayNames(language, { type: 'region' });
  const { compare } = new Intl.Collator(language);
  const list = getCountries()
    .map((code) => ({ code, flag: countryFlag(code), callingCode: getCountryCallingCode(code), name: names.of(code) ?? code }))
    .sort((a, b) => compare(a.name, b.name));
  lists.set(language, list);
  return list;
}

export const findCountry = (code?: string | null): Country | undefined => allCountries().find((country) => country.code === code);

/**
 * Finds countries by a part of their names or the beginning of their calling codes. Those whose names begin with the text
 * come first.
 */
export function searchCountries(countries: readonly Country[], search: string): readonly Country[] {
  const wanted = plainText(search).trim().replace(/^\+/, '');
  if (!wanted) return countries;
  const starts = countries.filter(
    ({ name, callingCode }) => plainText(name).startsWith(wanted) || callingCode.startsWith(wanted),
  );
  const others = countries.filter((country) => !starts.includes(country) && plainText(country.name).includes(wanted));
  return [...starts, ...others];
}

/** The country of the user's network address, which is asked for once. Undefined if it is not known there. */
export const ownCountry = once(async (): Promise<CountryCode | undefined> => {
  const { countryCode = '' } = await fetchIpGeolocation();
  return isSupportedCountry(countryCode) ? countryCode : undefined;
});

export const fetchIpGeolocation = async (): Promise<{ countryCode?: string }> =>
  (await sendHostRequest<{ countryCode?: string } | null>({ type: 'ip-location' })) ?? {};

/** The country of the device's language, which is used until `ownCountry` has answered. */
export const countryOfLanguage = (): CountryCode => {
  const region = new Intl.Locale(navigator.language).maximize().region ?? '';
  return isSupportedCountry(region) ? region : 'FR';
};
