/** Changing many rows at once must reach exactly the chosen rows. */
import type { Chosen, ListRequest, ListState } from '../src/shell/lists/list-conditions';
import { expect, journey } from './journey';
import { startServices } from './services';

const is = (field: string, value: unknown, operator = 'eq') => ({ field, operator: { _id: operator }, value });
const byText = (name: string, values: string) => ({ fieldname: name, fieldfiltername: name, type: 'filtertext', values });
const all = { isSelectAll: true };
const ofQuist = { filters: [[is('company', 'Quist Ltd')]] };
const hasNotes = { collectionName: 'notes', where: {}, field: '_id', values: 'notableRef' };

/** Ann and Bea are red and work for Quist, Cid is blue and works for Quist, Dee is red and works for Wolff. Only Ann has a note. */
// prettier-ignore
const cases: [what: string, changed: string, list: ListState, chosen: (idOf: Record<string, string>) => Chosen, request?: ListRequest][] = [
  ['two ticked rows, one of which no search finds any more', 'Ann Dee', { search: 'Ann' }, ({ Ann, Dee }) => ({ selection: [{ _id: Ann }, { _id: Dee }] })],
  ['all of a filtered list', 'Ann Bea Cid', ofQuist, () => all],
  ['all but one', 'Ann Cid', ofQuist, ({ Bea }) => ({ ...all, selectionRemoved: [{ _id: Bea }] })],
  ['all that a search found', 'Dee', {}, () => all, { search: 'dee' }],
  ['all of a search within the filters', '', ofQuist, () => all, { search: 'dee' }],
  ['all with a tag', 'Ann Bea', { ...ofQuist, selectedTags: ['red'] }, () => all],
  ['all of either filter, but for what is hidden', 'Ann Bea Dee', { filters: [[is('company', 'Quist Ltd')], [is('company', 'Wolff')]], hiddenFilter: [is('firstName', 'Cid', 'neq')] }, () => all],
  ['all that people filter by', 'Bea', { ...ofQuist, sortsAndFilters: { filters: [byText('firstName', 'bea')] } }, () => all],
  ['all with related records', 'Ann', { ...ofQuist, subQuery: hasNotes }, () => all],
  ['all without related records', 'Bea Cid', { ...ofQuist, subQuery: { ...hasNotes, exclude: true } }, () => all],
  ['all of a range of days', '', { ...ofQuist, displayType: 'calendar', calendarDateField: '_ect' }, () => all, { startDate: new Date(0), endDate: new Date(1) }],
  ['nothing', '', ofQuist, () => ({ selection: [] })],
];

journey('What is ticked, filtered and searched says which records change', async ({ backend, browser }) => {
  const context = await browser.newContext({ baseURL: backend.addressOf('tolvarin') });
  const page = await context.newPage();
  await startServices(page, await backend.signIn('admin@marigold.example'));

  const ids = await page.evaluate(async () => {
    const { broker, firstValueFrom: first } = await window.services;
    const idOf: Record<string, string> = {};
    const people = { Ann: ['red', 'Quist Ltd'], Bea: ['red', 'Quist Ltd'], Cid: ['blue', 'Quist Ltd'], Dee: ['red', 'Wolff'] };
    for (const [firstName, [colour, company]] of Object.entries(people)) {
      const contact = { firstName, company, tags: ['bulk', colour], group: broker.getCurrentGroups() };
      idOf[firstName] = (await first(broker.upsert('contacts', contact)))._id;
    }
    await first(broker.upsert('notes', { text: 'Call back', notableRef: idOf['Ann'] }));
    return idOf;
  });

  for (const [what, expected, list, chosen, request] of cases) {
    const changed = await page.evaluate(
      async ([note, state, choice, asked]) => {
        const { broker, chosenIn, firstValueFrom: first } = await window.services;
        const filters = (state.filters ?? [[]]).map((group) => [
          ...group,
          { field: 'tags', operator: { _id: 'inq' }, value: ['bulk'] },
        ]);
        const query = chosenIn({ ...state, filters, collectionName: 'contacts' }, choice, asked);
        if (query) await first(broker.updateAll('contacts', query, { note }));
        const customFilter = { note };
        const found = await first(broker.getAll({ collectionName: 'contacts', customFilter, limit: -1, noCount: true }));
        return found
          .map(({ firstName }) => String(firstName))
          .sort()
          .join(' ');
      },
      [what, list, chosen(ids), request] as const,
    );
    expect(changed, what).toBe(expected);
  }
});
