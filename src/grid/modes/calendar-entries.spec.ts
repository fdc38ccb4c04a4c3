/*
 * Checks how records become calendar entries, which people get a column, and when a store counts
 * as closed. The tests pass plain objects straight to the functions, without a calendar on the
 * page. Most expected dates are built from local parts, as the functions count in local time;
 * where a store's own time zone matters, moments in UTC are compared instead. One test takes a
 * moment through `clockIn` and back through `momentIn`, the pair on which those hours rest.
 */
import { addTranslations } from '@helpers/texts';
import { clockIn, momentIn } from '@helpers/time-zones';
import { aboveHours, closedHours, toEntries, toPeople } from './calendar-entries';

/**
 * Months count from 0, so this is 16 September 2026, a Wednesday. The closed hours below rely on
 * that weekday.
 */
const at = (hour: number, minutes = 0) => new Date(2026, 8, 16, hour, minutes);

describe('A list as a calendar', () => {
  // A duration wins over an end: 9:00 and 90 minutes give 10:30, although `until` says 18:00.
  // Without a usable end an entry lasts 30 minutes. From 23:59 that would reach 0:29, so it is
  // moved back to end at midnight.
  it.each([
    ['a duration', { start: at(9), duration: 90, until: at(18) }, at(10, 30)],
    ['an end', { start: at(9), until: at(18) }, at(18)],
    ['neither', { start: at(9) }, at(9, 30)],
    ['an end before its start', { start: at(9), until: at(8) }, at(9, 30)],
    ['neither, at the end of the day,', { start: at(23, 59) }, at(24)],
  ])('shows how long a record with %s lasts', (_, record, end) => {
    const [entry] = toEntries([{ _id: 'a', ...record }], { dateField: 'start', dateEndField: 'until' });
    expect(entry.end).toEqual(end);
  });

  it('leaves out what has no date, and has a column for what belongs to nobody', () => {
    const records = [
      { _id: 'a', title: 'Audit', ownerRef: 'ann', ownerDisplayName: 'Ann', location: { title: 'Lyon<br/>Centre' }, due: at(9) },
      { _id: 'b', title: 'Later', ownerRef: 'ann', ownerDisplayName: 'Ann', location: { title: 'Lyon' } },
      { _id: 'c', title: 'Call', due: at(10) },
    ];
    expect(toEntries(records, { dateField: 'due' }).map(({ id, resourceIds }) => [id, resourceIds])).toEqual([
      ['a', ['ann']],
      ['c', ['']],
    ]);
    // The first record with a store settles Ann's column, so "Lyon" from the second one doesn't
    // replace "Lyon Centre". The column for nobody comes first.
    expect(toPeople(records)).toMatchObject([{ id: '' }, { id: 'ann', title: 'Ann', extendedProps: { store: 'Lyon Centre' } }]);
    expect(toEntries(records, {})).toEqual([]);
  });

  it('names what was translated in the language of whoever reads it', () => {
    addTranslations({ WALK_A1B2C3D4E: 'The morning round' });
    const [entry] = toEntries([{ _id: 'a', title: '%WALK_A1B2C3D4E%', due: at(9) }], { dateField: 'due' });
    expect(entry.title).toBe('The morning round');
  });

  it('names posts without a text by their poll, or by their author', () => {
    // An empty description counts as none, which lets the poll's title and then the author's name
    // take its place.
    const post = { description: '', user: { firstName: 'Ann', lastName: 'Lee' }, due: at(9) };
    const entries = toEntries([{ ...post, pollTitle: 'Agreed?' }, post], { dateField: 'due' });
    expect(entries.map(({ title }) => title)).toEqual(['Agreed?', 'Ann Lee']);
  });

  it('has a place for days without an hour', () => {
    const [entry] = toEntries([{ _id: 'a', due: at(0) }], { dateField: 'due', wholeDays: true });
    expect(entry.allDay).toBe(true);
  });

  it('shows what lasts several days above the hours of a week', () => {
    // From 9:00 to 18:00 is 9 hours and stays among the hours. Until 17:00 two days later is 56
    // hours, and 24 are enough to move an entry above them.
    const records = [{ until: at(18) }, { until: new Date(2026, 8, 18, 17) }].map((record) => ({ from: at(9), ...record }));
    const entries = toEntries(records, { dateField: 'from', dateEndField: 'until' }).map(aboveHours);
    expect(entries.map(({ allDay }) => !!allDay)).toEqual([false, true]);
  });

  it('has the last day of a record, wherever it was chosen', () => {
    const customModel = { _id: 'fairs', formFields: [{ name: 'until', type: 'date' }] };
    const settings = { dateField: 'from', dateEndField: 'until', wholeDays: true, customModel };
    // The end counts as 3 March, though it is still the 2nd in UTC. One day is added because the
    // last day belongs to the entry, which gives the 4th.
    const fair = { from: '2026-03-01T05:00:00.000Z', until: '2026-03-02T23:00:00.000Z' };
    const [{ start, end }] = toEntries([{ _id: 'a', ...fair }], settings);
    expect([start, end]).toEqual([new Date(2026, 2, 1), new Date(2026, 2, 4)]);
  });

  it('names the rows of a dataset as their list does', () => {
    const customModel = { _id: 'fridges', formFields: [{ name: 'text', type: 'text' }] };
    const [entry] = toEntries([{ _id: 'a', text: 'Fridge 1', due: at(9) }], { dateField: 'due', customModel });
    expect(entry.title).toBe('Fridge 1');
  });

  // In New York the clocks change at 07:00 UTC on 8 March 2026, so the first two moments lie on
  // either side: 1:30 and 3:30 by the clock there.
  it.each(['2026-03-08T06:30Z', '2026-03-08T07:30Z', '2026-07-01T12:00Z', '2026-11-01T07:30Z'])(
    'finds the moment that a clock elsewhere shows, also around a change of the clocks: %s',
    (moment) => {
      const date = new Date(moment);
      expect(momentIn('America/New_York', clockIn('America/New_York', date))).toEqual(date);
    },
  );

  it('knows when a store is closed', () => {
    // Out of order on purpose: the gaps come out right only if the periods are sorted first.
    const periods = [
      { from: '14:00', to: '18:00' },
      { from: '09:00', to: '12:00' },
    ];
    const hours = { wed: { isOpen: true, periods }, thu: { isOpen: false } };
    const closed = closedHours(hours, at(0), new Date(2026, 8, 19)).map(({ start, end }) => [start.getHours(), end.getHours()]);
    // Three gaps on Wednesday, then all of Thursday from midnight to midnight. Friday has no
    // stated hours and adds nothing.
    expect(closed).toEqual([
      [0, 9],
      [12, 14],
      [18, 0],
      [0, 0],
    ]);
  });

  it('shows by the clock here when a store elsewhere is closed', () => {
    // Martinique is four hours behind UTC: the range is Monday there from midnight to midnight,
    // and 9:00 to 18:00 is 13:00 to 22:00 in UTC.
    const hours = { mon: { isOpen: true, periods: [{ from: '09:00', to: '18:00' }] }, timeZone: 'America/Martinique' };
    const closed = closedHours(hours, new Date('2026-09-14T04:00Z'), new Date('2026-09-15T04:00Z'));
    expect(closed.map(({ start, end }) => [start, end].map((date) => date.toISOString().slice(8, 16)))).toEqual([
      ['14T04:00', '14T13:00'],
      ['14T22:00', '15T04:00'],
    ]);
  });
});
