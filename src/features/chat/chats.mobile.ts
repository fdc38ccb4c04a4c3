/*
 * Lays out the tabs, the list of the chosen kind and a create button, on top of the state
 * inherited from the base page. A pressed chat is not kept here but handed to the shared
 * utilities, which open it.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/tabs/zux-tabs';
import type { ChatChannel } from '@models/chat-channel.model';
import { CreateButtonComponent } from '@shell/pages/create-button.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { ChatListsComponent } from './chat-lists.component';
import { AppChatsPageBase } from './chats.page';

/** The page of chats on the phone, where a chat opens over the list. */
@Component({
  selector: 'app-chats-page',
  imports: [ChatListsComponent, CreateButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" closeIcon="left" (closed)="closeModal()">
      {{ 'ZUVEXACHAT' | translate }}
      <zux-tabs [tabs]="tabsWithNews()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
    </app-page-header>
    <app-chat-lists [kind]="kind()" (selected)="onSelect($event)" />
    @if (canCreate() && !isOffline()) {
      <app-create-button [text]="kind() === 'team' ? 'STARTGROUPCHAT' : 'STARTDIRECTCHAT'" (click)="onCreateChat()" />
    }
  `,
  styles: `
    :host {
      position: relative;
    }
  `,
})
export class AppChatsMobilePageComponent extends AppChatsPageBase {
  protected onSelect(channel: ChatChannel): void {
    // Taken from the channel itself, not from the selected tab. A channel of the collection
    // 'channels' is tracked as 'chatOpenTeam' and opened as multiple, any other as 'chatOpen'.
    const isMultiple = this.channels.collectionOf(channel) === 'channels';
    this.eventTracking.trackEvent(isMultiple ? 'chatOpenTeam' : 'chatOpen');
    void this.utils.showChatByChannel({ channel, isMultiple });
  }

  /**
   * Tests the same kind as the button's text in the template, so the two must change together:
   * 'team' starts a group, any other kind a direct chat.
   */
  protected onCreateChat(): void {
    void (this.kind() === 'team' ? this.utils.showChatGroupCreate() : this.utils.showChatDirectCreate());
  }
}
