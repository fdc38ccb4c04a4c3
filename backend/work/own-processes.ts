/**
 * Runs work in processes of its own, which are ended when they take too long. Some libraries cannot be stopped otherwise, and within the
 * backend they would occupy the threads that read files and check passwords.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { Refusal } from '../http/errors';
import { FairQueue } from './fair-queue';

/** In milliseconds: a process stays open so long after its last work, so that the next one need not wait for its start. */
const KEPT_OPEN = 60_000;
/** In milliseconds: so long may it take to start. */
const START_MS = 2_000;

interface ProcessOptions {
  /** What Node gets before the program. */
  execArgv?: string[];
  /** Each work has a process of its own: nothing that one person has sent is left in the memory for the next one. */
  isForOne?: boolean;
  /** Once started, it stays open: its start takes long. */
  isKept?: boolean;
}

export class TookTooLong extends Refusal {
  constructor() {
    super(400, 'ValidationError', 'This takes too long');
  }
}

type Answer = { result: unknown } | { error: string };

export class OwnProcesses {
  private readonly queue: FairQueue;
  private readonly idle: OwnProcess[];

  /** `program` answers each message with its `result` or an `error`; `lanes` is how many of it run at the same time. */
  constructor(program: URL, lanes: number, options: ProcessOptions = {}) {
    this.queue = new FairQueue(lanes);
    this.idle = Array.from({ length: lanes }, () => new OwnProcess(program, options));
  }

  /** `patience` is in milliseconds. `isTooLong` is asked when the work's turn has come: meanwhile, others may have told. */
  run<Result>(work: object, patience: number, isTooLong = () => false): Promise<Result> {
    return this.queue.run(async () => {
      if (isTooLong()) throw new TookTooLong();
      this.idle.sort((one, other) => one.age - other.age);
      const own = this.idle.pop()!;
      // Whoever comes next need not wait for a start.
      this.idle.at(-1)?.open();
      try {
        return (await own.run(work, patience)) as Result;
      } finally {
        this.idle.push(own);
      }
    });
  }
}

class OwnProcess {
  private running?: ChildProcess;
  private startedAt = 0;
  private closing?: NodeJS.Timeout;

  constructor(
    private readonly program: URL,
    private readonly options: ProcessOptions,
  ) {}

  /** In milliseconds, since it has started. */
  get age(): number {
    return this.running ? performance.now() - this.startedAt : 0;
  }

  async run(work: object, patience: number): Promise<unknown> {
    const running = this.open();
    clearTimeout(this.closing);
    running.ref();
    const start = Math.max(0, START_MS - this.age);
    const clock = setTimeout(() => running.kill('SIGKILL'), start + patience);
    const listening = new AbortController();
    try {
      running.send(work);
      const isOver = once(running, 'exit', listening).then(() => {
        throw new TookTooLong();
      });
      const [answer] = (await Promise.race([once(running, 'message', listening), isOver])) as [Answer];
      if ('error' in answer) throw new Error(answer.error);
      return answer.result;
    } finally {
      listening.abort();
      clearTimeout(clock);
      if (this.options.isForOne) this.end();
      this.open();
    }
  }

  /** Starts it, unless it runs. It ends by itself when it has nothing to do. */
  open(): ChildProcess {
    const running = (this.running ??= this.start());
    running.unref();
    clearTimeout(this.closing);
    if (!this.options.isKept) this.closing = setTimeout(() => this.end(), KEPT_OPEN).unref();
    return running;
  }

  private end(): void {
    this.running?.kill();
    this.running = undefined;
  }

  private start(): ChildProcess {
    const { execArgv = [] } = this.options;
    // Else each thread keeps memory of its own, and a process that draws grows to twice the size.
    const env = { ...process.env, MALLOC_ARENA_MAX: '2' };
    const started = fork(fileURLToPath(this.program), { serialization: 'advanced', execArgv, env });
    this.startedAt = performance.now();
    started.channel?.unref();
    started.once('exit', () => {
      if (this.running === started) this.end();
    });
    return started;
  }
}
