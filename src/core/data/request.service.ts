/*
 * Sends the client's HTTP requests and turns their answers into what callers expect. Most verbs
 * build their headers first and then go through `send`, which strips the session's token for
 * foreign addresses, takes an early answer if there is one, repeats dropped reads, takes over
 * renewed tokens and announces written collections. Its failures end in `errorHandler`, where a
 * 404 becomes an empty answer and an ended session is reported. Uploads of files and the
 * platform's `fetch` take their own ways, and so apply fewer of these rules. Work starts when
 * somebody subscribes, except in the methods that answer a promise.
 */
import { HttpClient, HttpErrorResponse, HttpEvent, HttpEventType, HttpResponse } from '@angular/common/http';
import { EventEmitter, Injectable, inject } from '@angular/core';
import {
  Observable,
  catchError,
  defer,
  filter,
  finalize,
  firstValueFrom,
  lastValueFrom,
  map,
  of,
  retry,
  switchMap,
  tap,
  throwError,
  timer,
} from 'rxjs';
import { HEADERS } from '@contract/wire';
import type { ErrorBody, UploadAnswer } from '@contract/wire';
import { accountRoutes } from '@contract/routes';
import type { SessionAnswer } from '@contract/routes';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { compactList } from '@helpers/objects';
import type { UploadedMedia } from '@helpers/media-url';
import { isCutOff } from './failures';
import { CookieService } from './cookie.service';
import { refuseLocalFiles } from './local-file';
import { RepeatedRequests } from './repeated-requests';
import {
  type CountedAnswer,
  type HeaderOptions,
  type RequestOptions,
  type UploadOptions,
  batchProgress,
} from './request-options';
import { SlimBarService } from './slim-bar.service';
import { recordsWritten$ } from './written-records';

type Headers = Record<string, string>;
/**
 * `noHeader` leaves the headers to the caller, and `body` may be a plain object, which is then
 * sent as JSON.
 */
type FetchOptions = Omit<RequestInit, 'body'> & { body?: unknown; noHeader?: boolean };
/**
 * What `send` needs besides method and address. The body is handed to the HTTP client as it is.
 */
interface Sending {
  headers: Headers;
  body?: unknown;
  params?: Record<string, string | number | boolean>;
  responseType?: 'json' | 'text' | 'arraybuffer';
}

/** A network that has just come back still drops some requests. Those that only read are sent again after these milliseconds. */
const AGAIN_AFTER = [500, 1500, 4000];
/**
 * Requests with other methods than GET count as reads when their address ends like this, so they
 * may be repeated. Text after the last word, such as a query string, makes it a change again. An
 * address of a call that writes must not match.
 */
const READS = /\/(query|count|aggregate(Query|Queries|Logs)?|getEntityStats)$/;
const JSON_TYPE = 'application/json';
/**
 * A 401 with one of these names means that signing in was refused, and does not end a session.
 */
const LOGIN_FAILURES = ['InvalidCredentials', 'OnlySsoLoginAllowed'];

/** The one door to HTTP: client headers, the session's token, the bar at the top, and the rules for errors. */
@Injectable({ providedIn: 'root' })
export class RequestService {
  /** The server ended the session, or a page was opened without one. */
  static readonly unauthorizedEmitter = new EventEmitter<unknown>();
  /**
   * Tells the error of each answer with status 413 that reaches `errorHandler`. It is static, so
   * listeners need no instance.
   */
  static readonly payloadTooBigEmitter = new EventEmitter<unknown>();

  private readonly http = inject(HttpClient);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly cookie = inject(CookieService);
  private readonly slimBar = inject(SlimBarService);
  private readonly log = inject(LogService);
  private readonly repeatedRequests = inject(RepeatedRequests);

  /**
   * Takes a full address, as `partialUrl` is not read here. With `withCount` the count is asked
   * for exactly, since `looseCount` is not passed on to the headers.
   */
  get<T = unknown>(options: RequestOptions): Observable<T> {
    const { withCount, token, tokenAttributeName, suppressToken, extraHeaders } = options;
    const headers = this.buildHeaders({ withCount, token, tokenAttributeName, suppressToken, extraHeaders });
    // Of two parameters with the same name the later one wins.
    const params = Object.fromEntries((options.params ?? []).map(({ name, value }) => [name, value]));
    return this.send('GET', options.url, { headers, params }).pipe(
      map((response) => this.formatResponse(response, withCount) as T),
    );
  }

