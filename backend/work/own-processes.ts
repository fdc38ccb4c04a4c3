/**
 * Runs work in processes of its own, which are ended when they take too long. Some libraries cannot be stopped otherwise, and within the
 * backend they would occupy the threads that read files and check passwords.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';
import { Refusal } from '../http/errors';
import { Line } from './line';

/** In milliseconds: a process stays open so long after its last work, so that the next one need not wait for its start. */
const KEPT_OPEN = 60_000;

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
  private readonly line: Line;
  private readonly idle: OwnProcess[];

  /** `program` answers each message with its `result` or an `error`; `lanes` is how many of it run at the same time. */
  constructor(program: URL, lanes: number, options: ProcessOptions = {}) {
    this.line = new Line(lanes);
    this.idle = Array.from({ length: lanes }, () => new OwnProcess(program, options));
  }

  /** `who` has asked for the work: people take turns. `patience` is in milliseconds. */
  run<Result>(who: string, work: object, patience: number): Promise<Result> {
    return this.line.run(who, async () => {
      const own = this.idle.pop()!;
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
  private works = 0;

  constructor(
    private readonly program: URL,
    private readonly options: ProcessOptions,
  ) {}

  async run(work: object, patience: number): Promise<unknown> {
    const number = ++this.works;
    const running = (this.running ??= this.start());
    running.ref();
    const clock = setTimeout(() => running.kill('SIGKILL'), patience);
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
      running.unref();
      if (this.options.isForOne) this.end(running);
      else if (!this.options.isKept) setTimeout(() => number === this.works && this.end(running), KEPT_OPEN).unref();
    }
  }

  private end(running: ChildProcess): void {
    running.kill();
    if (this.running === running) this.running = undefined;
  }

  private start(): ChildProcess {
    const { execArgv = [] } = this.options;
    const started = fork(fileURLToPath(this.program), { serialization: 'advanced', execArgv });
    started.channel?.unref();
    started.once('exit', () => {
      if (this.running === started) this.running = undefined;
    });
    return started;
  }
}
