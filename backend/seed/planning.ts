/** Datasets of the tenant with their records, and calendars of the people who can sign in. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { LEASE, placeIn } from './locations';
import { organisationOf } from './organisation';
import { daysFrom } from './times';

export const seed: Seed = (context) => {
  const { id, today } = context;
  const { companyGroupId, officeGroupId } = organisationOf(context);
  // The field names come from LEASE in the locations module, so a key is changed there and not
  // here.
  const field = (name: string, title: string, type: string) => ({ name, title, type });
  // The company group may read this dataset, while writing is left to the office group.
  const lease: EntityBase = {
    _id: id('dataset', 'lease'),
    title: 'Lease',
    name: 'lease',
    type: 'dataset',
    group: [companyGroupId],
    isExtended: true,
    extends: 'Location',
    showAsExtraInformationTabs: true,
    slides: [
      {
        _id: id('dataset', 'lease', 'page'),
        title: 'Lease',
        items: [
          field(LEASE.landlord, 'Landlord', 'text'),
          field(LEASE.area, 'Area in m²', 'number'),
          field(LEASE.end, 'Ends on', 'date'),
          field(LEASE.notes, 'To remember', 'textarea'),
        ],
      },
    ],
    _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: null },
    _ect: daysFrom(today, -300),
  };
  return { custommodels: [lease], calendarEvents: eventsOf(context), missions: unplannedOf(context) };
};

/**
 * The two spreads give one flat list of six. The position of a title becomes its id and its age:
 * the first is made six days ago, the sixth yesterday. An eighth title would be dated tomorrow,
 * and the test of the seeds accepts no record made after today.
 */
const UNPLANNED = [
  ...['Repaint the stock room door', 'Sort out the old shelf rails', 'Measure the window for the new blind'],
  ...['Train a second person at the till', 'Count the spare hangers', 'Meet the new cleaning company'],
];

/** Missions for which nobody has planned a day yet. */
function unplannedOf(context: SeedContext): EntityBase[] {
  const { id, today } = context;
  const { stores, signIns, officeGroupId } = organisationOf(context);
  const creator = signIns.region;
  return UNPLANNED.map((title, number) => {
    // Spreads the titles over the first three stores: titles 0 and 3 go to the first, 1 and 4 to
    // the second. The tenant needs at least three stores.
    const store = stores[number % 3]!;
    // Among the reading groups stands the creator's own user id, so that one person can be named
    // like a group. No start date is set, which leaves the mission unplanned.
    return {
      _id: id('unplanned', number),
      title,
      type: 'todo',
      language: 'all',
      isCalendar: true,
      progress: { value: 0 },
      tags: [],
      ...placeIn(context, store),
      creatorRef: creator._id,
      todo: { title, priority: 2, values: [{ text: { value: title }, finished: { value: null, date: null } }] },
      _ect: daysFrom(today, -6 + number, 9),
      _acl: { groups: { r: [store.groupId, officeGroupId, creator._id], w: [] }, creator: creator._id },
    };
  });
}

/**
 * Days count as Date.getDay does, from 0 for Sunday, so [1, 4] means Monday and Thursday. The
 * position in this list matters too: it goes into the id, decides which event is public and picks
 * the guests.
 */
const EVENTS: [title: string, hour: number, minutes: number, days: number[]][] = [
  ['Regional call', 9, 30, [1, 4]],
  ['Window display: last questions', 14, 60, [2]],
  ['Interview: floor manager', 17, 45, [3]],
  ['Budget for the next quarter', 16, 30, [5]],
  ['Stocktaking night', 21, 300, [6]],
];

/** Events from four weeks ago to four weeks ahead; each takes place on its days of the week. */
function eventsOf(context: SeedContext): EntityBase[] {
  const { id, today } = context;
  const { signIns, companyGroupId } = organisationOf(context);
  const people = Object.values(signIns);
  // 57 days are 28 before today, today itself and 28 after it.
  return Array.from({ length: 57 }, (_, at) => at - 28).flatMap((distance) => {
    const weekday = daysFrom(today, distance).getDay();
    return EVENTS.flatMap(([title, hour, minutes, days], number) => {
      if (!days.includes(weekday)) return [];
      const startDate = daysFrom(today, distance, hour);
      // The event at position 1, the window display, is the public one. Putting another row before
      // it would make that row's event public instead.
      const isPublic = number === 1;
      // Private events invite every second person, starting with the first for even positions and
      // with the second for odd ones. With five sign-ins, event 0 invites people 0, 2 and 4, event
      // 3 invites 1 and 3.
      const guests = people.filter((_, index) => (index + number) % 2 === 0 || isPublic);
      const creator = signIns.region;
      // The creator can be a guest as well, and the Set keeps that id from occurring twice.
      const readers = isPublic ? [companyGroupId] : [...new Set([creator, ...guests].map((person) => person._id))];
      // The end is counted in milliseconds and may fall on the next day: 300 minutes from 21:00
      // lead to 02:00. An event ten days ahead was made seven days ago, one ten days back
      // seventeen days ago, so no creation date lies in the future.
      return {
        _id: id('event', distance, number),
        title,
        startDate,
        endDate: new Date(startDate.getTime() + minutes * 60_000),
        eventType: isPublic ? 'public' : 'private',
        isPublic,
        group: readers,
        usersRef: guests.map((person) => person._id),
        creatorRef: creator._id,
        _acl: { groups: { r: readers, w: [] }, creator: creator._id },
        _ect: daysFrom(today, Math.min(distance, 0) - 7),
      };
    });
  });
}
