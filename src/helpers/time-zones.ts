/** Converts between this device's clock and the clocks of other places. */

/** The names of all time zones, such as "Asia/Tokyo". */
export const timeZoneNames = (): string[] => Intl.supportedValuesOf('timeZone');

/** One format for each time zone, as exports to sheets ask for thousands of dates. */
const clocks = new Map<string, Intl.DateTimeFormat>();

function clockOf(timeZone: string): Intl.DateTimeFormat {
  // Each name has millions of spellings, and a server would remember them all.
  const name = timeZone.toLowerCase();
  const clock =
    clocks.get(name) ??
    new Intl.DateTimeFormat('en-US', {
      timeZone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    });
  clocks.set(name, clock);
  return clock;
}

/** What a clock in that time zone shows at that moment: year, month from 0, day, hour, minute and second. */
function shownIn(timeZone: string, moment: Date | number): [number, number, number, number, number, number] {
  const parts = clockOf(timeZone).formatToParts(moment);
  const partOf = (type: Intl.DateTimeFormatPartTypes): number => Number(parts.find((part) => part.type === type)?.value);
  return [partOf('year'), partOf('month') - 1, partOf('day'), partOf('hour'), partOf('minute'), partOf('second')];
}

/** … as a date of this device. */
export const clockIn = (timeZone: string, moment: Date): Date => new Date(...shownIn(timeZone, moment));

/** How many milliseconds that clock is ahead of UTC at that moment. */
export const shiftIn = (timeZone: string, moment: number): number =>
  Date.UTC(...shownIn(timeZone, moment)) - Math.floor(moment / 1000) * 1000;

/** The moment at which a clock in that time zone shows what `clock` shows on this device. */
export function momentIn(timeZone: string, clock: Date): Date {
  const closer = (guess: Date): Date => new Date(+guess + +clock - +clockIn(timeZone, guess));
  // When clocks change between the first guess and the result, the first correction is off: the second one is right.
  return closer(closer(clock));
}
