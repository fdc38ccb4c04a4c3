/** Comments on records such as missions. */
import { Injectable, inject } from '@angular/core';
import { COMMENTS_CHANNEL } from '@contract/realtime';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import { is } from '@models/filters';
import { newObjectId } from '@helpers/ids';
import type { Filters } from '@models';
import type { Comment } from '@models/comment.model';
import { orWithoutNetwork } from '@core/data/failures';
import { type Observable, firstValueFrom, from } from 'rxjs';
import { ActivityService } from '../activity.service';
import { NetworkService } from '../network.service';

type Subject = Pick<Comment, 'entityType' | 'entityRef'>;
export type WrittenComment = Partial<Comment> & Subject;

interface CommentsPage {
  data?: Comment[];
}

/**
 * The reference comes before the type: "m1" and "missions" give the channel prefix followed by
 * "m1_missions". Sender and listener have to build the name from the same pair.
 */
export const liveChannelOf = ({ entityRef, entityType }: Subject): string => `${COMMENTS_CHANNEL}${entityRef}_${entityType}`;

@Injectable({ providedIn: 'root' })
export class CommentsService {
  static readonly commentsCollectionName = 'comments';

  private readonly broker = inject(BrokerService);
  private readonly activity = inject(ActivityService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);

  getCommentsFilters(entityRef: string): Filters {
    return [[is('entityRef', 'eq', entityRef)]];
  }

  /** Gives each comment of a page its likes. */
  getCommentsMapTransfrom(): <Page extends CommentsPage | Comment[]>(page: Page) => Promise<Page> {
    // Accepts a bare list or an object with `data`, and answers in the same form. The comments are
    // copied, so those of the given page stay as they were.
    return async (page) => {
      const comments = Array.isArray(page) ? page : (page.data ?? []);
      // Here the page goes back untouched, so its comments get no `likesCount` or `isLikedByMe`
      // from this function.
      if (!comments.length || this.network.isOffline()) return page;
      // When the numbers cannot be had, an empty list takes their place: the comments still
      // appear, each with 0 likes and not liked by the user.
      const stats = await firstValueFrom(this.activity.getEntityStats(comments.map(({ _id }) => _id))).catch(() => []);
      // The `_id` of a row is itself an object with the action and the comment's id. Rows of other
      // actions are dropped first, as they would otherwise overwrite the likes of the same
      // comment.
      const likes = new Map(stats.filter(({ _id }) => _id.action === 'like').map((row) => [row._id._id, row]));
      const liked = comments.map((comment) => {
        const { count = 0, users = [] } = likes.get(comment._id) ?? {};
        return { ...comment, likesCount: count, isLikedByMe: users.includes(this.session.userId ?? '') };
      });
      return (Array.isArray(page) ? liked : { ...page, data: liked }) as typeof page;
    };
  }

  /** How many comments of others were written since the user last looked at the record. */
  getEntityCommentUnreads(entityRef: string, entityType: string): Observable<{ count: number }[]> {
    // The count starts with the call, not with the subscription, and several subscribers to one
    // result share a single count.
    return from(this.countUnread(entityRef, entityType));
  }

  getCommentById(id: string): Observable<Comment | null> {
    return this.broker.getById<Comment>(CommentsService.commentsCollectionName, id);
  }

  /**
   * Saves a new comment, or a changed one when it was stored before. A second try with the same `_id` makes no second
   * comment. Without a network the comment waits. The backend tells the people whom it names or answers.
   */
  sendComment(comment: WrittenComment): Promise<Comment> {
    // The embedded user is left out of what is saved.
    const { user: _, ...written } = comment;
    // The spread comes last, so an `_id` or `date` that the comment brings along replaces the new
    // one. A caller who wants to try again safely must therefore pass the same `_id` himself.
    const record = { _id: newObjectId(), date: new Date(), ...written };
    // A comment without `_ect` counts as new; its presence marks one that was stored before.
    return firstValueFrom(
      this.broker.upsert(CommentsService.commentsCollectionName, record, null, false, !comment._ect),
    ) as Promise<Comment>;
  }

  /** Deletes the comment with the replies inside it. */
  deleteComment({ _id }: Pick<Comment, '_id'>): Observable<unknown> {
    return this.broker.delete(CommentsService.commentsCollectionName, _id);
  }

  private async countUnread(entityRef: string, entityType: string): Promise<{ count: number }[]> {
    const { userId } = this.session;
    const read = is('action', 'eq', 'readComments');
    const filters = [[is('entityRef', 'eq', entityRef), is('entityName', 'eq', entityType), is('userRef', 'eq', userId), read]];
    const looks = this.broker.getAll<{ lastread?: string }>({ collectionName: 'activity', filters, limit: 1, noCount: true });
    const [look] = await firstValueFrom(looks);
    // If the user has never looked at the record, `look` is undefined, the date condition falls
    // away and all comments of others on it count.
    const where = { entityRef, userRef: { ne: userId }, ...(look?.lastread && { date: { gt: new Date(look.lastread) } }) };
    const count = await firstValueFrom(
      this.broker.getCountQuery(CommentsService.commentsCollectionName, { where }).pipe(orWithoutNetwork(0)),
    );
    return [{ count }];
  }
}
