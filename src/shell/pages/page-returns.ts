/**
 * Tells a page when somebody sees it again and its content may be outdated: after some minutes, on another day, or when
 * something was written elsewhere in the client. A page below a dialog is told once the dialog has closed.
 * It also starts `followLostFocus`, which is needed for the same time and may load as late.
 */
import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { type ChangesMessage, changesChannel } from '@contract/realtime';
import { recordsWritten$ } from '@core/data/written-records';
import { PushService, type ReceivedNotification } from '@core/services/push.service';
import { RealtimeService } from '@core/services/realtime.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { closestElement } from '@helpers/dom';
import { followLostFocus } from '@helpers/lost-focus';
import { notifyUi } from '@helpers/ui-state';
import { AppRouteReuseStrategy } from '../routing/kept-pages';
import { type Observable, Subscription, auditTime, fromEvent, interval, map, merge, mergeMap, tap, timer } from 'rxjs';
import { readNotification } from '../frame/notifications.flows';
import { UtilsService } from '../utils/utils.service';
import { type Back, type StandingPage, standingPages } from './standing-pages';
import { hasUnsavedWork } from './unsaved-work';

/** Milliseconds after its last reading within which a page counts as up to date when the user returns to it. */
const SOME_MINUTES = 5 * 60_000;
/** Milliseconds after which a page that never leaves the screen is read anew. */
const HALF_HOUR = 30 * 60_000;
const PULSE = 30_000;
/** Lists wait this long after a write, in milliseconds: the page that wrote usually changes its own rows first. */
const SETTLED = 50;
/** Thousands of people may get the same notification at once. Their lists are read anew within these milliseconds, and not all together. */
const SPREAD = 5000;
/** Milliseconds of tolerance: a page that is shown for another record begins to read it slightly before it is seen. */
const JUST_NOW = 1000;

/** Types of records in notifications, and the collection whose lists have something new because of them. */
const TOLD: Partial<Record<string, string>> = {
  mission: 'missions',
  missiondescriptions: 'missions',
  memo: 'memos',
  plans: 'courses',
  courseeditor: 'plans',
  campaigns: 'missiondescriptions',
  kanban: 'missiondescriptions',
  calendarevents: 'calendarEvents',
};

const CHATS = ['chats', 'channels'];
/** The frame with the page that is open. Dialogs lie outside. */
const FRAME = 'menu-page';

interface Sight {
  at: number;
  day: string;
}

