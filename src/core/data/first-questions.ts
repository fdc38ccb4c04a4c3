/**
 * What the first page asked the backend at the last start, it asks again at the next one while its code still loads: its lists
 * then take answers that are already on their way.
 *
 * Nothing else is kept to be shown sooner. Whether the user may still see a record, and whether it has changed, only the
 * backend knows; its word on that takes as long as the list itself.
 */
import { HttpClient, type HttpResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { HEADERS } from '@contract/wire';
import { Persist } from '@core/platform/persist';
import { ConfigService } from '@core/services/config.service';
import { SessionService } from '@core/session/session.service';
import { hasFirstRows } from '@design-system/foundation/helpers/load-ahead';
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
  /** Whose questions they are. */
  owner: string;
  /** By the address with which the client was opened, the latest last. */
  pages: Record<string, Question[]>;
}

const MOST_PAGES = 5;
const MOST_QUESTIONS = 12;
const LONGEST_QUESTION = 4000;
/** In milliseconds: an older answer serves no longer. */
const STILL_NEW = 15_000;

const READS = /\/(aggregate|aggregateQuery|query|count)$/;
/** Tells others that the user is here, and changes no record. */
const PRESENCE = /\/realtimePresence$/;
/** Asked for a moment, which is another one next time. */
const OF_NOW = /\dT\d\d(:|%3A)\d\d/;

@Injectable({ providedIn: 'root' })
export class FirstQuestions {
  private readonly http = inject(HttpClient);
  private readonly config = inject(ConfigService);
  private readonly session = inject(SessionService);
  /** It goes with the user: `user-storage.ts`. */
  @Persist('start.questions', false, undefined, true) private kept!: Kept | null;

  private readonly page = location.hash.split('?')[0];
  private readonly asked: Question[] = [];
  private readonly ahead = new Map<string, { time: number; token: string; answer: Promise<HttpResponse<unknown>> }>();

  /** Asks all of them, for whoever is in. */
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

  /** The answer that is on its way; without one, or when that fails, `send` asks. */
  answer(question: Question, send: Send): Observable<HttpResponse<unknown>> {
    const { method, url } = question;
    const isReading = method === 'GET' || READS.test(url);
    // What was read before something is written may lack it.
    if (!isReading && !PRESENCE.test(url)) this.ahead.clear();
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
  // What else stands in the head tells of the client, which learns its own name a moment later.
  return JSON.stringify([method, url, body, headers[HEADERS.looseCount]]);
}