  /**
   * The headers are fixed when this is called, but the body is read at each subscription. See
   * `sendBody`.
   */
  post<T = unknown>(options: RequestOptions): Observable<T> {
    return this.sendBody('POST', options, this.buildHeaders(options));
  }

  /**
   * `suppressToken` is overruled, so a change of this kind goes out with a token whenever there is
   * one.
   */
  patch<T = unknown>(options: RequestOptions): Observable<T> {
    return this.sendBody('PATCH', options, this.buildHeaders({ ...options, suppressToken: false }));
  }

  /**
   * Differs from `patch` in that the address must be a full one, the body is turned into text at
   * the call, and the answer is not shaped by `withCount`.
   */
  put<T = unknown>(options: RequestOptions): Observable<T> {
    const headers = this.buildHeaders({ ...options, suppressToken: false });
    return this.send('PUT', options.url, { headers, body: JSON.stringify(options.body) }).pipe(map(bodyOrNotFound<T>));
  }

  /**
   * An object as body is turned into JSON by the HTTP client itself.
   */
  delete<T = unknown>(options: RequestOptions): Observable<T> {
    const headers = this.buildHeaders(options);
    return this.send('DELETE', this.fullUrl(options), { headers, body: options.body }).pipe(map(bodyOrNotFound<T>));
  }

  /** Answers the whole response; its body is JSON, or bytes with `asArrayBuffer`. */
  postRaw(url: string, body: unknown, asArrayBuffer = false, withClientHeaders = false): Observable<HttpResponse<unknown>> {
    // Without `withClientHeaders` the request carries neither the session's token nor anything
    // about the client, just the JSON types.
    const headers = this.buildHeaders({ suppressToken: !withClientHeaders });
    const responseType = asArrayBuffer ? 'arraybuffer' : 'json';
    // The last argument keeps `send` from taking over a renewed token from this answer.
    return this.send('POST', url, { headers, body: JSON.stringify(body), responseType }, false) as Observable<
      HttpResponse<unknown>
    >;
  }

  /** Sends a form without any header and answers the text. */
  postMultiPart(url: string, fields: Record<string, string | Blob>): Observable<string> {
    // Goes past `send`, so there is no bar, no repetition and no `errorHandler`. The browser sets
    // the content type itself, because only it knows the boundary between the parts of the form.
    return this.http.post(url, formOf(fields), { responseType: 'text' });
  }

  /** Sends one file and answers the parsed JSON, or the empty text. `onSent` is told the percentage that has been sent. */
  postFile<T = unknown>(
    url: string,
    file: File,
    fields: Record<string, string> = {},
    method = 'POST',
    onSent?: (percentage: number) => void,
  ): Observable<T | ''> {
    const form = new FormData();
    form.append('file', file, file.name);
    for (const name in fields) form.append(name, fields[name] ?? '');
    // No content type is set here, for the browser has to add the boundary of the form. As the
    // request does not pass through `send`, the token has to be held back from foreign addresses
    // here.
    const headers = this.onlyForOwnServers(url, {
      Authorization: `Bearer ${this.session.token}`,
      [HEADERS.applicationId]: this.coreConfig.getAppId(),
      [HEADERS.clientVersion]: this.coreConfig.getAppVersion(),
    });
    // The answer is read as text because it may be empty, which `JSON.parse` would refuse.
    // Progress events are told first and then filtered out. A status other than 200 fails with the
    // body, and a failed request is reduced to the server's body too, so callers see no status.
    // `errorHandler` is not involved, hence no event for an ended session.
    return this.withSlimBar(() =>
      this.http.request(method, url, { body: form, headers, observe: 'events', reportProgress: !!onSent, responseType: 'text' }),
    ).pipe(
      tap((event) => tellSent(event, onSent)),
      filter((event) => event instanceof HttpResponse),
      switchMap((response) =>
        response.status === 200
          ? of((response.body ? JSON.parse(response.body) : '') as T | '')
          : throwError(() => response.body),
      ),
      catchError((error: unknown) => throwError(() => (error instanceof HttpErrorResponse ? error.error : error))),
    );
  }

