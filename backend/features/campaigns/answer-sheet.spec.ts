/*
 * Exports the answers of a campaign as CSV and imports corrected sheets into a test backend,
 * checking both the errors that are reported and the records that are kept. The backend is started
 * and filled once and nothing resets it between the tests, so later tests meet the answers that
 * earlier ones left behind, and their order matters. An accepted export or import replies with a
 * job; its output must be awaited before the collections are read. The last test calls the wording
 * helper directly instead.
 */
import { readSheetRows } from '@contract/sheet-rows';
import { type TestBackend, acl, startTestBackend } from '../../testing/test-backend';
import { sheetWords } from '../exports/cells';

let backend: TestBackend;
/**
 * Export and import share this query. The zone decides on which day an instant falls:
 * 2027-01-04T23:00Z is already 5 January in Paris.
 */
const ADDRESS = '?campaign_id=window&time_zone=Europe/Paris';
const entry = (_id: string, more: object) => ({ _id, _tenantRef: 'garden', _acl: acl(['all']), ...more });

beforeAll(async () => {
  backend = await startTestBackend();
  // Titles and choices are partly translation keys and partly plain text, and `Shelves, high` has
  // a comma inside a single choice. `hint` asks nothing, so it gets no column. The question titled
  // `Date` differs only by case from the column `date` that tells when somebody answered, and the
  // sheet has to keep the two apart.
  const items = [
    { name: 'hint', title: 'Before you begin', type: 'information' },
    { name: 'labels', title: '%LABELS_F1%', type: 'number', required: true },
    { name: 'weather', title: 'How is the weather?', type: 'select', values: ['%SUNNY_F2%', '%RAIN_F2%'] },
    {
      name: 'cleaned',
      title: 'What did you clean?',
      type: 'selectmulti',
      values: ['Floor', 'Shelves, high', 'Windows'],
      allowOther: true,
    },
    { name: 'photo', title: 'The entrance', type: 'photo' },
    { name: 'checked', title: 'Checked on', type: 'date' },
    { name: 'opened', title: 'Opened at', type: 'time' },
    { name: 'counts', title: 'Counts', type: 'number', max: 9, repeatable: true },
    { name: 'notes', title: 'Notes', type: 'text', repeatable: true },
    { name: 'tidy', title: 'Tidy', type: 'starrating', condition: [{ type: 'groups', operator: 'in', group: ['north-1'] }] },
    { name: 'double', title: 'Double', type: 'formula', formula: 'labels * 2' },
    { name: 'day', title: 'Date', type: 'text' },
  ];
  const answer = (value: unknown, fieldType: string) => ({ value, fieldType });
  const answers = {
    missiondescriptionRef: 'window',
    address: 'Lyon',
    validated: false,
    labels: answer(3, 'number'),
    weather: answer('%RAIN_F2%', 'select'),
    cleaned: answer(['Floor', 'Shelves, high'], 'selectmulti'),
    photo: answer(['a.jpg'], 'photo'),
    // Midnight in Paris, and a time of day as the form stores it.
    checked: answer(new Date('2027-01-04T23:00Z'), 'date'),
    opened: answer('2026-12-27T11:00', 'time'),
    counts: answer([4, 5], 'number'),
    notes: answer(['One, two'], 'text'),
    tidy: answer(2, 'starrating'),
    double: answer(6, 'formula'),
    day: answer('Monday', 'text'),
  };
  // The tests below expect 2 points for a star: 5 stars give 10 and reach the minimum of 6, 1 star
  // gives 2 and does not.
  const scoring = [
    { title: 'Score', isActive: true, selectedFields: [{ name: 'tidy', type: 'starrating' }], tidy: 2, total: 10, minValue: 6 },
  ];
  const form = { ownerRef: 'office', baseLanguage: 'en', slides: [{ items }], scoring };
  // Only `a` belongs to a finished mission, so correcting it goes through the mission, while `b`
  // and `c` are written straight to `missiondatas`. `d` answers another campaign, which makes its
  // id unknown to an import for `window`.
  await backend.fill({
    missions: [entry('done', { descriptionRef: 'window', ownerRef: 'seller', status: 'finished' })],
    missiondescriptions: [entry('window', form), entry('other', {})],
    translations: [
      entry('labels', { key: 'LABELS_F1', en: 'How many labels?', fr: 'Combien ?' }),
      entry('sunny', { key: 'SUNNY_F2', en: 'Sunny', fr: 'Soleil' }),
      entry('rain', { key: 'RAIN_F2', en: 'Rain', fr: 'Pluie' }),
    ],
    missiondatas: ['a', 'b', 'c']
      .map((_id) => entry(_id, _id === 'a' ? { ...answers, missionRef: 'done' } : answers))
      .concat(entry('d', { missiondescriptionRef: 'other' })),
  });
});
afterAll(() => backend.stop());

