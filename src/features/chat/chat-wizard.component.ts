/** A row with the people to whom the user writes, with their unread messages, and a button for a new chat. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { UnreadCountsService, type UnreadCountUpdate } from '@core/services/chat/unread-counts.service';
import type { ButtonConfig } from '@helpers/actions';
import { closestElement } from '@helpers/dom';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/people/zux-user-wizard';
import type { UserWizardItem } from '@design-system/widgets/people/zux-user-wizard';
import type { ChatChannel } from '@models/chat-channel.model';
import type { User } from '@models/user.model';
import { HomeGridWidgetBase } from '@shell/pages/home-grid-widget';
import { firstValueFrom, merge, switchMap } from 'rxjs';
import { ChannelService } from './channel.service';
import { keepPlaces } from './keep-places';

/**
 * The widget hands the selected item back in its event, so the chat to open comes with the tap and
 * need not be looked up.
 */
type Item = UserWizardItem & { user: User; channel: ChatChannel };

/**
 * Limits the chats that are read, not the people: two chats with the same person give one item, so
 * the row can be shorter than nine.
 */
const MOST_PEOPLE = 9;
/**
 * Order does not matter: b, a and a, b both become "a,b".
 */
const isSameSet = (some: string[], others: string[]): boolean => some.toSorted().join() === others.toSorted().join();