  /** Uploads one file with progress; resolves with its address, or with its sizes too. */
  postFileWeb(options: UploadOptions & { withDimensions: true }): Promise<UploadedMedia>;
  postFileWeb(options: UploadOptions): Promise<string | UploadedMedia>;
  /**
   * The steps are: send the form, wait for the final response while progress is told, then work
   * out the address with sizes from the answer. `withDimensions` only decides how much of that
   * result is handed back.
   */
  async postFileWeb(options: UploadOptions): Promise<string | UploadedMedia> {
    const tags = compactList([this.session.userId, ...(options.tags ?? [])]);
    const form = new FormData();
    if (tags.length) form.append('tags', JSON.stringify(tags));
    form.append('file', options.file);
    const url = this.config.uploadUrl;
    // Leaves out `Content-Type`, which the browser must write with the form's boundary, and
    // `Accept` with it.
    const headers = this.onlyForOwnServers(url, this.buildHeaders({ suppressContentType: true }));
    const events = this.http.post<UploadAnswer>(url, form, { headers, observe: 'events', reportProgress: true });
    // Rounding applies to the file's own percentage, not to that of the batch: half of the second
    // of four files gives 50 / 4 + 100 / 4 = 37.5.
    const report = (percentage: number) => options.progressEmitter?.emit(batchProgress(Math.round(percentage), options));
    const answer = events.pipe(
      tap((event) => tellSent(event, report)),
      filter((event) => event instanceof HttpResponse),
    );
    // The filter lets just the final response through. A failure is logged in full here, because
    // callers get a new error with nothing but a message.
    const response = await lastValueFrom(answer).catch((error: unknown) => {
      this.log.error('upload error', error);
      throw new Error(transportMessage(error));
    });
    // Another successful status, or an answer without a body, counts as a failure too, as there is
    // no address to work with.
    if (response.status !== 200 || !response.body) throw new Error('upload error');
    // Loaded on first use, so that the start of the client does not have to wait for this code.
    const { mediaUrlWithDimensions } = await import('@helpers/media-url');
    const media = await mediaUrlWithDimensions(response.body);
    return options.withDimensions ? media : media.url;
  }

  /** The platform's fetch with the client's headers. An error status resolves normally. */
  async fetch(url: string, { noHeader, body, ...init }: FetchOptions = {}): Promise<Response> {
    // Without `noHeader` the built headers replace those in `init`; they are not merged. Foreign
    // addresses get the two JSON headers and nothing about client or session.
    const headers = noHeader
      ? init.headers
      : this.buildFetchHeaders(this.config.isOwnAddress(url) ? {} : { suppressToken: true });
    // Plain objects and arrays become JSON text. Strings, blobs and forms go out untouched.
    const content = isPlainObject(body) ? JSON.stringify(body) : (body as BodyInit | undefined);
    // Deferred, so that the request starts when `firstValueFrom` subscribes below, not while this
    // line runs.
    const request = defer(() => fetch(url, { ...init, body: content, headers }));
    this.slimBar.requestStarted();
    try {
      return await firstValueFrom(this.config.isOwnAddress(url) ? this.network.follow(request) : request);
    } finally {
      // Runs after a failure too, so that each start of the bar has its end. The body of the
      // response may still be loading then, since `fetch` resolves once the headers have arrived.
      this.slimBar.requestEnded();
    }
  }

  /**
   * Later headers overwrite earlier ones of the same spelling: types first, then the client's, the
   * token's, and the caller's extra ones last. The address is not known here, so whoever sends
   * these headers must pass them through `onlyForOwnServers`.
   */
  buildHeaders(options: HeaderOptions = {}): Headers {
    const headers: Headers = {};
    if (!options.suppressContentType) {
      headers['Content-Type'] = options.contentType ?? JSON_TYPE;
      headers['Accept'] = JSON_TYPE;
    }
    // A token under a name of its own is meant for other services, so the client does not describe
    // itself there.
    if (!options.tokenAttributeName && !options.suppressToken) {
      Object.assign(headers, this.clientHeaders());
      const platform = this.coreConfig.getPlatform();
      if (platform) headers[HEADERS.platform] = platform;
      headers[HEADERS.app] = this.coreConfig.getAppType();
      headers[HEADERS.appName] = this.coreConfig.getAppDisplayName();
      // Missing only if the caller wants a count and has not allowed an estimate. A request that
      // asks for no count thus also carries the header.
      if (!options.withCount || options.looseCount) headers[HEADERS.looseCount] = 'true';
    }
    if (!options.suppressToken) Object.assign(headers, this.tokenHeader(options));
    for (const [name, value] of options.extraHeaders ?? []) headers[name] = value;
    return headers;
  }

