/** Turns records into entries of a calendar, and finds the people for whom it has columns. */
import { type CustomModel, customModelTitle } from '@design-system/cards/entries/custom-model-entry';
import { getMissionStatusColor } from '@design-system/cards/tags/mission-tags';
import { cssColor } from '@design-system/foundation/fields/choices';
import { type DateInput, addToDate, dayOf, formatDate, parseDate, startOfUnit } from '@helpers/dates';
import { DAYS, type HoursElsewhere, listedPeriods, minutesOf, stateOf } from '@forms/dates/opening-hours';
import { getAtPath } from '@helpers/objects';
import { translateStoredText, userDisplayName } from '@helpers/text';
import { clockIn, momentIn } from '@helpers/time-zones';
import { words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import type { GridItem } from '../state/grid-types';

export interface EntrySettings {
  entityType?: string;
  /** The dataset to which the records belong. */
  customModel?: CustomModel | null;
  /** Follows the field's name in the path to each answer. */
  suffix?: string;
  dateField?: string;
  dateEndField?: string;
  durationField?: string;
  durationFieldUnit?: string;
  /** The date has no time. */
  wholeDays?: boolean;
  /** The calendar shows the clock of this time zone. */
  timeZone?: string;
}

export interface CalendarEntry {
  id: string;
  title: string;
  start: Date;
  end: Date;
  allDay?: boolean;
  resourceIds: string[];
  styles: string[];
  startEditable?: boolean;
  /**
   * `day` is set on the entry that stands for all further ones of a day. `time` is when the record begins: its entry may stand at
   * another hour.
   */
  extendedProps: { record?: GridItem; day?: Date; time?: Date };
}

export interface CalendarPerson {
  id: string;
  title: string;
  extendedProps: { store: string };
}

/** The id of the column for records that belong to nobody. */
const NOBODY = '';
/** The length in minutes of an entry without an end. */
const SHORTEST = 30;
const LINE_BREAK = /(<|&lt;)br\s*\/*\s*(>|&gt;)/gi;

const at = (record: GridItem, path: string | undefined, suffix = ''): unknown =>
  path ? getAtPath(record, path + suffix) : undefined;

/** For visits in a queue: name, time, and whether to call or how many people come. */
function visitOf(record: GridItem, start: Date): string {
  const { name, callType, partySize } = record as { name?: string; callType?: string; partySize?: number };
  const what = callType ? translateKey(callType.toUpperCase()) : translateKey('PEOPLECOUNT', { smart_count: partySize ?? 1 });
  return [name, formatDate(start, 'LT'), what].filter(Boolean).join(' · ');
}

function titleOf(record: GridItem, start: Date, { entityType, customModel, suffix }: EntrySettings): string {
  if (entityType === 'waitlistZuvexaVisits') return visitOf(record, start);
  if (customModel) return customModelTitle(record, customModel);
  const { title, description, name, pollTitle, user } = record as Record<string, unknown>;
  const named = at(record, 'title', suffix) || title || description || name || pollTitle;
  // A photo without a word is known by its author.
  return words(translateStoredText(String(named || userDisplayName(user as object | undefined))));
}

/** What is due at the end of a day must not reach into the next one. */
function shortAt(start: Date): Pick<CalendarEntry, 'start' | 'end'> {
  const end = addToDate(start, 'minute', SHORTEST);
  const midnight = startOfUnit(end, 'day') as Date;
  return midnight > start ? { start: addToDate(midnight, 'minute', -SHORTEST), end: midnight } : { start, end };
}

export function toEntries(records: readonly GridItem[], settings: EntrySettings): CalendarEntry[] {
  const {
    dateField,
    dateEndField,
    durationField = 'duration',
    durationFieldUnit = 'minutes',
    suffix,
    wholeDays,
    timeZone,
  } = settings;
  if (!dateField) return [];
  const clockOf = (date: Date): Date => (timeZone ? clockIn(timeZone, date) : date);
  const endsWithDay = settings.customModel?.formFields?.some(({ name, type }) => name === dateEndField && type === 'date');
  return records.flatMap((record, index) => {
    const from = at(record, dateField, suffix) as DateInput;
    const start = parseDate(wholeDays ? dayOf(from) : from);
    if (!start) return [];
    const duration = Number(at(record, durationField, suffix));
    const until = (at(record, dateEndField, suffix) || undefined) as DateInput | undefined;
    // The last day belongs to the entry: for the calendar it ends with the next one.
    const stated = until && endsWithDay ? addToDate(dayOf(until), 'day', 1) : parseDate(until);
    const end = duration ? addToDate(start, durationFieldUnit, duration) : stated;
    const time = clockOf(start);
    return {
      id: String(record._id ?? index),
      title: titleOf(record, start, settings),
      ...(end && end > start ? { start: time, end: clockOf(end) } : shortAt(time)),
      allDay: wholeDays,
      resourceIds: [(record.ownerRef as string | undefined) ?? NOBODY],
      styles: toneOf(colorOf(record, settings.entityType)),
      extendedProps: { record, time },
    };
  });
}

const DAY = 86_400_000;

/** Beside the hours of a day, what lasts longer would leave no room for anything else: it stands above them. */
export const aboveHours = (entry: CalendarEntry): CalendarEntry =>
  +entry.end - +entry.start < DAY ? entry : { ...entry, allDay: true };

/** How many entries a day can show in the month view. */
const LINES = 4;

/**
 * In the month view, a day with too many entries shows the first ones, and how many there are besides. What began before
 * the first visible day belongs to that one.
 */
export function foldDays(entries: readonly CalendarEntry[], first = new Date(0)): CalendarEntry[] {
  const days = new Map<number, CalendarEntry[]>();
  for (const entry of entries) {
    const day = new Date(entry.start < first ? first : entry.start).setHours(0, 0, 0, 0);
    const others = days.get(day);
    if (others) others.push(entry);
    else days.set(day, [entry]);
  }
  return [...days].flatMap(([time, ofDay]) => {
    if (ofDay.length <= LINES) return ofDay;
    const named = ofDay.toSorted((a, b) => +a.start - +b.start).slice(0, LINES - 1);
    // At the end of the day, so that it stands below all others.
    const end = new Date(new Date(time).setHours(23, 59));
    const title = `+${ofDay.length - named.length}`;
    const rest = { start: end, end, resourceIds: [], startEditable: false, extendedProps: { day: new Date(time) } };
    return [...named, { id: `more${time}`, title, styles: toneOf('transparent'), ...rest }];
  });
}

/** The calendar's style sheet turns this colour into a ground on which text can be read. */
function toneOf(named: string | undefined): string[] {
  const color = cssColor(named);
  return color ? [`--tone:${color}`] : [];
}

/** A column for what belongs to nobody yet, then all people who have a record, sorted by store and name. */
export function toPeople(records: readonly GridItem[]): CalendarPerson[] {
  const people = new Map<string, CalendarPerson>();
  for (const { ownerRef: id, ownerDisplayName, location } of records) {
    if (!id || people.get(id)?.extendedProps.store) continue;
    const store = String(location?.title ?? '').replace(LINE_BREAK, ' ');
    people.set(id, { id, title: ownerDisplayName ?? '', extendedProps: { store } });
  }
  const nameOf = ({ title, extendedProps }: CalendarPerson): string => `${extendedProps.store}\n${title}`;
  const sorted = [...people.values()].sort((a, b) => nameOf(a).localeCompare(nameOf(b)));
  return [{ id: NOBODY, title: translateKey('NOBODYYET'), extendedProps: { store: '' } }, ...sorted];
}

function colorOf(record: GridItem, entityType?: string): string | undefined {
  if (entityType === 'missions') return getMissionStatusColor(record);
  const { kanbanColumnId } = record.mission ?? {};
  const columns = record.missiondescription?.kanbanColumns as { _id: string; color?: string }[] | undefined;
  if (entityType === 'missiondatas' && kanbanColumnId && columns) return columns.find(({ _id }) => _id === kanbanColumnId)?.color;
  return record.color as string | undefined;
}

/** The hours in which a store is closed, for each day until `end`. The calendar shows them in grey. */
export function closedHours(hours: HoursElsewhere | null | undefined, start: Date, end: Date): { start: Date; end: Date }[] {
  if (!hours) return [];
  const { timeZone } = hours;
  const [first, last] = timeZone ? [clockIn(timeZone, start), clockIn(timeZone, end)] : [start, end];
  const closed: { start: Date; end: Date }[] = [];
  for (let day = startOfUnit(first, 'day') as Date; day < last; day = addToDate(day, 'day', 1)) {
    const at = (time: string): Date => {
      const clock = new Date(day.getFullYear(), day.getMonth(), day.getDate(), 0, minutesOf(time));
      return timeZone ? momentIn(timeZone, clock) : clock;
    };
    const ofDay = hours[DAYS[(day.getDay() + 6) % 7]];
    const state = stateOf(ofDay);
    if (state === 'ALLDAY') continue;
    const periods = state === 'CLOSED' ? [] : listedPeriods(ofDay).toSorted((a, b) => minutesOf(a.from) - minutesOf(b.from));
    const edges = ['00:00', ...periods.flatMap(({ from, to }) => [from, to]), '24:00'];
    for (let index = 0; index < edges.length; index += 2) {
      const gap = { start: at(edges[index]), end: at(edges[index + 1]) };
      if (gap.start < gap.end) closed.push(gap);
    }
  }
  return closed;
}
