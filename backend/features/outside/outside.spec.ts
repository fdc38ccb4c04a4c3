/*
 * Asks the outside services over HTTP, as a signed-in user or as nobody, and compares the answers:
 * places, moving pictures, photos, posts, views of figures and the semantic layer. All tests share
 * one backend, started once, so records filled in by one test are still there for the next. The
 * later tests therefore depend on their order, and a mission added early can change a count
 * further down. Views are opened in two steps: an admin asks for an address, and the page behind
 * it is then fetched without signing in.
 */
import { type TestBackend, startTestBackend } from '../../testing/test-backend';

let backend: TestBackend;
beforeAll(async () => (backend = await startTestBackend()));
afterAll(() => backend.stop());
/**
 * Returns the body alone, so a refused request shows here only by its unexpected content. Tests
 * that look at the status call the backend themselves.
 */
const get = async (path: string) => (await backend.call('seller', 'GET', `/external/${path}`)).body;

// Each row holds a title, the query and the first result expected. In these rows the source is
// "geocoder" where the query names a street, and "place" where it names only a town. The language
// changes the name of the country: with "fr" it reads "États-Unis".
it.each([
  ['a town by its first letters', 'input=Marseil', ['Marseille, France', 'place']],
  ['a street in a town', 'input=12 Rue Victor Hugo, 69002 Lyon, France', ['12 Rue Victor Hugo, 69002 Lyon, France', 'geocoder']],
  ['a street without commas', 'input=5 Main Street Boston&language=fr', ['5 Main Street, Boston, MA, États-Unis', 'geocoder']],
  ['a town in its country, not one called like the country', 'input=Warsaw, Poland', ['Warsaw, Poland', 'place']],
  ['the one of two towns that is near', 'input=Paris&location=33.6,-95.5&limit=1', ['Paris, TX, United States', 'place']],
  ['the town of a state', 'input=Springfield, OR, United States', ['Springfield, OR, United States', 'place']],
  [
    'a state before a postcode',
    'input=1 Main St, Springfield, IL 62701, USA',
    ['1 Main St, 62701 Springfield, IL, United States', 'geocoder'],
  ],
  ['a large town by its usual name', 'input=Broadway 5, New York', ['Broadway 5, New York City, NY, United States', 'geocoder']],
  [
    'a town in the state of that name',
    'input=5 Main St, Buffalo, New York',
    ['5 Main St, Buffalo, NY, United States', 'geocoder'],
  ],
  ['a country by its code', 'input=12 Rue de Rivoli, Paris, FR', ['12 Rue de Rivoli, Paris, France', 'geocoder']],
  ['a country by its short name', 'input=London, UK', ['London, United Kingdom', 'place']],
  ['a province', 'input=London, ON, Canada', ['London, ON, Canada', 'place']],
  ['a country behind letters that mean nothing here', 'input=Milano, MI, Italia', ['Milan, Italy', 'place']],
  ['a town, not the country of that name', 'input=Calle Real 5, Granada', ['Calle Real 5, Granada, Spain', 'geocoder']],
  [
    'the capital of the country of that name',
    'input=20 Rue de Strasbourg, 2561 Luxembourg',
    ['20 Rue de Strasbourg, 2561 Luxembourg, Luxembourg', 'geocoder'],
  ],
  [
    'a town that ends like a state',
    'input=12 rue de la Paix, 50000 SAINT LO',
    ['12 rue de la Paix, 50000 Saint-Lô, France', 'geocoder'],
  ],
  ['a street in a Greek town', 'input=Ερμού 12, 105 63 Αθήνα', ['Ερμού 12, 105 63 Athens, Greece', 'geocoder']],
  ['a Greek town by its letters', 'input=Ηλιούπολη', ['Ilioúpoli, Greece', 'place']],
  [
    'a postcode of two words',
    'input=10 Downing St, London SW1A 2AA',
    ['10 Downing St, SW1A 2AA London, United Kingdom', 'geocoder'],
  ],
])('finds %s', async (_title, query, [address, source]) => {
  // encodeURI leaves "&", "=" and "," alone, so a row can carry several parameters, while blanks
  // and Greek letters are encoded.
  const { results } = await get(`api/places/predictions?${encodeURI(query)}`);
  // Only the first result is compared, so the order of the results matters.
  const [found] = results;
  expect(found.source).toBe(source);
  expect(found.formatted_address).toBe(address);
});

// Measures whether a heavy search holds up the event loop, on which all other requests wait.
it('looks for a thousand words, and through half the world, while others are answered', async () => {
  let longest = 0;
  let last = performance.now();
  // The clock should tick every 5 ms. Work that does not let go delays the next tick, so the
  // longest gap shows the longest block.
  const clock = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  }, 5);
  // Six questions run at once: one of 3000 single letters, and five with a very wide radius.
  const asked = [`predictions?input=${'a '.repeat(3000)}`, ...Array<string>(5).fill('nearby?location=45,4&radius=9000000')];
  const answers = await Promise.all(asked.map((question) => get(`api/places/${encodeURI(question)}`)));
  clearInterval(clock);
  // The heap of letters finds nothing, the five wide searches all find something.
  expect(answers.map(({ results }) => results.length > 0)).toEqual([false, ...Array<boolean>(5).fill(true)]);
  expect(longest).toBeLessThan(500);
});