  /**
   * Used by `fetch`. Unlike `buildHeaders`, it asks for an estimated count only when both
   * `withCount` and `looseCount` are set, and it does not add `extraHeaders`.
   */
  buildFetchHeaders(options: HeaderOptions = {}): Headers {
    const headers: Headers = { 'Content-Type': options.contentType ?? JSON_TYPE, Accept: JSON_TYPE };
    if (!options.suppressToken) {
      Object.assign(headers, this.clientHeaders());
      if (options.withCount && options.looseCount) headers[HEADERS.looseCount] = 'true';
      // With the name removed, the token lands in `Authorization` or, with `isTempToken`, in the
      // header for temporary ones.
      Object.assign(headers, this.tokenHeader({ ...options, tokenAttributeName: undefined }));
    }
    return headers;
  }

  /**
   * Rethrows the error, after telling the shell when the session has ended or the request was too big. A 404 becomes an
   * empty answer. `sent` are the headers of the request: a refusal of a former session, or of a request without one, does
   * not end the present session.
   */
  errorHandler(error: unknown, url: string, sent?: Headers): Observable<{ body: object; status: 404 }> {
    // Takes whatever was thrown. An error without status or body passes through the checks below
    // and is simply thrown again.
    const { status, error: body } = (error ?? {}) as { status?: number; error?: Partial<ErrorBody> };
    const { name = '', message } = body?.error ?? {};
    const isOwn = url.includes(this.config.serverUrl);
    const isLoginFailure = LOGIN_FAILURES.includes(name) || message === 'Only SSO login allowed';
    // Five things must come together: status 401, an own server, no refused login, not the
    // campaign score, and the name LOGOUT in whatever case. Other 401 answers concern just the one
    // call.
    const isEnd =
      status === 401 && isOwn && !isLoginFailure && !url.includes('getCampaignScore') && name.toUpperCase() === 'LOGOUT';
    // Without `sent` there is nothing to compare, so the event goes out. With nobody signed in and
    // no token sent, both sides are undefined and therefore equal, and the shell is told as well.
    if (isEnd && (!sent || sent['Authorization'] === this.authorization)) RequestService.unauthorizedEmitter.emit(error);
    if (status === 413) RequestService.payloadTooBigEmitter.emit(error);
    // The events above do not replace the failure: the caller gets it too.
    return status === 404 ? of({ body: {}, status }) : throwError(() => error);
  }

  getCurrentSession(): Observable<SessionAnswer> {
    return this.get<SessionAnswer>({ url: this.config.serverUrl + accountRoutes.session.path });
  }

  /** Renews the cookie that opens secured media. */
  async updateCookie(): Promise<void> {
    // A 404 arrives here as an empty object, so `data` may be missing. The present cookie is then
    // left as it is.
    const session = await firstValueFrom(this.getCurrentSession());
    if (session.data?.cookie) this.cookie.setCloudinaryCookie(session.data.cookie);
  }

  /**
   * Leaves out `Accept` along with the content type, as the answer is not JSON.
   */
  getBinaryContent(url: string): Observable<ArrayBuffer> {
    const headers = this.buildHeaders({ suppressContentType: true });
    return this.send('GET', url, { headers, responseType: 'arraybuffer' }).pipe(map(bodyOf<ArrayBuffer>));
  }

  async downloadFile(fileName: string, mimeType: string, url: string, options: { noHeader?: boolean } = {}): Promise<void> {
    const response = await this.fetch(url, options);
    // `fetch` resolves normally for an error status. Without this check the error page would be
    // saved as the file.
    if (!response.ok) throw new Error(`HTTP error ${response.status}`);
    // The whole content is held in memory before it is saved.
    await save(new Blob([await response.arrayBuffer()], { type: mimeType }), fileName);
  }

  saveArrayBuffer(bytes: ArrayBuffer, fileName: string): Promise<void> {
    return save(new Blob([bytes]), fileName);
  }

