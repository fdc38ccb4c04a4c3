/*
 * Sends sheets through a running test backend as a client would, waits for the job to end, and
 * compares both the errors in its output and the records in the database. All tests share one
 * backend that is started once and not emptied in between, so records pile up and the order of the
 * tests matters: the role Seller, for instance, is filled in by one test and used by later ones.
 * Tests therefore pick out their own records by title, user name or id, or count before and after.
 * Row numbers are those of a spreadsheet: the headings are row 1 and the first record is row 2.
 */
import type { LongRunningJob } from '@contract/wire';
import { CFB } from '@e965/xlsx';
import { type PersonName, type TestBackend, acl, startTestBackend } from '../../testing/test-backend';

let backend: TestBackend;
// Only code is required in the dataset keys, and its four fields have four different types, so
// that one sheet can try them all. The type kiosk is there for the stores of later tests.
beforeAll(async () => {
  backend = await startTestBackend();
  const slides = [
    {
      title: 'GENERAL',
      items: [
        { name: 'code', title: 'Code', type: 'text', required: true },
        { name: 'count', title: 'Count', type: 'number' },
        { name: 'day', title: 'Day', type: 'date' },
        { name: 'sold', title: 'Sold', type: 'toggle' },
      ],
    },
  ];
  await backend.fill({
    custommodels: [
      { _id: 'keys', name: 'keys', title: 'Keys', group: ['all'], slides, _tenantRef: 'garden', _acl: acl(['all']) },
    ],
    locationtypes: [{ _id: 'kiosk', title: 'Kiosk', _tenantRef: 'garden', _acl: acl(['all']) }],
  });
});
afterAll(() => backend.stop());

/**
 * Writes the multipart body by hand: the opening boundary, the headers, an empty line, the content
 * and the closing boundary. The content goes in as bytes, so a binary file arrives unchanged. The
 * file is called rows.csv whatever it holds, so only its bytes can tell a workbook from a text.
 */
function sendFile(who: PersonName, path: string, content: string | Buffer) {
  const head = '--x\r\ncontent-disposition: form-data; name="file"; filename="rows.csv"\r\n\r\n';
  const payload = Buffer.concat([Buffer.from(head), Buffer.from(content), Buffer.from('\r\n--x--\r\n')]);
  return backend.call(who, 'POST', path, payload, { 'content-type': 'multipart/form-data; boundary=x' });
}

/**
 * Makes a compound file with the two streams that a workbook with a password has, and without any
 * readable sheet. The import has to tell it from plain rubbish: the answer is SHEETPROTECTED here,
 * and SHEETUNREADABLE for bytes that are no sheet.
 */
function lockedBook(): Buffer {
  const file = CFB.utils.cfb_new();
  const version = Buffer.from([4, 0, 4, 0, 0x40, 0, 0, 0]);
  const about = '<encryption><keyData keyBits="256"/></encryption>';
  CFB.utils.cfb_add(file, '/EncryptionInfo', Buffer.concat([version, Buffer.from(about)]));
  CFB.utils.cfb_add(file, '/EncryptedPackage', Buffer.alloc(100));
  return CFB.write(file, { type: 'buffer' }) as Buffer;
}

