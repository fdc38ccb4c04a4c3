import { startTestBackend, type TestBackend } from '../testing/test-backend';

describe('The lists of a company', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
  });
  afterEach(() => backend.stop());

  it('are sent again only to those who lack them, and to nobody else', async () => {
    const groupsOf = ({ body }: { body: { groups: { _id: string }[] } }) => body.groups.map(({ _id }) => _id);
    const read = (who: 'seller' | 'admin' | 'stranger', tag = '') =>
      backend.call(who, 'GET', '/auth/lists', undefined, { 'if-none-match': tag });
    const first = await read('seller');
    const tag = String(first.headers['etag']);
    expect((await read('seller', tag)).status).toBe(304);
    expect((await read('admin', tag)).status).toBe(304);
    const other = await read('stranger', tag);
    expect([other.status, groupsOf(other).filter((id) => groupsOf(first).includes(id))]).toEqual([200, []]);
    await backend.call('admin', 'POST', '/api/groups', { _id: 'f'.repeat(24), title: 'Night shift' });
    const later = await read('seller', tag);
    expect(groupsOf(later)).toEqual([...groupsOf(first), 'f'.repeat(24)]);
    expect((await backend.call(null, 'GET', '/auth/lists')).status).toBe(401);
  });
});
