/** Writes numbers, amounts, durations and names for the screen. Templates use them as pipes, elements through `designSystemPipes`. */
import { type DateInput, formatDate, relativeTimeFromNow } from './dates';
import { readSession } from './host-bridge';
import { secureAddresses } from './links';
import { dictionaryOf, standardLanguageTag } from './locales';
import { twoDigits } from './text';
import { currentLanguageCode, translateKey } from './texts';

interface Currency {
  _id: string;
  currency: string;
  rate?: number;
  symbol?: string;
}

/** Currency signs that stand before the amount. */
// prettier-ignore
const PREFIXED_SIGNS: Record<string, string> = {
  EUR: '€', USD: '$', CAD: 'CA$', AUD: 'A$', NZD: 'NZ$', HKD: 'HK$', SGD: 'S$', TWD: 'NT$', MXN: 'MX$', BRL: 'R$',
  GBP: '£ ', JPY: '¥', CNY: 'CN¥', KRW: '₩', INR: '₹', PHP: '₱', THB: '฿', ILS: '₪', TRY: '₺',
};

export function roundTo(value: number, decimals: number): number {
  const shift = (number: number, places: number): number => {
    const [digits, exponent = '0'] = String(number).split('e');
    return Number(`${digits}e${Number(exponent) + places}`);
  };
  return shift(Math.round(shift(value, decimals)), -decimals);
}

/** One format for each language, as lists write thousands of numbers and making a format is slow. */
const formats = new Map<string, Intl.NumberFormat>();

/** Writes a number by the rules of the user's language, with exactly `digits` decimals, or else with at most two. */
export function formatNumber(value: number, digits?: number): string {
  const language = currentLanguageCode();
  const key = `${language}/${digits}`;
  const rules = { minimumFractionDigits: digits, maximumFractionDigits: digits ?? 2 };
  const format = formats.get(key) ?? new Intl.NumberFormat(standardLanguageTag(language), rules);
  formats.set(key, format);
  return format.format(value);
}

/** Writes money with two decimals, or with none for a whole amount. */
export function formatMoney(value: number): string {
  const amount = roundTo(value, 2);
  return formatNumber(amount, Number.isInteger(amount) ? 0 : 2);
}

/** "Total: 12". In French, a space stands before the colon, too. */
export const labelled = (label: string, text: unknown): string =>
  `${label}${dictionaryOf(currentLanguageCode()) === 'fr' ? '\u00a0' : ''}: ${String(text)}`;

/** A figure with its unit: a space parts the figure from a word, but not from a sign such as "%". */
export function formatFigure(value: unknown, unit?: string | null): string {
  if (typeof value !== 'number') return '–';
  return `${formatNumber(value)}${/^\p{L}/u.test(unit ?? '') ? ' ' : ''}${unit ?? ''}`;
}

/** The unit in which a figure's changes are written: points for scores, otherwise percent. */
export const unitOfChange = (category: string): string => (category.toLowerCase() === 'healthscore' ? '' : '%');

/** Replaces the decimal point by the sign of the user's language: 12.5 becomes 12,5 in French. */
export const withDecimalSign = (digits: string): string => digits.replace('.', decimalSign());

const decimalSign = (): string => {
  const language = currentLanguageCode();
  const sign =
    decimalSigns.get(language) ?? (1.5).toLocaleString(standardLanguageTag(language), { numberingSystem: 'latn' }).charAt(1);
  decimalSigns.set(language, sign);
  return sign;
};
const decimalSigns = new Map<string, string>();

interface CurrencySession {
  currencies?: Currency[];
  user?: { currency?: { _id?: string } | null };
  tenant?: { currency?: string };
}

/** Writes an amount in the user's currency. It is converted from the company's, unless `noConversion` is set. */
export class CurrencyPipe {
  transform(amount: number | string | null | undefined, fixed = false, symbol = '', noConversion = false): string {
    if (!amount && amount !== 0) return '';
    const currency = noConversion ? undefined : userCurrency();
    const rate = currency?.rate && currency.rate > 0 ? currency.rate : 0;
    const given = rate || noConversion ? symbol : '';
    const shown = given || (rate && currency?.symbol) || translateKey('CURRENCY');
    const value = roundTo(Number(amount) * (rate || 1), 2);
    const digits = withDecimalSign(fixed ? value.toFixed(2) : String(value));
    if (shown === '£') return `£ ${digits}`;
    const sign = PREFIXED_SIGNS[symbol.toUpperCase()];
    return sign ? sign + digits : `${digits} ${shown}`;
  }
}

/** The sign of the company's own currency, for amounts that are not converted. */
export function companyCurrencySign(): string {
  const { currencies = [], tenant } = readSession<CurrencySession>() ?? {};
  return currencies.find(({ _id }) => _id === tenant?.currency)?.symbol ?? translateKey('CURRENCY');
}

/** The unit of a field as people read it: "CURRENCY" stands for the company's own currency. */
export const unitOf = (unit?: string): string | undefined => (unit === 'CURRENCY' ? companyCurrencySign() : unit);

/** The currency in which the user reads and types amounts: its sign, and the rate to it from the company's. */
export function readersCurrency(): { sign: string; rate: number } {
  const { rate = 0, symbol } = userCurrency() ?? {};
  return rate > 0 ? { sign: symbol ?? translateKey('CURRENCY'), rate } : { sign: translateKey('CURRENCY'), rate: 1 };
}

