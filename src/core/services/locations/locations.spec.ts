/*
 * Tests the lists of stores, the health score and the queue links through the real services, with
 * a fake backend that gives prepared answers. Each test sets the answers it needs before it calls;
 * the shared setup gives the session one role and a tenant with two figures. The stages of the
 * online pipeline are compared by name only, while the offline list is run on real records.
 */
import { TestBed } from '@angular/core/testing';
import type { EntityBase } from '@contract/wire';
import { FakeBackend } from '@core/data/testing/fake-backend';
import '@core/session/permissions';
import { SessionService } from '@core/session/session.service';
import { firstValueFrom } from 'rxjs';
import { HealthScoreService } from './health-score.service';
import { LocationsService } from './locations.service';
import { storePipeline } from './store-pipelines';

const LYON = { latitude: 45.76, longitude: 4.84 };
/**
 * The same point as `LYON`, but with the longitude first, as filters and `_geoloc` hold it.
 */
const around = [[{ field: '_geoloc', operator: { _id: 'nearSphere' }, value: [4.84, 45.76], max: 400_000 }]];

describe('lists of stores', () => {
  const backend = new FakeBackend();
  let service: LocationsService;

  beforeEach(() => {
    backend.start();
    service = TestBed.inject(LocationsService);
    const session = TestBed.inject(SessionService);
    // The tenant below shows two figures, healthscore and sales, but the user has the role for the
    // first only.
    session.roles = ['healthscore'];
    session.tenant = {
      _id: 'tenant',
      name: 'Tenant',
      locationKpis: ['healthscore', 'sales'].map((category) => ({ category, title: category })),
    };
  });
  afterEach(() => backend.stop());

  it('show how far each store is, when the user was there, and the figures that the user may see', async () => {
    // The backend knows of visits to store b alone, so a must come out without a count.
    backend.answers = {
      'POST businesslogic/aggregateQuery': { data: [{ _id: 'b', finishedDate: '2026-09-02T08:00:00.000Z', count: 3 }] },
    };
    const data = [
      { _id: 'a', _geoloc: [4.84, 45.76] as [number, number], kpiData: { healthscore: { value: 87, variation: -2 }, sales: {} } },
      { _id: 'b', _geoloc: [2.35, 48.85] as [number, number] },
    ];
    const page = await firstValueFrom(service.getDistanceAndLastVisitTransform(LYON)({ count: 60, data }));
    expect(page.count).toBe(60);
    // Distances are in kilometres: 0 for the store at the user's own position, about 391 from Lyon
    // to Paris. A missing distance would show as -1 and fail.
    expect(page.data.map(({ distance, countVisits }) => [Math.round(distance ?? -1), countVisits])).toEqual([
      [0, undefined],
      [391, 3],
    ]);
    // One entry is expected although the store came with two keys: sales must be left out, and the
    // figures become a list that carries the tenant's category.
    expect(page.data[0].kpiData).toEqual([expect.objectContaining({ category: 'healthscore', value: 87, variation: -2 })]);
    // An empty later page does not change the total.
    const empty = await firstValueFrom(service.getStatsAndDistanceTransformAsync(LYON)({ count: 60, data: [] }));
    expect(empty.count).toBe(60);
    // An answer that is a bare list instead of a page must pass through without an error.
    expect(await firstValueFrom(service.getDistanceAndLastVisitTransform(LYON)([] as never))).toEqual([]);
  });

  it('begin with the nearest until they are narrowed, and judge visits before they are cut into pages', () => {
    const viewer = { userId: 'me', groups: ['stores'], isAdmin: false };
    const stagesOf = (...given: [sorts?: object[], search?: string | null, filters?: object[][], isAdmin?: boolean]) => {
      const [sorts, search, filters, isAdmin = false] = given;
      const pipeline = storePipeline(around, () => ({ ...viewer, isAdmin }));
      // Skip 20 and limit 20 ask for the second page, so both `$skip` and `$limit` appear. Each
      // stage is reduced to its operator.
      return pipeline(20, 20, sorts as never, search, filters as never).map((stage) => Object.keys(stage)[0]);
    };
    const byVisit = { field: 'lastVisit', operator: { _id: 'gte' }, value: '2026-01-01T00:00:00.000Z' };
    const plain = ['$skip', '$limit', '$lookup', '$unwind'];
    const joined = ['$lookup', '$unwind', '$addFields'];
    // `$geoNear` has to be the first stage of a MongoDB pipeline. The joins come after the cut, so
    // they run for the 20 stores of the page and not for all.
    expect(stagesOf()).toEqual(['$geoNear', ...plain, ...joined, ...joined]);
    expect(stagesOf([], 'lyon')).not.toContain('$geoNear');
    // A chosen order takes the place of the nearest-first order, so `$geoNear` goes away.
    expect(stagesOf([{ colId: 'title', sort: 'asc' }])).toEqual(['$sort', ...plain, ...joined, ...joined]);
    // This column keeps `$geoNear` and sorts after it; only the first three stages are compared
    // here.
    expect(stagesOf([{ colId: 'availableMissions', sort: 'desc' }]).slice(0, 3)).toEqual(['$geoNear', '$sort', '$sort']);
    // A filter on the last visit needs the visits before it can match, so their join moves ahead
    // of `$match` and the cut. Cutting first would leave pages with too few stores. One join
    // remains after the cut.
    expect(stagesOf([], null, [[byVisit]])).toEqual([...joined, '$match', ...plain, ...joined]);
    // An empty filter group does not count as narrowing, so the nearest still come first. For an
    // admin both joins with `$addFields` drop out.
    expect(stagesOf([], null, [[]], true)).toEqual(['$geoNear', ...plain]);
  });

  it('come from the device without a network, in the same order', () => {
    const stores = [
      { _id: 'far', title: 'Anvers', _geoloc: [2.35, 48.85] },
      { _id: 'near', title: 'Zola', _geoloc: [4.85, 45.76] },
    ] as EntityBase[];
    // The arguments are skip, limit, sorts and search, as for the online pipeline.
    const ids = (...given: Parameters<ReturnType<typeof service.getLocationAggregateOptionsOffline>>) =>
      service
        .getLocationAggregateOptionsOffline(LYON)(...given)(stores)
        .map(({ _id }) => _id);
    expect(ids(0, 20)).toEqual(['near', 'far']);
    // Skipping one of the two sorted stores leaves the farther one, so the cut comes after
    // sorting.
    expect(ids(1, 1)).toEqual(['far']);
    expect(ids(0, 20, null, 'anv')).toEqual(['far']);
    expect(service.getLocationAggregateOptionsOffline(null)(0, 20)(stores)[0]._id).toBe('far');
  });

  it('keep the last health score for the time without a network', async () => {
    const report = [{ healthscore: { today: 87, change: -2 } }];
    const scores = TestBed.inject(HealthScoreService);
    backend.answers = { 'GET locations/healthScore': { data: report } };
    expect(await firstValueFrom(scores.getHealthscore('s1'))).toEqual(report);
    expect(backend.calls.at(-1)?.request.url).toMatch(/\?storeId=s1&days=\[7,30,90\]$/);
    backend.offline();
    // The service does not wait for the cache when it answers, so the first offline reads may come
    // too early; they are repeated until the report is there.
    await vi.waitFor(async () => expect(await firstValueFrom(scores.getHealthscore('s1'))).toEqual(report));
    // Nothing was ever loaded for s2, so the offline read fails with the status of a missing
    // connection instead of an empty report.
    await expect(firstValueFrom(scores.getHealthscore('s2'))).rejects.toMatchObject({ status: 0 });
  });

  it('have a link to their queue for as long as they have one', async () => {
    backend.answers = { 'POST businesslogic/getLocationExternalToken': { data: { token: 'open' } } };
    const store = { _id: 's1', waitlistUrl: 'https://short.test/s/abc', activateVideoCall: true };
    // Video calls alone do not make a queue, so the old link must be deleted, not just set to
    // undefined.
    expect(await service.updateWaitlistDefaultValues(store)).not.toHaveProperty('waitlistUrl');
    // `raw` is true, so the long link comes back and its parameters can be checked.
    expect(await service.getWaitlistUrl('s1', 'tenant', true)).toMatch(/mode=waitlist&.*token=open&id=s1&tenantRef=tenant/);
  });
});
