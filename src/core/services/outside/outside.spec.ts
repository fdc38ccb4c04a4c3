/*
 * Runs the outside services against a `FakeBackend` whose answers are keyed by method and path,
 * and compares what they return or which requests reach `backend.calls`. The lists are read
 * through the broker, as pickers do, while places and short links are asked of their services
 * directly. Each test starts a backend with its own answers before it calls a service, and the
 * clean-up stops that backend again, so a test that starts none breaks the clean-up.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import type { GetAllOptions } from '@core/data/broker-options';
import { FakeBackend, refusal } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import { firstValueFrom as first } from 'rxjs';
import { CoreConfigConstants } from '../core-config.service';
import { GeolocationService } from '../geolocation.service';
import { Position } from '../position';
import { GeolocService } from './geoloc.service';
import { GooglemapsService } from './googlemaps.service';
import { UnsplashService } from './unsplash.service';
import { UrlShortnerService } from './url-shortner.service';

/**
 * The long name of the locality differs from the city that the tests expect, so a mapping that
 * took "Greater Lyon" would be noticed. There is no postal code and no state, which is why those
 * fields are undefined in the expected address.
 */
const lyon = {
  place_id: 'lyon',
  formatted_address: 'Lyon, France',
  geometry: { location: { lat: 45.76, lng: 4.84 } },
  address_components: [
    { long_name: 'Lyon', short_name: 'Lyon', types: ['postal_town', 'political'] },
    { long_name: 'Greater Lyon', short_name: 'Lyon', types: ['locality'] },
    { long_name: 'France', short_name: 'FR', types: ['country'] },
  ],
};

describe('outside lists', () => {
  let backend: FakeBackend;
  const start = (answers: Record<string, unknown> = {}) => (backend = new FakeBackend().start(answers));
  // `noCount` comes after the spread, so it wins over the options of a test: the answer is the
  // whole page with `count` and `problem`, not the bare rows.
  const list = (options: GetAllOptions) => first(TestBed.inject(BrokerService).getAll({ ...options, noCount: false }));
  const addresses = (): URL[] => backend.calls.map(({ request }) => new URL(request.url));
  afterEach(() => {
    vi.restoreAllMocks();
    backend.stop();
  });

  // Both services get the same range but count differently: a skip of 40 with a limit of 20 is
  // page 40 / 20 + 1 = 3 for photos, and stays an offset of 40 for gifs.
  it('ask for a page of pictures, whatever was typed', async () => {
    start();
    const page = { skip: 40, limit: 20 };
    await list({ collectionName: 'unsplash', ...page });
    await list({ collectionName: 'unsplash', search: 'blue & red', ...page });
    await list({ collectionName: 'giphy', search: 'a?b=c', ...page, extraParams: { giphyType: 'stickers' } });
    // `searchParams` decodes the values again. A search text with `&`, `?` or `=` that was not
    // encoded would fall apart into other parameters here and fail the comparison.
    const asked = addresses().map(({ pathname, searchParams }) => [
      pathname.replace(/.*\/external/, ''),
      Object.fromEntries(searchParams),
    ]);
    expect(asked).toEqual([
      ['/api/unsplash/photos', { per_page: '20', page: '3' }],
      ['/api/unsplash/search/photos', { query: 'blue & red', per_page: '20', page: '3' }],
      ['/api/giphy/stickers/search', { limit: '20', offset: '40', q: 'a?b=c' }],
    ]);
  });

  // "Nowhere" has no geometry, so it is dropped before the rows are counted and the count is 1,
  // not 2.
  it('give places that have a position, and page by page what comes as a whole', async () => {
    const groups = ['North', 'South', 'Northeast'].map((name) => ({ id: name, name }));
    start({
      'GET external/api/places/predictions': { results: [lyon, { formatted_address: 'Nowhere' }] },
      'POST workplace/getGroups': { data: groups },
    });
    expect(await list({ collectionName: 'googlemaps', search: 'Lyon', limit: 20 })).toEqual({
      count: 1,
      data: [
        {
          _id: 'lyon',
          address: 'Lyon, France',
          _geoloc: [4.84, 45.76],
          isPlacedByTown: false,
          coords: { latitude: 45.76, longitude: 4.84 },
          postal_code: undefined,
          city: 'Lyon',
          state: undefined,
          country: 'France',
        },
      ],
    });
    // "north" fits North and Northeast but not South. The count stays 2 on both pages, as it is
    // taken from all matching groups before the page of one row is cut out.
    const page = { collectionName: 'workplace_groups', search: 'north', limit: 1 };
    expect(await list(page)).toMatchObject({ count: 2, data: [{ _id: 'North' }] });
    expect(await list({ ...page, skip: 1 })).toMatchObject({ count: 2, data: [{ _id: 'Northeast' }] });
  });

  // The search text matters for the choice of calls: without one, addresses come from the position
  // of the device and photos from another path, and the refused call would not be made.
  it.each([
    ['googlemaps', 'GET external/api/places/predictions'],
    ['unsplash', 'GET external/api/unsplash/search/photos'],
    ['giphy', 'GET external/api/giphy/gifs/search'],
    ['workplace_groups', 'POST workplace/getGroups'],
  ])('are empty and say so when %s fails', async (collectionName, call) => {
    start({ [call]: refusal(503) });
    // The refusal must not reach the caller as an error, because the list turns it into an empty
    // page that names the problem.
    expect(await list({ collectionName, search: 'a', limit: 20 })).toEqual({ count: 0, data: [], problem: 'OUTSIDELISTPROBLEM' });
  });

  // The size of 3 shows that the three bytes of the picture arrive in the blob. No answer is given
  // for "b", and the result is then undefined instead of an empty blob.
  it('give a photo in full size', async () => {
    const full = `${location.origin}/cloudinary/a.jpg`;
    start({ 'GET external/api/unsplash/photos/a': { urls: { full } }, 'GET cloudinary/a.jpg': new Uint8Array([1, 2, 3]).buffer });
    const unsplash = TestBed.inject(UnsplashService);
    expect((await unsplash.download('a'))?.size).toBe(3);
    expect(await unsplash.download('b')).toBeUndefined();
  });

  it('know the addresses around the device also without a network', async () => {
    start({ 'GET external/api/places/geocode': { results: [lyon] } });
    const maps = TestBed.inject(GooglemapsService);
    const geolocation = TestBed.inject(GeolocationService);
    // The spy makes the device report the default position, which the service must exchange for
    // another one before it asks for addresses.
    const getLocation = vi.spyOn(geolocation, 'getLocation').mockResolvedValue(geolocation.defaultPosition);
    const found = await maps.getCurrentAddresses();
    expect(found.map(({ city }) => city)).toEqual(['Lyon']);
    // The default position is replaced, as there is no address at it.
    expect(addresses()[0].searchParams.get('latlng')).toBe('51.53162,-0.2376447');
    backend.offline();
    // A trip through JSON drops fields that are undefined, so the answer without a network is
    // compared only by what can be written as text.
    expect(await maps.getCurrentAddresses()).toEqual(JSON.parse(JSON.stringify(found)));
    // One call for two answers: the second one came without asking the device for its position
    // again.
    expect(getLocation).toHaveBeenCalledTimes(1);
  });
});