it('finds the towns around a point, and nothing for nonsense', async () => {
  // Without a text, "geocode" looks around the point, with the usual radius of 1000.
  const near = await get('api/places/geocode?latlng=45.76,4.84');
  expect(near.results[0].formatted_address).toMatch(/^Lyon/);
  expect((await get('api/places/predictions?input=xqzw%20vbnm')).results).toEqual([]);
  // Brackets have a meaning in search patterns; here they must pass as plain text. Only the status
  // is checked, not what is found.
  expect((await backend.call('seller', 'GET', '/external/api/places/predictions?input=(IL)')).status).toBe(200);
  // A word in place of two numbers is an invalid request, and without signing in there is no
  // answer at all.
  expect((await backend.call('seller', 'GET', '/external/api/places/nearby?location=north')).status).toBe(400);
  expect((await backend.call(null, 'GET', '/external/api/places/nearby?location=1,2')).status).toBe(401);
});

it('gives pages of pictures that can be looked at', async () => {
  const first = await get('api/giphy/gifs/search?q=party&limit=4&offset=0');
  const second = await get('api/giphy/gifs/search?q=party&limit=4&offset=4');
  // "party" belongs to the dancing pictures, of which there are ten, enough for two full pages of
  // four.
  expect(first.pagination.total_count).toBeGreaterThan(8);
  // The second page must go on where the first ended, not repeat it.
  expect(first.data.map(({ id }: { id: string }) => id)).not.toContain(second.data[0].id);
  const address = new URL(first.data[0].images.fixed_width_small.url).pathname;
  // The lists need a signed-in user, but the pictures open without one.
  const picture = await backend.call(null, 'GET', address);
  expect([picture.status, picture.headers['content-type']]).toEqual([200, 'image/gif']);

  const photos = await get('api/unsplash/search/photos?query=shelf&per_page=2&page=2');
  // The total counts all photos found, the results only those of the second page.
  expect([photos.total, photos.results.length]).toEqual([6, 2]);
  const photo = await backend.call(null, 'GET', new URL(photos.results[0].urls.thumb).pathname);
  expect(photo.status).toBe(200);
});

it('passes posts on to the social network', async () => {
  const groups = await backend.call('manager', 'POST', '/api/workplace/getGroups', { query: { limit: 20, fields: 'name' } });
  expect(groups.status).toBe(200);
  await backend.call('office', 'POST', '/api/workplace/post', { groupIds: ['north'], options: { message: 'Hello' } });
  // The last message sent is the post, addressed to the groups rather than to a mail address.
  expect(backend.mails.at(-1)).toMatchObject({ to: ['north'], content: { message: 'Hello' } });
});

it('shows a view of figures on a page, and prints it', async () => {
  // Asks for the address of a view and opens it; "more" adds to the parameters or replaces them.
  const open = async (more: object) => {
    const params = { path: 'Campaigns/Overview_of_all', device: 'desktop', ...more };
    const { body } = await backend.call('admin', 'POST', '/api/businesslogic/getTableauUrl', { params });
    return backend.call(null, 'GET', new URL(body.data).pathname);
  };
  const [page, sheet] = await Promise.all([open({}), open({ asPdf: true })]);
  expect(page.headers['content-type']).toContain('text/html');
  expect([sheet.status, sheet.headers['content-type']]).toEqual([200, 'application/pdf']);
  // Parameters without a path are refused.
  expect((await backend.call('seller', 'POST', '/api/businesslogic/getTableauUrl', { params: {} })).status).toBe(400);
});

it('shows of one to-do list its own tasks and stores only', async () => {
  const own = { _tenantRef: 'garden', type: 'todo' };
  // An open task has null as its value, not false.
  const task = (value: string, isDone: boolean) => ({ text: { value }, finished: { value: isDone || null } });
  // The second list is finished and has a task done. If it were counted too, "Completed" would not
  // be 0.
  await backend.fill({
    missions: [
      {
        ...own,
        _id: 'ours',
        descriptionRef: 'ours',
        todo: { values: [task('Water the ferns', true), task('Count pots', false)] },
      },
      {
        ...own,
        _id: 'other',
        descriptionRef: 'other',
        status: 'finished',
        title: 'Elsewhere',
        todo: { values: [task('Sweep', true)] },
      },
    ],
  });
  const params = { path: 'todo_analytics/todo_analytics?campaign_id=ours', device: 'desktop' };
  const { body } = await backend.call('admin', 'POST', '/api/businesslogic/getTableauUrl', { params });
  const page = String((await backend.call(null, 'GET', new URL(body.data).pathname)).body);
  // Takes the bars in the order of the page, as "name count". The order is compared as well.
  const bars = [...page.matchAll(/data-name="([^"]+)" data-count="(\d+)"/g)].map(([, name, count]) => `${name} ${count}`);
  // The list itself is still open, though one of its two tasks is done: the first two bars count
  // lists, the others the times each task was done.
  expect(bars).toEqual(['Completed 0', 'Open 1', 'Water the ferns 1', 'Count pots 0']);
});

