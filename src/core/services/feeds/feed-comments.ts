/** Comments on posts: reads them with their likes, saves them so that nothing is lost, and notifies the people they mention. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import type { Filters } from '@models';
import type { Feed } from '@models/feed.model';
import type { FeedComment } from '@models/feed-comment.model';
import { is } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { ActivityService } from '../activity.service';
import { Replies, withReplies } from '../comments/replies';
import { statsOf } from '../entity-stats';
import { LogService } from '../log.service';
import { NetworkService } from '../network.service';
import { TranslateService } from '../translate.service';
import { FeedPushes } from './feed-pushes';

/**
 * The least that `transform` needs of a page. Its type parameter keeps whatever else the caller's
 * page holds.
 */
interface Page {
  data: FeedComment[];
}

const COLLECTION = 'feedsComments';

@Injectable({ providedIn: 'root' })
export class FeedComments {
  private readonly broker = inject(BrokerService);
  private readonly activity = inject(ActivityService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly translate = inject(TranslateService);
  private readonly replies = inject(Replies);
  private readonly pushes = inject(FeedPushes);
  private readonly log = inject(LogService);

  /**
   * The outer list holds alternatives and each inner list holds conditions that must all be met;
   * here it is one group with one condition.
   */
  getCommentFilters = (postId: string): Filters => [[is('feedRef', 'inq', [postId])]];

  /** Each comment with its likes, followed by its replies. */
  readonly transform = async <Whole extends Page>(page: Whole): Promise<Whole> => {
    const ids = page.data.map(({ _id }) => _id);
    // With no comments or no network nothing is requested. The comments then pass through
    // `statsOf` with no rows, which gives `likesCount` 0 and false for each of the user's own
    // marks.
    const isAsked = ids.length > 0 && !this.network.isOffline();
    // A failed request is logged and turned into an empty list, so the comments still appear, with
    // no likes, instead of the whole page failing.
    const stats = isAsked
      ? await firstValueFrom(this.activity.getEntityStats(ids)).catch((error: unknown) => {
          this.log.error('Likes of comments could not be read.', error);
          return [];
        })
      : [];
    // The rows of all comments arrive together, and `statsOf` picks those with the comment's id.
    // Its result is spread last, so it replaces fields of the same name in the stored comment. A
    // row with the action `like` and count 3 gives `likesCount` 3.
    const comments = page.data.map((comment) => ({ ...comment, ...statsOf(comment._id, stats, this.session.userId) }));
    return { ...page, data: withReplies(comments as FeedComment[]) };
  };

  /** One comment as lists show it, followed by its replies. */
  async read(id: string): Promise<FeedComment[]> {
    // Goes through `transform` as a page of one, so that a single comment has the same form as in
    // a list. When none is found the answer is an empty list.
    const comment = await firstValueFrom(this.broker.getById<FeedComment>(COLLECTION, id));
    return comment ? (await this.transform({ data: [comment] })).data : [];
  }

  /**
   * Saves a new comment, a changed one (`edited`), or a reply to its `parent`. Notifies the people whom it mentions, but
   * nobody twice.
   */
  async sendComment(
    post: Partial<Feed>,
    comment: Partial<FeedComment> & { _id: string },
    parent?: FeedComment,
    edited?: FeedComment,
  ): Promise<FeedComment> {
    // A `parent` takes precedence: the text is then saved as a reply, and `edited` matters only
    // for the mentions below.
    const saved = parent
      ? await this.replies.save<FeedComment>(COLLECTION, comment, parent._id)
      : await this.saveComment(post, comment, edited);
    // If the earlier text mentioned a and b and the new one mentions b and c, only c is left to
    // notify. For a new comment this set is empty, so everyone mentioned stays in the list.
    const told = new Set((edited?.mentions ?? []).map(({ id }) => id));
    const mentions = (comment.mentions ?? []).filter(({ id }) => !told.has(id));
    // Comes after the awaited save, so a save that fails notifies nobody. The post is copied with
    // the new mentions in place of its own, which leaves the caller's object unchanged.
    this.pushes.sendFeedMentionNotification({ ...post, mentions }, COLLECTION);
    return saved;
  }

  async deleteComment({ _id, parentRef }: FeedComment): Promise<void> {
    // A reply is removed through its parent, whose id `Replies` needs for that; a comment without
    // `parentRef` is deleted directly.
    if (parentRef) await this.replies.remove(COLLECTION, _id, parentRef);
    else await firstValueFrom(this.broker.delete(COLLECTION, _id));
  }

  private saveComment(
    { _id: feedRef }: Partial<Feed>,
    { _id, text, mentions }: Partial<FeedComment> & { _id: string },
    edited?: FeedComment,
  ): Promise<FeedComment> {
    const userLanguage = this.translate.getCurrentLanguage();
    // The patch carries just these four fields, so the author, the date and the post of an edited
    // comment are not sent again.
    if (edited) return firstValueFrom(this.broker.patch(COLLECTION, { _id, text, mentions, userLanguage } as FeedComment));
    const { userId } = this.session;
    // The caller supplies `_id`, while author, date and an empty list of replies are set here. A
    // null `userId` becomes undefined to fit the model's field.
    const comment = { _id, text, mentions, userLanguage, feedRef, userRef: userId ?? undefined, date: new Date(), comments: [] };
    return firstValueFrom(this.broker.upsert<FeedComment>(COLLECTION, comment as FeedComment, undefined, false, true));
  }
}
