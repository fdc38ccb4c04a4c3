/*
 * Drives calls from outside, with HTTP requests and live connections to a backend started anew for
 * each test. `callEnter` gives a person a place, and joining the channel, `call_` plus the room,
 * makes him present; the order matters, since later rights depend on who is present. A recording
 * is started by somebody in the channel, sent in pieces by byte position and then ended, after
 * which the call's people can list and watch it.
 */
import { MOST_IN_CALL } from '@contract/calls';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { LocalAccounts } from '../../accounts/accounts';
import { connect } from '../../testing/listener';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';

const CLIP = readFileSync(join(import.meta.dirname, '../../media/clip.fixture.webm'));

describe('A call', () => {
  let backend: TestBackend;
  beforeEach(async () => (backend = await startTestBackend()));
  afterEach(() => backend.stop());

  // Gives the data on success and the bare status otherwise, so `false` is an answer and 403 a
  // refusal.
  const ask = async (who: PersonName, name: string, params: object) => {
    const { status, body } = await backend.call(who, 'POST', `/api/businesslogic/${name}`, { params });
    return status === 200 ? body.data : status;
  };

  it('is heard by whom it is for, and by who comes with its name while it goes on', async () => {
    expect(await ask('office', 'callEnter', { room: 'r1', users: ['seller', 'stranger'] })).toBe(true);
    const [office, seller, manager] = await Promise.all(['office', 'seller', 'manager'].map((who) => connect(backend, who)));
    expect((await manager!.ask({ join: 'call_r1' })).error).toBeDefined();
    expect((await manager!.ask({ publish: 'call_r1', message: 'Hello' })).error).toBeDefined();
    // The manager was not called and nobody has joined the channel yet, so the room's name does
    // not let him in. The same request succeeds below, once two people are present.
    expect(await ask('manager', 'callEnter', { room: 'r1' })).toBe(403);
    expect((await office!.ask({ join: 'call_r1' })).error).toBeUndefined();
    expect((await seller!.ask({ join: 'call_r1' })).error).toBeUndefined();
    expect(await ask('manager', 'callEnter', { room: 'r1' })).toBe(true);
    expect((await manager!.ask({ join: 'call_r1' })).error).toBeUndefined();
    // To another company the call looks empty, since `peopleIn` finds no creator for it, so the
    // name does not help even while people are inside.
    expect(await ask('stranger', 'callEnter', { room: 'r1' })).toBe(403);
    expect((await ask('seller', 'callState', { room: 'r1' })).people.sort()).toEqual(['manager', 'office', 'seller']);
  });

  it('has room for so many, also when all of them come at once', async () => {
    const people = Array.from({ length: MOST_IN_CALL + 2 }, (_, at) => `guest${at}`);
    await backend.fill({ user: people.map((_id) => ({ _id, _tenantRef: 'garden', roles: ['store'], _acl: acl(['all']) })) });
    // The office takes a place here without joining the channel: whoever is let in holds one for
    // 15 seconds.
    await ask('office', 'callEnter', { room: 'full', users: people });
    const accounts = backend.accounts as LocalAccounts;
    const answers = await Promise.all(
      people.map(async (id) => {
        const token = await accounts.signIn(backend.database.collection('user').get(id)!);
        return (await backend.call({ token }, 'POST', '/api/businesslogic/callEnter', { params: { room: 'full' } })).body.data;
      }),
    );
    // The office and MOST_IN_CALL - 1 guests fill the call; the other three guests get `false`.
    // `enterCall` checks for a place and takes it without awaiting in between, so two guests
    // cannot both get the last one.
    expect(answers.filter(Boolean)).toHaveLength(MOST_IN_CALL - 1);
  });

  it('is watched again by its people alone, also by its address', async () => {
    await ask('office', 'callEnter', { room: 'r1', users: ['seller'] });
    // Having entered is not enough to record: the same request works once the channel is joined.
    expect(await ask('office', 'callRecordingStart', { room: 'r1' })).toBe(403);
    const office = await connect(backend, 'office');
    await office.ask({ join: 'call_r1' });
    const id: string = await ask('office', 'callRecordingStart', { room: 'r1' });
    const half = Math.round(CLIP.length / 2);
    const send = (who: PersonName, start: number, end?: number) =>
      backend.call(who, 'POST', `/recordings/${id}/${start}`, CLIP.subarray(start, end), { 'content-type': 'video/webm' });
    // The seller belongs to the call, but pieces are taken only from the user who started the
    // recording.
    expect((await send('seller', 0, half)).status).toBe(403);
    // The file is still empty, so a piece that begins at `half` would leave a gap.
    expect((await send('office', half)).status).toBe(400);
    // The answer to the first piece was lost, so the client sends it again.
    for (const start of [0, 0]) expect((await send('office', start, half)).status).toBe(200);
    expect((await send('office', half)).body).toEqual({ size: CLIP.length });
    expect((await ask('seller', 'callState', { room: 'r1' })).isRecorded).toBe(false);
    expect(await ask('office', 'callRecordingEnd', { id })).toBe(true);

    expect(await ask('seller', 'callRecordings', { room: 'r1' })).toEqual([id]);
    expect(await ask('manager', 'callRecordings', { room: 'r1' })).toBe(403);
    const watch = async (who: PersonName) => {
      const token = await (backend.accounts as LocalAccounts).mediaToken(backend.caller(who));
      return (await backend.call(null, 'GET', `/recordings/${id}`, undefined, { cookie: `__cld_token__=${token}` })).status;
    };
    // The manager and the admin did not take part in this call, and their roles do not open its
    // recording.
    expect([await watch('seller'), await watch('manager'), await watch('admin'), await watch('stranger')]).toEqual([
      200, 403, 403, 403,
    ]);
    // The usual sign-in does not open the address; it takes the media token in the cookie.
    expect((await backend.call('seller', 'GET', `/recordings/${id}`)).status).toBe(403);
  });

  it('keeps what was recorded when the disk fails at its end', async () => {
    await ask('office', 'callEnter', { room: 'r1' });
    const office = await connect(backend, 'office');
    await office.ask({ join: 'call_r1' });
    const id: string = await ask('office', 'callRecordingStart', { room: 'r1' });
    await backend.call('office', 'POST', `/recordings/${id}/0`, CLIP, { 'content-type': 'video/webm' });
    // Nothing can be written to where the completed file goes.
    mkdirSync(join(backend.settings.dataDir, 'recordings', `${id}.completed`));
    // Writing the length fails, but `completeNow` catches the error and marks the recording
    // complete as it was recorded.
    expect(await ask('office', 'callRecordingEnd', { id })).toBe(true);
    expect(await ask('office', 'callRecordings', { room: 'r1' })).toEqual([id]);
  });

  it('leaves no recording when nothing was recorded', async () => {
    await ask('office', 'callEnter', { room: 'r1' });
    const office = await connect(backend, 'office');
    await office.ask({ join: 'call_r1' });
    const id: string = await ask('office', 'callRecordingStart', { room: 'r1' });
    // The file has existed since the start but is empty, so no kind is found, and both file and
    // record are removed.
    expect(await ask('office', 'callRecordingEnd', { id })).toBe(false);
    expect((await ask('office', 'callState', { room: 'r1' })).isRecorded).toBe(false);
  });
});
