/*
 * Drives `PageReturns` with a fake clock and one fake page, and records in `told` what the page
 * hears. Each test starts at noon with a page that has just been read and seen. Taking its element
 * out of the document and putting it back stands for leaving and returning, while pauses, typing
 * and notifications come through the same streams and events that the service follows.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { recordsWritten$ } from '@core/data/written-records';
import { PushService } from '@core/services/push.service';
import type { Subscription } from 'rxjs';
import { UtilsService } from '../utils/utils.service';
import { PageReturns } from './page-returns';
import { type Back, standingPages } from './standing-pages';

const MINUTE = 60_000;

describe('A page that was left', () => {
  const element = document.createElement('div');
  let told: Back[];
  let utils: UtilsService;
  let following: Subscription;
  // `onBack` looks up `told` when it is called, so it fills the new array of each test.
  const page = { element, readAt: 0, isBehind: false, onBack: (back: Back) => told.push(back) };
  const show = (isShown: boolean): void => {
    if (isShown) document.body.append(element);
    else element.remove();
    // The service looks at the pages and tells them within this call, so no timer has to run
    // before `told` is checked.
    utils.navigationEnded$.emit({});
  };

  beforeEach(() => {
    // Ages come from `Date` and the regular checks from timers, so both must move together.
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
    // From noon, 780 minutes end at one o'clock the next day, while the longest other test, 130
    // minutes, stays within the day.
    vi.setSystemTime(new Date(2026, 4, 5, 12));
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideRouter([])] });
    utils = TestBed.inject(UtilsService);
    told = [];
    // The page object is shared by all tests, and some of them change these two values.
    Object.assign(page, { readAt: Date.now(), isBehind: false });
    standingPages.add(page);
    following = TestBed.inject(PageReturns).followReturns();
    // Following has begun by now, so this notes noon as the time when the page was last seen.
    show(true);
  });

  afterEach(() => {
    following.unsubscribe();
    standingPages.delete(page);
    element.remove();
    vi.useRealTimers();
  });

  // prettier-ignore
  it.each<[what: string, minutes: number, meanwhile: () => unknown, told: string]>([
    ['hears nothing after a moment',                  1,   () => undefined,                                                ''],
    ['hears that it is old after some minutes',       6,   () => undefined,                                                'old'],
    ['hears that another day has begun',              780, () => undefined,                                                'old, another day'],
    ['hears what was written elsewhere',              1,   () => recordsWritten$.next('dashboards'),                       'dashboards'],
    ['hears what it would have heard itself',         1,   () => (page.isBehind = true),                                   'old'],
    ['hears nothing when it is shown for another record', 6, () => (page.readAt = Date.now()),                             ''],
  ])('%s', (_, minutes, meanwhile, expected) => {
    show(false);
    // The last second is kept back: a write counts only if it is older than the return, and a page
    // read exactly 1000 milliseconds before it is seen still counts as just read.
    vi.advanceTimersByTime(minutes * MINUTE - 1000);
    meanwhile();
    vi.advanceTimersByTime(1000);
    show(true);
    const words = told.map(({ isOld, isOtherDay, written }) =>
      [isOld ? 'old' : [], isOtherDay ? 'another day' : [], ...written].flat().join(', '),
    );
    expect(words.join(' | ')).toBe(expected);
  });

  it('ages also while somebody returns to it again and again', () => {
    // The page returns after 121, 243, 365 and 487 seconds. Only the third return is five minutes
    // or more after the last reading; the fourth comes 122 seconds after the page was told to read
    // anew.
    for (const isShown of [false, true, false, true, false, true, false, true]) {
      vi.advanceTimersByTime(MINUTE);
      show(isShown);
      vi.advanceTimersByTime(1000);
    }
    expect(told).toHaveLength(1);
  });

  it('lacks each notice but those of chats, and what it tells of, but for the words of others about it', () => {
    const lists: string[] = [];
    const telling = recordsWritten$.subscribe((name) => lists.push(name));
    const invitation = { entityType: 'feeds', additionalTypes: ['calendarEvents'] };
    for (const data of [
      { entityType: 'Mission' },
      { entityType: 'Mission', entityCommentId: '1' },
      invitation,
      { entityType: 'chats' },
    ]) {
      TestBed.inject(PushService).notificationReceived$.next({ type: 'received', notification: { data } });
      // A notice is passed on after a random delay below 5000 milliseconds, so each is done before
      // the next is sent and the order is certain.
      vi.advanceTimersByTime(5000);
    }
    telling.unsubscribe();
    expect(lists).toEqual(['notifications', 'missions', 'notifications', 'notifications', 'calendarEvents']);
  });

  it('is told now and then also when it never leaves the screen, unless somebody types there', () => {
    const frame = document.createElement('menu-page');
    document.body.append(frame);
    frame.append(element);
    // Checks come every 30 seconds, and the page is told when half an hour has passed since its
    // last reading: after about 30 and 60 minutes. This holds only inside the frame.
    vi.advanceTimersByTime(65 * MINUTE);
    expect(told).toHaveLength(2);
    element.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
    vi.advanceTimersByTime(65 * MINUTE);
    expect(told).toHaveLength(2);
    frame.remove();
  });

  it('is told also when it was opened just before the phone was locked', () => {
    // Another object with the same element, so it is followed by itself. No look comes before the
    // pause, and its `readAt` has to serve as the time when it was last seen.
    const dialog = { ...page, readAt: Date.now(), onBack: vi.fn() };
    standingPages.add(dialog);
    utils.pause$.emit(true);
    vi.advanceTimersByTime(10 * MINUTE);
    utils.resume$.emit(true);
    vi.advanceTimersByTime(1000);
    // Removed before the check, so that a failure leaves nothing behind for other tests.
    standingPages.delete(dialog);
    expect(dialog.onBack).toHaveBeenCalledOnce();
  });

  it('is told once nothing lies over it', () => {
    element.inert = true;
    utils.pause$.emit(true);
    vi.advanceTimersByTime(10 * MINUTE);
    utils.resume$.emit(true);
    vi.advanceTimersByTime(1000);
    expect(told).toEqual([]);
    element.inert = false;
    // No event tells that the page is uncovered here, so the next regular check, within 30
    // seconds, has to find it.
    vi.advanceTimersByTime(MINUTE);
    expect(told).toHaveLength(1);
  });
});
