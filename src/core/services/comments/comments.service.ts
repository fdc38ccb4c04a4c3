/** Comments on records such as missions: reads and writes them, and notifies the people they concern. */
import { Injectable, inject } from '@angular/core';
import type { NotifiedType } from '@contract/notifications';
import { COMMENTS_CHANNEL } from '@contract/realtime';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import { is } from '@models/filters';
import type { Mention } from '@models/mention';
import { newObjectId } from '@helpers/ids';
import { userDisplayName } from '@helpers/text';
import type { Filters } from '@models';
import type { Comment } from '@models/comment.model';
import { orWithoutNetwork } from '@core/data/no-connection';
import { type Observable, firstValueFrom, from } from 'rxjs';
import { ActivityService } from '../activity.service';
import { LocalForageService } from '../local-forage.service';
import { LogService } from '../log.service';
import { NetworkService } from '../network.service';
import { type Notice, PushService } from '../push.service';
import { RealtimeService } from '../realtime.service';

type Subject = Pick<Comment, 'entityType' | 'entityRef'>;
export type WrittenComment = Partial<Comment> & Subject;

/** A message between clients of this app only. */
export interface CommentLiveMessage {
  type: 'update';
  id: string;
  senderId: string;
}

/** The people whom a comment concerns. */
interface Concerned {
  named: string[];
  answered?: string;
}
type Untold = Concerned & { id: string };

interface CommentsPage {
  data?: Comment[];
}

const idsOf = (mentions: readonly Mention[] | null | undefined): string[] => [
  ...new Set((mentions ?? []).flatMap(({ id, user }) => id ?? user?._id ?? [])),
];

export const liveChannelOf = ({ entityRef, entityType }: Subject): string => `${COMMENTS_CHANNEL}${entityRef}_${entityType}`;

@Injectable({ providedIn: 'root' })
export class CommentsService {
  static readonly commentsCollectionName = 'comments';

  private readonly broker = inject(BrokerService);
  private readonly activity = inject(ActivityService);
  private readonly network = inject(NetworkService);
  private readonly push = inject(PushService);
  private readonly realtime = inject(RealtimeService);
  private readonly session = inject(SessionService);
  private readonly storage = inject(LocalForageService);
  private readonly log = inject(LogService);

  getCommentsFilters(entityRef: string): Filters {
    return [[is('entityRef', 'eq', entityRef)]];
  }

  /** Gives each comment of a page its likes. */
  getCommentsMapTransfrom(): <Page extends CommentsPage | Comment[]>(page: Page) => Promise<Page> {
    return async (page) => {
      const comments = Array.isArray(page) ? page : (page.data ?? []);
      if (!comments.length || this.network.isOffline()) return page;
      const stats = await firstValueFrom(this.activity.getEntityStats(comments.map(({ _id }) => _id))).catch(() => []);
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
    return from(this.countUnread(entityRef, entityType));
  }

  getCommentById(id: string): Observable<Comment | null> {
    return this.broker.getById<Comment>(CommentsService.commentsCollectionName, id);
  }

  /**
   * Saves a new comment, or a changed one when it was stored before. A second try with the same `_id` makes no second
   * comment. Without a network the comment waits. Notifies `answeredUserId`, whom the comment answers, and the people whom
   * it mentions and who are not in `known`.
   */
  async sendComment(comment: WrittenComment, answeredUserId?: string, known?: readonly Mention[] | null): Promise<Comment> {
    const isNew = !comment._ect;
    const { user: _, ...written } = comment;
    const record = { _id: newObjectId(), date: new Date(), ...written };
    const isOffline = this.network.isOffline();
    const saving = this.broker.upsert(CommentsService.commentsCollectionName, record, null, false, isNew);
    const saved = (await firstValueFrom(saving)) as Comment;
    const before = idsOf(known);
    const untold = { id: saved._id, named: idsOf(saved.mentions).filter((id) => !before.includes(id)), answered: answeredUserId };
    if (isOffline) await this.keepUntold([...(await this.readUntold()), untold]);
    else this.tell(saved, untold);
    return saved;
  }

  /** Deletes the comment with the replies inside it. */
  deleteComment({ _id }: Pick<Comment, '_id'>): Observable<unknown> {
    return this.broker.delete(CommentsService.commentsCollectionName, _id);
  }

  /** Tells everybody who looks at the same record to read the comment. */
  announce(comment: Subject & { _id: string }): void {
    const message: CommentLiveMessage = { type: 'update', id: comment._id, senderId: this.session.userId ?? '' };
    this.realtime.publish(liveChannelOf(comment), message);
  }

  /** Notifies people of comments that were written without a network. Call it once those have been sent. */
  async announceSent(): Promise<void> {
    const waiting = await this.readUntold();
    if (!waiting.length) return;
    await this.keepUntold([]);
    for (const untold of waiting) {
      const comment = await firstValueFrom(this.getCommentById(untold.id)).catch(async () => {
        // The network has failed again: people are notified after the next upload.
        await this.keepUntold([...(await this.readUntold()), untold]);
        return null;
      });
      // The comment may have been deleted since.
      if (!comment) continue;
      this.announce(comment);
      this.tell(comment, untold);
    }
  }

  private async countUnread(entityRef: string, entityType: string): Promise<{ count: number }[]> {
    const { userId } = this.session;
    const read = is('action', 'eq', 'readComments');
    const filters = [[is('entityRef', 'eq', entityRef), is('entityName', 'eq', entityType), is('userRef', 'eq', userId), read]];
    const looks = this.broker.getAll<{ lastread?: string }>({ collectionName: 'activity', filters, limit: 1, noCount: true });
    const [look] = await firstValueFrom(looks);
    const where = { entityRef, userRef: { ne: userId }, ...(look?.lastread && { date: { gt: new Date(look.lastread) } }) };
    const count = await firstValueFrom(
      this.broker.getCountQuery(CommentsService.commentsCollectionName, { where }).pipe(orWithoutNetwork(0)),
    );
    return [{ count }];
  }

  private tell(comment: Comment, { named, answered }: Concerned): void {
    const others = named.filter((id) => id !== this.session.userId);
    this.notify(comment, others, 'MENTIONEDYOUINCOMMENT');
    const isTold = !answered || answered === this.session.userId || others.includes(answered);
    if (!isTold) this.notify(comment, [answered], 'ANSWEREDYOURCOMMENT');
  }

  private notify({ _id, entityRef, entityType }: Comment, userIds: string[], customMessage: string): void {
    if (!userIds.length) return;
    const { user } = this.session;
    const customParams = { user: userDisplayName(user) };
    const notice: Notice = {
      mode: 'notification',
      title: '%COMMENTS%',
      body: `%${customMessage}%`,
      useServerTranslations: true,
      important: true,
      data: {
        entityId: entityRef,
        entityType: entityType as NotifiedType,
        entityCommentId: _id,
        customMessage,
        customParams,
        maxLength: 100,
        sender_photo: user?.['imageData'] ?? null,
      },
      pendingBadgePath: 'pendingBadges.activity',
    };
    const failed = (error: unknown): void => this.log.error('Nobody is told of the comment.', error);
    this.push.notifyUsersById(userIds, notice, customParams).subscribe({ error: failed });
  }

  private get untoldKey(): string {
    return `comments.untold.${this.session.userId}`;
  }

  private async readUntold(): Promise<Untold[]> {
    return (await this.storage.get<Untold[]>(this.untoldKey)) ?? [];
  }

  private async keepUntold(untold: Untold[]): Promise<void> {
    await (untold.length ? this.storage.set(this.untoldKey, untold) : this.storage.remove(this.untoldKey));
  }
}
