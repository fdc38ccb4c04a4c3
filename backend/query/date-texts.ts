/**
 * Writes dates as texts, by the clock of a time zone. A chart over a year asks for them a hundred thousand times, so each text is kept for
 * its quarter of an hour: no time zone shifts its clocks by less.
 */
import { shiftIn } from '@helpers/time-zones';
import { invalid } from '../http/errors';

const QUARTER = 15 * 60_000;
const DAY = 86_400_000;
const MOST_KEPT = 200_000;
const LONGEST_FORMAT = 100;

/** The texts by zone and format, then by quarter of an hour. */
const kept = new Map<string, Map<number, string>>();
let keptCount = 0;

export function dateToString({ date, format, timezone, onNull }: Record<string, unknown>): unknown {
  // A record whose field holds something else must not spoil the whole chart.
  const moment = date instanceof Date || typeof date === 'number' ? new Date(date).getTime() : NaN;
  if (Number.isNaN(moment)) return onNull ?? null;
  return dateText(moment, String(format ?? '%Y-%m-%dT%H:%M:%S.%LZ'), String(timezone ?? 'UTC'));
}

export function dateText(moment: number, format: string, timezone: string): string {
  if (format.length > LONGEST_FORMAT) throw invalid('The format of a date is too long');
  // Texts with minutes differ within a quarter of an hour, so they are not kept.
  if (/%[MSL]/.test(format)) return write(moment, format, shiftAt(moment, timezone));
  const key = `${timezone}|${format}`;
  const quarter = Math.floor(moment / QUARTER);
  const known = kept.get(key)?.get(quarter);
  if (known !== undefined) return known;
  if (++keptCount > MOST_KEPT) {
    kept.clear();
    keptCount = 1;
  }
  const text = write(moment, format, shiftAt(moment, timezone));
  const texts = kept.get(key) ?? new Map<number, string>();
  kept.set(key, texts.set(quarter, text));
  return text;
}

/** How many milliseconds the clock of the zone is ahead of UTC. */
export function shiftAt(moment: number, timezone: string): number {
  const [, sign, hours, minutes = '0'] = /^([+-])(\d\d):?(\d\d)?$/.exec(timezone) ?? [];
  if (hours) return (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes)) * 60_000;
  try {
    return shiftIn(timezone, moment);
  } catch {
    throw invalid(`"${timezone}" is no time zone`);
  }
}

function write(moment: number, format: string, shift: number): string {
  // The time that the clock shows, written as if it were in UTC.
  const wall = moment + shift;
  const date = new Date(wall);
  const pad = (value: number, length = 2): string => String(value).padStart(length, '0');
  const weekday = date.getUTCDay();
  const dayOfYear = (): number => Math.floor((wall - Date.UTC(date.getUTCFullYear(), 0, 1)) / DAY);
  /** A week belongs to the year in which its Thursday lies. */
  const thursday = new Date(wall + (4 - (weekday || 7)) * DAY);
  const codes: Record<string, () => string> = {
    Y: () => pad(date.getUTCFullYear(), 4),
    m: () => pad(date.getUTCMonth() + 1),
    d: () => pad(date.getUTCDate()),
    H: () => pad(date.getUTCHours()),
    M: () => pad(date.getUTCMinutes()),
    S: () => pad(date.getUTCSeconds()),
    L: () => pad(date.getUTCMilliseconds(), 3),
    j: () => pad(dayOfYear() + 1, 3),
    w: () => String(weekday + 1),
    u: () => String(weekday || 7),
    U: () => pad(Math.floor((dayOfYear() + 7 - weekday) / 7)),
    G: () => pad(thursday.getUTCFullYear(), 4),
    V: () => pad(Math.floor((thursday.getTime() - Date.UTC(thursday.getUTCFullYear(), 0, 1)) / DAY / 7) + 1),
    z: () => `${shift < 0 ? '-' : '+'}${pad(Math.floor(Math.abs(shift) / 3_600_000))}${pad((Math.abs(shift) / 60_000) % 60)}`,
    Z: () => String(shift / 60_000),
    '%': () => '%',
  };
  return format.replace(/%(.)/g, (_, code: string) => {
    if (!Object.hasOwn(codes, code)) throw invalid(`A date has no part "%${code}"`);
    return codes[code]!();
  });
}
