/*
 * Checks what the client reports about its use and its errors, against a new backend for each
 * test. Events are sent as several people and then read back through the saved reports; envelopes
 * and support messages must turn up among the mails of the backend.
 */
import { startTestBackend, type TestBackend } from '../testing/test-backend';

describe('what would go to outside services', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
  });
  afterEach(() => backend.stop());

  const ask = (who: 'seller' | 'manager' | 'admin' | 'stranger' | 'operator', name: string, params: object) =>
    backend.call(who, 'POST', `/api/businesslogic/${name}`, { params });
  // Claims a false tenant, which the server must replace with its own.
  const event = (os: string) => ({ name: 'generalOpenApp', at: new Date().toISOString(), properties: { os, tenant: 'forged' } });
  const counts = async (who: 'seller' | 'admin' | 'operator', reportId: string) => {
    const { status, body } = await ask(who, 'getMixpanelData', { projectId: '2128648', reportId });
    return status === 200 ? body.data.series['All people - Total'] : status;
  };

  it('counts people by what their latest event tells, each tenant for its own administrators', async () => {
    // Only the later one counts, so the seller is on android.
    await ask('seller', 'trackEvents', { events: [event('ios'), event('android')] });
    await ask('manager', 'trackEvents', { events: [event('android')] });
    await ask('stranger', 'trackEvents', { events: [event('ios')] });
    expect(await counts('admin', '11765508')).toEqual({ android: { value: 2 } });
    // The ios comes from another tenant: the administrator above does not see it, the operator
    // does.
    expect(await counts('operator', '11765508')).toEqual({ android: { value: 2 }, ios: { value: 1 } });
    expect(await counts('operator', '11765624')).not.toHaveProperty('forged');
    // First a person who is no administrator, then a report that does not exist.
    expect([await counts('seller', '11765508'), await counts('admin', '1')]).toEqual([403, 400]);
    expect((await ask('seller', 'trackEvents', { events: [{ name: 'x' }] })).status).toBe(400);
  });

  it('keeps errors from their envelopes and messages to the support', async () => {
    const report = { event_id: 'e1', exception: { values: [{ type: 'TypeError', value: 'x is null' }] } };
    // An envelope has one JSON value on each line: its own header, the header of an item, and the
    // item.
    const send = (lines: object[]) =>
      backend.app.inject({
        method: 'POST',
        url: '/outbox/api/1/envelope/?sentry_key=client',
        headers: { 'content-type': 'text/plain;charset=UTF-8' },
        payload: lines.map((line) => JSON.stringify(line)).join('\n'),
      });
    expect((await send([{ event_id: 'e1' }, { type: 'event' }, report])).json()).toEqual({ id: 'e1' });
    // A session makes no report, so it is absent from the mails below.
    await send([{}, { type: 'session' }, { status: 'ok' }]);
    expect((await backend.call(null, 'POST', '/support-chat', { text: ' Where is my store? ' })).status).toBe(200);
    expect((await backend.call(null, 'POST', '/support-chat', { text: ' ' })).status).toBe(400);
    expect(backend.mails.map(({ kind, subject }) => [kind, subject])).toEqual([
      ['report', 'TypeError: x is null'],
      ['report', 'Message to the support'],
    ]);
  });
});