@Injectable({ providedIn: 'root' })
export class PageReturns {
  private readonly utils = inject(UtilsService);
  private readonly push = inject(PushService);
  private readonly realtime = inject(RealtimeService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly router = inject(Router);
  private readonly kept = inject(AppRouteReuseStrategy);
  /** When each page was last seen. */
  private readonly seen = new WeakMap<StandingPage, Sight>();
  /** When each page has last read its content anew. */
  private readonly read = new WeakMap<StandingPage, number>();
  private readonly untold = new Map<StandingPage, Back>();
  /** When this has last looked which pages are seen. */
  private lookedAt = 0;
  /** When this client has last written to each collection. */
  private readonly written = new Map<string, number>();
  /** When texts that change with the time were last drawn. */
  private drawn: Sight = { at: Date.now(), day: today() };
  private isPaused = false;
  /** Somebody has typed in the present page. */
  private hasTyped = false;

  /** Begins to follow pages; runs from the login to the logout. */
  followReturns(): Subscription {
    const { utils } = this;
    const moments = merge(
      // A device that has been asleep sends no event, so this checks regularly.
      interval(PULSE),
      utils.resume$.pipe(tap(() => (this.isPaused = false))),
      fromEvent(document, 'visibilitychange'),
      // A dialog begins to close: what lies below is up to date when it is gone.
      fromEvent(document, 'uncovered'),
      recordsWritten$.pipe(tap((name) => this.written.set(name, Date.now()))),
    ).pipe(
      tap(() => this.look()),
      auditTime(SETTLED),
    );
    const following = merge(moments, utils.navigationEnded$.pipe(tap(() => this.look()))).subscribe(() => this.tell());
    const spread = mergeMap((event: ReceivedNotification) => timer(Math.random() * SPREAD).pipe(map(() => event)));
    following.add(this.push.notificationReceived$.pipe(spread).subscribe((event) => this.onNotice(event)));
    following.add(this.followChanges());
    following.add(utils.pause$.subscribe(() => (this.isPaused = true)));
    following.add(followLostFocus());
    following.add(
      fromEvent(document, 'input').subscribe((event) => {
        const field = event.composedPath()[0] as HTMLInputElement;
        // A text in a search field is no unsaved work, so it does not stop the page from being made anew.
        this.hasTyped ||= field.enterKeyHint !== 'search' && !!closestElement(field, FRAME);
      }),
    );
    following.add(utils.navigationEnded$.subscribe(() => (this.hasTyped = false)));
    this.look();
    return following;
  }

  /** Follows what the backend tells of by itself. */
  private followChanges(): Subscription {
    let known: string | undefined;
    let renewal: Subscription | undefined;
    const following = (this.realtime.join(changesChannel(this.session.user?._id ?? '')) as Observable<ChangesMessage>).subscribe(
      ({ written = [], session = known, within = 0 }) => {
        for (const name of written) recordsWritten$.next(name);
        // The session has just been read when the first mark comes.
        if (known !== undefined && session !== known) {
          renewal?.unsubscribe();
          following.add((renewal = timer(Math.random() * within).subscribe(() => this.renewSession())));
        }
        known = session;
      },
    );
    return following;
  }

  /** The frame reads an old session anew as soon as somebody sees it. */
  private renewSession(): void {
    this.authentication.loadedAt = 1;
    this.tell();
  }

  private onNotice(event: ReceivedNotification): void {
    const { entityType = '', entityCommentId, additionalTypes = [] } = readNotification(event) ?? {};
    // The inbox lists all notifications but those of chats.
    if (!CHATS.includes(entityType)) recordsWritten$.next('notifications');
    if (entityCommentId) return;
    for (const type of [entityType, ...additionalTypes]) {
      const collectionName = TOLD[type.toLowerCase()];
      if (collectionName) recordsWritten$.next(collectionName);
    }
  }

  private look(): void {
    const now = { at: Date.now(), day: today() };
    const { lookedAt } = this;
    this.lookedAt = now.at;
    if (document.hidden || this.isPaused) return;
    // Texts such as "today" or "a minute ago" change with the time, so they are drawn again.
    if (now.day !== this.drawn.day || now.at - this.drawn.at >= SOME_MINUTES) {
      this.drawn = now;
      notifyUi('texts');
    }
    for (const page of standingPages) {
      if (!page.element.isConnected || closestElement(page.element, '[inert]')) continue;
      // If a dialog was opened before the page was ever looked at, the page was last seen when it was read.
      const before = this.seen.get(page) ?? { at: page.readAt, day: dayOf(page.readAt) };
      this.seen.set(page, now);
      if (page.isBehind || now.at - page.readAt > JUST_NOW) this.compare(page, before, now, before.at < lookedAt);
      else this.untold.delete(page);
      page.isBehind = false;
    }
  }

  private compare(page: StandingPage, before: Sight, { at, day }: Sight, wasAway: boolean): void {
    const known = this.untold.get(page);
    const isOtherDay = day !== before.day || known?.isOtherDay === true;
    const age = at - Math.max(page.readAt, this.read.get(page) ?? 0);
    // While a device is asleep, nobody looks.
    const isBack = wasAway || at - before.at >= SOME_MINUTES;
    const hasAged = isBack ? age >= SOME_MINUTES : age >= HALF_HOUR && this.isLeftOpen(page);
    const isOld = isOtherDay || page.isBehind || hasAged || known?.isOld === true;
    const written = [...this.written].flatMap(([name, time]) => (time > before.at && time < at ? [name] : []));
    if (isOld || written.length) {
      this.untold.set(page, { isOld, isOtherDay, written: new Set([...(known?.written ?? []), ...written]) });
    }
  }

  /** Whether this is the page of the menu, and nobody types there. */
  private isLeftOpen({ element }: StandingPage): boolean {
    return !this.hasTyped && !hasUnsavedWork() && !!closestElement(element, FRAME);
  }

  /**
   * Opens the page on the screen anew when it was made for another day, store or language. A page in which somebody has
   * typed or changed something, or that asks before it is left, stays until he leaves it.
   */
  private renewPage(): void {
    const isInUse = ({ element, isGuarded }: StandingPage): boolean =>
      !!closestElement(element, FRAME) && (isGuarded === true || !!closestElement(element, '[inert]'));
    if (!this.hasTyped && ![...standingPages].some(isInUse) && !hasUnsavedWork()) void this.kept.renew(this.router);
  }

  private tell(): void {
    this.renewPage();
    for (const [page, back] of this.untold) {
      if (!standingPages.has(page)) this.untold.delete(page);
      if (!page.element.isConnected || closestElement(page.element, '[inert]')) continue;
      this.untold.delete(page);
      if (back.isOld) this.read.set(page, Date.now());
      page.onBack(back);
    }
    this.utils.readAgain$.emit({ place: document.body, isOld: false });
  }
}

const dayOf = (time: number): string => new Date(time).toDateString();
const today = (): string => dayOf(Date.now());
