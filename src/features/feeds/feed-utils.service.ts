/** What the pages of the news share: selections of posts over the whole screen, and how they keep in step. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { DialogService } from '@core/ui/dialog.service';
import { formatDate } from '@design-system/foundation/helpers/dates';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { Filters } from '@models';
import type { Feed } from '@models/feed.model';

type HeaderFunction = (item: Feed, index: number, items: Feed[]) => string | null;

interface FilterTab {
  filterFn(): Filters;
  config: { headerFn?: HeaderFunction };
}

/** What the page of a selection is given. */
export interface FeedFilterPageConfig {
  /** The key of a text. */
  title: string;
  gridConfigs: { general: FilterTab; featured: FilterTab };
  /** Posts that the user has read are left out. */
  onlyUnread: boolean;
}

export interface FeedFilterPageOptions {
  subheadings?: string[];
  host?: Element | null;
  /** Opens on the tab without the featured ones. */
  focusGeneral?: boolean;
  /** One list of featured and others. */
  ignoreType?: boolean;
}

const DAY = 'DD/MM/YYYY';

@Injectable({ providedIn: 'root' })
export class FeedUtilsService {
  /** A post has left a selection: the numbers beside it are old. */
  readonly feedRefreshCount$ = new EventEmitter<true>();

  private readonly feeds = inject(FeedsService);
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);

  async showFeedFilterPage(kind: 'unread' | 'schedule', options: FeedFilterPageOptions = {}): Promise<ZuxIonModal | null> {
    const { subheadings, host, focusGeneral, ignoreType } = options;
    const { AppFeedsFilterPageComponent: component } = await import('./feeds-filter.page');
    const config = kind === 'unread' ? this.getFeedUnreadPageConfig(ignoreType) : this.getFeedUScheduledPageConfig();
    const hideTabs = kind === 'unread' && ignoreType === true;
    const isWeb = this.coreConfig.isWeb();
    return this.dialog.modalRaw({
      ...{ component, data: { config, subheadings, focusGeneral, hideTabs, isModal: true }, showBackdrop: false },
      ...(host && { host: host as HTMLElement }),
      ...(isWeb
        ? { cssClass: 'fullscreen', enterAnimation: 'scaleEnterAnimation', leaveAnimation: 'fadeLeaveAnimation' }
        : { enterAnimation: 'slideXEnterReverseAnimation', leaveAnimation: 'slideXLeaveReverseAnimation' }),
    });
  }

  getFeedUnreadPageConfig(ignoreType?: boolean): FeedFilterPageConfig {
    const tab = (sticky: boolean): FilterTab => ({
      filterFn: () => this.feeds.getUnreadFilters({ sticky, ignoreType }),
      config: {},
    });
    return { title: 'POSTSTOREAD', gridConfigs: { general: tab(false), featured: tab(true) }, onlyUnread: true };
  }

  getFeedUScheduledPageConfig(): FeedFilterPageConfig {
    const dayOf = (post: Feed | undefined): string | null => (post ? formatDate(post.startDate, DAY) : null);
    const headerFn: HeaderFunction = (post, index, posts) => (dayOf(post) === dayOf(posts[index - 1]) ? null : dayOf(post));
    const tab = (sticky: boolean): FilterTab => ({
      filterFn: () => this.feeds.getScheduledFilters({ sticky }),
      config: { headerFn },
    });
    return { title: 'SCHEDULEDPOSTS', gridConfigs: { general: tab(false), featured: tab(true) }, onlyUnread: false };
  }
}
