/** The countries of the world with their flags and calling codes, and the one in which the user is. */
import { sendHostRequest } from '@design-system/foundation/helpers/host-bridge';
import { standardLanguageTag } from '@design-system/foundation/helpers/locales';
import { plainText } from '@design-system/foundation/helpers/text';
import { currentLanguageCode } from '@design-system/foundation/helpers/texts';
import { type CountryCode, getCountries, getCountryCallingCode, isSupportedCountry } from 'libphonenumber-js/min';

export interface Country {
  code: CountryCode;
  flag: string;
  callingCode: string;
  name: string;
}

/** Flags are written as the two letters of their country in an alphabet of its own. */
const FIRST_LETTER = 127397;

export const countryFlag = (code: string): string =>
  String.fromCodePoint(...[...code.toUpperCase()].map((letter) => FIRST_LETTER + letter.charCodeAt(0)));

/** Naming and sorting them takes a while, so it is done once for each language. */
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

/** By a part of their names, or by calling code. Those whose names begin with it come first. */
export function searchCountries(countries: readonly Country[], search: string): readonly Country[] {
  const wanted = plainText(search).trim().replace(/^\+/, '');
  if (!wanted) return countries;
  const starts = countries.filter(
    ({ name, callingCode }) => plainText(name).startsWith(wanted) || callingCode.startsWith(wanted),
  );
  const others = countries.filter((country) => !starts.includes(country) && plainText(country.name).includes(wanted));
  return [...starts, ...others];
}

let asked: Promise<CountryCode | undefined> | undefined;

/** Where the user is, as the network tells. Asked once; who cannot be placed has no country. */
export function ownCountry(): Promise<CountryCode | undefined> {
  asked ??= fetchIpGeolocation().then(
    ({ countryCode = '' }) => (isSupportedCountry(countryCode) ? countryCode : undefined),
    () => undefined,
  );
  return asked;
}

export const fetchIpGeolocation = async (): Promise<{ countryCode?: string }> =>
  (await sendHostRequest<{ countryCode?: string } | null>({ type: 'ip-location' })) ?? {};

/** That of the device's language, until the network has told better. */
export const countryOfLanguage = (): CountryCode => {
  const region = new Intl.Locale(navigator.language).maximize().region ?? '';
  return isSupportedCountry(region) ? region : 'FR';
};
