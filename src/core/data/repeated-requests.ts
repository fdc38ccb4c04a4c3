/**
 * Repeats the first page's requests of the last start while its code still loads: its lists then take answers that are
 * already on their way.
 *
 * No records are kept for this. Only the backend knows whether the user may still see them, and whether they have changed.
 */
import { HttpClient, type HttpResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { HEADERS } from '@contract/wire';
import { Persist } from '@core/platform/persist';
import { ConfigService } from '@core/services/config.service';
import { SessionService } from '@core/session/session.service';
import { hasFirstRows } from '@helpers/load-ahead';
import { type Observable, catchError, firstValueFrom, from } from 'rxjs';

export interface Question {
  method: string;
  url: string;
  headers: Record<string, string>;
  body?: unknown;
  params?: object;
  responseType?: string;
}

type Send = () => Observable<HttpResponse<unknown>>;

interface Kept {
  /** The user whose requests these are. */
  owner: string;
  /** The requests by the address with which the client was opened; the latest address comes last. */
  pages: Record<string, Question[]>;
}

const MOST_PAGES = 5;
const MOST_QUESTIONS = 12;
const LONGEST_QUESTION = 4000;
/** Milliseconds after which an answer is too old to be used. */
const STILL_NEW = 15_000;

const READS = /\/(aggregate|aggregateQuery|query|count|getEntityStats)$/;
/** These calls ask about people and chats, and change no record. */
const OF_CHATS = /\/realtime(Presence|Unread)$/;
/** A request with a time of day is a different one at the next start. */
const OF_NOW = /\dT\d\d(:|%3A)\d\d/;

@Injectable({ providedIn: 'root' })
export class RepeatedRequests {
  private readonly http = inject(HttpClient);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  /** Emptied when the user logs out: see `user-storage.ts`. */
  @Persist('start.questions', false, undefined, true) private kept!: Kept | null;

  private readonly page = location.hash.split('?')[0];
  private readonly asked: Question[] = [];
  private readonly ahead = new Map<string, { time: number; token: string; answer: Promise<HttpResponse<unknown>> }>();

  /** Sends the requests of the last start again, if it was the same user's. */
  repeat(): void {
    const { token } = this.session;
    const questions = this.kept?.owner === this.owner ? this.kept.pages[this.page] : undefined;
    for (const { method, url, headers, body } of questions ?? []) {
      const options = { body, headers: { ...headers, Authorization: `Bearer ${token}` }, observe: 'response' as const };
      const answer = firstValueFrom(this.http.request(method, url, options));
      answer.catch(() => undefined);
      this.ahead.set(nameOf({ method, url, headers, body }), { time: Date.now(), token, answer });
    }
  }

  /** The answer that is already on its way. `send` asks the backend when there is none, or when it fails. */
  answer(question: Question, send: Send): Observable<HttpResponse<unknown>> {
    const { method, url } = question;
    const isReading = method === 'GET' || READS.test(url);
    // A write makes the answers on their way outdated: they may lack what it changes.
    if (!isReading && !OF_CHATS.test(url)) this.ahead.clear();
    if (!isReading || question.responseType !== 'json' || !url.startsWith(this.config.apiUrl)) return send();
    this.keep(question);
    const name = nameOf(question);
    const known = this.ahead.get(name);
    this.ahead.delete(name);
    if (!known || Date.now() - known.time > STILL_NEW || !this.session.isTokenOfSession(known.token)) return send();
    return from(known.answer).pipe(catchError(() => send()));
  }

  private keep({ method, url, headers, body, params }: Question): void {
    const { asked, session } = this;
    if (hasFirstRows() || session.isExternal || !session.userId || asked.length === MOST_QUESTIONS) return;
    const text = `${url}${body ?? ''}`;
    if (text.length > LONGEST_QUESTION || OF_NOW.test(text) || Object.keys(params ?? {}).length) return;
    const { Authorization: _, ...others } = headers;
    const question = { method, url, headers: others, body };
    if (asked.some((other) => nameOf(other) === nameOf(question))) return;
    asked.push(question);
    const { [this.page]: _before, ...pages } = this.kept?.owner === this.owner ? this.kept.pages : {};
    const latest = Object.entries(pages).slice(1 - MOST_PAGES);
    this.kept = { owner: this.owner, pages: { ...Object.fromEntries(latest), [this.page]: asked } };
  }

  private get owner(): string {
    const { _id, _tenantRef, impersonator } = this.session.decodeToken(this.session.token);
    return JSON.stringify([_id, _tenantRef, impersonator]);
  }
}

function nameOf({ method, url, headers, body }: Question): string {
  // The other headers describe the client. They don't count here, as some of them are not yet known when `repeat` sends the
  // request.
  return JSON.stringify([method, url, body, headers[HEADERS.looseCount]]);
}
