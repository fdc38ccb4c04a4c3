/** Replies lie inside the comment or answer that they are for, and are written into it as it stands by now. */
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

/** What is said in a list: comments and, after each, its replies. */
export interface Said extends Entity {
  userRef?: string;
  user?: User;
  userLanguage?: string;
  date?: string | Date;
  isChild?: boolean;
  parentRef?: string;
}

/** Somebody has deleted it meanwhile. Told as if the backend had said so, with the key of a text as its name. */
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
  /** The latest change of each comment: the next one reads what it has left. */
  private readonly latest = new Map<string, Promise<unknown>>();

  /** A new reply, or the changed one when it was stored before. Whoever tries again gives the same `_id`: there is one reply. */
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

  /** The backend keeps what is only missing: somebody may have written it a moment ago. */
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

/** Each comment, followed by its replies. */
export const withReplies = <Comment extends Said & { comments?: Comment[] }>(comments: readonly Comment[]): Comment[] =>
  comments.flatMap((comment) => [
    comment,
    ...(comment.comments ?? []).map((reply) => ({ ...reply, isChild: true, parentRef: comment._id })),
  ]);
