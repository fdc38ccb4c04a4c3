/*
 * Checks the request service against a testing backend: which headers leave the client, what
 * callers get for lists, missing records and failures, and which events the rest of the client
 * hears. Every test starts with a signed-in session and ends with a check that no request is left
 * open. That last check also proves that nothing was sent more often than a test expects. Most
 * tests go through `answer`, which starts a call, answers it at once and hands back the result.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { EventEmitter } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ConfigService } from '@core/services/config.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { type Observable, firstValueFrom } from 'rxjs';
import type { RequestOptions, UploadProgress } from './request-options';
import { RequestService } from './request.service';
import { recordsWritten$ } from './written-records';

describe('RequestService', () => {
  let rq: RequestService;
  let server: HttpTestingController;
  let api: string;
  // An address outside the client's own servers, for the rules on where the session's token may
  // go.
  const outside = 'https://vendor.example/things';

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
    rq = TestBed.inject(RequestService);
    server = TestBed.inject(HttpTestingController);
    api = TestBed.inject(ConfigService).apiUrl;
    TestBed.inject(SessionService).token = 'session-token';
  });
  afterEach(() => {
    // Fails the test when a request was sent that nobody has answered, such as an unwanted second
    // try.
    server.verify();
    TestBed.inject(SessionService).clear();
  });

  // Each case holds a name, the options of the call and the headers expected. A value of null
  // means that the header must be absent.
  const headerCases: [string, Partial<RequestOptions>, Record<string, string | null>][] = [
    ['the session token and an estimated count', {}, { Authorization: 'Bearer session-token', 'x-loose-count': 'true' }],
    ['an exact count', { withCount: true }, { 'x-loose-count': null }],
    ['a temporary token alone', { token: 't', isTempToken: true }, { token: 't', Authorization: null }],
    [
      'a token under its own name',
      { token: 't', tokenAttributeName: 'X-Token' },
      { 'X-Token': 't', Authorization: null, 'Zuvexa-App': null },
    ],
    ['no token at all', { suppressToken: true }, { Authorization: null, 'X-Application-Id': null, Accept: 'application/json' }],
    ['extra headers over all others', { extraHeaders: [['Accept', 'text/csv']] }, { Accept: 'text/csv' }],
    ['no session token to others', { url: outside }, { Authorization: null }],
    ['a token of their own to others', { url: outside, token: 'theirs' }, { Authorization: 'Bearer theirs' }],
  ];
  it.each(headerCases)('sends %s', (_, options, expected) => {
    rq.post({ url: `${api}things`, ...options }).subscribe();
    const { request } = server.expectOne(options.url ?? `${api}things`);
    // The name of the header goes along as the message, so a failure tells which one was wrong.
    for (const name in expected) expect(request.headers.get(name), name).toBe(expected[name]);
  });

  // The order matters: `firstValueFrom` subscribes at once and thereby sends the request, which
  // `expectOne` then finds. The promise is handed back last, already settled or about to be.
  const answer = <T>(call: Observable<T>, url: string, body: object | null, status = 200, headers = {}): Promise<T> => {
    const result = firstValueFrom(call);
    server.expectOne(url).flush(body, { status, statusText: 'x', headers });
    return result;
  };

  // `isBack` is what the network service is made to say, and `asked` is how many requests the
  // backend should see in total.
  const dropped: [what: string, call: (url: string) => Observable<unknown>, isBack: boolean, asked: number][] = [
    ['asks again for what a network that has just come back has dropped', (url) => rq.get({ url }), true, 2],
    ['sends a change once', (url) => rq.post({ url, body: {} }), true, 1],
    ['says at once that a server is away', (url) => rq.get({ url }), false, 1],
  ];
  it.each(dropped)('%s', (_, call, isBack, asked) => {
    vi.useFakeTimers();
    vi.spyOn(TestBed.inject(NetworkService), 'hasComeBack').mockReturnValue(isBack);
    const [url, told] = [`${api}things`, vi.fn()];
    // Both outcomes call the same spy, so one call proves that the caller heard exactly one
    // result, be it an answer or a failure.
    call(url).subscribe({ next: told, error: told });
    server.expectOne(url).error(new ProgressEvent('error'));
    // One second lies between the first wait of 500 ms and the second of 1500 ms, so at most one
    // repetition can be due. Where `asked` is 1, a repeated request would stay open and fail the
    // check after the test.
    vi.advanceTimersByTime(1000);
    if (asked > 1) server.expectOne(url).flush([]);
    vi.useRealTimers();
    expect(told).toHaveBeenCalledOnce();
  });

  it('answers lists with their count, and a missing record as empty', async () => {
    const url = `${api}things`;
    const list = await answer(rq.get<{ count: number; data: unknown[] }>({ url, withCount: true }), url, [1, 2], 200, {
      'X-Total-Count': '40',
    });
    // The count comes from the header, 40, and not from the two records that were sent.
    expect([list.count, list.data]).toEqual([40, [1, 2]]);
    expect(await answer(rq.get({ url, withCount: true }), url, {}, 404)).toEqual({ count: 0, data: [] });
    expect(await answer(rq.get({ url }), url, {}, 404)).toEqual({});
    // The other verbs keep the status, so their callers can tell a missing record from an empty
    // answer. A plain GET gives just the empty body.
    for (const verb of ['post', 'patch', 'put', 'delete'] as const) {
      expect(await answer(rq[verb]({ url }), url, {}, 404), verb).toEqual({ body: {}, status: 404 });
    }
  });

  it('tells which collections were written, also by a request that has failed', async () => {
    const written: string[] = [];
    const hearing = recordsWritten$.subscribe((name) => written.push(name));
    await answer(rq.post({ url: api }), api, {}, 200, { 'X-Written': 'missions,photos' });
    // The failure is swallowed here because only the names in its header matter. A server may have
    // written some records before it failed.
    await answer(rq.post({ url: api }), api, {}, 500, { 'X-Written': 'memos' }).catch(() => undefined);
    hearing.unsubscribe();
    expect(written).toEqual(['missions', 'photos', 'memos']);
  });

  it('takes a renewed token from its own servers only, and only for the session that asked', async () => {
    // The session's token was stripped from this request, so the header sent does not match the
    // session and the renewed token is ignored.
    await answer(rq.get({ url: outside }), outside, {}, 200, { 'X-Renewed-Token': 'foreign' });
    // Here the request carried a token of its own, which differs from the session's. What renews
    // that token must not replace the session.
    await answer(rq.get({ url: api, token: 'of-a-link' }), api, {}, 200, { 'X-Renewed-Token': 'of-the-link' });
    expect(TestBed.inject(SessionService).token).toBe('session-token');
    await answer(rq.get({ url: api }), api, {}, 200, { 'X-Renewed-Token': 'renewed' });
    expect(TestBed.inject(SessionService).token).toBe('renewed');
  });

  // The columns are a name, the address, the status, the name of the error in the body, and what
  // the shell should hear. The first case writes `logout` in small letters, as case must not
  // matter.
  it.each([
    ['a session that ended', 'api/things', 401, 'logout', 'unauthorized'],
    ['a failed login', 'auth/login', 401, 'InvalidCredentials', ''],
    ['a score that may not be read', 'api/businesslogic/getCampaignScore', 401, 'LOGOUT', ''],
    ['an address of others', 'https://vendor.example/', 401, 'LOGOUT', ''],
    ['a request that is too big', 'api/things', 413, 'x', 'too big'],
  ])('tells the shell of %s as it should', async (_, path, status, name, told) => {
    const heard: string[] = [];
    const listeners = [
      RequestService.unauthorizedEmitter.subscribe(() => heard.push('unauthorized')),
      RequestService.payloadTooBigEmitter.subscribe(() => heard.push('too big')),
    ];
    // Paths are put below the client's own server. Full addresses stay as they are and count as
    // those of others.
    const url = path.startsWith('http') ? path : TestBed.inject(ConfigService).serverUrl + path;
    // Whatever the shell hears, the caller must still get the failure with its status.
    await expect(answer(rq.post({ url }), url, { error: { name, message: '' } }, status)).rejects.toMatchObject({ status });
    expect(heard.join()).toBe(told);
    // The emitters are static and outlive the test, so listeners left behind would hear the events
    // of later tests.
    for (const listener of listeners) listener.unsubscribe();
  });

  it('does not end a session for what was refused to a former one, or to nobody', async () => {
    const heard = vi.fn();
    const listener = RequestService.unauthorizedEmitter.subscribe(heard);
    const session = TestBed.inject(SessionService);
    for (const former of ['', 'former']) {
      session.token = former;
      const refused = firstValueFrom(rq.get({ url: api }));
      // The session changes between sending and answer. The refusal then belongs to no token or to
      // `former`, while the present session is another one.
      session.token = 'session-token';
      server.expectOne(api).flush({ error: { name: 'LOGOUT' } }, { status: 401, statusText: 'x' });
      await expect(refused).rejects.toMatchObject({ status: 401 });
    }
    expect(heard).not.toHaveBeenCalled();
    listener.unsubscribe();
  });

  it('reports the progress of a file within its batch', async () => {
    const progress: UploadProgress[] = [];
    const progressEmitter = new EventEmitter<UploadProgress>();
    progressEmitter.subscribe((value) => progress.push(value));
    // The method runs up to its first `await` at once, so the request is already there for the
    // next line.
    const upload = rq.postFileWeb({ file: new Blob(['x']), progressEmitter, offsetIndex: 1, total: 3 });
    const request = server.expectOne(TestBed.inject(ConfigService).uploadUrl);
    request.event({ type: 1, loaded: 50, total: 100 });
    request.flush({ url: 'https://media.example/a.jpg', cloudinary: {} });
    expect(await upload).toBe('https://media.example/a.jpg');
    // The second of three files stands at 50 percent: 50 / 3 for its own part plus 100 / 3 for the
    // file before it makes 50 for the batch.
    expect(progress).toEqual([50]);
  });
});
