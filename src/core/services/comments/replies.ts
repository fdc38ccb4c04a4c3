/** Saves replies. They are stored inside the comment or answer to which they belong, so each change is made to its latest version. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import type { Entity } from '@models/shared/entity';
import { User } from '@models/user.model';
import { firstValueFrom } from 'rxjs';
import { TranslateService } from '../translate.service';

interface Replied<Reply> extends Entity {
  comments?: Reply[];
}

/** An entry of a list of comments: a comment, or one of the replies that follow it. */
export interface Said extends Entity {
  userRef?: string;
  user?: User;
  userLanguage?: string;
  date?: string | Date;
  isChild?: boolean;
  parentRef?: string;
}

/** The comment was deleted in the meantime. The error has the form of the backend's errors; its name is the key of a text. */
export class Gone extends Error {
  readonly error: { error: { name: string } };

  constructor(name = 'COMMENTGONE') {
    super(name);
    this.error = { error: { name } };
  }
}

@Injectable({ providedIn: 'root' })
export class Replies {
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  /** The latest change of each comment. The next change waits for it, and reads what it has saved. */
  private readonly latest = new Map<string, Promise<unknown>>();

  /** Saves a new reply, or a changed one when it was stored before. A second try with the same `_id` makes no second reply. */
  async save<Reply extends Said>(collectionName: string, reply: Partial<Reply>, parentRef: string): Promise<Reply> {
    const { user, userId } = this.session;
    const known = Object.fromEntries([...User.getSimpleFields(), 'role'].map((field) => [field, user?.[field]]));
    const written = {
      ...reply,
      userLanguage: this.translate.getCurrentLanguage(),
      ...(!reply.date && { isChild: true, parentRef, date: new Date(), userRef: userId ?? undefined, user: known }),
    } as Reply;
    await this.change<Reply>(collectionName, parentRef, (replies) => {
      const isThere = replies.some(({ _id }) => _id === written._id);
      if (!isThere && reply.date) throw new Gone();
      return isThere ? replies.map((one) => (one._id === written._id ? written : one)) : [...replies, written];
    });
    return written;
  }

  /** Marks the reply as removed. The backend would keep one that is merely missing, as somebody may have just written it. */
  async remove(collectionName: string, id: string, parentRef: string): Promise<void> {
    await this.change<Said & { isRemoved?: boolean }>(collectionName, parentRef, (replies) =>
      replies.map((reply) => (reply._id === id ? { ...reply, isRemoved: true } : reply)),
    );
  }

  private change<Reply>(collectionName: string, id: string, change: (replies: Reply[]) => Reply[]): Promise<void> {
    const before = this.latest.get(id) ?? Promise.resolve();
    const changing = before
      .catch(() => undefined)
      .then(async () => {
        const parent = await firstValueFrom(this.broker.getById<Replied<Reply>>(collectionName, id));
        if (!parent) throw new Gone();
        await firstValueFrom(this.broker.patch(collectionName, { _id: id, comments: change(parent.comments ?? []) }));
      })
      .finally(() => this.latest.get(id) === changing && this.latest.delete(id));
    this.latest.set(id, changing);
    return changing;
  }
}

/** A flat list of the comments, each followed by its replies. */
export const withReplies = <Comment extends Said & { comments?: Comment[] }>(comments: readonly Comment[]): Comment[] =>
  comments.flatMap((comment) => [
    comment,
    ...(comment.comments ?? []).map((reply) => ({ ...reply, isChild: true, parentRef: comment._id })),
  ]);
