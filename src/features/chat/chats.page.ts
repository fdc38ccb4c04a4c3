/** The user's chats in two tabs. A dot marks a tab with unread messages. */
import { Directive, computed, inject, viewChild } from '@angular/core';
import type { ChatChannel } from '@models/chat-channel.model';
import { BasePage, type TabChange } from '@shell/pages/base.page';
import { ChannelService } from './channel.service';
import { ChatCounts } from './chat-counts';
import { type ChatKind, ChatListsComponent } from './chat-lists.component';

@Directive({ host: { class: 'page' } })
export abstract class AppChatsPageBase extends BasePage {
  protected readonly channels = inject(ChannelService);
  protected readonly lists = viewChild(ChatListsComponent);
  private readonly counts = inject(ChatCounts);
  /**
   * Until the tabs are set no tab is selected, and the kind is then 'direct'. The cast is not
   * checked at run time, so the tab values must stay exactly the two kinds.
   */
  protected readonly kind = computed(() => (this.selectedTab()?.value ?? 'direct') as ChatKind);
  protected readonly tabsWithNews = computed(() => {
    const counts = this.counts.counts();
    // Each tab is copied, so the tabs signal itself stays as it was set. A kind without a count
    // counts as 0: counts of { team: 3 } give the team tab a dot and the direct tab none.
    return this.tabs().map((tab) => ({ ...tab, notif: (counts[tab.value as ChatKind] ?? 0) > 0 }));
  });
  protected readonly canCreate = computed(() =>
    Boolean(this.kind() === 'team' ? this.permissions.canChatMultiple : this.permissions.canChatSingle),
  );

  override ngOnInit(): void {
    super.ngOnInit();
    this.tabs.set([
      { title: this.translate.get('DIRECTCHATS'), value: 'direct' },
      { title: this.translate.get('TEAMCHATS'), value: 'team' },
    ]);
    // Comes after the tabs are set, as it has to find one of them to select.
    this.initSelectedTab();
    this.addSubscription(this.utils.channelCreated$, (channel) => this.onCreated(channel));
    this.addSubscription(this.utils.channelsCreated$, (channel) => this.onCreated(channel));
  }

  protected onTab(change: TabChange): void {
    this.onTabSelected(change, true);
  }

  protected showKindOf(channel: ChatChannel): void {
    // Whatever is not kept in 'channels' belongs to the direct tab.
    this.setActiveTab(this.channels.collectionOf(channel) === 'channels' ? 'team' : 'direct');
  }

  protected onCreated(channel: ChatChannel): void {
    // A page that is not on screen keeps its tab when a chat is created elsewhere.
    if (this.isOnScreen()) this.showKindOf(channel);
  }
}
