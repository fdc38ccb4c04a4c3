/*
 * Exports records as csv and reads the file back with the reader that imports use, so the rows
 * compared are those an import would get. The data is filled in once, as the cases do nothing but
 * read it. Each case starts an export, waits for its job, fetches the file and compares the whole
 * sheet, heading included.
 */
import { readSheetRows } from '@contract/sheet-rows';
import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';

describe('a sheet for a later import', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    const entry = (_id: string, groups: string[], more: object) => ({ _id, _tenantRef: 'garden', _acl: acl(groups), ...more });
    // The third question has no title, so its column is headed by its name, since.
    const slides = [{ items: [{ name: 'thing', title: 'What?' }, { name: 'count', title: 'How many?' }, { name: 'since' }] }]; // prettier-ignore
    await backend.fill({
      custommodels: [entry('stock', ['all'], { slides })],
      custommodelinstances: [
        entry('a', ['all'], {
          custommodelRef: 'stock',
          thing: '=1+1',
          count: 7,
          since: new Date(2026, 1, 3),
          _geoloc: [4.8, 45.7],
          other: 'x',
        }),
        entry('b', ['all'], { custommodelRef: 'elsewhere', thing: 'Not this one' }),
      ],
      contacts: [
        entry('c', ['north'], { firstName: 'Ann', tags: ['red', 'a, b'] }),
        entry('d', ['all'], { firstName: 'Bea', company: 'Quist' }),
      ],
      // Somebody in Tokyo has chosen the 4th.
      productbatch: [entry('tea', ['all'], { productRef: 'sencha', date: new Date('2027-01-03T15:00:00Z') })],
    });
  });
  afterAll(() => backend.stop());

  it.each([
    [
      'admin',
      'custom-model-instances/export?custom_model_id=stock',
      {},
      [
        ['_id', 'What?', 'How many?', 'since', '_geoloc'],
        ['a', '=1+1', '7', '2026-02-03', '4.8, 45.7'],
      ],
    ],
    [
      'admin',
      'contacts/export',
      { query: { where: { firstName: 'Ann' } } },
      [
        ['_id', 'firstName', 'tags'],
        ['c', 'Ann', 'red, "a, b"'],
      ],
    ],
    [
      'admin',
      'productbatch/export?time_zone=Europe/Paris',
      {},
      [
        ['_id', 'productRef', 'date', 'time_zone'],
        ['tea', 'sencha', '2027-01-04', 'Europe/Paris'],
      ],
    ],
    ['stranger', 'contacts/export', {}, [['_id']]],
  ] as const)('for %s from %s holds what is stored and meant', async (who, address, body, rows) => {
    // prettier-ignore
    const { status, body: job } = await backend.call(who, 'POST', `/public/${address}`, { type: 'csv', ...body });
    expect(status).toBe(200);
    let answer = job;
    // The first answer is just the job. It is asked for again until its progress reaches 1, and
    // then holds the address of the file.
    while (answer.progress < 1) answer = (await backend.call(who, 'GET', `/public/jobs/${job._id}`)).body;
    // The address names a host, while the test backend is called by path.
    const file = await backend.call(who, 'GET', new URL(answer.data.output.data.url).pathname);
    // The file is read as an import reads it.
    const [sheet] = await readSheetRows(new TextEncoder().encode(String(file.body)));
    // At the stored moment it is 16:00 on the 3rd in Paris, yet the tea must keep the 4th, because
    // the field holds a day and no moment. The stranger may read no contact and gets a heading
    // without rows.
    expect(sheet).toEqual(rows);
  });
});
