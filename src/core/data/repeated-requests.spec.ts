/*
 * Checks how requests of one start of the client are sent again at the next start, and who may
 * take their answers. Each test first runs a start that asks four things, of which two are
 * remembered. A second start then builds every service anew, so that what passes between the two
 * is the stored list of requests. The testing backend plays the server and shows which requests
 * are open at a given moment.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ConfigService } from '@core/services/config.service';
import { forgetUserStorage } from '@core/session/user-storage';
import { SessionService } from '@core/session/session.service';
import { firstValueFrom } from 'rxjs';
import { RepeatedRequests } from './repeated-requests';
import { RequestService } from './request.service';

/**
 * Only the middle part carries data, as base64 of JSON. `renewed` changes the text of the token
 * but not the user in it, so two tokens of one user can differ.
 */
const tokenOf = (_id: string, renewed = ''): string => `head.${btoa(JSON.stringify({ _id, _tenantRef: 'shop', renewed }))}.sign`;

describe('RepeatedRequests', () => {
  let rq: RequestService;
  let server: HttpTestingController;
  let session: SessionService;
  let api: string;

  /** Starts the client anew, as when the page is opened again. */
  const start = (userId: string): void => {
    // New injectors mean a new `RepeatedRequests` with nothing asked and nothing on its way. Token
    // and user have to be set before `repeat` runs, as it compares the owner in the token and
    // sends that token along.
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
    session = TestBed.inject(SessionService);
    session.token = tokenOf(userId);
    session.userId = userId;
    rq = TestBed.inject(RequestService);
    server = TestBed.inject(HttpTestingController);
    api = TestBed.inject(ConfigService).apiUrl;
    TestBed.inject(RepeatedRequests).repeat();
  };
  // `match` also takes the requests it finds out of the open ones, so a later call shows just what
  // was sent in between.
  const askedAhead = (): string[] => server.match(() => true).map(({ request }) => request.url.slice(api.length));
  const list = () => rq.get({ url: `${api}missions?filter={}`, withCount: true });

  beforeEach(() => {
    start('ann');
    list().subscribe();
    rq.post({ url: 'texts/aggregate', partialUrl: true, body: { params: {} } }).subscribe();
    // This one is not remembered because its filter holds a time of day, and the post to `notes`
    // below is not because it writes.
    rq.get({ url: `${api}missions?filter={"since":"2026-09-02T08:00:00.000Z"}` }).subscribe();
    rq.post({ url: 'notes', partialUrl: true, body: {} }).subscribe();
  });
  afterEach(() => {
    session.clear();
    forgetUserStorage();
  });

  it('asks again what the last start has read, and gives the first who asks the answer that is on its way', async () => {
    start('ann');
    // The repeated requests come in the order in which they were first asked.
    const [question, texts] = server.match(() => true);
    expect([question.request.headers.get('Authorization'), texts.request.body]).toEqual([
      `Bearer ${session.token}`,
      '{"params":{}}',
    ]);
    // The token is renewed while the early answer is still on its way. It remains the session of
    // the same user, so the answer must still be accepted.
    session.updateToken(tokenOf('ann', 'meanwhile'));
    const answer = firstValueFrom(list());
    question.flush([{ _id: 'a' }], { headers: { 'X-Total-Count': '7' } });
    expect(await answer).toMatchObject({ count: 7, data: [{ _id: 'a' }] });
    // The answer serves one reading only: the next one asks the backend again.
    list().subscribe();
    expect(askedAhead()).toEqual(['missions?filter={}']);
  });

  it('asks nothing for somebody else, and gives them no answer of the former user', () => {
    start('ben');
    expect(askedAhead()).toEqual([]);
    start('ann');
    // Takes the early requests out of the open ones, so that the last check sees only what the
    // list asks by itself.
    server.match(() => true);
    session.token = tokenOf('ben');
    list().subscribe();
    expect(askedAhead()).toEqual(['missions?filter={}']);
  });

  it('asks anew when the early question has failed, or something was written since', async () => {
    start('ann');
    const [question] = server.match(() => true);
    const answer = firstValueFrom(list());
    question.flush({}, { status: 503, statusText: 'x' });
    // The failure reaches the waiting list through a promise, so the second request appears a
    // little later. `expectOne` throws until then, and `waitFor` tries again.
    await vi.waitFor(() => server.expectOne(`${api}missions?filter={}`).flush([{ _id: 'b' }]));
    expect(await answer).toMatchObject({ data: [{ _id: 'b' }] });

    start('ann');
    server.match(() => true);
    // The write empties the answers on their way, so the list that follows has to ask the backend
    // itself.
    rq.patch({ url: 'missions/a', partialUrl: true, body: {} }).subscribe();
    list().subscribe();
    expect(askedAhead()).toEqual(['missions/a', 'missions?filter={}']);
  });
});
