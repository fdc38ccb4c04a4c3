/**
 * Counts the unread messages in the user's chats. The badge in the menus, the tabs and the box of chats show these numbers. Archived chats
 * do not count.
 */
import { Injectable, inject, signal } from '@angular/core';
import { UnreadCountsService, type UnreadChatCounts } from '@core/services/chat/unread-counts.service';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { RealtimeService } from '@core/services/realtime.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { UtilsService } from '@shell/utils/utils.service';
import { Subscription, auditTime, firstValueFrom, map, merge, startWith, switchMap } from 'rxjs';
import { ChannelService } from './channel.service';

/** In milliseconds: changes within this time are shown together. */
const TOGETHER_MS = 50;
const KINDS = ['direct', 'team'] as const;

@Injectable({ providedIn: 'root' })
export class ChatCounts {
  readonly counts = signal<UnreadChatCounts>({ direct: null, team: null });

  private readonly utils = inject(UtilsService);
  private readonly channels = inject(ChannelService);
  private readonly unreadCounts = inject(UnreadCountsService);
  private readonly pubnub = inject(PubnubService);
  private readonly realtime = inject(RealtimeService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly log = inject(LogService);
  /** The ids of the chats that count, once all of them were counted. */
  private ids?: Set<string>;
  /** The same ids, already known while the chats are still being counted. */
  private known?: Set<string>;
  private following?: Subscription;

  start(): void {
    if (this.following) return;
    const { utils, unreadCounts } = this;
    utils.registerState('chat.count', 'update_count', addTo);
    const { notifier } = utils.registerState('chat.count', 'sync_count', (_, counts: UnreadChatCounts) => counts);
    const news = unreadCounts.initChannelUnread().pipe(
      map(({ channelId, count }) => {
        // The chat is new, or no longer archived: the list of chats has to be read again.
        if (count && this.known && !this.known.has(channelId)) utils.channelArchiveUpdated$.emit();
      }),
    );
    const lists = merge(this.realtime.missed$, utils.channelArchiveUpdated$).pipe(
      startWith(undefined),
      auditTime(TOGETHER_MS),
      switchMap(() => this.refresh()),
    );
    this.following = new Subscription();
    this.following.add(notifier.subscribe((counts: UnreadChatCounts) => void this.show(counts)));
    this.following.add(
      merge(news, lists)
        .pipe(auditTime(TOGETHER_MS))
        .subscribe(() => this.tell()),
    );
  }

  stop(): void {
    this.following?.unsubscribe();
    this.following = undefined;
    this.ids = this.known = undefined;
    this.counts.set({ direct: null, team: null });
  }

  /** Reads which chats there are, and counts all of them again. */
  async refresh(): Promise<void> {
    if (this.network.isOffline()) return;
    try {
      const ids = await this.channels.getAllChannelWithLastMessages();
      const known = (this.known = new Set(ids));
      await this.unreadCounts.fetchAllUnreadCounts(ids);
      // Set only when all chats were counted: otherwise some would look as if they had been read.
      this.ids = known;
    } catch (error) {
      this.log.error('How many messages are unread is not known.', error);
    }
  }

  private tell(): void {
    if (!this.ids || !this.following) return;
    const known = this.unreadCounts.getUnreadCounts();
    const sums: UnreadChatCounts = { direct: null, team: null };
    for (const id of this.ids) {
      const kind = this.pubnub.isGroupChannel(id) ? 'team' : 'direct';
      sums[kind] = (sums[kind] ?? 0) + (known[id] ?? 0);
    }
    const { direct, team } = this.counts();
    if (sums.direct === direct && sums.team === team) return;
    void this.utils.updateState('chat.count', { name: 'sync_count', params: sums });
  }

  private async show(counts: UnreadChatCounts): Promise<void> {
    this.counts.set(counts);
    const before = (this.session.inAppBadges['_communicate'] ?? {}) as Partial<UnreadChatCounts>;
    const now = { direct: counts.direct ?? 0, team: counts.team ?? 0 };
    await this.utils.updateInAppBadges('_communicate', now);
    const fallen = KINDS.filter((kind) => now[kind] < (before[kind] ?? 0));
    if (fallen.length)
      await this.keep(Object.fromEntries(fallen.map((kind) => [`pendingBadges._communicate.${kind}`, now[kind]])));
  }

  /** Saves the numbers. The backend counts each notification, but does not know what has been read. */
  private async keep(badges: Record<string, number>): Promise<void> {
    const { userId: _id } = this.session;
    if (!_id || this.authentication.isImpersonating() || this.network.isOffline()) return;
    try {
      await firstValueFrom(this.authentication.updateProfile({ _id, ...badges }, true, ['_id', ...Object.keys(badges)]));
    } catch (error) {
      this.log.error('What was read still counts elsewhere.', error);
    }
  }
}

/** Adds a change to the counts. A count that was never set begins at 0, and none goes below that. */
function addTo(counts: Partial<UnreadChatCounts>, change?: { multiple?: boolean; count: number }): Partial<UnreadChatCounts> {
  if (!change) return counts;
  const kind = change.multiple ? 'team' : 'direct';
  return { direct: null, team: null, ...counts, [kind]: Math.max(0, (counts[kind] ?? 0) + change.count) };
}