/**
 * Asks for the job again until its progress reaches 1. A job that is already done in the first
 * reply is used as it is, without another request.
 */
async function finished(who: 'office' | 'seller', job: { _id: string; progress: number }) {
  let answer = job;
  while (answer.progress < 1) answer = (await backend.call(who, 'GET', `/public/jobs/${job._id}`)).body;
  return (answer as unknown as { data: { output: { data?: { url: string }; errors?: object[] } } }).data.output;
}

/**
 * The multipart body is written by hand: the empty line ends the headers of the part, and the
 * boundary `x` has to be the same in the content type, the opening line and the closing line.
 */
function send(who: 'office' | 'seller', sheet: string) {
  const head = '--x\r\ncontent-disposition: form-data; name="file"; filename="rows.csv"\r\n\r\n';
  const type = { 'content-type': 'multipart/form-data; boundary=x' };
  return backend.call(who, 'POST', `/public/missiondatas/import${ADDRESS}`, Buffer.from(`${head}${sheet}\r\n--x--\r\n`), type);
}

it('gives the answers out in the words of the form, and takes back what was corrected', async () => {
  const { body } = await backend.call('office', 'POST', `/public/missiondatas/export${ADDRESS}`, { type: 'csv' });
  const { data } = await finished('office', body);
  const file = await backend.call('office', 'GET', new URL(data!.url).pathname);
  const text = String(file.body);
  const [rows] = await readSheetRows(new TextEncoder().encode(text));
  // A comma inside an answer puts that answer in quotes, because `, ` also separates several
  // answers in one cell. `validated: false` becomes `Rejected`, and the score is empty since the
  // record has none yet.
  expect(rows!.slice(0, 2)).toEqual([
    [
      '_id',
      'address',
      'userDisplayname',
      'date',
      'validated',
      'score',
      'How many labels?',
      'How is the weather?',
      'What did you clean?',
      'The entrance',
      'Checked on',
      'Opened at',
      'Counts',
      'Notes',
      'Tidy',
      'Double',
      'Date',
      'time_zone',
    ],
    [
      ...[
        'a',
        'Lyon',
        undefined,
        undefined,
        'Rejected',
        undefined,
        '3',
        'Rain',
        'Floor, "Shelves, high"',
        'a.jpg',
        '2027-01-05',
        '11:00',
      ],
      ...['4, 5', '"One, two"', '2', '6', 'Monday', 'Europe/Paris'],
    ],
  ]);
  // Giving the export back untouched must change nothing: every cell has to be read as the value
  // that is stored, so that `correct` finds no changes and returns before it writes.
  const before = backend.database.collection('missiondatas').all();
  expect((await finished('office', (await send('office', text)).body)).errors).toEqual([]);
  expect(backend.database.collection('missiondatas').all()).toEqual(before);

  // In the row of `a`, `sunny` is found despite its lower case, and `Ceiling` passes because that
  // question allows other answers. Each later row has one mistake of a different kind; the photo
  // `a.jpg` is accepted only because it is what the record already holds.
  const corrected = [
    '_id;How many labels?;How is the weather?;What did you clean?;The entrance',
    'a;12;sunny;Windows, Ceiling;a.jpg',
    'b;3;Snow;Floor;a.jpg',
    'c;;Rain;Floor;a.jpg',
    'd;1;;;',
    'c;3;Rain;"Floor, ""Shelves, high""";b.jpg',
  ].join('\n');
  const { errors } = await finished('office', (await send('office', corrected)).body);
  const refusal = (row_number: number, message: string, column: string, value: string) => ({
    row_number,
    message,
    data: { column, value },
  });
  // Row numbers count the heading as row 1, so `b`, at index 1 of the data, is reported as 1 + 2 =
  // 3.
  expect(errors).toEqual([
    refusal(3, 'IMPORTUNKNOWN', 'How is the weather?', 'Snow'),
    refusal(4, 'IMPORTMISSING', 'How many labels?', ''),
    refusal(5, 'IMPORTUNKNOWN', '_id', 'd'),
    refusal(6, 'IMPORTNOTCHANGEABLE', 'The entrance', 'b.jpg'),
  ]);
  const valuesOf = (id: string) => {
    const { labels, weather, cleaned, photo } = backend.database.collection('missiondatas').get(id) as never as Record<
      string,
      { value: unknown }
    >;
    return [labels, weather, cleaned, photo].map((answer) => answer!.value);
  };
  expect(valuesOf('a')).toEqual([12, '%SUNNY_F2%', ['Windows', 'Ceiling'], ['a.jpg']]);
  // `Floor` alone would have been a valid correction, but `Snow` in the same row holds back the
  // whole row.
  expect(valuesOf('b')).toEqual([3, '%RAIN_F2%', ['Floor', 'Shelves, high'], ['a.jpg']]);
});

