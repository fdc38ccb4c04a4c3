/** Starts backends for journeys and benchmarks. Each has fresh demo data and serves the built client. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const DEMO_PASSWORD = 'journey';

/** Milliseconds after which a backend that does not end is killed; busy machines need long. */
const LONGEST_END = 60_000;

/** The first part of the host name, before ".localhost": it chooses the edition, or the build of a tenant. */
export type Host = 'tolvarin' | 'quelm' | 'marigold' | 'quill';

export interface RunningBackend {
  addressOf(host: Host): string;
  /** Answers a token for a demo account, such as "admin@marigold.example", or for a user with another password. */
  signIn(username: string, password?: string): Promise<string>;
  /** Restarts the backend with the original demo data. */
  renew(): Promise<void>;
  stop(): Promise<void>;
}

/**
 * Creates the demo data once, before all journeys. Copying them for each backend takes a moment; creating them each time
 * would take minutes.
 */
export default async function makeDemoData(): Promise<() => void> {
  const { server, dataDir, until, end } = await launch('backend/main.ts');
  // The backend prints its addresses once it accepts connections.
  await until(once(server.stdout!, 'data'));
  await end();
  process.env['DEMO_DATA'] = dataDir;
  return () => rmSync(dataDir, { recursive: true });
}

/** Starts a backend. `args` are those of `npm start`, such as "--scale", "10". */
export async function startBackend(...args: string[]): Promise<RunningBackend> {
  const backend = await prepareBackend(...args);
  await backend.renew();
  return backend;
}

/** Prepares a backend that only starts with the first `renew`. */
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
      // The process that makes pictures may still end with one.
      rmSync(dataDir, { recursive: true, force: true, maxRetries: 10 });
    },
  };
}

/** Starts a program of the backend with an empty folder for its data. */
export const launch = (script: string, ...args: string[]) => launchWith(mkdtempSync(join(tmpdir(), 'backend-')), script, ...args);

/** The same with data that are there already. */
export async function launchWith(dataDir: string, script: string, ...args: string[]) {
  const port = await freePort();
  const server = spawn(process.execPath, ['--expose-gc', '--import', 'tsx', script, ...args], {
    env: { ...process.env, PORT: String(port), DATA_DIR: dataDir, DEMO_PASSWORD, NODE_NO_WARNINGS: '1' },
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  });
  // Read and drop the backend's output: otherwise the pipe fills up, and the backend stands still.
  server.stdout?.resume();
  const ended = once(server, 'exit');
  process.once('exit', () => server.kill());
  const until = (sign: Promise<unknown>): Promise<unknown> =>
    Promise.race([sign, ended.then(() => Promise.reject(new Error('The backend did not start')))]);
  const end = async (): Promise<void> => {
    server.kill();
    // The backend normally ends within ten seconds. If something blocks it, it is killed, so that the other journeys go on.
    const last = setTimeout(() => {
      console.error(`The backend on port ${port} hung, and was killed`);
      server.kill('SIGKILL');
    }, LONGEST_END);
    await ended;
    clearTimeout(last);
  };
  return { server, port, dataDir, until, end };
}

/**
 * Finds a free port below those that the system gives to outgoing connections, as one of these could take the port before
 * the backend does.
 */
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

export async function signIn(port: number, username: string, password = DEMO_PASSWORD): Promise<string> {
  const answer = await fetch(`http://localhost:${port}/auth/login`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ username, password }),
  });
  if (!answer.ok) throw new Error(`${username} cannot sign in: ${await answer.text()}`);
  return ((await answer.json()) as { token: string }).token;
}
