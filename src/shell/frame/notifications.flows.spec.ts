/*
 * Feeds notifications to NotificationFlows and checks two recordings: `led`, the places it opened,
 * and `toasts`, the options of the toasts it asked for. `start` builds the flows with a fake
 * dialog and fake record openers, and empties both recordings. Services that a test injects
 * afterwards are the instances that the flows use, so a test can change them before it hands over
 * a notification.
 */
import { TestBed } from '@angular/core/testing';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { CoreConfigService } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { setTranslations } from '@helpers/texts';
import { FEATURES } from '../utils/feature';
import { UtilsService } from '../utils/utils.service';
import { NotificationFlows } from './notifications.flows';

const backend = new FakeBackend();
afterEach(() => backend.stop());

/**
 * Openings stand in `led` as `kind id` and changes of page as `path:tab`, in the order in which
 * they happen.
 */
let [led, toasts]: [string[], Record<string, unknown>[]] = [[], []];
/**
 * Read when a toast is dismissed, so a test sets it after `start`, which resets it, and before the
 * notification comes.
 */
let isTapped = false;

function start(isPhone: boolean): NotificationFlows {
  [led, toasts, isTapped] = [[], [], false];
  const createToast = (options: Record<string, unknown>) => {
    toasts.push(options);
    // The flow opens the record when `data` is truthy; undefined stands for a toast that went away
    // without a tap.
    return Promise.resolve({ onDidDismiss: () => Promise.resolve({ data: isTapped || undefined }) });
  };
  const open = (kind: string) => ({ openById: (_: unknown, id: string) => led.push(`${kind} ${id}`) });
  // `wayTo` asks for openers by the type in lower case, hence these keys. Courses have none here,
  // so a push about a course leads nowhere, although its type is listed in `OPENED`.
  TestBed.configureTestingModule({
    providers: [
      { provide: DialogService, useValue: { createToast } },
      {
        provide: FEATURES,
        useValue: [
          {
            recordOpeners: {
              missiondescriptions: open('campaign'),
              question: open('question'),
              feedscomments: open('post'),
              calendarevents: open('event'),
            },
          },
        ],
      },
    ],
  });
  backend.start();
  TestBed.inject(CoreConfigService).isMobileLayout = () => isPhone;
  TestBed.inject(UtilsService).goTo$.subscribe(({ path, queryParams }) => led.push(`${path}:${queryParams?.['activeTab']}`));
  return TestBed.inject(NotificationFlows);
}

// prettier-ignore
const PUSHES: [string, object, phone: string[], web: string[]][] = [
  ['the record', { data: { entityType: 'Question', entityId: 'q' } }, ['question q'], ['question q']],
  ['the post that somebody comments on', { data: { entityType: 'feedsComments', entityId: 'f' } }, ['post f'], ['post f']],
  ['nothing that no page shows yet', { data: { entityType: 'courses', entityId: 'c' } }, [], []],
  ['a nested record of a device', { payload: { additionalData: { additionalData: { entityType: 'question', entityId: 'q' } } } }, ['question q'], ['question q']],
  ['the older form, by its tab', { data: { tab: 'mission', entityId: 'm' } }, ['campaign m'], []],
  ['a chat that is not named', { data: { entityType: 'chats', type: 'chat', isGroup: true } }, ['chats:team'], ['chats:team']],
  ['nothing in particular', { data: { title: 'Hello' } }, ['activity:notification'], ['activity:notification']],
  ['nothing at all', {}, [], []],
  ['a push for the client only', { data: { contentAvailable: true, entityType: 'question', entityId: 'q' } }, [], []],
];

// In the older form, `tab: 'mission'` with the id `m` is read as type `missiondescriptions`, which
// gives `campaign m` on the phone and nothing on the web. A push with a title alone is read as
// type `activity` without an id, and so ends at the list `activity:notification`.
it.each(PUSHES)('A tapped notification leads to %s', async (_, notification, phone, web) => {
  for (const [isPhone, expected] of [
    [true, phone],
    [false, web],
  ] as const) {
    await start(isPhone).processNotification({ type: 'opened', notification });
    expect(led).toEqual(expected);
    // Without this the next `start` could not configure the module, as its services have already
    // been injected.
    TestBed.resetTestingModule();
  }
});

