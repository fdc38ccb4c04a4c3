/** Answers the client's requests in specs, in the forms of the real backend. */
import {
  type HttpEvent,
  HttpErrorResponse,
  HttpEventType,
  HttpHeaders,
  type HttpRequest,
  HttpResponse,
  provideHttpClient,
  withInterceptors,
} from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { HEADERS } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { type Observable, delay, of, throwError } from 'rxjs';

/** The body of the answer, or a function that makes it from the call. An `HttpErrorResponse` makes the call fail. */
type Answer = unknown;

export interface Call {
  /** Such as "GET contacts/1", below the API. */
  name: string;
  body: unknown;
  /** The decoded `filter` of the address. */
  query?: Record<string, unknown>;
  request: HttpRequest<unknown>;
}

export const refusal = (status: number, name = 'ValidationError'): HttpErrorResponse =>
  new HttpErrorResponse({ status, error: { error: { name, message: name } } });

export class FakeBackend {
  readonly calls: Call[] = [];
  /** The answers by name of the call. Other calls get a 404. */
  answers: Record<string, Answer> = {};

  /** Signs in a new user, who has no records on this device yet. */
  start(answers: Record<string, Answer> = {}): this {
    this.answers = answers;
    TestBed.configureTestingModule({ providers: [provideHttpClient(withInterceptors([(request) => this.answer(request)]))] });
    TestBed.inject(LogService).log = () => undefined;
    const session = TestBed.inject(SessionService);
    session.token = 'session-token';
    session.userId = crypto.randomUUID();
    session.tenant = { _id: 'tenant', name: 'Tenant' };
    session.groups = ['stores'];
    return this;
  }

  stop(): void {
    TestBed.inject(NetworkService).forceOffline(false);
    TestBed.inject(SessionService).clear();
  }

  offline(isOffline = true): void {
    TestBed.inject(NetworkService).forceOffline(isOffline);
  }

  names(): string[] {
    return this.calls.map(({ name }) => name);
  }

  private answer(request: HttpRequest<unknown>): Observable<HttpEvent<unknown>> {
    const call = this.callOf(request);
    this.calls.push(call);
    const known = this.answers[call.name];
    const body = typeof known === 'function' ? (known as (call: Call) => unknown)(call) : known;
    if (body === undefined) return throwError(() => refusal(404, 'NotFound'));
    if (body instanceof HttpErrorResponse) return throwError(() => body);
    // Every list counts as a page of a longer one.
    const headers = new HttpHeaders(Array.isArray(body) ? { [HEADERS.totalCount]: String(body.length + 40) } : {});
    const response = new HttpResponse({ status: 200, body, headers });
    const progress = { type: HttpEventType.UploadProgress, loaded: 50, total: 100 } as const;
    return (request.reportProgress ? of(progress, response) : of(response)).pipe(delay(0));
  }

  private callOf(request: HttpRequest<unknown>): Call {
    const { apiUrl, serverUrl } = TestBed.inject(ConfigService);
    const url = new URL(request.url, location.href);
    const path = url.origin + url.pathname;
    const base = path.startsWith(apiUrl) ? apiUrl : serverUrl;
    const filter = url.searchParams.get('filter');
    const body: unknown = typeof request.body === 'string' ? JSON.parse(request.body) : request.body;
    return {
      name: `${request.method} ${path.slice(base.length)}`,
      body,
      ...(filter && { query: JSON.parse(filter) as Record<string, unknown> }),
      request,
    };
  }
}
