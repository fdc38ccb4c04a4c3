/*
 * Runs live videos against a whole test backend, from the first request on the socket to the
 * deleted broadcast. Each test gets a fresh backend with a host who may film; goLive gives him a
 * running video and its broadcast, and others join by socket or send requests with their own
 * tokens. A socket's news waits in a list that is used up in order of arrival, so a test has to
 * ask for news in the order in which it is sent. Much that follows a stop or a deletion happens in
 * the background, so those results are waited for.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { LocalAccounts } from '../../accounts/accounts';
import { connect } from '../../testing/listener';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { EVERY_COMPANY } from '../../database/companies';

const CLIP = readFileSync(join(import.meta.dirname, '../../media/clip.fixture.webm'));

describe('A live video', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    const host = { _id: 'host', _tenantRef: 'garden', username: 'host', roles: ['newscreator'], _acl: acl(['all']) };
    await backend.fill({ user: [host] });
  });
  afterEach(() => backend.stop());

  const tokenOf = (who: string) => (backend.accounts as LocalAccounts).signIn(backend.database.collection('user').get(who)!);
  const call = async (who: string, method: string, path: string, body?: object) =>
    backend.call({ token: await tokenOf(who) }, method, path, body);
  // Gives the data of an answer with status 200 and the bare status otherwise, so that one
  // expectation can tell a success from a 403 or 404.
  const ask = async (who: string, name: string, params: object) => {
    const { status, body } = await call(who, 'POST', `/api/businesslogic/${name}`, { params });
    return status === 200 ? body.data : status;
  };
  // The token goes first, and the socket is handed out only after 'ready', so no test sends a
  // request before the backend has answered the token.
  const enter = async (who: string) => {
    const socket = await backend.app.injectWS('/live/socket');
    socket.send(JSON.stringify({ token: await tokenOf(who) }));
    // eslint-disable-next-line @typescript-eslint/no-explicit-any
    const news: any[] = [];
    socket.on('message', (data: Buffer) => news.push(JSON.parse(data.toString())));
    const say = (request: object) => {
      socket.send(JSON.stringify(request));
    };
    // Takes the first news with this key and drops whatever came before it. From started, watcher,
    // signal, hearing 'signal' empties the list, and asking for 'watcher' afterwards waits for a
    // new one and fails after five seconds.
    const hear = async (name: string) => {
      await vi.waitFor(() => expect(news.some((each) => name in each)).toBe(true), { interval: 5, timeout: 5_000 });
      return news.splice(0, news.findIndex((each) => name in each) + 1).at(-1)[name];
    };
    await hear('ready');
    return { socket, say, hear };
  };
  const record = async (group: string[]) => {
    const broadcast = { title: 'Hello', channelId: 'broadcast_1', userRef: 'host', group, _acl: acl(group, 'host') };
    return (await call('host', 'POST', '/api/broadcasts', broadcast)).body._id as string;
  };
  const goLive = async (group = ['north']) => {
    const host = await enter('host');
    host.say({ start: true });
    // The second request finds that the member films already, because start sets this before it
    // first awaits. It is ignored, and livevideos holds one record.
    host.say({ start: true });
    const liveVideoId: string = await host.hear('started');
    const id = await record(group);
    expect(await ask('host', 'patchBroadcastsExternal', { channelId: 'broadcast_1', liveVideoId, id })).toBe(true);
    return { host, liveVideoId, id };
  };

  it('reaches its groups and nobody else, also in its channel, and is recorded for them', async () => {
    const { host, liveVideoId, id } = await goLive();
    expect(backend.database.collection('livevideos').all()).toHaveLength(1);
    const [seller, stranger] = await Promise.all([enter('seller'), enter('stranger')]);
    // Who may not watch hears the same 'over' as for a video that has ended, so the answer does
    // not tell that one is running.
    stranger.say({ watch: liveVideoId, as: 'a' });
    expect(await stranger.hear('over')).toBe(true);
    seller.say({ watch: liveVideoId, as: 'a' });
    // The backend makes this name from the watcher's user id and the 'a' that he sent. The host
    // needs it to address his signal; the seller names nobody, since his connection knows which
    // stream it watches.
    const watcher = await host.hear('watcher');
    host.say({ to: watcher, signal: { description: 'offer' } });
    expect(await seller.hear('signal')).toEqual({ description: 'offer' });
    seller.say({ signal: { description: 'answer' } });
    expect(await host.hear('signal')).toEqual({ description: 'answer' });

    await backend.fill({
      user: [{ _id: 'other', _tenantRef: 'garden', username: 'other', roles: ['newscreator'], _acl: acl(['all']) }],
    });
    // A broadcast of his own that names the same channel must not become a way into it, so the
    // backend has to refuse it before the channel itself is tried below.
    const ownEntrance = { title: 'Mine', channelId: 'broadcast_1', group: [], _acl: acl([], 'other') };
    expect((await call('other', 'POST', '/api/broadcasts', ownEntrance)).status).toBe(403);
    for (const [who, isIn] of [
      ['seller', true],
      ['other', false],
    ] as const) {
      const member = await connect(backend, who);
      expect(!(await member.ask({ join: 'broadcast_1' })).error).toBe(isIn);
      expect(!(await member.ask({ publish: 'broadcast_1', message: { message: 'Me too' } })).error).toBe(isIn);
      // For the seller this expects true, for the other one 404. The request for details below
      // succeeds for both, but leaves out what the caller may not see.
      expect(await ask(who, 'markAsWatch', { id })).toBe(isIn || 404);
      expect((await ask(who, 'getBroadcastsDetailByIds', { ids: [id] })).results).toHaveLength(isIn ? 1 : 0);
    }

    // A piece begins with eight bytes that are read as a big-endian double, here 0, and the film
    // follows. The size that comes back counts the film alone.
    const start = Buffer.alloc(8);
    host.socket.send(Buffer.concat([start, CLIP]));
    expect(await host.hear('size')).toBe(CLIP.length);
    expect(await ask('seller', 'stopBroadcast', { liveVideoId })).toBe(403);
    host.say({ stop: true });
    // Watchers hear 'over' before the recording is completed, so the link is asked for while the
    // video may still be ending.
    expect(await seller.hear('over')).toBe(true);
    const address: string = await ask('seller', 'getBroadcastDownloadLink', { id });
    expect(await ask('other', 'getBroadcastDownloadLink', { id })).toBe(404);
    // The file is asked for with the media token in a cookie and no other sign-in. Knowing the
    // address is not enough: the other one has it here and still gets 403.
    const watch = async (who: PersonName | 'other') => {
      const token = await (backend.accounts as LocalAccounts).mediaToken(backend.caller(who));
      return (await backend.call(null, 'GET', new URL(address).pathname, undefined, { cookie: `__cld_token__=${token}` })).status;
    };
    expect([await watch('seller'), await watch('other')]).toEqual([200, 403]);

    const post = { userRef: 'host', description: 'Hello', broadcastRef: id, group: ['north'], validated: true };
    const { _id: postId } = (await call('host', 'POST', '/api/feeds', post)).body as { _id: string };
    for (const path of [`/api/feeds/${postId}`, `/api/broadcasts/${id}`]) {
      const found = await Promise.all(['seller', 'other'].map(async (who) => (await call(who, 'GET', path)).status));
      expect(found).toEqual([200, 404]);
    }
    const otherPage = await connect(backend, 'host');
    await otherPage.ask({ join: 'feeds_host' });
    // Only the broadcast is deleted here. Its post, its recording and the news to the host's other
    // page follow from the change of the database, in the background.
    await call('host', 'DELETE', `/api/broadcasts/${id}`);
    await vi.waitFor(() => expect(backend.database.collection('feeds').get(postId)).toBeUndefined());
    await vi.waitFor(() => expect(backend.database.collection('recordings').all()).toEqual([]));
    const heard = () => otherPage.received.map(({ message }) => message);
    await vi.waitFor(() => expect(heard()).toContainEqual({ action: 'delete', broadcastRef: id }));
  });

  it('has its recording also when the backend went while it completed it', async () => {
    const { host, liveVideoId, id } = await goLive();
    host.socket.send(Buffer.concat([Buffer.alloc(8), CLIP]));
    // The size is heard first, so the piece is written before the stop; a video without any film
    // would be removed instead.
    await host.hear('size');
    host.say({ stop: true });
    await ask('seller', 'getBroadcastDownloadLink', { id });
    const [recording] = backend.database.collection('recordings').find({ live: liveVideoId }, EVERY_COMPANY);
    // Puts the record back to the state in which a backend leaves it that ends between archiving
    // the video and completing its recording.
    await backend.fill({ recordings: [{ ...recording!, isComplete: false }] });
    expect(await ask('seller', 'getBroadcastDownloadLink', { id })).toBe(404);
    const first = backend;
    await first.app.close();
    // The new backend works in the data directory of the first, which is therefore only closed now
    // and stopped at the end. afterEach stops the new one.
    backend = await startTestBackend({ dataDir: first.settings.dataDir });
    // The first look of the new backend finds the incomplete recording, sets its video back to
    // live and ends it again. Until then the answer is the number 404, on which toContain fails,
    // and the wait goes on.
    await vi.waitFor(async () => expect(await ask('seller', 'getBroadcastDownloadLink', { id })).toContain(recording!._id), {
      timeout: 30_000,
    });
    await first.stop();
  });

  it('leaves neither story nor film where nothing was filmed', async () => {
    const { host, id } = await goLive();
    host.say({ stop: true });
    expect(await host.hear('over')).toBe(true);
    // The first entry is the broadcast and the rest are videos, so a single undefined means that
    // both are gone. 'over' is sent before they are deleted, hence the wait.
    const left = () => [backend.database.collection('broadcasts').get(id), ...backend.database.collection('livevideos').all()];
    await vi.waitFor(() => expect(left()).toEqual([undefined]), { timeout: 5_000 });
  });

  it('is begun by those alone who may', async () => {
    const seller = await enter('seller');
    seller.say({ start: true });
    expect(await seller.hear('refused')).toBe('Others go live');
    expect(await ask('seller', 'getIframeKey', {})).toBe(403);
    expect((await call('seller', 'POST', '/api/broadcasts', { title: 'Mine', channelId: 'broadcast_2' })).status).toBe(403);
    const page: string = await ask('host', 'getIframeKey', {});
    // The key behind the '#' serves the page alone: used as a token for a session, it is refused.
    expect((await backend.call({ token: page.split('#')[1]! }, 'GET', '/auth/session')).status).toBe(401);
  });
});