it('Shows what comes as a toast, which leads there when it is tapped', async () => {
  const flows = start(true);
  const utils = TestBed.inject(UtilsService);
  utils.chatToastVisibleFunction = (id) => id === 'open';
  utils.watchedBroadcastId = 'live';
  const me = TestBed.inject(SessionService).userId;
  const push = { entityType: 'question', entityId: 'q', body: 'Ann asks' };
  // Each entry differs in one respect from `push`, which would give a toast. The chat type is
  // stopped in `processNotification`, the others in `showInAppToast`: the user is to be ignored,
  // there are no words, or the chat or broadcast is on the screen already.
  const silent = [
    { ...push, type: 'chat' },
    { ...push, ignoreIds: [me] },
    { ...push, body: '' },
    { ...push, entityType: 'chats', entityId: 'open' },
    { ...push, entityType: 'Broadcast', entityId: 'live' },
  ];
  for (const data of silent) await flows.processNotification({ type: 'received', notification: { data } });
  expect(toasts).toEqual([]);

  isTapped = true;
  const body = '<zux-mention-tag>@Ann</zux-mention-tag> asks &amp; waits';
  const data = { ...push, body, replaceContent: true, rightMediaSrc: 'a.jpg' };
  await flows.processNotification({ type: 'received', notification: { data } });
  // `replaceContent` sends the text through `words`, which drops the tag and decodes the entity.
  // The toast is closable because `wayTo` finds an opener for questions.
  expect([toasts, led]).toEqual([
    [
      {
        message: '@Ann asks & waits',
        duration: 10_000,
        closable: true,
        rightMediaSrc: 'a.jpg',
        showCloseButton: false,
        icon: 'question',
      },
    ],
    ['question q'],
  ]);
});

it('Shows the words of a reminder, and from there its event', async () => {
  const flows = start(true);
  const forms: { options?: { footerButtons?: { handler?(...given: unknown[]): unknown }[] } }[] = [];
  TestBed.inject(UtilsService).showFormDynamic = (form: object) => Promise.resolve(void forms.push(form)) as never;
  backend.offline();
  const data = { entityType: 'calendarEvents', entityId: 'e', additionalTypes: ['reminder'] };
  await flows.showNotificationDetail({ _id: 'n', title: 'Do not forget', data });
  expect([led, forms]).toMatchObject([[], [{ options: { title: 'Do not forget' } }]]);
  // Runs the `open` callback that the flow handed to the calendar form; until then no event was
  // opened.
  await forms[0]!.options!.footerButtons![0]!.handler!({}, { closeModal: () => Promise.resolve() });
  expect(led).toEqual(['event e']);
  // Without `data` there is no record to open, so the flow falls through to the plain form.
  await flows.showNotificationDetail({ _id: 'o', title: 'New', body: '%{who} asks', params: { who: 'Ann' } });
  expect(forms[1]).toMatchObject({ data: { body: 'Ann asks' } });
});

it('Leads from a reminder of several courses to the courses that are not finished', async () => {
  const flows = start(true);
  backend.offline();
  await flows.showNotificationDetail({ _id: 'n', title: 'Do not forget', data: { entityType: 'courses' } });
  expect(led).toEqual(['courses:ongoing']);
});

it('Offers to open only what opens on this layout', async () => {
  for (const isPhone of [true, false]) {
    const notification = { data: { entityType: 'missiondescriptions', entityId: 'm', body: 'A mission waits' } };
    await start(isPhone).processNotification({ type: 'received', notification });
    // `closable` tells whether `wayTo` found something to open, and mission descriptions open on
    // the phone layout alone.
    expect(toasts).toMatchObject([{ closable: isPhone }]);
    TestBed.resetTestingModule();
  }
});

it('Says what has become of a post, and not only what it says', async () => {
  // The title goes in front because a `feeds` notification has no `customMessage` here and its
  // body does not contain the title.
  const data = { entityType: 'feeds', title: 'Your post was declined', body: 'Who swaps a Saturday?' };
  await start(true).processNotification({ type: 'received', notification: { data } });
  expect(toasts).toMatchObject([{ message: 'Your post was declined: Who swaps a Saturday?' }]);
});

it('Says of a post without words of its own that it is news', async () => {
  const flows = start(true);
  setTranslations({ FEEDPOSTEDBY: '%{user} has posted: %{content}', ZUVEXAFEED: 'News' });
  // `content` is itself a key between percent signs, so it has to be translated after it was
  // filled into the sentence.
  const customParams = { user: 'Ann', content: '%ZUVEXAFEED%' };
  const data = { entityType: 'feeds', entityId: 'p', customMessage: 'FEEDPOSTEDBY', customParams };
  await flows.processNotification({ type: 'received', notification: { data } });
  // Emptied before the expectation, so that a failing one does not leave these texts behind.
  setTranslations({});
  expect(toasts).toMatchObject([{ message: 'Ann has posted: News' }]);
});