/** Imports a sheet and answers the job once it has ended. */
async function importSheet(who: PersonName, path: string, text: string | Buffer): Promise<LongRunningJob> {
  const started = await sendFile(who, `/public/${path}`, text);
  // A refused upload has no job to wait for, so the body of the refusal comes back as it is.
  // Whoever needs its status calls sendFile instead.
  if (started.status !== 200) return started.body as LongRunningJob;
  for (;;) {
    const { body } = await backend.call(who, 'GET', `/public/jobs/${(started.body as LongRunningJob)._id}`);
    // A progress of 1 is the only way out of the loop. It has no limit of its own, so a job that
    // never gets there is ended by the time limit of the test.
    if ((body as LongRunningJob).progress === 1) return body as LongRunningJob;
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
}
/**
 * Reads straight from the database, without a caller, and so also shows records that the person
 * who imports might not see. It covers the company garden only; the test with paper asks the
 * database itself.
 */
const all = (name: string) => backend.database.collection(name).all('garden');

it('takes the good rows of a dataset, and names the bad ones as the spreadsheet does', async () => {
  // Row 3 has no code and row 5 has a word for a number. The empty row 4 is no error, but it
  // counts, or else the word would be reported in row 4. Rows 2 and 6 are good and get in although
  // their neighbours fail.
  const sheet = 'Code;Count;Day;Sold\n007;3;2026-02-03;TRUE\n;4;;\n\n008;many;;\n009;;;no';
  const target = 'custom-model-instances/import?custom_model_id=keys&time_zone=Asia/Tokyo';
  const { data } = await importSheet('admin', target, sheet);
  expect(data?.output?.errors).toEqual([
    { row_number: 3, message: 'IMPORTMISSING', data: { column: 'Code', value: '' } },
    { row_number: 5, message: 'IMPORTNUMBER', data: { column: 'Count', value: 'many' } },
  ]);
  // The zeros of 007 stay because code is a text. The day begins at midnight in the time zone of
  // the request: 3 February in Tokyo is 15:00 on 2 February in UTC. An empty count in row 6 is no
  // error, as only code is required.
  expect(all('custommodelinstances')).toMatchObject([
    {
      code: '007',
      count: 3,
      day: new Date('2026-02-03T00:00:00+09:00'),
      sold: true,
      custommodelRef: 'keys',
      _acl: acl(['all'], 'admin'),
    },
    { code: '009', sold: false },
  ]);
});

it('copies the rows of another dataset or list, and leaves them as they are there', async () => {
  const copy = { _id: 'keys2', name: 'keys2', group: ['all'], _tenantRef: 'garden', _acl: acl(['all']) };
  await backend.fill({ custommodels: [{ ...copy, slides: [{ items: [{ name: 'code', title: 'Code', type: 'text' }] }] }] });
  // This id belongs to a row of the dataset keys, but the sheet goes to keys2. It must not change
  // or move the record in keys: a new one arises in keys2 with the code 070. The second id belongs
  // to no record and gives a new one as well.
  const row = all('custommodelinstances').find(({ code }) => code === '007')!;
  const sheet = `_id;Code\n${row._id};070\n5f0000000000000000000001;071`;
  const { data } = await importSheet('admin', 'custom-model-instances/import?custom_model_id=keys2', sheet);
  expect(data?.output?.errors ?? []).toEqual([]);
  // Each code is paired with its dataset, since a code alone would not show whether 007 had been
  // moved from one to the other.
  const codes = all('custommodelinstances').map(({ custommodelRef, code }) => [custommodelRef, code]);
  expect(codes).toEqual(expect.arrayContaining([['keys', '007'], ['keys2', '070'], ['keys2', '071']])); // prettier-ignore
});

it('finds the place of a store by its address, and changes the one that a row names', async () => {
  // The quotes keep the comma of an address inside its cell. Row 3 fails by its address alone,
  // while row 4 has two faults and both are reported, so that one look at the answer is enough to
  // correct the row. Neither of the two leaves a store behind.
  const sheet =
    'title,address,group,type,tags\nQuay,"1 Quai, Lyon",all,kiosk,"new, big"\nNowhere,"Xyzzy",all,,\nHall,"Xyzzy",all,tent,';
  const { data } = await importSheet('admin', 'locations/import', sheet);
  expect(data?.output?.errors).toMatchObject([
    { row_number: 3, message: 'IMPORTADDRESS' },
    { row_number: 4, message: 'IMPORTNOTTHERE', data: { column: 'type', value: 'tent' } },
    { row_number: 4, message: 'IMPORTADDRESS' },
  ]);
  const [store] = all('locations');
  expect(store).toMatchObject({ title: 'Quay', typeRef: 'kiosk', tags: ['new', 'big'], _tenantRef: 'garden' });
  // The longitude comes first, then the latitude. Rounding leaves room for small differences in
  // where the address is placed.
  expect((store!['_geoloc'] as number[]).map(Math.round)).toEqual([5, 46]);
  // The fields that the company adds to its stores stand in columns of the same sheet.
  const slides = [{ items: [{ name: 'leaseArea', title: 'Area in m²', type: 'number' }] }];
  // A model that extends Location adds a field to the stores themselves. The sheet names it by its
  // title, Area in m², and the value ends up in the store under the name leaseArea.
  await backend.fill({ custommodels: [{ _id: 'lease', _tenantRef: 'garden', name: 'lease', isExtended: true, extends: 'Location', slides }] }); // prettier-ignore
  await importSheet('admin', 'locations/import', `_id,title,address,Area in m²\n${store!._id},Quay 2,"1 Quai, Lyon",80`);
  // One store is left, not two: the id decides which one is meant, even though the title in the
  // row is new.
  expect(all('locations')).toMatchObject([{ _id: store!._id, title: 'Quay 2', leaseArea: 80 }]);
});

it('takes the regions of stores by the words that their list shows', async () => {
  await backend.fill({ locations: [{ _id: 'hall', _tenantRef: 'garden', title: 'Market hall', _acl: acl(['all']) }] });
  // The headings are words, not field names: Country fills level1, and Région or Region fills
  // level2, with or without the accent. The store is found by its title.
  const { data } = await importSheet('admin', 'hierarchy/import', 'Store,Country,Région\nMarket hall,France,Rhône');
  expect(data?.output?.errors ?? []).toEqual([]);
  expect(all('hierarchy')).toMatchObject([{ locationRef: 'hall', level1: 'France', level2: 'Rhône' }]);
  // A store is in one region: the next sheet moves it.
  await importSheet('admin', 'hierarchy/import', 'Store,Country,Region\nMarket hall,France,Savoie\nMarket hall,France,Alps');
  // Both rows of the second sheet name the same store. They are taken in their order and the last
  // one stays, so Savoie gives way to Alps and there is still one record.
  expect(all('hierarchy')).toMatchObject([{ locationRef: 'hall', level2: 'Alps' }]);
});

it('brings people to the groups that a row names, else to that of their store, which names its own', async () => {
  // Open and North have one group each, Both has two, and None has an empty cell. That makes row 5
  // fail, and the other three stores serve the people below.
  const stores = 'title,address,group\nOpen,"1 Quai, Lyon",all\nNorth,"2 Quai, Lyon",north\nBoth,"1 Quai, Lyon","all, north"\nNone,"1 Quai, Lyon",'; // prettier-ignore
  const { data: added } = await importSheet('admin', 'locations/import', stores);
  expect(added?.output?.errors).toMatchObject([{ row_number: 5, message: 'IMPORTMISSING', data: { column: 'group' } }]);
  const readers = (title: string) => all('locations').find((store) => store['title'] === title)?._acl?.groups.r;
  expect([readers('Open'), readers('North')]).toEqual([['all'], ['north']]);
  await backend.fill({ aclRole: [{ _id: 'selling', title: 'Seller', roleType: 'STORE', _tenantRef: 'garden' }] });
  // A restart may come at any moment: whoever is there has his groups and his role.
  const atOnce: unknown[] = [];
  // Listens for new users only, those with an after and no before, and notes what is known of them
  // at that very moment. Role and groups therefore have to be there with the first write: giving
  // them in a second step would make this list show false.
  backend.database.onChange('user', ({ before, after }) => {
    if (after && !before) atOnce.push([after['role'], backend.caller(after._id)?.groups.includes('north-1')]);
  });
  // Nobody reads the column Shoes. It is reported once, at the headings in row 1, and does not
  // keep Eve from being added.
  const sheet = 'username,firstName,role,store,groups,Shoes\neve,Eve,seller,Open,north-1,38';
  const { data } = await importSheet('admin', 'user/import', sheet);
  expect(data?.output?.errors).toEqual([{ row_number: 1, message: 'IMPORTNOTREAD', data: { column: 'Shoes' } }]);
  expect(atOnce).toEqual([['STORE', true]]);
  const eve = all('user').find(({ username }) => username === 'eve')!;
  // The row names north-1, so the group of the store is not what decides. The list also holds the
  // role and the groups north and all, which the row does not name.
  expect(eve).toMatchObject({
    role: 'STORE',
    locationRef: all('locations').find((store) => store['title'] === 'Open')!._id,
    _acl: { groups: { r: ['selling', 'north-1', 'north', 'all'] } },
  });
  expect(backend.caller(eve._id)?.groups).toContain('north');
  // Head office is often among the groups of a store: nobody gets there by chance.
  const { data: refused } = await importSheet('admin', 'user/import', 'username,role,store\nliv,Seller,North\nrob,Seller,Both');
  expect(refused?.output?.errors).toMatchObject([{ row_number: 3, message: 'IMPORTMISSING', data: { column: 'groups' } }]);
  const liv = all('user').find(({ username }) => username === 'liv')!;
  expect(backend.caller(liv._id)?.groups).toEqual(expect.arrayContaining(['north']));
});

it('asks for the group of a store where there is a choice', async () => {
  // The same sheet without a column for groups is sent by three people. For stranger the store
  // simply gets paper-all, while admin and operator have to say which group they mean and get the
  // missing column reported at row 1.
  const send = async (who: PersonName) =>
    (await importSheet(who, 'locations/import', 'title,address\nAlone,"1 Quai, Lyon"')).data?.output?.errors;
  const missing = { row_number: 1, message: 'IMPORTNOCOLUMN', data: { column: 'Groups' } };
  expect([await send('stranger'), await send('admin'), await send('operator')]).toEqual([[], [missing], [missing]]);
  expect(backend.database.collection('locations').all('paper')).toMatchObject([{ title: 'Alone', group: ['paper-all'] }]);
});

it('changes what was changed in a sheet, each field by its kind, and names the columns that nobody reads', async () => {
  const entry = (_id: string, more: object) => ({ _id, _tenantRef: 'garden', _acl: acl(['all']), group: ['all'], ...more });
  const tea = { title: 'Tea', price: 9.9, outofstock: false, tags: ['dry', 'a, b'], image: { _filename: 'tea.jpg' } };
  await backend.fill({
    products: [entry('tea', tea)],
    locations: [entry('bay', { title: 'Bay', address: '1 Quai, Lyon', _geoloc: [4, 45], typeRef: 'kiosk', contactemail: 'b@a.b', publicTitle: 'B' })], // prettier-ignore
  });
  // The price 1 012,5 has a space between thousands and a decimal comma, and becomes 1012.5. In
  // the tags, doubled quotes stand for one, so the cell reads dry, "c, d" and gives two tags, the
  // second with a comma inside. The image is written as JSON and comes back as the object it was.
  // Cocoa has no id and becomes a new product.
  const rows = [
    '_id;title;price;outofstock;tags;image;ownerRef',
    'tea;Green tea;"1 012,5";TRUE;"dry, ""c, d""";"{""_filename"":""tea.jpg""}";me',
    ';Cocoa;3;no;sweet;;',
  ];
  const { data } = await importSheet('admin', 'products/import', rows.join('\n'));
  expect(data?.output?.errors).toEqual([{ row_number: 1, message: 'IMPORTNOTREAD', data: { column: 'ownerRef' } }]);
  expect(all('products')).toMatchObject([
    { ...tea, title: 'Green tea', price: 1012.5, outofstock: true, tags: ['dry', 'c, d'] },
    { title: 'Cocoa', price: 3, outofstock: false, tags: ['sweet'] },
  ]);
  // Semicolons part the cells here, so the address needs no quotes around its comma.
  const sheet = '_id;title;address;typeRef;contactemail;publicTitle;Remarks\nbay;Bay;1 Quai, Lyon;;;Bay Café;x';
  const { data: stores } = await importSheet('admin', 'locations/import', sheet);
  expect(stores?.output?.errors).toMatchObject([{ message: 'IMPORTNOTREAD', data: { column: 'Remarks' } }]);
  // In a row that names its record by id, an empty cell empties the field: the type and the mail
  // address become null. The address is the same as before, so the position [4, 45] stays and is
  // not looked up again.
  const bay = { title: 'Bay', typeRef: null, contactemail: null, publicTitle: 'Bay Café', _geoloc: [4, 45] };
  expect(backend.database.collection('locations').get('bay')).toMatchObject(bay);
});

it('refuses a sheet that is too large, and does not cut it', async () => {
  // Fills 51 MiB with one short row, repeated. The refusal answers the upload itself with status
  // 400, before there is a job, which is why the test uses sendFile and not importSheet.
  const sheet = Buffer.alloc(51 * 1024 ** 2, '008;4;;\n');
  const { status, body } = await sendFile('admin', '/public/custom-model-instances/import?custom_model_id=keys', sheet);
  expect([status, body.error.message]).toEqual([400, 'SHEETTOOLARGE']);
});

it('finds the records that a row names by what they are called, also those of the rows above', async () => {
  const entry = (_id: string, title: string) => ({ _id, title, _tenantRef: 'garden', _acl: acl(['all']), group: ['all'] });
  await backend.fill({
    aclRole: [{ ...entry('leading', 'Leader'), roleType: 'MANAGER' }],
    catalogs: [entry('larder', 'Larder')],
  });
  const refused = async (path: string, sheet: string) => (await importSheet('admin', path, sheet)).data?.output?.errors;
  const unknown = (row_number: number, column: string, value: string) => ({ row_number, message: 'IMPORTNOTTHERE', data: { column, value } }); // prettier-ignore
  expect(await refused('groups/import', 'title,groups\nIsles,all\nUnst,isles\nLost,Nowhere\n,all')).toEqual([
    unknown(4, 'groups', 'Nowhere'),
    { row_number: 5, message: 'IMPORTMISSING', data: { column: 'title', value: '' } },
  ]);
  // Isles comes into being with row 2 and is already found by row 3, under the name isles in small
  // letters. What gets stored is its id, not the name.
  const [isles, unst] = ['Isles', 'Unst'].map((title) => all('groups').find((group) => group['title'] === title)!);
  expect([isles!['groups'], unst!['groups']]).toEqual([['all'], [isles!._id]]);

  expect(await refused('user/import', 'username,aclRoleRef\nfay,leader\ngil,Boss')).toEqual([unknown(3, 'aclRoleRef', 'Boss')]);
  const fay = () => all('user').find(({ username }) => username === 'fay')!;
  // The sheet names only the role Leader, found although written small. The field role is taken
  // from the roleType of that record, so it is MANAGER.
  expect(fay()).toMatchObject({ role: 'MANAGER', aclRoleRef: 'leading' });
  expect(await refused('user/import', `_id,aclRoleRef\n${fay()._id},Seller`)).toEqual([]);
  // Another aclRoleRef brings the other roleType along. If role stayed MANAGER here, the two
  // fields would contradict each other.
  expect(fay()).toMatchObject({ role: 'STORE', aclRoleRef: 'selling' });
  expect(await refused('products/import', 'title,catalogRef\nOats,larder\nRye,Loft')).toEqual([unknown(3, 'catalogRef', 'Loft')]);
  expect(all('products').find(({ title }) => title === 'Oats')).toMatchObject({ catalogRef: 'larder' });
});

it('refuses a name that several have, and the ids of another company', async () => {
  const entry = (_id: string, title: string) => ({ _id, title, _tenantRef: 'garden', _acl: acl(['all']), group: ['all'] });
  // This group belongs to the company paper, while the sheets are sent by somebody from garden.
  const foreign = { _id: '5f0000000000000000000002', title: 'West', _tenantRef: 'paper' };
  await backend.fill({
    groups: [entry('paris1', 'Paris'), entry('paris2', 'Paris'), foreign],
    locations: [entry('opera1', 'Opera'), entry('opera2', 'Opera')],
  });
  const errorsOf = async (path: string, sheet: string) => (await importSheet('admin', path, sheet)).data?.output?.errors;
  const refused = (row_number: number, message: string, column: string, value: string) => ({ row_number, message, data: { column, value } }); // prettier-ignore
  expect(await errorsOf('user/import', 'username,store,groups\nmia,Opera,\nned,opera2,paris\nola,opera2,paris2')).toEqual([
    refused(2, 'IMPORTSEVERAL', 'store', 'Opera'),
    refused(3, 'IMPORTSEVERAL', 'groups', 'paris'),
  ]);
  // Two stores are called Opera and two groups Paris, so names alone do not tell which is meant,
  // and the rows of mia and ned are refused as a whole. Ola names both by id and is the only one
  // added.
  expect(all('user').filter(({ locationRef }) => locationRef === 'opera2')).toMatchObject([{ username: 'ola' }]);
  // An id from another company is refused with IMPORTNONAME and not put into the record. The row
  // below names a group of its own company and is taken.
  expect(await errorsOf('groups/import', `title,groups\nSuburbs,${foreign._id}\nSuburbs,paris1`)).toEqual([
    refused(2, 'IMPORTNONAME', 'groups', foreign._id),
  ]);
  // A price list whose catalogue nobody can tell lacks no titles.
  await backend.fill({ catalogs: [entry('fair1', 'Fair'), entry('fair2', 'Fair')] });
  expect(await errorsOf('products/import', 'reference,catalogRef,price\n77,Fair,2')).toEqual([
    refused(2, 'IMPORTSEVERAL', 'catalogRef', 'Fair'),
  ]);
});

// The same characters mean different numbers. Between commas, 1,250 is 1250, but 4,5 is 4.5 and
// 0,125 stays below one. Between semicolons, 1,250 is 1.25. A dot depends on the rest of the
// column: beside 2.980,20 the value 1.250 is 1250, while beside 1.25 the value 2.980 is 2.98.
it.each([
  ['commas', 'title,price\nA,"1,250"\nB,"12,345.50"\nC,"4,5"\nD,"0,125"', [1250, 12_345.5, 4.5, 0.125]],
  ['semicolons', 'title;price\nA;1,250\nB;12,345.50\nC;1 250,5\nD;3.25', [1.25, 12_345.5, 1250.5, 3.25]],
  ['semicolons, with a decimal comma', 'title;price\nA;2.980,20\nB;1.250\nC;1.250.000\nD;3.25', [2980.2, 1250, 1_250_000, 3.25]],
  ['semicolons, with decimal dots', 'title;price\nA;2.980\nB;1.25\nC;3\nD;12', [2.98, 1.25, 3, 12]],
])('reads the commas of numbers as a file means them whose cells are parted by %s', async (_, sheet, prices) => {
  // Products of earlier tests are still there. Their ids are noted first, so that only the prices
  // of this sheet are compared, in the order of its rows.
  const before = new Set(all('products').map(({ _id }) => _id));
  expect((await importSheet('admin', 'products/import', sheet)).data?.output?.errors).toEqual([]);
  expect(all('products').flatMap(({ _id, price }) => (before.has(_id) ? [] : price))).toEqual(prices);
});

it('refuses numbers and dates that can mean two things, unless others in their column tell', async () => {
  const send = async (...rows: string[]) => {
    const target = 'custom-model-instances/import?custom_model_id=keys';
    const { data } = await importSheet('admin', target, ['Code;Count;Day', ...rows.map((row) => `c;${row}`)].join('\n'));
    return data?.output?.errors;
  };
  const [number, date] = [{ message: 'IMPORTNUMBER' }, { message: 'IMPORTDATE' }];
  // Nothing else in the column tells whether 1.099 is about one or about a thousand, and 12 does
  // not help. The row is refused and not guessed at.
  expect(await send('1.099;02/01/2027', '12;')).toMatchObject([{ row_number: 2, ...number }]);
  // Here 2.5 shows that a dot starts the decimals, and 25/01/2027 can only have the day first.
  // That settles both cells of the first row.
  expect(await send('1.099;02/01/2027', '2.5;25/01/2027')).toEqual([]);
  // 1.250.000 settles the numbers, as its dots can only part thousands. The date 01/25/2027 does
  // not help in the same way: it is refused itself, and so is the one above it.
  expect(await send('1.099;02/01/2027', '1.250.000;01/25/2027')).toMatchObject([date, date]);
});

it('brings new products to the groups of their catalogue, otherwise also to those above whoever imports them', async () => {
  await backend.fill({
    catalogs: [{ _id: 'harvest', title: 'Harvest', _tenantRef: 'garden', _acl: acl(['north']), group: ['north'] }],
  });
  const sheet = 'title;catalogRef\nScythe;Harvest\nSickle;';
  expect((await importSheet('manager', 'products/import', sheet)).data?.output?.errors).toEqual([]);
  const groupOf = (name: string) => all('products').find(({ title }) => title === name)?.group;
  // Scythe gets the group of its catalogue and no other. Sickle has no catalogue, so its groups
  // come from the manager who imports it: north, and all above it.
  expect([groupOf('Scythe'), groupOf('Sickle')]).toEqual([['north'], ['all', 'north']]);
});

it('takes columns and choices by the words that the form shows, in each language of the client', async () => {
  await backend.fill({
    catalogs: [{ _id: 'cellar', title: 'Cellar', _tenantRef: 'garden', _acl: acl(['all']), group: ['all'] }],
  });
  const errorsOf = async (path: string, sheet: string) => (await importSheet('admin', path, sheet)).data?.output?.errors;
  // Weight is the one heading that fits no field. Prix is French among English headings and is
  // still taken as the price.
  const weight = { row_number: 1, message: 'IMPORTNOTREAD', data: { column: 'Weight' } };
  expect(await errorsOf('products/import', 'Catalogue;Title;Reference;Prix;Weight\nCellar;Perry;0123;4,5;8')).toEqual([weight]);
  const perry = all('products').find(({ title }) => title === 'Perry');
  expect(perry).toMatchObject({ catalogRef: 'cellar', reference: '0123', price: 4.5 });
  const people = 'User name;Language;Role\nhal;French;Seller\nida;Klingon;Seller';
  const klingon = { row_number: 3, message: 'IMPORTUNKNOWN', data: { column: 'Language', value: 'Klingon' } };
  expect(await errorsOf('user/import', people)).toEqual([klingon]);
  // The word French is stored as the code fr. Klingon is no choice of the form, so its row is
  // refused while this one gets in.
  expect(all('user').find(({ username }) => username === 'hal')).toMatchObject({ language: 'fr', role: 'STORE' });
});

// prettier-ignore
it.each([
  ['without the columns that it needs', 'locations/import', 'name\nQuay', ['Title', 'Address', 'Groups'].map((column) => ({ message: 'IMPORTNOCOLUMN', data: { column } }))],
  ['without rows', 'locations/import', 'title,address\n', [{ details: { key: 'SHEETEMPTY' } }]],
  ['behind a password', 'locations/import', lockedBook(), [{ details: { key: 'SHEETPROTECTED' } }]],
  ['that is no sheet', 'locations/import', Buffer.from([1, 0, 2]), [{ details: { key: 'SHEETUNREADABLE' } }]],
])('writes nothing of a file %s', async (_, path, text, errors) => {
  // Earlier tests have left stores behind, so the number before the import is what has to stay the
  // same.
  const before = all('locations').length;
  // The errors have two shapes. What concerns the file as a whole has a key in its details, while
  // missing columns have a message and the name of the column, and all three of them are reported
  // together.
  expect((await importSheet('admin', path, text)).data?.output?.errors).toMatchObject(errors);
  expect(all('locations')).toHaveLength(before);
});

it('writes nothing that the caller may not write, and looks for none of its addresses', async () => {
  const { data } = await importSheet(
    'seller',
    'locations/import',
    'title,address,group\nMine,"1 Quai, Lyon",all\nOther,Nowhere,all',
  );
  // An address that is looked up in vain gives IMPORTADDRESS. Both rows answer MAYNOTDOTHIS and
  // nothing else, so the right to write has to be checked before any address is looked up.
  const refused = { message: 'MAYNOTDOTHIS' };
  expect(data?.output?.errors).toMatchObject([refused, refused]);
  expect(all('locations').some(({ title }) => title === 'Mine')).toBe(false);
});

it('adds what is missing when the same sheet comes again, and nothing twice', async () => {
  const named = (collection: string, field: string, names: string[]) =>
    all(collection).flatMap((record) => (names.includes(String(record[field])) ? [record[field]] : []));
  const stores = 'title,address,group,type\nPier,"1 Quai, Lyon",all,\nDock,"1 Quai, Lyon",all,harbour';
  const people = 'username,store\nkim,\nlou,Dock';
  const send = async () => [
    (await importSheet('admin', 'locations/import', stores)).data?.output?.errors,
    (await importSheet('admin', 'user/import', people)).data?.output?.errors,
  ];
  // In the first round the type harbour does not exist, so Dock fails, and lou fails in the other
  // sheet because his store is not there. Once the type is filled in, the same two sheets go
  // through: the rows that failed are added, and Pier and kim are not added again.
  expect(await send()).toMatchObject([[{ row_number: 3 }], [{ row_number: 3 }]]);
  await backend.fill({ locationtypes: [{ _id: 'harbour', title: 'Harbour', _tenantRef: 'garden', _acl: acl(['all']) }] });
  expect(await send()).toEqual([[], []]);
  // Whoever has deleted a record gets it again.
  const pier = all('locations').find(({ title }) => title === 'Pier')!;
  // The third upload has the same bytes as the second and yet has work to do. A file must
  // therefore not be passed over as a whole because it has been here before.
  await backend.database.collection('locations').delete([pier._id]);
  expect(await send()).toEqual([[], []]);
  expect(named('user', 'username', ['kim', 'lou'])).toEqual(['kim', 'lou']);
  expect(named('locations', 'title', ['Pier', 'Dock']).sort()).toEqual(['Dock', 'Pier']);
});

describe('A sheet without ids that comes again', () => {
  // Takes only the records whose field starts with the given word, so each test sees its own and
  // not those of its neighbours.
  const own = (collection: string, field: string, start: string) =>
    all(collection).filter((record) => String(record[field]).startsWith(start));
  // Many tests below send the first sheet as admin and the next one as office: records are
  // recognised whoever has brought them in.
  const send = async (who: PersonName, path: string, rows: string[]) =>
    (await importSheet(who, `${path}/import`, rows.join('\n'))).data?.output?.errors;

  it('corrects products by their codes, also after a spreadsheet program has spoiled these', async () => {
    await backend.fill({
      catalogs: [{ _id: 'pantry', title: 'Pantry', _tenantRef: 'garden', _acl: acl(['all']), group: ['all'] }],
    });
    const head = 'title;reference;catalogRef;price;shortdescription';
    const rows = [
      'Jam A;0071234500000;Pantry;2;sweet',
      'Jam B;3760123456789;Pantry;3;',
      'Jam C;0201;Pantry;4;',
      'Jam D;;Pantry;5;',
    ];
    const jams = () =>
      own('products', 'title', 'Jam').map(({ reference, price, shortdescription: text }) => [reference, price, text]);
    expect(await send('admin', 'products', [head, ...rows])).toEqual([]);
    // Jam A and Jam C have lost their leading zeros and are still found. The rounded code of Jam B
    // no longer says which digits it had, so that row is refused. In Jam A the description is
    // empty, but this row is matched by its code and not by an id, and the word sweet stays.
    const spoiled = ['Jam A;71234500000;Pantry;2,5;', 'Jam B;3,76012E+12;Pantry;3;', 'Jam C;201;pantry;4;'];
    const rounded = { row_number: 3, message: 'IMPORTROUNDED', data: { column: 'reference', value: '3,76012E+12' } };
    expect(await send('office', 'products', [head, ...spoiled])).toEqual([rounded]);
    expect(jams()).toEqual([['0071234500000', 2.5, 'sweet'], ['3760123456789', 3, undefined], ['0201', 4, undefined], [undefined, 5, undefined]]); // prettier-ignore
    // With its id, the row of a rounded code is known.
    const [, second] = own('products', 'title', 'Jam');
    expect(await send('admin', 'products', ['_id;reference;price', `${second!._id};3,76012E+12;3,5`])).toEqual([]);
    // The price changes, but the rounded code from the sheet must not replace the full one in the
    // record.
    expect(jams()[1]).toEqual(['3760123456789', 3.5, undefined]);
    // A price list says nothing but codes and prices. What it cannot correct, it cannot add either.
    const untitled = { row_number: 3, message: 'IMPORTMISSING' };
    // The code 0201 is known and gets its new price. The code 0202 is new, and without a title
    // there is nothing to add, so row 3 is refused.
    expect(await send('office', 'products', ['reference;price', '0201;4,4', '0202;9'])).toMatchObject([untitled]);
    expect(jams().slice(2)).toEqual([['0201', 4.4, undefined], [undefined, 5, undefined]]); // prettier-ignore
    // Where all of them are new, the column is missing, and not a cell in each row.
    const unnamed = await send('office', 'products', ['reference;price', '0301;4', '0302;9']);
    expect(unnamed).toMatchObject([{ row_number: 1, message: 'IMPORTNOCOLUMN', data: { column: 'Title' } }]);
    // Zeros that were lost with the first sheet come back.
    expect(await send('admin', 'products', [head, 'Jam E;42;Pantry;1;'])).toEqual([]);
    // The number 42 was stored without its zeros. The code 0042 finds the same record and corrects
    // it, so one product is left.
    expect(await send('admin', 'products', [head, 'Jam E;0042;Pantry;1;'])).toEqual([]);
    expect(jams().slice(4)).toEqual([['0042', 1, undefined]]);
  });

  it('takes a row that several records fit for none of them, and a copied row for a new record', async () => {
    const head = 'title;reference';
    // Within one sheet, two products with the same code but different titles are both added. This
    // leaves two records that fit the code 900, and the next sheet can no longer tell them apart
    // by it.
    expect(await send('admin', 'products', [head, 'Tin A;900', 'Tin B;900'])).toEqual([]);
    const several = { message: 'IMPORTSEVERAL', data: { column: 'reference', value: '900' } };
    expect(await send('office', 'products', [head, 'Tin A;900'])).toMatchObject([several]);
    // In a sheet with an _id column, an empty id asks for a new record. Tin C is therefore added
    // although the code 900 is taken, while the other two rows name their records and change
    // nothing else.
    const [first, second] = own('products', 'title', 'Tin');
    expect(
      await send('admin', 'products', [`_id;${head}`, ';Tin C;900', `${first!._id};Tin A;900`, `${second!._id};Tin B;900`]),
    ).toEqual([]);
    expect(own('products', 'title', 'Tin').map(({ title }) => title)).toEqual(['Tin A', 'Tin B', 'Tin C']);
  });

  it('leaves alone what only has the same number', async () => {
    const head = 'title;reference;catalogRef';
    await backend.fill({ catalogs: [{ _id: 'cave', title: 'Cave', _tenantRef: 'garden', _acl: acl(['all']), group: ['all'] }] });
    expect(await send('admin', 'products', [head, 'Wine A;800;Cave', 'Wine B;801;Cave'])).toEqual([]);
    // Without a catalogue, a code under another title is not enough to change Wine A, so the row
    // is refused. With the catalogue Cave as well, the same row renames Wine A to Wine C. The next
    // row then means the record that this sheet has just changed, and is refused as well.
    const refused = (row_number: number, message: string, column: string, value: string) => ({ row_number, message, data: { column, value } }); // prettier-ignore
    expect(await send('office', 'products', ['title;reference', 'Wine C;800'])).toEqual([refused(2, 'IMPORTOTHERNAME', 'reference', '800')]); // prettier-ignore
    expect(await send('office', 'products', [head, 'Wine C;800;Cave', 'Wine D;800;Cave'])).toEqual([refused(3, 'IMPORTTWICE', 'reference', '800')]); // prettier-ignore
    expect(own('products', 'title', 'Wine').map(({ title }) => title)).toEqual(['Wine C', 'Wine B']);
    // A row was copied for a new product, with its id.
    const [, second] = own('products', 'title', 'Wine');
    // The first row with this id is taken. The second would overwrite it within the same sheet and
    // is refused, so Wine B keeps its title.
    expect(await send('admin', 'products', ['_id;title', `${second!._id};Wine B`, `${second!._id};Wine E`])).toEqual([refused(3, 'IMPORTTWICE', '_id', second!._id)]); // prettier-ignore

    const shop = 'title;address;group;clientid';
    expect(await send('admin', 'locations', [shop, 'Tent 1;1 Quai, Lyon;all;0301'])).toEqual([]);
    // The number is the same, but title and address are both different: this is another store, and
    // the row is refused. With the old address, as in the next sheet, the same number is enough to
    // rename Tent 1 to Tent 3.
    const other = await send('office', 'locations', [shop, 'Tent 2;2 Quai, Paris;all;0301']);
    expect(other).toEqual([refused(2, 'IMPORTOTHERNAME', 'clientid', '0301')]);
    expect(await send('office', 'locations', [shop, 'Tent 3;1 Quai, Lyon;all;0301'])).toEqual([]);
    expect(own('locations', 'title', 'Tent').map(({ title }) => title)).toEqual(['Tent 3']);
  });

  it('corrects stores by their number, groups by their place, and leaves a store where somebody has set it', async () => {
    const stores = (phone: string) => [
      'title;address;group;clientid;contactphone;placesearch',
      `Kiosk 1;1 Quai, Lyon;all;0201;${phone};Lyon`,
    ];
    expect(await send('admin', 'locations', stores('+33123456789'))).toEqual([]);
    const [kiosk] = own('locations', 'title', 'Kiosk');
    // Moves the store by hand, away from where its address would put it. The next import has the
    // same address and must leave this position alone.
    await backend.call('admin', 'PATCH', `/api/locations/${kiosk!._id}`, { _geoloc: [4, 45], isPlacedByTown: false });
    // The number has lost its zero and the phone its plus sign, as happens in a spreadsheet. The
    // store is still found, and both fields keep their full form.
    expect(
      await send(
        'office',
        'locations',
        stores('33123456789').map((row) => row.replace('0201', '201')),
      ),
    ).toEqual([]);
    expect(own('locations', 'title', 'Kiosk')).toMatchObject([
      { clientid: '0201', contactphone: '+33123456789', _geoloc: [4, 45] },
    ]);
    // One that is not on the map yet comes there.
    await backend.call('admin', 'PATCH', `/api/locations/${kiosk!._id}`, { _geoloc: null });
    expect(await send('office', 'locations', stores('33123456789'))).toEqual([]);
    expect(own('locations', 'title', 'Kiosk')).toMatchObject([{ _geoloc: [expect.closeTo(4.8, 0), expect.closeTo(45.7, 0)] }]);
    // Both groups are called Crew, but one has no group above it and the other stands under north.
    // Title and place together tell them apart, so the second round adds no third.
    const groups = ['title,groups', 'Crew,', 'Crew,north'];
    for (const who of ['admin', 'office'] as const) expect(await send(who, 'groups', groups)).toEqual([]);
    expect(own('groups', 'title', 'Crew').map((group) => group['groups'] ?? [])).toEqual([[], ['north']]);
  });

  it('corrects the figures of stores, and counts equal lines', async () => {
    await backend.fill({ locations: [{ _id: 'mart', _tenantRef: 'garden', title: 'Mart', _acl: acl(['all']) }] });
    // The lines differ in their value alone, and the value is just what a later sheet may correct.
    // The second line therefore goes to the second record: 20 becomes 25, and there are still two
    // figures.
    const line = (value: number) => `Mart;sales;${value};2026-02-03;daily;Tills`;
    const sheet = (...values: number[]) => ['location;category;value;reporting_date;value_frequency;title', ...values.map(line)];
    expect(await send('admin', 'salesdata', sheet(10, 20))).toEqual([]);
    expect(await send('office', 'salesdata', sheet(10, 25))).toEqual([]);
    expect(own('salesdata', 'title', 'Tills').map(({ value }) => value).sort()).toEqual([10, 25]); // prettier-ignore
  });
});

it('finds the oldest store of thousands by its name', async () => {
  // The date rises with the number, so Mill 0 is the one changed longest ago. A search that looked
  // only through the latest stores would miss it.
  const mill = (at: number) => ({
    _id: `mill${at}`,
    title: `Mill ${at}`,
    _lmt: new Date(at),
    _tenantRef: 'garden',
    _acl: acl(['all']),
  });
  await backend.fill({ locations: Array.from({ length: 2001 }, (_, at) => mill(at)) });
  const { data } = await importSheet('admin', 'user/import', 'username,store\njo,Mill 0');
  expect(data?.output?.errors).toEqual([]);
  expect(all('user').find(({ username }) => username === 'jo')).toMatchObject({ locationRef: 'mill0' });
});