@Component({
  selector: 'app-chat-wizard',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-user-wizard
      [titleText]="isFramed() ? 'ZUVEXACHAT' : undefined"
      [items]="items()"
      [avatarSize]="chatSize()"
      (itemSelected)="onItemSelected($event.detail)"
    />
    @if (hasFailed()) {
      <zux-failure size="small" (retry)="refresh()" />
    }
  `,
})
export class AppChatWizardComponent extends HomeGridWidgetBase {
  /**
   * Only 'direct' loads anything; with another value the row keeps no people.
   */
  readonly chatType = input('direct');
  /** The size of the pictures. */
  readonly chatSize = input<string>();

  protected readonly items = signal<Item[]>([]);
  protected readonly hasFailed = signal(false);
  private readonly channels = inject(ChannelService);
  private readonly pubnub = inject(PubnubService);
  /**
   * Emits only when the people themselves change. A new order, badge or online mark sets new items
   * too, but isSameSet keeps the old value, so the online subscription is not opened again each
   * time.
   */
  private readonly people$ = toObservable(computed(() => this.items().map(({ user }) => user._id), { equal: isSameSet }));
  private readonly unreadCounts = inject(UnreadCountsService);

  /**
   * The subscriptions come before the first load, so that news arriving during it is not lost. The
   * widget reports itself as filled even when loading fails, because refresh catches the error.
   */
  override async init(): Promise<void> {
    this.addSubscription(this.unreadCounts.initChannelUnread(), (update) => this.onUnread(update));
    // For a new set of people, switchMap drops the subscription for the previous ones.
    const isOnlineChanged$ = this.people$.pipe(switchMap((ids) => this.pubnub.getOnlineStatusChanges(ids)));
    this.addSubscription(isOnlineChanged$, () => this.forceOnlineListRefresh());
    const { channelCreated$, channelMessageSent$, channelsDeleted$ } = this.utils;
    this.addSubscription(merge(channelCreated$, channelMessageSent$, channelsDeleted$), () => this.onNews());
    await this.refresh();
    this.filled.emit();
  }

  override async refresh(isPulled = false): Promise<void> {
    try {
      // The user counts as waiting when he pulled to refresh or when there is nobody to see yet.
      // In a quiet reload people keep their places.
      await this.onFetchData(isPulled || !this.items().length);
      this.hasFailed.set(false);
    } catch (error) {
      this.log.error('The chats are not read.', error);
      // A failed quiet reload leaves the old people on the screen and shows no failure; it is only
      // logged.
      this.hasFailed.set(isPulled || !this.items().length);
    }
  }

  /**
   * Loads the people, the latest chat first. Unless the user waits for them, people keep their places, so that he does not
   * tap the wrong one.
   */
  private async onFetchData(isAwaited: boolean): Promise<void> {
    if (this.chatType() !== 'direct') return;
    const filters = this.channels.getFilters();
    const chats = await firstValueFrom(this.channels.getChannelsByUser('channel', filters, MOST_PEOPLE));
    const byPerson = new Map<string, Item>();
    for (const channel of chats) {
      const user = this.channels.getUserFromChannel(channel);
      // The first chat of each person wins, and a Map keeps the order of insertion. Chats with A,
      // B and A again give A with the first chat, then B.
      if (user?._id && !byPerson.has(user._id)) byPerson.set(user._id, this.itemOf(user, channel));
    }
    const found = [...byPerson.values()];
    // Places matter only while somebody could tap the row. When it is hidden or inert, it takes
    // the new order at once.
    this.items.set(isAwaited || !this.canBePressed() ? found : keepPlaces(this.items(), found));
    await this.forceUnreadCounts();
  }

  async forceUnreadCounts(): Promise<void> {
    await this.unreadCounts.refreshUnreadCounts(this.items().map(({ channel }) => channel.channel));
  }

  forceOnlineListRefresh(): void {
    const items = this.items();
    const isOnline = ({ user }: Item): boolean => this.pubnub.isOnline(user._id);
    // Most calls may concern a status that is shown already; without a difference the signal is
    // left alone and nothing is drawn again.
    if (!items.some((item) => item.bottomRightIcon !== isOnline(item))) return;
    this.items.set(items.map((item) => ({ ...item, bottomRightIcon: isOnline(item) })));
  }

  /**
   * Starts with the counts that are known already, so a badge need not wait for the request that
   * follows loading. A count of 3 becomes "3"; a count of 0 or an unknown one gives no badge.
   */
  private itemOf(user: User, channel: ChatChannel): Item {
    const unread = this.unreadCounts.getUnreadCounts()[channel.channel];
    return { user, channel, topRightBadge: unread ? String(unread) : undefined, bottomRightIcon: this.pubnub.isOnline(user._id) };
  }

  /** Somebody writes to the user for the first time. */
  private onUnread({ channelId, count }: UnreadCountUpdate): void {
    const items = this.items();
    if (!items.some(({ channel }) => channel.channel === channelId)) {
      // A chat outside the row also belongs to somebody beyond the nine that were read. Only a
      // count above 0 in a chat that is not a group causes a reload, as this row shows single
      // people.
      if (count && !this.pubnub.isGroupChannel(channelId)) this.onNews();
      return;
    }
    const change = (item: Item): Item => (item.channel.channel === channelId ? { ...item, topRightBadge: String(count) } : item);
    this.items.set(items.map(change));
  }

  /**
   * An element can be visible and still not react, for example when a parent is made inert; both
   * are checked.
   */
  private canBePressed(): boolean {
    const element = this.el.nativeElement;
    return element.checkVisibility() && !closestElement(element, '[inert]');
  }

  private onNews(): void {
    void this.refresh();
  }

  /**
   * Without an item, the button for a new chat was pressed. The sheet then offers only those kinds
   * of chat and call for which the user has permission.
   */
  protected async onItemSelected(item?: Item | null): Promise<void> {
    if (item?.channel) {
      await this.utils.showChatByChannel({ channel: this.channels.hydrateOthers(item.channel) });
      return;
    }
    const { canChatSingle, canChatMultiple, canVideoCall } = this.permissions;
    const entry = (text: string, description: string, icon: string, act: () => unknown): ButtonConfig => ({
      text: this.translate.get(text),
      description: this.translate.get(description),
      icon,
      // Gives nothing back to the sheet, whatever the action answers, so the sheet does not get
      // its promise.
      handler: () => void act(),
    });
    const buttons = [
      ...(canChatSingle
        ? [entry('DIRECTCHAT', 'DIRECTCHATDESCRIPTION', 'user', () => this.utils.showChatDirectCreate(null, true))]
        : []),
      ...(canChatMultiple
        ? [entry('GROUPCHAT', 'GROUPCHATDESCRIPTION', 'group', () => this.utils.showChatGroupCreate(null, true))]
        : []),
      ...(canVideoCall
        ? [entry('NEWVIDEOCALL', 'VIDEOCHATCREATEDESCRIPTION', 'chat', () => this.utils.showVideocallCreate())]
        : []),
    ];
    await openActionSheet(buttons, '', {}, this.el.nativeElement);
  }
}