describe('GeolocService', () => {
  const device = new Position({ latitude: 1, longitude: 2 });
  // Stored points have the longitude first, so this one reads "48.85,2.35" once it is written as
  // latitude and longitude.
  const store = { _id: 's', _geoloc: [2.35, 48.85] };
  let backend: FakeBackend;
  afterEach(() => backend.stop());

  // The role decides first: people with only the `store` role get the point of their store, and
  // undefined if that store has none. The device is asked for administrators and for people
  // without any store.
  it.each([
    ['people of a store are in it', ['store'], { location: store }, '48.85,2.35'],
    ['also when only its id is known', ['store'], { locationRef: 's' }, '48.85,2.35'],
    ['nobody knows where a store without a point is', ['store'], { locationRef: 'blank' }, undefined],
    ['administrators are where their device is', ['store', 'admin'], { location: store }, '1,2'],
    ['so are people of a store without one', ['store'], {}, '1,2'],
  ])('%s', async (_title, roles, user, place) => {
    backend = new FakeBackend().start({ 'GET locations/s': store, 'GET locations/blank': { _id: 'blank' } });
    Object.assign(TestBed.inject(SessionService), { roles, user: { _id: 'u', ...user } });
    vi.spyOn(TestBed.inject(GeolocationService), 'getLocation').mockResolvedValue(device);
    expect((await TestBed.inject(GeolocService).getLocation())?.toStringLoc()).toBe(place);
  });
});

// Without mobile hosts, one request creates the link and no rule follows.
it('sends phones that follow a short link to the mobile host, where there is one', async () => {
  const backend = new FakeBackend().start({
    'POST external/api/rebrandly': { id: 'a', shortUrl: 'https://s.test/a' },
    'POST external/api/rebrandly/a/rules': {},
  });
  const links = TestBed.inject(UrlShortnerService);
  expect(await first(links.get('https://web.test/?to=web.test'))).toBe('https://s.test/a');
  expect(backend.calls).toHaveLength(1);
  const constants = TestBed.inject(CoreConfigConstants);
  constants.mobileHosts = [['web.', 'mobile.']];
  // This call adds two requests, the link at index 1 and its rule for phones at index 2.
  expect(await first(links.get('https://web.test/?to=web.test'))).toBe('https://s.test/a');
  // The hosts are emptied before the last check, so that happens even if the check fails.
  constants.mobileHosts = [];
  // Only the host changes from `web.` to `mobile.`; the same text in the query has to stay as it
  // is.
  expect(backend.calls[2]?.body).toMatchObject({ destination: 'https://mobile.test/?to=web.test' });
  backend.stop();
});
