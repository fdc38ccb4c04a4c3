/*
 * Writes one calendar entry as an iCalendar file, with its times in UTC and its texts escaped.
 */
import type { CalendarEntry } from './native-plugins';
import { generateUniqueId } from './unique-id';

/**
 * A time that ends in T09:30:00.000Z becomes T093000Z.
 */
const stamp = (date: Date): string => date.toISOString().replace(/[-:]|\.\d+/g, '');
/**
 * Backslashes come first; the other way round, the backslash of each new \n would be doubled.
 */
const escape = (text: string): string => text.replace(/[\\;,]/g, '\\$&').replace(/\r?\n/g, '\\n');

/** An event as a file that every calendar reads. */
export function calendarFile({ title, location = '', notes = '', start, end }: CalendarEntry): Blob {
  const event = [
    ...['BEGIN:VCALENDAR', 'VERSION:2.0', 'PRODID:-//Zuvexa//EN', 'BEGIN:VEVENT'],
    ...[`UID:${generateUniqueId()}`, `DTSTAMP:${stamp(new Date())}`, `DTSTART:${stamp(start)}`, `DTEND:${stamp(end)}`],
    ...[`SUMMARY:${escape(title)}`, `LOCATION:${escape(location)}`, `DESCRIPTION:${escape(notes)}`],
    ...['END:VEVENT', 'END:VCALENDAR', ''],
  ];
  return new Blob([event.join('\r\n')], { type: 'text/calendar' });
}
