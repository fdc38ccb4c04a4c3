/*
 * Checks which pages, questions and links `FrameNavigation` produces for a given layout. `start`
 * replaces the router, the question dialog and the handler of deep links with fakes that write
 * into three shared lists, which the tests then compare. State and address are set up through the
 * real services and the browser's history, and the lists and the address are reset after each
 * test.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { CoreConfigService } from '@core/services/core-config.service';
import { PushTransport } from '@core/services/push-transport';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { UtilsService } from '../utils/utils.service';
import { FrameNavigation } from './frame-navigation';

const opened: string[] = [];
const asked: unknown[] = [];
const links: unknown[] = [];

function start(layout: 'web' | 'mobile', answer = true): FrameNavigation {
  const router = {
    url: '/menu/feeds',
    // Without parameters the question mark remains, hence expected values such as "/activity?".
    navigate: ([path]: string[], { queryParams }: { queryParams: Record<string, string> }) =>
      opened.push(`${path}?${new URLSearchParams(queryParams)}`),
  };
  // `push` returns the new length, which is at least 1, so the promise always resolves to
  // `answer`.
  const confirm = (question: unknown) => Promise.resolve(asked.push(question) && answer);
  TestBed.configureTestingModule({
    providers: [
      { provide: Router, useValue: router },
      { provide: DialogService, useValue: { confirm } },
    ],
  });
  const coreConfig = TestBed.inject(CoreConfigService);
  coreConfig.isWeb = () => layout === 'web';
  coreConfig.isMobileLayout = () => layout === 'mobile';
  // `processDeepLinkPostLogin` returns at once unless this is true, so the tests of links start
  // with "mobile".
  coreConfig.isNativeMobile = () => layout === 'mobile';
  const onProcessDeepLink = (_: unknown, link: unknown) => Promise.resolve(links.push(link));
  // Replaces one method on the real service; the upload tests still need its real state functions.
  Object.assign(TestBed.inject(UtilsService), { onProcessDeepLink });
  return TestBed.inject(FrameNavigation);
}

afterEach(() => {
  // Drops the query, so that a `variant` from one test does not reach the addresses of the next.
  history.replaceState(null, '', location.pathname);
  // Emptied in place, because the fakes hold on to these same arrays.
  for (const list of [opened, asked, links]) list.length = 0;
});

it('Leads to pages of the frame and keeps the variant of the client', async () => {
  history.replaceState(null, '', '?variant=marigold');
  await start('mobile').goTo('activity', false, { activeTab: 'notification' });
  expect(opened).toEqual(['/menu/activity?activeTab=notification&variant=marigold']);
});

it('Asks whether the user wants notifications during the tap that opens them', () => {
  const navigation = start('web');
  const ask = vi.spyOn(TestBed.inject(PushTransport), 'askForPermission');
  // Not awaited on purpose: the expectations see only what `goTo` does before its first `await`,
  // while a tap still counts for the browser.
  void navigation.goTo('feeds', true);
  expect(ask).not.toHaveBeenCalled();
  void navigation.goTo('activity', true);
  expect(ask).toHaveBeenCalledOnce();
});

it('Adds the frame on the desktop only when asked', async () => {
  const navigation = start('web');
  await navigation.goTo('activity');
  // The leading slash is removed before "/menu/" is put in front, so it is not doubled.
  await navigation.goTo('/questions/wiki', true);
  expect(opened).toEqual(['/activity?', '/menu/questions/wiki?']);
});

// prettier-ignore
const uploads: [string, object, boolean, { questions: number; pages: number }][] = [
  ['from the chat page, which the user leaves', { uploading: true }, true, { questions: 1, pages: 1 }],
  ['from the chat page, where the user stays', { uploading: true }, false, { questions: 1, pages: 0 }],
  ['from the popup, which stays open', { uploading: true, srcTarget: 'popup' }, false, { questions: 0, pages: 1 }],
];

for (const [name, state, answer, expected] of uploads) {
  it(`Asks before a file is lost that is being sent ${name}`, async () => {
    const navigation = start('web', answer);
    const utils = TestBed.inject(UtilsService);
    // This `update` answers its params, so the state becomes exactly what the next line passes.
    utils.registerState('chat.upload', 'update', (_, params: object) => params);
    await utils.updateState('chat.upload', { name: 'update', params: state });
    await navigation.goTo('feeds', true);
    expect({ questions: asked.length, pages: opened.length }).toEqual(expected);
  });
}

it('Opens the link that came before the login, once', async () => {
  const navigation = start('mobile');
  Object.assign(TestBed.inject(SessionService), { lastEntityMode: 'feed', lastEntityId: 'post' });
  // The first call clears the kept link. The second falls back to the address, which names no
  // `mode`, and opens nothing.
  await navigation.processDeepLinkPostLogin();
  await navigation.processDeepLinkPostLogin();
  expect(links).toEqual([{ mode: 'feed', id: 'post' }]);
});

it('Opens the link with which the client itself was opened, once', async () => {
  const opening = { name: 'https://shop.example/?device=phone&mode=feed&id=post' } as PerformanceEntry;
  // The mock returns the entry on every call, so a single link proves that the service itself
  // remembers having used it.
  vi.spyOn(performance, 'getEntriesByType').mockReturnValue([opening]);
  const navigation = start('mobile');
  await navigation.processDeepLinkPostLogin();
  await navigation.processDeepLinkPostLogin();
  // Extra keys of the link are ignored here, but the length of the list still has to match.
  expect(links).toMatchObject([{ mode: 'feed', id: 'post' }]);
});
