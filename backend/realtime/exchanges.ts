/**
 * For clients whom no socket reaches: they collect what there is for them by plain requests. It waits here until they say that they have
 * it, so that nothing is lost with an answer, and nothing comes twice.
 */
import { randomUUID } from 'node:crypto';
import type { RealtimeCollected, RealtimeExchange } from '@contract/realtime';
import { serviceRoutes } from '@contract/routes';
import type { Backend, Caller } from '../backend';
import { gone, Refusal } from '../errors';
import { hostOf } from '../media/addresses';
import { tokenOf } from '../serve';
import { checkShape } from '../shapes';
import type { Member } from './realtime.module';

/** The way by which a client is reached: a socket, or an exchange. */
export interface Line {
  send(text: string): void;
  /** Asks for a sign of life. */
  ping(): void;
  close(code: number, reason?: string): void;
  terminate(): void;
}

/** The code with which browsers say that a page was closed or loads anew. */
export const PAGE_CLOSED = 1001;
/** Browsers wake a hidden page no more than once a minute. */
const LONGEST_SILENCE_MS = 70_000;
/** The most letters that wait for a client. One that has missed more connects again, and reads everything anew. */
const MOST_WAITING = 1_000_000;
/** The most exchanges of one person, and of all who have scanned the same code. */
const [MOST_OF_PEOPLE, MOST_OF_LINKS] = [20, 500];

interface Members {
  mayConnect(caller: Caller): boolean;
  welcome(line: Line, caller: Caller, token: string, host: string): Member;
  answer(member: Member, text: string): Promise<void>;
  leave(member: Member, code: number): void;
}

export function serveExchanges(backend: Backend, { mayConnect, welcome, answer, leave }: Members): void {
  /** The one that was heard last stands at the end. */
  const exchanges = new Map<string, { line: Exchange; member: Member; owner: string }>();

  const open = (caller: Caller, token: string, host: string): string => {
    if (!mayConnect(caller)) throw new Refusal(401, 'LOGOUT', 'This link does not open the channels');
    const owner = ownerOf(caller);
    const own = [...exchanges.values()].filter((other) => other.owner === owner);
    if (own.length >= (caller.link ? MOST_OF_LINKS : MOST_OF_PEOPLE)) own[0]?.line.terminate();
    const id = randomUUID();
    const end = (code: number) => {
      exchanges.delete(id);
      leave(member, code);
    };
    const line = new Exchange(end, () => (member.unanswered = 0));
    const member = welcome(line, caller, token, host);
    exchanges.set(id, { line, member, owner });
    return id;
  };

  backend.serve(serviceRoutes.realtimeExchange, async (body, { caller, request }) => {
    checkShape(body, { id: 'name?', got: 'number', sent: 'number', requests: 'texts', isLast: 'flag?' });
    const id = body.id ?? open(caller, tokenOf(request) ?? '', hostOf(request));
    const exchange = exchanges.get(id);
    if (exchange?.owner !== ownerOf(caller)) throw gone();
    exchanges.delete(id);
    exchanges.set(id, exchange);
    const { line, member } = exchange;
    await Promise.all(line.take(body).map((text) => answer(member, text)));
    if (body.isLast) line.close(PAGE_CLOSED);
    return { id, ...line.collect() };
  });
}

const ownerOf = ({ tenantId, userId, link }: Caller): string => [tenantId, userId, link?.id].join('\n');

class Exchange implements Line {
  private readonly waiting: string[] = [];
  private size = 0;
  /** How many texts the client has got, and how many of its own have arrived. */
  private got = 0;
  private taken = 0;
  private heardAt = Date.now();

  constructor(
    readonly close: (code: number) => void,
    private readonly onLife: () => void,
  ) {}

  send(text: string): void {
    this.waiting.push(text);
    this.size += text.length;
    if (this.size > MOST_WAITING) this.terminate();
  }

  ping(): void {
    if (Date.now() - this.heardAt < LONGEST_SILENCE_MS) this.onLife();
  }

  terminate(): void {
    this.close(0);
  }

  /** Forgets what the client has got, and answers those of its requests that have not come before. */
  take({ got, sent, requests }: RealtimeExchange): string[] {
    this.heardAt = Date.now();
    const known = this.waiting.splice(0, Math.max(got - this.got, 0));
    this.got += known.length;
    for (const { length } of known) this.size -= length;
    const news = requests.slice(Math.max(this.taken - sent, 0));
    this.taken += news.length;
    return news;
  }

  collect(): Omit<RealtimeCollected, 'id'> {
    return { before: this.got, messages: [...this.waiting] };
  }
}
