/** What several pages of the news need: which posts a selection shows, and the events by which pages tell each other of changes. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { formatDate } from '@helpers/dates';
import type { Filters } from '@models';
import type { Broadcast } from '@models/broadcast.model';
import type { Feed } from '@models/feed.model';
import { PostType } from '@models/shared/enumerations';

type HeaderFunction = (item: Feed, index: number, items: Feed[]) => string | null;

interface FilterTab {
  filterFn(): Filters;
  config: { headerFn?: HeaderFunction };
}

/** What the page of a selection gets. */
export interface FeedFilterPageConfig {
  /** The translation key of the title. */
  title: string;
  gridConfigs: { general: FilterTab; featured: FilterTab };
  /** Whether only posts are shown that the user has not read. */
  onlyUnread: boolean;
}

const DAY = 'DD/MM/YYYY';

@Injectable({ providedIn: 'root' })
export class FeedUtilsService {
  /** A post has left a selection: the counts in the menu have to be read again. */
  readonly feedRefreshCount$ = new EventEmitter<true>();
  /** A broadcast has started, has ended, or was shared. */
  readonly broadcastUpsert$ = new EventEmitter<Broadcast>();
  /** The user has opened the broadcast. */
  readonly broadcastWatched$ = new EventEmitter<Broadcast>();

  private readonly feeds = inject(FeedsService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);

  /** The values with which a new post starts. */
  getDefaultFeed(): Partial<Feed> {
    const { userId, allRoles, feedGroups } = this.session;
    const roles = new Set<unknown>(allRoles.map(({ _id }) => _id));
    const group = (feedGroups ?? this.session.getCreationGroups()).filter((id) => id !== userId && !roles.has(id));
    return {
      date: new Date(),
      userRef: userId ?? undefined,
      group,
      language: 'all',
      description: '',
      sticky: false,
      userLanguage: this.translate.getCurrentLanguage(),
      enableTranslation: true,
      postType: PostType.POSTNOW,
    };
  }

  readonly getFeedUnreadPageConfig = (ignoreType?: boolean): FeedFilterPageConfig => {
    const tab = (sticky: boolean): FilterTab => ({
      filterFn: () => this.feeds.getUnreadFilters({ sticky, ignoreType }),
      config: {},
    });
    return { title: 'POSTSTOREAD', gridConfigs: { general: tab(false), featured: tab(true) }, onlyUnread: true };
  };

  readonly getFeedUScheduledPageConfig = (): FeedFilterPageConfig => {
    const dayOf = (post: Feed | undefined): string | null => (post ? formatDate(post.startDate, DAY) : null);
    const headerFn: HeaderFunction = (post, index, posts) => (dayOf(post) === dayOf(posts[index - 1]) ? null : dayOf(post));
    const tab = (sticky: boolean): FilterTab => ({
      filterFn: () => this.feeds.getScheduledFilters({ sticky }),
      config: { headerFn },
    });
    return { title: 'SCHEDULEDPOSTS', gridConfigs: { general: tab(false), featured: tab(true) }, onlyUnread: false };
  };
}
