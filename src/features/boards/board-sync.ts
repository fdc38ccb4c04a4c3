/** Keeps a board on the screen in step with other devices on which it is open. */
import { Injectable, computed, inject, signal } from '@angular/core';
import { boardChannel, type PresenceState } from '@contract/realtime';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { RealtimeService } from '@core/services/realtime.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@helpers/ids';
import { Subject, type Subscription, auditTime, filter, merge, partition } from 'rxjs';
import { type BoardActions, type KanbanStateAction, type KanbanStateMessage } from './board-messages';

/** Milliseconds within which changes of cards are taken together. */
const SETTLED = 300;
/** After this time a card is unlocked: its editor may have left the desk with the card open. */
const LOCK_MS = 10 * 60_000;
/** The beginning of a key in the presence state. The id of the page follows; the value is the id of the card that is edited there. */
const EDITS = 'edits ';

@Injectable()
export class BoardSync {
  /** Changes that others have made. */
  readonly messages$ = new Subject<KanbanStateMessage>();
  /** The board was not followed for a while, so anything may have changed. */
  readonly missed$ = new Subject<void>();

  private readonly pubnub = inject(PubnubService);
  private readonly realtime = inject(RealtimeService);
  private readonly session = inject(SessionService);
  private readonly clientUid = generateUniqueId();
  private readonly people = signal<ReadonlyMap<string, PresenceState>>(new Map());
  private joined?: { boardId: string; subscription: Subscription };
  private lock?: ReturnType<typeof setTimeout>;

  readonly presentIds = computed<ReadonlySet<string>>(() => new Set([this.session.userId ?? '', ...this.people().keys()]));
  /** The ids of cards that others are editing. */
  readonly lockedIds = computed(() => this.editedByOthers(), { equal: (a, b) => a.join() === b.join() });

  /** Follows a board, and leaves the one before. */
  join(boardId: string): void {
    if (this.joined?.boardId === boardId) return;
    this.leave();
    const channel = boardChannel(boardId);
    const others$ = this.pubnub.join<KanbanStateMessage>(channel).pipe(filter(({ clientUid }) => clientUid !== this.clientUid));
    // Both the backend and whoever has changed a card tell of it.
    const [changes$, news$] = partition(others$, ({ action }) => action === 'cardChanged');
    const subscription = merge(changes$.pipe(auditTime(SETTLED)), news$).subscribe((message) => this.messages$.next(message));
    subscription.add(this.realtime.people(channel).subscribe((people) => this.people.set(people)));
    subscription.add(this.realtime.missed$.subscribe(() => this.missed$.next()));
    this.joined = { boardId, subscription };
  }

  leave(): void {
    this.unlock();
    this.joined?.subscription.unsubscribe();
    this.joined = undefined;
    this.people.set(new Map());
  }

  /** Tells the other members of a change. */
  share<Action extends KanbanStateAction>(action: Action, data: BoardActions[Action]): void {
    if (this.joined) this.pubnub.publish(boardChannel(this.joined.boardId), { action, data, clientUid: this.clientUid });
  }

  /**
   * Locks a card: others can only read it until it is unlocked, or until its editor has left. That also holds for people who come later.
   */
  lockCard(cardId: string): void {
    clearTimeout(this.lock);
    this.lock = setTimeout(() => this.unlock(), LOCK_MS);
    this.tell({ [EDITS + this.clientUid]: cardId });
  }

  unlock(): void {
    if (!this.lock) return;
    clearTimeout(this.lock);
    this.lock = undefined;
    this.tell({});
  }

  private editedByOthers(): string[] {
    const told = [...this.people().values()].flatMap((state) => Object.entries(state));
    return told.flatMap(([name, id]) => (name.startsWith(EDITS) && name !== EDITS + this.clientUid ? String(id) : []));
  }

  private tell(state: PresenceState): void {
    if (this.joined) this.realtime.setState(boardChannel(this.joined.boardId), state);
  }
}