/** The currency of the user, or else of the company, in which amounts are stored. */
function userCurrency(): Currency | undefined {
  const { currencies = [], user, tenant } = readSession<CurrencySession>() ?? {};
  const own = currencies.find(({ _id }) => _id === tenant?.currency);
  const chosen = user?.currency?._id;
  const language = currentLanguageCode();
  const found = currencies.find(({ _id, currency }) => (chosen ? _id === chosen : currency === language)) ?? own;
  if (!own || !found) return found;
  // Stored rates convert from one fixed currency; the amount needs the rate from the company's. Without them, it stays in that.
  return found !== own && found.rate && own.rate ? { ...found, rate: found.rate / own.rate } : { ...own, rate: 1 };
}

/** 1 500 becomes "1.5 K". */
export class NumberAbbreviationPipe {
  transform(value: number | null | undefined, separator = ' ', decimals = 2): string {
    if (value === null || value === undefined) return '';
    const size = Math.abs(value);
    const shorten = (unit: number, suffix: string): string =>
      withDecimalSign(String(Math.round((value / unit) * 10) / 10)) + separator + suffix;
    if (size < 950) return withDecimalSign(String(roundTo(value, decimals)));
    if (size < 999_500) return shorten(1e3, 'K');
    return size < 999_995_000 ? shorten(1e6, translateKey('ZUVEXAM')) : shorten(1e9, 'B');
  }
}

export type TimerFormat = 'timer' | 'seconds' | 'minutes' | 'hours';

/** Writes seconds as a clock: "timer" as minutes and seconds, the other formats as hours down to their unit. */
export class TimerPipe {
  transform(seconds: number, format: TimerFormat = 'seconds'): string | undefined {
    return this.secondParser(seconds, format);
  }

  secondParser(value: number, format: TimerFormat): string | undefined {
    const whole = Math.floor(value || 0);
    const [hours, minutes, seconds] = [whole / 3600, (whole / 60) % 60, whole % 60].map((part) => this.padder(Math.floor(part)));
    const formats: Record<TimerFormat, string> = {
      timer: `${minutes}:${seconds}`,
      seconds: `${hours}:${minutes}:${seconds}`,
      minutes: `${hours}:${minutes}`,
      hours,
    };
    return formats[format];
  }

  padder(part: number): string {
    return twoDigits(part);
  }
}

export class InitialsPipe {
  transform(user: { firstName?: string; lastName?: string; username?: string } | null | undefined, length = 2): string {
    const { firstName, lastName, username } = user ?? {};
    const initials = firstName && lastName ? [[...firstName][0], [...lastName][0]] : [...(username ?? '')].slice(0, 2);
    return initials.slice(0, length).join('');
  }
}

/** One format for each language and unit, since making one takes much longer than using it. */
const unitFormats = new Map<string, Intl.NumberFormat>();

function inUnit(value: number, unit: string, maximumFractionDigits: number): string {
  const language = standardLanguageTag(currentLanguageCode());
  const name = `${language} ${unit}`;
  const format = unitFormats.get(name) ?? new Intl.NumberFormat(language, { style: 'unit', unit, maximumFractionDigits });
  unitFormats.set(name, format);
  return format.format(value);
}

export const formatDistanceKm = (kilometres: unknown): string =>
  typeof kilometres === 'number' && Number.isFinite(kilometres) ? inUnit(kilometres, 'kilometer', 1) : '';

/** Small files count in kilobytes, too: the short form of bytes has no plural. */
const FILE_UNITS = ['kilobyte', 'megabyte', 'gigabyte', 'terabyte'];

/** The formats by the names that elements and column definitions give them. */
export const designSystemPipes = {
  number: new NumberAbbreviationPipe(),
  timer: new TimerPipe(),
  currency: new CurrencyPipe(),
  dateFormat: {
    /** `pattern` is one of `formatDate`, or "fromNow". */
    transform: (date: DateInput | null | undefined, pattern = 'L'): string =>
      pattern === 'fromNow' ? relativeTimeFromNow(date) : formatDate(date, pattern),
  },
  timeAgo: { transform: (date: DateInput | null | undefined): string => relativeTimeFromNow(date) },
  percent: {
    /** `factor` is 100 for fractions of 1. */
    transform: (value: number, precision = 0, factor = 1): string =>
      `${withDecimalSign(String(roundTo(value * factor, precision)))} %`,
  },
  /** Takes texts and markup as well as single addresses. */
  https: { transform: (text: string | null | undefined): string => secureAddresses(text ?? '') },
  fileSize: {
    transform(bytes: number): string {
      const step = Math.min(Math.max(Math.floor(Math.log2(Math.max(bytes, 1)) / 10), 1), FILE_UNITS.length);
      // "0 kB" would say that the file is empty.
      return inUnit(bytes && Math.max(bytes / 1024 ** step, 0.1), FILE_UNITS[step - 1], 1);
    },
  },
  /** Takes a distance in kilometres. */
  distance: {
    transform: (kilometres: number): string =>
      kilometres < 1 ? inUnit(kilometres * 1000, 'meter', 0) : inUnit(kilometres, 'kilometer', 1),
  },
};
