/**
 * The base of pages and of the lists on them: services that nearly all need, subscriptions that end with them, and their
 * loader. Unlike a page, a part neither clears badges nor reports that somebody has opened a page.
 */
import { ChangeDetectorRef, Directive, ElementRef, Injector, type OnDestroy, computed, inject, signal } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { recordsWritten$ } from '@core/data/written-records';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { closestElement } from '@helpers/dom';
import { type Observable, Subscription } from 'rxjs';
import { UtilsService } from '../utils/utils.service';

type Subscriptions<Values extends unknown[]> = {
  [Index in keyof Values]: { event: Observable<Values[Index]>; handler: (value: Values[Index]) => unknown };
};

/** Calls `read` after these collections were written, and when the element is seen again after some minutes. */
export function whenOutdated(
  utils: UtilsService,
  element: Element,
  collections: readonly string[],
  read: () => unknown,
): Subscription {
  let isOutdated = false;
  const following = recordsWritten$.subscribe((name) => (isOutdated ||= collections.includes(name)));
  following.add(
    utils.readAgain$.subscribe(({ place, isOld }) => {
      if (!place.contains(element) || !(isOld || (isOutdated && !closestElement(element, '[inert]')))) return;
      isOutdated = false;
      void read();
    }),
  );
  return following;
}

@Directive()
export abstract class PagePart implements OnDestroy {
  protected readonly injector = inject(Injector);
  protected readonly session = inject(SessionService);
  protected readonly authentication = inject(AuthenticationService);
  protected readonly broker = inject(BrokerService);
  protected readonly coreConfig = inject(CoreConfigService);
  protected readonly translate = inject(TranslateService);
  protected readonly network = inject(NetworkService);
  protected readonly dialog = inject(DialogService);
  protected readonly utils = inject(UtilsService);
  protected readonly eventTracking = inject(EventTrackingService);
  protected readonly log = inject(LogService);
  protected readonly cd = inject(ChangeDetectorRef);
  protected readonly el = inject<ElementRef<HTMLElement>>(ElementRef);

  protected readonly parentSubscription$ = new Subscription();
  protected readonly isLoading = signal(false);
  protected readonly isOffline = signal(this.network.isOffline());
  /** What buttons have begun and not finished yet. */
  private readonly deeds = signal<readonly string[]>([]);
  protected readonly isActing = computed(() => this.deeds().length > 0);
  isDestroyed = false;

  constructor() {
    this.addSubscription(this.network.connectionChange$, () => this.onNetworkChange());
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.parentSubscription$.unsubscribe();
  }

  protected onNetworkChange(): void {
    this.isOffline.set(this.network.isOffline());
  }

  /** Subscribes until the page or the part is destroyed. */
  protected addSubscription<T>(event: Observable<T>, handler: (value: T) => unknown): void {
    this.parentSubscription$.add(event.subscribe((value) => void handler(value)));
  }

  protected addSubscriptions<Values extends unknown[]>(entries: readonly [...Subscriptions<Values>]): void {
    for (const { event, handler } of entries) this.addSubscription(event, handler);
  }

  /**
   * Reads something that is no list, now and whenever it may be outdated; after a failure, also when the network is back. The
   * answer reads it once more.
   */
  protected keepRead(collections: readonly string[], read: () => unknown): () => Promise<void> {
    let hasFailed = false;
    const tryToRead = async (): Promise<void> => {
      hasFailed = false;
      try {
        await read();
      } catch (error) {
        hasFailed = true;
        this.log.error('A page could not read something.', error);
      }
    };
    this.whenOutdated(collections, tryToRead);
    this.addSubscription(this.network.connectionChange$, (isOffline) => !isOffline && hasFailed && tryToRead());
    void tryToRead();
    return tryToRead;
  }

  protected whenOutdated(collections: readonly string[], read: () => unknown): void {
    this.parentSubscription$.add(whenOutdated(this.utils, this.el.nativeElement, collections, read));
  }

  markForCheck(): void {
    if (!this.isDestroyed) this.cd.markForCheck();
  }

  setLoading(isLoading: boolean): void {
    this.isLoading.set(isLoading);
  }

  /** Shows the loader while the work runs, and tells the user when it fails; the answer is then undefined. */
  protected readonly busy = <Answer>(work: () => Promise<Answer>): Promise<Answer | undefined> => {
    this.setLoading(true);
    return this.utils.attempt(() => work().finally(() => this.setLoading(false)));
  };

  /**
   * Does what a button says, and tells the user when it fails; the answer is then undefined. Until it has ended, a second press does
   * nothing. `deed` names it where others may go on beside it. For reading there is `busy`: the latest choice must not be ignored.
   */
  protected async actOnce<Answer>(work: () => Answer | Promise<Answer>, deed = ''): Promise<Answer | undefined> {
    if (this.deeds().includes(deed)) return undefined;
    this.deeds.update((deeds) => [...deeds, deed]);
    try {
      return await work();
    } catch (error) {
      this.log.error('What a button does has failed.', error);
      await this.utils.showGenericError(error);
      return undefined;
    } finally {
      this.deeds.update((deeds) => deeds.filter((other) => other !== deed));
    }
  }

  /** Opens a page of the menu, such as "campaign/<id>". */
  goTo(path: string, queryParams?: Record<string, string>): void {
    this.utils.goTo$.emit({ path, queryParams });
  }

  /** The CSS class of a modal that stands beside the page, on the web. */
  protected getWebQuickviewModalClass(isPreview = false, extraClass = ''): string {
    return `${isPreview ? 'preview large' : 'quickview half-top large shadow'} ${extraClass}`.trim();
  }
}
