/** A store's queue in a few figures, for the home page, the page of the store, and custom apps. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, effect, inject, input, signal, untracked } from '@angular/core';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { formatMoment } from '@helpers/dates';
import { compactList } from '@helpers/objects';
import { formatNumber } from '@helpers/format';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import { Subscription, firstValueFrom } from 'rxjs';
import { OccupancyBarComponent } from './occupancy-bar.component';
import { QueueCopy } from './queue-copy.service';
import { QueueNewsService, type QueueStore } from './queue-news';
import type { WaitlistServingDetailComponent } from './serving-count.sheet';
import { hasTab, servedIn } from './visit-tabs';
import { type OccupancyProgress, WaitlistUtilsService } from './waitlist-utils.service';

/**
 * Milliseconds between two readings of the occupancy, so the bar is renewed twice a minute while a
 * store is followed.
 */
const OCCUPANCY_MS = 30_000;

@Component({
  selector: 'app-waitlist-grid',
  imports: [AppGridComponent, OccupancyBarComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (list(); as settings) {
      <app-grid [settings]="settings" (selected)="$event && onWaitlistSelect($event)" />
      @if (occupancy(); as progress) {
        <app-occupancy-bar [progress]="progress" />
      }
      <zux-button class="full-width" size="large" color="app-color" fill="outline" (click)="onAddVisitor()">
        <zux-icon slot="start" name="plus" size="small" color="app-color" />
        {{ 'ADDVISITOR' | translate }}
      </zux-button>
    }
  `,
  styles: `
    app-occupancy-bar,
    zux-button {
      margin-top: var(--spacing-08);
    }
  `,
})
export class AppWaitlistGridComponent extends HomeGridWidgetBase {
  /** The store. If left out, the user's own one. */
  readonly locationId = input<string>();
  /**
   * The state that was shown last. It stays undefined until a read succeeds, and it is what the
   * visitor form and the serving sheet start from.
   */
  readonly location = signal<QueueStore | undefined>(undefined);
  protected readonly occupancy = signal<OccupancyProgress | undefined>(undefined);

  private readonly locations = inject(LocationsService);
  private readonly news = inject(QueueNewsService);
  private readonly waitlistUtils = inject(WaitlistUtilsService);
  private readonly copy = inject(QueueCopy);
  /** When the device last heard of the queue, if it is offline. */
  private asOf?: string;
  private following = new Subscription();
  private waitlistServingDetailModal: ZuxIonModal | null = null;

  /**
   * The effect's first run only registers `locationId` as a dependency; later runs load the new
   * store. Without `untracked`, signals that `init` reads before its first wait would start the
   * effect as well.
   */
  constructor() {
    super();
    let isFirst = true;
    effect(() => {
      this.locationId();
      if (!isFirst) untracked(() => void this.init());
      isFirst = false;
    });
  }

  /**
   * An input wins over the user's own store. With neither, this is undefined, and nothing is
   * loaded or opened.
   */
  private get storeId(): string | undefined {
    return this.locationId() ?? this.session.user?.locationRef ?? undefined;
  }

  /**
   * A change of connection also changes the source of the figures, the copy on the device or the
   * backend, so everything is loaded anew.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.network.connectionChange$, () => this.init());
  }

  /**
   * Each run puts its own `Subscription` in `following`, which also serves as a mark. If the store
   * changes from A to B while A is still being read, the run for A finds another mark afterwards
   * and does not follow A.
   */
  override async init(): Promise<void> {
    this.following.unsubscribe();
    const following = new Subscription();
    this.following = following;
    const id = this.storeId;
    try {
      if (id && (await this.read()) && following === this.following && !this.isDestroyed) this.follow(id);
    } finally {
      // Emitted even without a store or after a failed read, so that whoever waits for this widget
      // is not left waiting.
      this.filled.emit();
    }
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.following.unsubscribe();
  }

  /**
   * Reads the state once more and leaves the news and the clock of `follow` running.
   */
  override async refresh(): Promise<void> {
    if (this.storeId) await this.read();
  }

  /**
   * Returns whether a state was shown. Callers check `storeId` first, as the cast does not.
   * Offline the kept copy comes first; if there is none, the backend is asked after all.
   */
  private async read(): Promise<boolean> {
    const id = this.storeId as string;
    const kept = this.network.isOffline() ? await this.copy.read(id) : undefined;
    const status =
      kept?.status ??
      (await firstValueFrom(this.locations.getWaitlist(id)).catch((error: unknown) => {
        this.log.error('The queue of a store could not be read.', error);
      }));
    // A logged failure arrives here as undefined. The store may also have changed during the wait,
    // and the figures of the former one must not appear under the new one.
    if (!status || id !== this.storeId) return false;
    // Has to precede `show`, because the heading is built from it. A state from the backend clears
    // it.
    this.asOf = kept?.asOf;
    this.show(status);
    return true;
  }

  /**
   * The news and the clock both hang on `following`, so one `unsubscribe` ends them. Alerts carry
   * no figures and are passed over here.
   */
  private follow(id: string): void {
    this.following.add(this.news.of(id).subscribe((news) => 'status' in news && this.show(news.status)));
    const readOccupancy = (): void => {
      // An empty answer or an error leaves the last known occupancy in place.
      this.waitlistUtils.updateRetailNextOccupancy(id).then(
        (progress) => progress && this.occupancy.set(progress),
        (error: unknown) => this.log.error('How many are in the store is not known.', error),
      );
    };
    readOccupancy();
    const clock = setInterval(readOccupancy, OCCUPANCY_MS);
    this.following.add(() => clearInterval(clock));
  }

  /**
   * Every new state passes through here, so the cards and a serving sheet that is still open show
   * the same numbers.
   */
  private show(status: QueueStore): void {
    this.location.set(status);
    this.list.set(this.settingsOf(status));
    const sheet = this.waitlistServingDetailModal?.componentInstance as WaitlistServingDetailComponent | undefined;
    sheet?.refresh(status);
  }

  private settingsOf(status: QueueStore): GridSettings {
    const text = (key: string): string => this.translate.get(key);
    // Turns seconds into whole minutes: a `wait` of 140 gives 2, one of 150 gives 3, and a missing
    // one gives 0.
    const wait = `${formatNumber(Math.round((status.wait ?? 0) / 60))} ${text('MINUTESABBRV').trim()}`;
    // The time of the copy takes precedence over the waiting time, which would be outdated
    // offline.
    const told = this.asOf
      ? this.translate.get('ASOF', { time: formatMoment(this.asOf) })
      : status.activateWaitlist
        ? wait
        : null;
    return {
      isFramed: true,
      entityType: 'waitliststats',
      displayType: 'card-list',
      forceLocal: true,
      items: figuresOf(status, text).map((figure) => ({
        ...figure,
        ...(figure._id === 'SERVING' && {
          action: { text: text('ZUVEXAEDIT'), handler: () => this.onShowWaitlistServingDetail() },
        }),
      })),
      heading: compactList([text('VIRTUALQUEUING'), told]).join(' - '),
      forceHeading: true,
      showSeeAll: true,
      showSearch: false,
      framedPageSize: 5,
      hideTotal: true,
      hideIfEmpty: true,
      headerClickFn: () => this.onShowWaitlist(),
    };
  }

  /**
   * The `_id` of a card is the name of its figure, such as 'BOOKED', and is handed on as the
   * second argument.
   */
  protected onWaitlistSelect({ _id }: { _id: string }): void {
    void this.waitlistUtils.showWaitlist(this.storeId as string, _id);
  }

  protected onShowWaitlist(): void {
    if (this.storeId) void this.waitlistUtils.showWaitlist(this.storeId);
  }

  protected onAddVisitor(): void {
    const status = this.location();
    void this.waitlistUtils.onAddWaitlistVisitor(status, {}, status?.defaultServeDuration);
  }

  /**
   * The modal is remembered while it is open, so that `show` can reach its content. If it closes
   * with data, the figures are read again.
   */
  protected async onShowWaitlistServingDetail(): Promise<void> {
    const status = this.location();
    if (!status) return;
    const modal = await this.waitlistUtils.showWaitlistServingDetail(status);
    this.waitlistServingDetailModal = modal;
    void modal?.onDidDismiss((outcome) => {
      this.waitlistServingDetailModal = null;
      if ((outcome as { data?: unknown } | undefined)?.data) void this.refresh();
    });
  }
}

/**
 * `_id` also decides which card gets the edit button: the one for 'SERVING'.
 */
export interface QueueFigure {
  _id: 'WAITING' | 'BOOKED' | 'SERVING';
  title: string;
  value: string;
  color: string;
}

/**
 * 'SERVING' is always among the figures, the other two depend on `hasTab`. With 5 served and an
 * active maximum of 20 the value is "5/20"; a maximum that is 0 or switched off leaves "5".
 */
export function figuresOf(store: QueueStore, text: (key: string) => string): QueueFigure[] {
  const capacity = store.maxServingActive && store.maxServing ? `/${formatNumber(store.maxServing)}` : '';
  const waiting = { title: text('WAITING'), value: formatNumber(store.numWaiting ?? 0), color: 'warning' };
  const booked = { title: text('TODAYBOOKINGS'), value: formatNumber(store.numBookedToday ?? 0), color: 'royal' };
  return [
    ...(hasTab('WAITING', store) ? [{ _id: 'WAITING' as const, ...waiting }] : []),
    ...(hasTab('BOOKED', store) ? [{ _id: 'BOOKED' as const, ...booked }] : []),
    { _id: 'SERVING', title: text('SERVING'), value: formatNumber(servedIn(store)) + capacity, color: 'success' },
  ];
}