it('reads days as spreadsheets write them anew, and times that are the same everywhere', async () => {
  // Days are read with the day first: 05/01/2027 is 5 January, and a midnight after the date does
  // no harm. 31 February does not exist, and 12/30/2026 is refused rather than read with the month
  // first.
  const sheet = '_id;Checked on;Opened at\na;05/01/2027;9:15\nb;06/02/2027 00:00;11:00\nc;31/02/2027;11:00\nc;12/30/2026;11:00';
  const { errors } = await finished('office', (await send('office', sheet)).body);
  expect(errors).toMatchObject([4, 5].map((row_number) => ({ row_number, message: 'IMPORTDATE' })));
  const stored = (id: string) => backend.database.collection('missiondatas').get(id);
  expect(stored('a')).toMatchObject({ checked: { value: new Date('2027-01-04T23:00Z') }, opened: { value: '2026-12-27T09:15' } });
  expect(stored('b')).toMatchObject({ checked: { value: new Date('2027-02-05T23:00Z') }, opened: { value: '2026-12-27T11:00' } });
});

it('keeps to what the form allows, reads each of several answers, and calculates anew', async () => {
  // A comma with a space after it separates answers, one without is a decimal comma: `4,5, 6`
  // means 4.5 and 6. Both rows of `b` break a limit, 10 being above the maximum of 9 and 6 above
  // the five stars. `a` comes twice to show that the later row wins.
  const sheet = [
    '_id;How many labels?;Counts;Notes;Tidy;Double',
    'a;7;4,5, 6;"""One, two"", Three";5;6',
    'b;8;4, 10;;2;6',
    'b;8;4, 5;;6;6',
    'a;9;4,5, 6;"""One, two"", Three";5;6',
  ].join('\n');
  const { errors } = await finished('office', (await send('office', sheet)).body);
  expect(errors).toMatchObject([
    { row_number: 3, message: 'IMPORTNOTALLOWED', data: { column: 'Counts', value: '4, 10' } },
    { row_number: 4, message: 'IMPORTNOTALLOWED', data: { column: 'Tidy', value: '6' } },
    // This column was called so before the labels changed.
    { row_number: 1, message: 'IMPORTNOTREAD', data: { column: 'Double' } },
  ]);
  // `double` follows the labels of the last row, 9 * 2 = 18, and not the 6 that the sheet gives
  // for it.
  expect(backend.database.collection('missiondatas').get('a')).toMatchObject({
    counts: { value: [4.5, 6] },
    notes: { value: ['One, two', 'Three'] },
    tidy: { value: 5 },
    double: { value: 18 },
  });
  // Only sellers were asked whether it is tidy. Nobody has judged it.
  for (const name of ['missions', 'missiondatas'])
    expect(backend.database.collection(name).get(name === 'missions' ? 'done' : 'a')).toMatchObject({
      score: { value: 10 },
      validated: true,
    });
  await finished('office', (await send('office', '_id;Tidy\na;1')).body);
  const corrected = backend.database.collection('missions').get('done')!;
  // One star brings the score down from 10 to 2, below the minimum of 6, so the approval that came
  // with the 10 has to go as well.
  expect([corrected['score'], corrected['validated']]).toEqual([expect.objectContaining({ value: 2 }), undefined]);
  // The 8 labels of both refused rows were never stored, so the formula still gives 3 * 2.
  expect(backend.database.collection('missiondatas').get('b')).toMatchObject({ labels: { value: 3 }, double: { value: 6 } });
});

it('takes nothing from who only reads the campaign', async () => {
  // The upload itself is refused, so there is no job to wait for.
  expect((await send('seller', '_id;How many labels?\na;99')).status).toBe(403);
  expect(backend.database.collection('missiondatas').get('a')).not.toMatchObject({ labels: { value: 99 } });
});

it('speaks the language of the form, and writes money in the currency of the company', async () => {
  const tenants = backend.database.collection('tenants');
  await backend.fill({ currencies: [{ _id: 'GBP', symbol: '£' }] });
  await tenants.put([{ ...tenants.get('garden')!, currency: 'GBP' }]);
  // The campaign is passed in without being stored. Its base language picks the French words, yet
  // the price keeps its decimal point.
  const { key, price } = sheetWords(backend, 'garden', entry('french', { baseLanguage: 'fr' }));
  expect([key('ZUVEXAYES'), key('VALIDATED'), price(7.49)]).toEqual(['Oui', 'Validée', '7.49 £']);
});
