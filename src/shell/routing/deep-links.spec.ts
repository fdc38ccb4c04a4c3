import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { of } from 'rxjs';
import { FEATURES, type Feature } from '../utils/feature';
import { DeepLinkFlows } from './deep-link.flows';

const NOTHING = { handledByLink: false };
/**
 * "user" has an opener but is not in LINK_MODES, and "wiki" is the reverse. The two cases below
 * thus fail at different checks of the flow.
 */
const known = ['mission', 'location', 'course', 'feed', 'user'];

describe('A link that names a record', () => {
  let opened: string[];
  let session: SessionService;
  let flows: DeepLinkFlows;

  beforeEach(() => {
    opened = [];
    const openById = (type: string) => (_: unknown, id: string) => {
      opened.push(`${type} ${id}`);
      // Only null makes the flow report a missing course, so the opener must answer null here and
      // not undefined.
      return id === 'missing' ? null : { data: id };
    };
    const recordOpeners: Feature['recordOpeners'] = Object.fromEntries(known.map((type) => [type, { openById: openById(type) }]));
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), { provide: FEATURES, useValue: [{ recordOpeners }] }],
    });
    session = TestBed.inject(SessionService);
    session.clear();
    Object.assign(session, { token: 'token', userId: 'me', selectedMission: { _id: 'open' } });
    TestBed.inject(AuthenticationService).admit();
    // Replaces the request for the store's id. The external id arrives as text, so "0042" keeps
    // its zeros.
    TestBed.inject(BrokerService).getInternalId = (_, externalId) => of(`id of ${externalId}`);
    flows = TestBed.inject(DeepLinkFlows);
  });
  afterEach(() => session.clear());

  it.each([
    ['mode=mission&id=m1', 'mission m1'],
    ['mode=mission&id=open', undefined],
    ['mode=location&externalId=0042', 'location id of 0042'],
    ['mode=feed&id=f1', 'feed f1'],
    ['mode=course', undefined],
    // Types of records that links may not open, or that have no page.
    ['mode=user&id=u1', undefined],
    ['mode=wiki&id=w1', undefined],
    ['', undefined],
  ])('opens "%s" as %s', async (query, expected) => {
    // The mission "open" is already selected, so its link opens nothing. A course link without an
    // id falls back to the selected plan, and none is set here.
    const answer = await flows.onProcessDeepLink(query);
    expect(opened).toEqual(expected ? [expected] : []);
    if (!expected) expect(answer).toEqual(NOTHING);
  });

  it('waits for the login, also while the login still checks the user', async () => {
    TestBed.inject(AuthenticationService).refuse();
    expect(await flows.onProcessDeepLink('mode=mission&id=m1&originEntityId=o1')).toEqual(NOTHING);
    expect(opened).toEqual([]);
    expect(session).toMatchObject({ lastEntityMode: 'mission', lastEntityId: 'm1', originEntityId: 'o1' });
  });

  it('sends the user back to the other app after a course, and says when there is none', async () => {
    const alert = vi.spyOn(TestBed.inject(DialogService), 'alert').mockResolvedValue(true);
    // The link itself has no originEntityId. The one kept in the session is enough to send the
    // user back, and is then set to null, so the second call only shows the message.
    session.originEntityId = 'kept';
    await flows.onProcessDeepLink(null, { mode: 'course', id: 'c1' });
    expect([session.originEntityId, alert.mock.calls.length]).toEqual([null, 0]);
    await flows.onProcessDeepLink(null, { mode: 'course', id: 'missing' });
    expect(alert).toHaveBeenCalledWith('ERROR', 'COURSENOTFOUND', 'rejected', 'danger');
  });
});
