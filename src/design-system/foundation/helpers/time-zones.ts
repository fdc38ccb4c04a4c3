/** The clocks of other places. */

/** All places that have a clock of their own, such as "Asia/Tokyo". */
export const timeZoneNames = (): string[] => Intl.supportedValuesOf('timeZone');

/** Sheets ask for thousands of dates: the clock of a place is made once. */
const clocks = new Map<string, Intl.DateTimeFormat>();

function clockOf(timeZone: string): Intl.DateTimeFormat {
  const clock =
    clocks.get(timeZone) ??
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
  clocks.set(timeZone, clock);
  return clock;
}

/** What a clock there shows at that moment, as a date of this device. */
export function clockIn(timeZone: string, moment: Date): Date {
  const parts = clockOf(timeZone).formatToParts(moment);
  const partOf = (type: Intl.DateTimeFormatPartTypes): number => Number(parts.find((part) => part.type === type)?.value);
  return new Date(partOf('year'), partOf('month') - 1, partOf('day'), partOf('hour'), partOf('minute'), partOf('second'));
}

/** The moment at which a clock there shows what `clock` does on this device. */
export function momentIn(timeZone: string, clock: Date): Date {
  const closer = (guess: Date): Date => new Date(+guess + +clock - +clockIn(timeZone, guess));
  // The first guess may lie on the other side of a change of the clocks.
  return closer(closer(clock));
}
