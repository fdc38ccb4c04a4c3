/** A board as one page shows it, kept in step with the other pages on which it is open. */
import { Injectable, inject, signal } from '@angular/core';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';

import { Subject, type Subscription, filter, skip } from 'rxjs';
import { type BoardActions, type KanbanStateAction, type KanbanStateMessage, channelOf } from './board-messages';

/** Whoever holds a lock may be gone. */
const LOCK_MS = 10 * 60_000;

@Injectable()
export class BoardSync {
  /** What others have done. */
  readonly messages$ = new Subject<KanbanStateMessage>();
  /** The connection was lost for a while: all may have changed. */
  readonly missed$ = new Subject<void>();
  readonly presentIds = signal<ReadonlySet<string>>(new Set());
  /** The cards that others edit. */
  readonly lockedIds = signal<readonly string[]>([]);

  private readonly pubnub = inject(PubnubService);
  private readonly realtime = inject(RealtimeService);
  private readonly session = inject(SessionService);
  private readonly clientUid = generateUniqueId();
  private readonly locks = new Map<string, ReturnType<typeof setTimeout>>();
  private joined?: { boardId: string; subscription: Subscription };

  /** Leaves the board that was joined before. */
  join(boardId: string): void {
    if (this.joined?.boardId === boardId) return;
    this.leave();
    const channel = channelOf(boardId);
    const { userId } = this.session;
    this.presentIds.set(new Set(userId ? [userId] : []));
    const subscription = this.pubnub
      .join<KanbanStateMessage>(channel)
      .pipe(filter(({ clientUid }) => clientUid !== this.clientUid))
      .subscribe((message) => this.onMessage(message));
    subscription.add(
      this.pubnub.getChannelPresence(channel).subscribe(([userId, code]) => {
        const present = new Set(this.presentIds());
        if (code < 0) present.delete(userId);
        else present.add(userId);
        this.presentIds.set(present);
      }),
    );
    // The first one is that of this visit, unless others have made the connection before.
    const isConnected = this.realtime.isConnected();
    subscription.add(this.realtime.connected$.pipe(skip(isConnected ? 0 : 1)).subscribe(() => this.missed$.next()));
    this.joined = { boardId, subscription };
  }

  leave(): void {
    this.joined?.subscription.unsubscribe();
    this.joined = undefined;
    this.presentIds.set(new Set());
    for (const id of [...this.locks.keys()]) this.unlock(id);
  }

  /** Tells the others. */
  share<Action extends KanbanStateAction>(action: Action, data: BoardActions[Action]): void {
    if (this.joined) this.pubnub.publish(channelOf(this.joined.boardId), { action, data, clientUid: this.clientUid });
  }

  private onMessage(message: KanbanStateMessage): void {
    if (message.action === 'cardLocked') this.lock(message.data);
    else if (message.action === 'cardUnlocked') this.unlock(message.data);
    else this.messages$.next(message);
  }

  private lock(cardId: string): void {
    clearTimeout(this.locks.get(cardId));
    this.locks.set(
      cardId,
      setTimeout(() => this.unlock(cardId), LOCK_MS),
    );
    this.lockedIds.set([...this.locks.keys()]);
  }

  private unlock(cardId: string): void {
    clearTimeout(this.locks.get(cardId));
    this.locks.delete(cardId);
    this.lockedIds.set([...this.locks.keys()]);
  }
}
