/** The latest broadcasts as a row of faces. A ring marks those that the user has not seen. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, inject, signal } from '@angular/core';
import { BroadcastsService } from '@core/services/live/broadcasts.service';
import { RealtimeService } from '@core/services/realtime.service';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/people/zux-user-wizard';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { Broadcast } from '@models/broadcast.model';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { PagePart } from '@shell/pages/page-part';
import { auditTime, merge } from 'rxjs';
import { FeedUtilsService } from '../feed-utils.service';
import { type StoryItem, storyOf } from './story-item';

/**
 * Offline, the template draws nothing. Online, a failed load also brings up the row, even when it
 * is empty, since the retry panel sits in the same block.
 */
@Component({
  selector: 'app-story-wizard',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (!isOffline() && (items().length || showAdd || hasFailed())) {
      <zux-user-wizard
        class="one-line"
        avatarSize="large"
        titleText="RECENTSTORIES"
        showAllText="WATCHALL"
        [items]="items()"
        [showAdd]="showAdd"
        (itemSelected)="onSelected($event.detail)"
        (showAllSelected)="showAll()"
      />
      @if (hasFailed()) {
        <zux-failure size="small" (retry)="onFetchData()" />
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }
    zux-user-wizard {
      --tile: 4.5rem;
      --avatar: var(--spacing-56);
      padding-bottom: var(--spacing-08);
    }
  `,
})
export class StoryWizardComponent extends PagePart implements OnInit {
  private readonly broadcasts = inject(BroadcastsService);
  private readonly realtime = inject(RealtimeService);
  private readonly feedUtils = inject(FeedUtilsService);
  protected readonly items = signal<readonly StoryItem[]>([]);
  protected readonly hasFailed = signal(false);
  /**
   * Read once when the component is created, so a role gained later shows only in a new one.
   */
  protected readonly showAdd = this.authentication.isAdmin() || this.authentication.hasRole('newscreator');
  /** The list of all broadcasts, while it is open. */
  private readonly all: { modal?: ZuxIonModal } = {};
  /**
   * Number of the latest load. Only the load that holds it may change the row or the failure flag.
   */
  private run = 0;

  /**
   * Nearly every event here ends in a fresh load. Only a watched broadcast is marked in place.
   */
  ngOnInit(): void {
    this.addSubscription(this.feedUtils.broadcastWatched$, (broadcast) => this.onWatched(broadcast));
    this.addSubscription(this.feedUtils.broadcastUpsert$, () => void this.onFetchData());
    this.addSubscription(this.utils.broadcastDeleted$, (broadcast) => {
      const list = this.all.modal?.componentInstance as { grid?(): AppGridComponent | undefined } | undefined;
      // The open list of all broadcasts is not loaded again by this component, so the deleted one
      // is taken out of it by hand. Its grid may not exist yet.
      list?.grid?.()?.remove(broadcast);
      void this.onFetchData();
    });
    // Every broadcast has a post, and users are told about new posts: so the row is read again then.
    const news = this.realtime.join(`feeds_${this.session.userId}`);
    // A burst of messages causes one load: with messages at 0, 0.3 and 0.9 seconds, the row is
    // read once, after one second.
    this.addSubscription(merge(news, this.realtime.missed$).pipe(auditTime(1000)), () => void this.onFetchData());
    // A broadcast has ended or was deleted. Its author gets this message, too, when he did that on another device.
    this.addSubscription(news, (message) => {
      // Messages without a reference to a broadcast are left to the subscription above. The events
      // sent from here carry nothing but the id, so their listeners must not count on other
      // fields.
      const { action, broadcastRef } = message as { action?: string; broadcastRef?: string };
      if (!broadcastRef) return;
      if (action === 'delete') this.utils.broadcastDeleted$.emit({ _id: broadcastRef });
      else this.feedUtils.broadcastUpsert$.emit({ _id: broadcastRef });
    });
    void this.onFetchData();
  }

  /** Loads the latest broadcasts. If that fails, those that are shown stay. */
  async onFetchData(): Promise<void> {
    // Loads can overlap. If the first answers after the second has begun, it holds 1 while the
    // field is 2, and its older result is dropped.
    const run = ++this.run;
    try {
      const found = await this.broadcasts.getBroadcastList();
      const { userId } = this.session;
      if (run !== this.run) return;
      this.hasFailed.set(false);
      this.items.set(found.map((broadcast) => ({ ...storyOf(broadcast, userId), user: broadcast.user, broadcast }) as StoryItem));
    } catch (error) {
      this.log.error('The stories were not read.', error);
      // The failure panel appears only when there is nothing to show. With stories in the row, the
      // failure is just logged.
      if (run === this.run) this.hasFailed.set(!this.items().length);
    }
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    // Events may have been missed while offline, so the row is read again when the connection
    // returns.
    if (!this.isOffline()) void this.onFetchData();
  }

  private onWatched({ _id }: Broadcast): void {
    const seen = { hasViewedStory: true, hasStoryToView: false };
    // Builds a new array with a new object for the matching story, so the signal notices the
    // change and no request is needed. An unknown id changes nothing.
    this.items.update((items) => items.map((item) => (item.broadcast._id === _id ? { ...item, ...seen } : item)));
  }

  /**
   * An event without a story comes from the tile for adding, and opens the form for a new
   * broadcast. Otherwise the whole row goes along, so that the viewer can move on from the chosen
   * story.
   */
  protected onSelected(item?: StoryItem | null): void {
    if (item?.broadcast) {
      const stories = this.items().map(({ broadcast }) => broadcast);
      void this.utils.showStories(stories, item.broadcast);
    } else void this.utils.createBroadcast();
  }

  protected showAll(): void {
    // The object is handed over to receive the open list. The handler for deleted broadcasts reads
    // the modal from this same object, so it must not be copied.
    void this.utils.showBroadcastAll(this.showAdd, this.all);
  }
}