  private sendBody<T>(method: string, options: RequestOptions, headers: Headers): Observable<T> {
    const body = (): string => JSON.stringify(options.body, refuseLocalFiles);
    // Inside `defer`, an error thrown while the body is turned into text reaches the subscriber
    // like a failed request. Each new subscription reads the body afresh.
    return defer(() => this.send(method, this.fullUrl(options), { headers, body: body() })).pipe(
      map((response) => (response instanceof HttpResponse ? this.formatResponse(response, options.withCount) : response) as T),
    );
  }

  /**
   * Each stage wraps the one before: the request with its repetitions, the early answer that may
   * take its place, the bar around both, then what is learned from the answer. `renewsToken` is
   * false for calls whose answers must leave the session's token alone.
   */
  private send(method: string, url: string, sending: Sending, renewsToken = true): Observable<HttpResponse<unknown> | NotFound> {
    const { responseType = 'json' } = sending;
    // These stripped headers are used from here on, also for the comparisons with the session. A
    // foreign address can therefore neither renew the token nor end the session.
    const headers = this.onlyForOwnServers(url, sending.headers);
    const isRead = method === 'GET' || READS.test(url);
    // When the request was sent. On a busy device its failure is noticed late, perhaps after the network has come back.
    let askedAt = 0;
    // `retry` subscribes again, and `defer` then sends a new request and notes its time, so that
    // each failure is judged by its own try.
    const ask = () =>
      defer(() => {
        askedAt = performance.now();
        return this.http.request(method, url, { ...sending, headers, observe: 'response', responseType: responseType as 'json' });
      }).pipe(
        retry({
          count: isRead ? AGAIN_AFTER.length : 0,
          // `failed` counts from 1. When the observable from `whenSteady` emits, the request is
          // sent again; when it fails, that error ends the tries.
          delay: (error, failed) => this.whenSteady(error, failed, askedAt),
        }),
      );
    // The `tap` steps must stand before `catchError`. They need the headers of the real response
    // or error, and behind it a 404 has become an object without headers.
    return this.withSlimBar(() => this.repeatedRequests.answer({ ...sending, method, url, headers, responseType }, ask)).pipe(
      tap((response) => renewsToken && this.updateToken(response, headers)),
      // Something may have been written before a request has failed.
      tap<HttpResponse<unknown>>({ next: tellWritten, error: tellWritten }),
      catchError((error: unknown) => this.errorHandler(error, url, headers)),
    );
  }

  /**
   * Waits before the next try. Requests that change something are not repeated here, but by callers who know whether the
   * first one has arrived.
   */
  private whenSteady(error: unknown, failed: number, askedAt: number): Observable<unknown> {
    // The waits are 500, 1500 and 4000 ms after the first, second and third failure, so a read is
    // sent four times at most. An error that is no cut-off, or a network that was not away, fails
    // without waiting.
    return isCutOff(error) && this.network.hasComeBack(askedAt) ? timer(AGAIN_AFTER[failed - 1] ?? 0) : throwError(() => error);
  }

  private withSlimBar<T>(request: () => Observable<T>): Observable<T> {
    // The bar starts at the subscription and not at the call. `finalize` runs on completion, on
    // failure and when the subscriber leaves early, so a cancelled request does not keep the bar
    // going.
    return defer(() => {
      this.slimBar.requestStarted();
      return request().pipe(finalize(() => this.slimBar.requestEnded()));
    });
  }

  private fullUrl({ url, partialUrl }: RequestOptions): string {
    return partialUrl ? this.config.apiUrl + url : url;
  }

  private clientHeaders(): Headers {
    return { [HEADERS.applicationId]: this.coreConfig.getAppId(), [HEADERS.clientVersion]: this.coreConfig.getAppVersion() };
  }

  /**
   * A token from the caller goes before the session's, and `tokenAttributeName` before
   * `isTempToken`. With a name but no token there is no header, so the session's token never goes
   * out under a name of somebody else's choosing.
   */
  private tokenHeader({ token, tokenAttributeName, isTempToken }: HeaderOptions): Headers {
    if (token) {
      if (tokenAttributeName) return { [tokenAttributeName]: token };
      return isTempToken ? { [HEADERS.temporaryToken]: token } : { Authorization: `Bearer ${token}` };
    }
    return this.authorization && !tokenAttributeName ? { Authorization: this.authorization } : {};
  }

  /** The header that identifies the session; undefined while nobody is signed in. */
  private get authorization(): string | undefined {
    return this.session.token ? `Bearer ${this.session.token}` : undefined;
  }

