/*
 * Writes raw HTTP into plain sockets of a backend that really listens, so that a test can send
 * many requests in one piece or leave before the answer comes. The tests share one backend, which
 * is stopped after the last of them. They look at the order of the answers, at turns that must
 * come back after callers have left, and at the closing of a connection that does not wait.
 */
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { createConnection } from 'node:net';
import { PASSWORD, startTestBackend, type TestBackend } from '../testing/test-backend';
import { shareOf } from '../work/shares';

describe('one connection', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
    await backend.app.listen({ port: 0 });
  });
  afterAll(() => backend.stop());

  /** What somebody is answered who sends these texts, each in one piece, and whether that closes the connection. */
  const send = async (...texts: string[]): Promise<{ text: string; isClosed: boolean }> => {
    const { port } = backend.app.server.address() as AddressInfo;
    const socket = createConnection({ port, host: 'localhost' });
    let [text, isClosed] = ['', false];
    socket.on('data', (data) => (text += data.toString()));
    socket.on('close', () => (isClosed = true));
    await once(socket, 'connect');
    for (const each of texts) {
      const before = text;
      socket.write(each);
      // Waits for the first new piece of an answer or for the close, not for the whole answer.
      // Texts thus go out one after the other, while the requests within one text arrive together.
      await vi.waitFor(() => expect(isClosed || text !== before).toBe(true));
    }
    socket.destroy();
    return { text, isClosed };
  };
  const login = (username: string, head = ''): string => {
    const body = JSON.stringify({ username, password: 'x', more: 'x'.repeat(1000) });
    // A chunk tells its length in hexadecimal: the body for "no one" has 1046 letters, so "416"
    // stands before it, and a chunk of length 0 ends it. Letters may be counted instead of bytes
    // only while the body is plain ASCII.
    const told = head ? `${body.length.toString(16)}\r\n${body}\r\n0\r\n\r\n` : body;
    return `POST /auth/login HTTP/1.1\r\nHost: x\r\nContent-Type: application/json\r\n${head || `Content-Length: ${body.length}\r\n`}\r\n${told}`;
  };
  const health = 'GET /health HTTP/1.1\r\nHost: x\r\n\r\n';

  it('is answered one request after the other, however its bodies come', async () => {
    const { text, isClosed } = await send(health, login('nobody'), login('no one', 'Transfer-Encoding: chunked\r\n'), health);
    expect([text.match(/HTTP\/1.1 \d+/g), isClosed]).toEqual([[200, 401, 401, 200].map((code) => `HTTP/1.1 ${code}`), false]);
  });

  it('may be left during many searches, and whoever has asked is answered the next time', async () => {
    const { port } = backend.app.server.address() as AddressInfo;
    const entrance = { username: 'seller', password: PASSWORD };
    const { token } = (await backend.call(null, 'POST', '/auth/login', entrance)).body;
    const ask = `POST /api/missions/query HTTP/1.1\r\nHost: x\r\nAuthorization: Bearer ${token}\r\nContent-Type: application/json\r\nAccept-Encoding: gzip\r\nContent-Length: 2\r\n\r\n{}`;
    const leave = async () => {
      const socket = createConnection({ port, host: 'localhost' });
      await once(socket, 'connect');
      socket.write(ask);
      setTimeout(() => socket.destroy(), 50);
      await once(socket, 'close');
    };
    // They wait for their turn until he has left.
    const { calls } = shareOf({ userId: 'seller' });
    const goOn = await calls.take(8);
    // Each call resolves only when its socket is closed, so all 20 have left before the turns are
    // given back.
    await Promise.all(Array.from({ length: 20 }, leave));
    await new Promise((done) => setTimeout(done, 100));
    goOn();
    // Others are worked on until then.
    const working = vi.spyOn(backend.records as unknown as { pageInParts: () => Promise<object> }, 'pageInParts');
    // Takes 200 ms, while the callers leave after 50: the rows are ready when nobody is there to
    // take them.
    working.mockImplementation(async () => {
      await new Promise((done) => setTimeout(done, 200));
      return { rows: [{ _id: 'm', title: 'Sweep '.repeat(1000) }], count: 1 };
    });
    await Promise.all(Array.from({ length: 8 }, leave));
    // If the method were restored before all 8 have reached it, the late ones would run the real
    // search.
    await vi.waitFor(() => expect(working).toHaveBeenCalledTimes(8));
    working.mockRestore();
    // The same person asks again, and would get no answer if those who left had kept their turns.
    expect((await backend.call('seller', 'POST', '/api/missions/query', {})).status).toBe(200);
  });

  it('is closed when it does not wait for the answer, before much of it is begun', async () => {
    const begun = vi.fn();
    // Counts the requests that Node hands on, whether or not they are answered.
    backend.app.server.on('request', begun);
    expect((await send(health.repeat(1000))).isClosed).toBe(true);
    expect(begun.mock.calls.length).toBeLessThan(10);
  });
});
