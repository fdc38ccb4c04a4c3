/** A backend of its own with fresh demo data, serving the built client, for journeys and measurements. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const DEMO_PASSWORD = 'journey';

/** Milliseconds, on a busy machine. */
const LONGEST_END = 60_000;

/** The label before "localhost" chooses the edition, or the build of a tenant. */
export type Host = 'tolvarin' | 'quelm' | 'marigold' | 'quill';

export interface RunningBackend {
  addressOf(host: Host): string;
  /** The token of a demo account, such as "admin@marigold.example", or of somebody with a password of his own. */
  signIn(username: string, password?: string): Promise<string>;
  /** Puts the demo's data back as they were made; it begins anew, as if it had just started. */
  renew(): Promise<void>;
  stop(): Promise<void>;
}

/** Runs once before all journeys: to copy the demo data takes a moment, to make it for each backend would take them minutes. */
export default async function makeDemoData(): Promise<() => void> {
  const { server, dataDir, until, end } = await launch('backend/main.ts');
  // It prints its addresses when it listens.
  await until(once(server.stdout!, 'data'));
  await end();
  process.env['DEMO_DATA'] = dataDir;
  return () => rmSync(dataDir, { recursive: true });
}

/** `args` are those of `npm start`, such as "--scale", "10". */
export async function startBackend(...args: string[]): Promise<RunningBackend> {
  const backend = await prepareBackend(...args);
  await backend.renew();
  return backend;
}

/** One that begins with `renew`. */
export async function prepareBackend(...args: string[]): Promise<RunningBackend> {
  const { server, port, dataDir, until, end } = await launch('e2e/renewed-backend.ts', ...args);
  const renew = async (): Promise<void> => {
    server.send('renew');
    await until(once(server, 'message'));
  };
  return {
    addressOf: (host) => `http://${host}.localhost:${port}`,
    signIn: (username, password) => signIn(port, username, password),
    renew,
    async stop() {
      await end();
      rmSync(dataDir, { recursive: true, force: true });
    },
  };
}

async function launch(script: string, ...args: string[]) {
  const port = await freePort();
  const dataDir = mkdtempSync(join(tmpdir(), 'backend-'));
  const server = spawn(process.execPath, ['--expose-gc', '--import', 'tsx', script, ...args], {
    env: { ...process.env, PORT: String(port), DATA_DIR: dataDir, DEMO_PASSWORD, NODE_NO_WARNINGS: '1' },
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  });
  // What it logs would else fill the pipe, and then it would stand still.
  server.stdout?.resume();
  const ended = once(server, 'exit');
  process.once('exit', () => server.kill());
  const until = (sign: Promise<unknown>): Promise<unknown> =>
    Promise.race([sign, ended.then(() => Promise.reject(new Error('The backend did not start')))]);
  const end = async (): Promise<void> => {
    server.kill();
    // It ends by itself within ten seconds, unless something has taken its thread: that must not end the other journeys.
    const last = setTimeout(() => {
      console.error(`The backend on port ${port} hung, and was killed`);
      server.kill('SIGKILL');
    }, LONGEST_END);
    await ended;
    clearTimeout(last);
  };
  return { server, port, dataDir, until, end };
}

/** Below those that the system gives to connections, one of which might take it before the backend does. */
async function freePort(): Promise<number> {
  const port = 20_000 + Math.floor(Math.random() * 12_000);
  const server = createServer().listen(port, 'localhost');
  const isFree = await once(server, 'listening').then(
    () => true,
    () => false,
  );
  if (!isFree) return freePort();
  server.close();
  await once(server, 'close');
  return port;
}

async function signIn(port: number, username: string, password = DEMO_PASSWORD): Promise<string> {
  const answer = await fetch(`http://localhost:${port}/auth/login`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ username, password }),
  });
  if (!answer.ok) throw new Error(`${username} cannot sign in: ${await answer.text()}`);
  return ((await answer.json()) as { token: string }).token;
}