it('shows of each kind of work its own', async () => {
  // The type serves as the id too, so the second poll further down needs an id of its own, or it
  // would share that of the first.
  const mission = (type: string, title: string) => ({ _id: type, _tenantRef: 'garden', type, title, status: 'finished' });
  await backend.fill({ missions: [mission('poll', 'Which fern?'), mission('service', 'A broken pot')] });
  const { _id } = backend.database.collection('user').get('seller')!;
  // The host is among the three watchers but is not counted as one, hence the 2 expected below.
  const own = {
    _tenantRef: 'garden',
    title: 'Ferns live',
    liveshoppingRef: 'ferns',
    userRef: 'host',
    watchersRef: ['a', 'host', 'b'],
  };
  // The second broadcast has no liveshoppingRef and must stay out of the view of live shopping. Of
  // the three calls one is tagged as cancelled, which leaves 2.
  await backend.fill({
    missions: [{ ...mission('poll', 'Which pot?'), _id: 'pot', ownerRef: _id }],
    broadcasts: [{ _id: 'show', ...own }, { _id: 'story', _tenantRef: 'garden', title: 'A walk' }], // prettier-ignore
    locations: [{ _id: 'fern-shop', _tenantRef: 'garden', title: 'Fern shop' }],
    waitlistZuvexaVisits: [[], [], ['CANCELLED']].map((tags, at) => ({
      _id: `call${at}`,
      _tenantRef: 'garden',
      locationRef: 'fern-shop',
      callType: 'videocall',
      state: 'COMPLETE',
      tags,
    })),
  });
  const pageOf = async (path: string) => {
    const params = { path, device: 'desktop' };
    const { body } = await backend.call('admin', 'POST', '/api/businesslogic/getTableauUrl', { params });
    return String((await backend.call(null, 'GET', new URL(body.data).pathname)).body);
  };
  const polls = await pageOf('EEPolls/PollsAnalysis');
  // The "s" flag lets the dot run over line ends, since the heading and the poll may stand on
  // different lines.
  expect(polls).toMatch(/<h1>Polls<.*Which fern\?/s);
  expect(polls).not.toContain('A broken pot');
  // The same view, for the people of one group.
  const ofGroup = await pageOf(`EEPolls/PollsAnalysis?group_id=${_id}`);
  // Only the poll whose owner is the id given as group shows; the other has no owner.
  expect([ofGroup.includes('Which pot?'), ofGroup.includes('Which fern?')]).toEqual([true, false]);
  // Both polls begin with "Which", so this one word rules out both.
  expect(await pageOf('EEPolls/PollsAnalysis?tag=nobody')).not.toContain('Which');
  // A call that was called off is no sale.
  expect(await pageOf('Waitlist/VirtualShopping')).toContain('data-name="Fern shop" data-count="2"');
  const shows = await pageOf('Waitlist/LiveShopping');
  expect(shows).toContain('data-name="Ferns live" data-count="2"');
  expect(shows).not.toMatch(/A walk|fern\?/);
  // The 4 are the finished list of the test before, the two polls and the service. The pattern
  // also fixes the order: the bar, then the service, then the poll.
  for (const home of ['ProductAnalyticsv2/Operate', 'homepage_analytics/homepage_analytics'])
    expect(await pageOf(home)).toMatch(/data-name="Completed" data-count="4".*A broken pot.*Which fern\?/s);
  expect(await pageOf('Anything/Else')).toMatch(/There is no such view/);
});

it('counts what the semantic layer defines, and only what it defines', async () => {
  // The query travels as JSON within the address, so it has to be encoded as a whole.
  const load = (query: object) => backend.call('admin', 'GET', `/cubejs/load?query=${encodeURIComponent(JSON.stringify(query))}`);
  const { body: meta } = await backend.call('admin', 'GET', '/cubejs/meta');
  const [{ measures, dimensions }] = meta.cubes;
  expect([measures.length, dimensions.length]).toEqual([5, 4]);
  const { body } = await load({ measures: ['Missions.count'], dimensions: ['Missions.status'] });
  expect(body.results[0].annotation.measures).toMatchObject({ 'Missions.count': { type: 'number' } });
  // Every plain object inherits "constructor", so a bare lookup by name would find something. It
  // must be refused like any unknown measure.
  expect((await load({ measures: ['constructor'] })).status).toBe(400);
  await backend.fill({
    locationtypes: [{ _id: 'kiosk', _tenantRef: 'garden', name: 'Kiosk' }],
    missions: [{ _id: 'at-kiosk', _tenantRef: 'garden', locationTypeRef: 'kiosk' }],
  });
  const { body: ofTypes } = await load({ measures: ['Missions.count'], dimensions: ['Missions.storeType'] });
  // The row bears the name of the store type, not its id. Missions of earlier tests may add rows,
  // so only this one is looked for.
  expect(ofTypes.results[0].data).toContainEqual({ 'Missions.storeType': 'Kiosk', 'Missions.count': 1 });
});
