/** How quickly the backend answers lists of stores with the user's last visit and open missions, when there are many. */
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import { storePipeline } from '../../src/core/services/locations/store-pipelines';
import type { EntityBase } from '../../src/contract/wire';
import type { Compare } from './compare';

const STORES = 3000;
const MISSIONS = 50_000;
const DAY = 86_400_000;

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const records = { locationtypes: [type], locations: stores(), missions: missions() };
  await backend.fill(records);
  const user = backend.caller('seller');
  const viewer = { userId: user.userId, groups: user.groups, isAdmin: false };
  const around = [[{ field: '_geoloc', operator: { _id: 'nearSphere' }, value: [4.84, 45.76], max: 400_000 }]];
  const pipeline = storePipeline(around, () => viewer);
  const read = async (options: unknown[]) => {
    const params = { collectionName: 'locations', where: {}, options, includeCount: false, subQuery: [] };
    const { status, body } = await backend.call('seller', 'POST', '/api/businesslogic/aggregateQuery', { params });
    if (status !== 200 || body.data.length !== 21) throw new Error(`${status}: ${JSON.stringify(body).slice(0, 300)}`);
  };
  const json = JSON.stringify(records.missions);

  // Reading the missions as JSON took about 60 ms where the bar was set: 150 ms.
  await compare(
    'The nearest 21 of 3,000 stores with 50,000 missions, against reading these as JSON',
    () => read(pipeline(0, 21, [], null, [])),
    () => void JSON.parse(json),
    { atMost: 2.5 },
  );
  await backend.stop();
}

const own = { _tenantRef: 'garden', _acl: acl(['all']) };
const type: EntityBase = { _id: 'type', title: 'City store', ...own };

const stores = (): EntityBase[] =>
  Array.from({ length: STORES }, (_, at) => ({
    ...{ _id: `store${at}`, title: `Store ${at}`, typeRef: type._id, ...own },
    _geoloc: [4.84 + (at % 60) / 50, 45.76 + at / 3000],
  }));

const missions = (): EntityBase[] =>
  Array.from({ length: MISSIONS }, (_, at) => ({
    ...{ _id: `mission${at}`, title: `Mission ${at}`, type: 'mission', locationRef: `store${at % STORES}`, ...own },
    ...(at % 3 === 0 && {
      status: 'finished',
      ownerRef: at % 2 ? 'seller' : 'manager',
      finishedDate: new Date(Date.now() - at * DAY),
    }),
  }));
