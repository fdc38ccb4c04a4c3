/** A signed-in client of the realtime connection, for specs. */
import type { Accounts } from '../backend';
import type { TestBackend } from './test-backend';

type SignIn = Accounts & { signIn(user: unknown): Promise<string> };

export async function connect(backend: TestBackend, who: string) {
  const user = backend.database.collection('user').get(who);
  return connectWith(backend, user ? await (backend.accounts as SignIn).signIn(user) : 'forged', Boolean(user));
}

/** Connects with any token, such as that of a public link. */
export async function connectWith(backend: TestBackend, token: string, isGood = true) {
  const socket = await backend.app.injectWS('/realtime');
  socket.send(JSON.stringify({ token }));
  // Specs look into messages of every form.
  // eslint-disable-next-line @typescript-eslint/no-explicit-any
  const received: any[] = [];
  socket.on('message', (data: Buffer) => received.push(JSON.parse(data.toString())));
  if (isGood) await vi.waitFor(() => expect(received.shift()).toMatchObject({ ready: true }), { interval: 5 });
  const say = (request: object) => {
    socket.send(JSON.stringify(request));
  };
  /** Sends a request and resolves with its answer. */
  const ask = async (request: object) => {
    const ref = Math.random().toString(36);
    say({ ...request, ref });
    const isAnswer = (text: { ref?: string }) => text.ref === ref;
    await vi.waitFor(() => expect(received.some(isAnswer)).toBe(true), { interval: 5 });
    return received.splice(received.findIndex(isAnswer), 1)[0];
  };
  /** Resolves when everything that was sent before has arrived, at the server and at this client. */
  const settle = () => ask({ join: '' });
  return { socket, received, say, ask, settle };
}