  /** The session's token goes to the client's own servers only. */
  private onlyForOwnServers(url: string, headers: Headers): Headers {
    // Told apart by value: a token that the caller has given for a foreign service differs from
    // the session's and stays. Headers other than `Authorization` are left as they are.
    if (this.config.isOwnAddress(url) || headers['Authorization'] !== this.authorization) return headers;
    const { Authorization: _, ...others } = headers;
    return others;
  }

  /** Takes over a renewed token, unless somebody else has signed in since the request was sent. */
  private updateToken(response: HttpResponse<unknown>, sent: Headers): void {
    const token = response.headers.get(HEADERS.renewedToken);
    // The middle condition matters when nobody is signed in: both headers would be undefined and
    // equal, and a token would be taken over without a session.
    if (token && this.authorization && sent['Authorization'] === this.authorization) this.session.updateToken(token);
  }

  /**
   * Without `withCount` the bare body is handed on. With it the result always has a count and a
   * list, also after a 404.
   */
  private formatResponse(response: HttpResponse<unknown> | NotFound, withCount = false): unknown {
    if (!withCount) return response.body;
    if (!(response instanceof HttpResponse)) return { count: 0, data: [] } satisfies CountedAnswer;
    const data = (response.body ?? []) as unknown[];
    // The header gives the number of records in total, which may exceed those in this answer, say
    // 40 with 2 sent. Without it the length of the list has to do.
    return { count: Number(response.headers.get(HEADERS.totalCount) ?? data.length), data, headers: response.headers };
  }
}

/**
 * Takes a response or an error. Errors that do not come from HTTP have no headers and announce
 * nothing. The names are separated by commas, without trimming, and are announced one by one in
 * their order.
 */
function tellWritten(answer: unknown): void {
  const { headers } = answer as Partial<HttpResponse<unknown>>;
  for (const name of headers?.get(HEADERS.written)?.split(',') ?? []) recordsWritten$.next(name);
}

/** What calls other than GET answer instead of a 404. */
export interface NotFound {
  body: object;
  status: 404;
}

/** Turns the answer of a 404 into an error again, for calls that fail when the record does not exist. */
export function succeeded<T>(answer: T | NotFound): T {
  // A null answer is passed on. The answer of a `get` is no use here, since after a 404 it is an
  // empty object without status.
  const { status, body } = (answer ?? {}) as Partial<NotFound>;
  if (status !== 404 || !body) return answer as T;
  // Built with the same fields as a failed request, so handlers that read `status` and
  // `error.error.name` work for both.
  throw Object.assign(new Error('NotFound'), { status, error: { error: { name: 'NotFound', message: 'NOTFOUND' } } });
}

async function save(content: Blob, fileName: string): Promise<void> {
  const { saveBlob } = await import('@helpers/files');
  await saveBlob(content, fileName);
}

const bodyOf = <T>(response: { body: unknown }): T => response.body as T;
/**
 * Lets the object for a 404 through whole, where `bodyOf` would give just its empty body.
 */
const bodyOrNotFound = <T>(response: HttpResponse<unknown> | NotFound): T =>
  (response instanceof HttpResponse ? response.body : response) as T;

/**
 * Goes by the prototype, so arrays and objects without a prototype count, while blobs, forms and
 * instances of classes do not. These must reach `fetch` unchanged.
 */
const isPlainObject = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && [Object.prototype, Array.prototype, null].includes(Object.getPrototypeOf(value));

function formOf(fields: Record<string, string | Blob>): FormData {
  const form = new FormData();
  for (const name in fields) form.append(name, fields[name] ?? '');
  return form;
}

function tellSent(event: HttpEvent<unknown>, tell?: (percentage: number) => void): void {
  // `total` is missing when the size is unknown. Nothing is told then, as no percentage can be
  // worked out. With 50 of 200 bytes sent it tells 25.
  if (event.type === HttpEventType.UploadProgress && event.total) tell?.((event.loaded / event.total) * 100);
}

function transportMessage(error: unknown): string {
  if (!(error instanceof HttpErrorResponse)) return String(error);
  // An `ErrorEvent` means that the request failed on the client's side, so its own message says
  // more than the status.
  if (error.error instanceof ErrorEvent) return error.error.message;
  return `Error Code: ${error.status}\nMessage: ${error.message}`;
}
