/*
 * Shows one chat beside the lists and keeps the two in step. A tap in the lists or a newly created
 * chat goes through open() to the shared ChatSelection, and comes back through changes$ to show(),
 * which puts it into selectedChannel and turns to its tab. A choice made elsewhere in the app
 * takes the same way back. As a preview the component never listens to the selection: it closes
 * itself, goes to the page of chats and leaves the choice for that page to show.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/people/zux-welcome-banner';
import '@design-system/widgets/tabs/zux-tabs';
import '@forms/chrome/zux-form-footer';
import type { ChatChannel } from '@models/chat-channel.model';
import { FrameNavigation } from '@shell/frame/frame-navigation';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { splitLeftStyles } from '@shell/pages/split-left';
import { fromEvent } from 'rxjs';
import { AppChatPageComponent } from './chat.page';
import { ChatListsComponent } from './chat-lists.component';
import { ChatSelection } from './chat-selection';
import { ChatUtilsService } from './chat-utils.service';
import { AppChatsPageBase } from './chats.page';

/** In pixels: in a window that is narrower, the chat covers the lists. */
const NARROW = 960;

/** The page of chats on the web: the lists at the left, and the open chat beside them. As a panel of the menu, it has only the lists. */
@Component({
  selector: 'app-chats-page',
  imports: [AppChatPageComponent, ChatListsComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  host: { '[class.preview]': 'preview()' },
  template: `
    <section class="list">
      <app-page-header [isClosable]="isModal()" (closed)="closeModal()">
        {{ 'ZUVEXACHAT' | translate }}
        <zux-icon-button slot="end" icon="refresh" text="REFRESH" (click)="lists()?.refresh()" />
        @if (canCreate() && !isOffline()) {
          <zux-icon-button slot="end" icon="create-chat" color="app-color" text="CREATE" (click)="onCreateChat($event)" />
        }
        <zux-tabs [tabs]="tabsWithNews()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
      </app-page-header>
      <app-chat-lists [kind]="kind()" [open]="selectedChannel()" (selected)="onItemSelect($event)" />
      @if (preview()) {
        <zux-form-footer [buttons]="footer" />
      }
    </section>
    @if (!preview()) {
      <section class="detail">
        @if (selectedChannel(); as channel) {
          <app-chat-page [channel]="channel" [isQuickview]="isNarrow()" (quickviewClosed)="selectedChannel.set(undefined)" />
        } @else {
          <div class="nothing">
            <zux-empty-state type="chat" />
            <zux-welcome-banner [mainText]="'CHATPLACEHOLDER'" [subText]="'CHATSUBPLACEHOLDER' | translate" />
          </div>
        }
      </section>
    }
  `,
  styles: [
    splitLeftStyles,
    `
      :host {
        grid-template: minmax(0, 1fr) / minmax(22.5rem, 4fr) 9fr;
      }
      :host(.preview) {
        grid-template-columns: minmax(0, 1fr);
      }
      .detail {
        grid-template: minmax(0, 1fr) / minmax(0, 1fr);
        place-content: stretch;
        place-items: stretch;
        padding: 0;
        background: var(--surface);
      }
      .nothing {
        display: grid;
        align-content: center;
        justify-items: center;
        gap: var(--spacing-24);
        padding: var(--spacing-24);
        text-align: center;
      }
      @media (max-width: 960px) {
        :host {
          grid-template-columns: minmax(0, 1fr);
        }
        .detail:has(app-chat-page) {
          display: grid;
        }
      }
    `,
  ],
})
export class AppChatsPageComponent extends AppChatsPageBase {
  protected override readonly tabsKeptAs = 'chats.selectedTabIndex';
  /**
   * Set by the parent. It removes the detail section, adds the footer, and changes what ngOnInit()
   * and open() do.
   */
  readonly preview = input(false);
  protected readonly selectedChannel = signal<ChatChannel | undefined>(undefined);
  /**
   * The styles repeat this width in their own media query, because a constant cannot reach them.
   * Both must change together, or the chat would be drawn as a quickview while the grid still has
   * two columns. A window of exactly 960 pixels counts as narrow in both.
   */
  private readonly narrow = matchMedia(`(max-width: ${NARROW}px)`);
  /**
   * Holds the state at creation, since the 'change' event only tells of later changes.
   */
  protected readonly isNarrow = signal(this.narrow.matches);
  protected readonly footer = [{ text: this.translate.get('SEEALL'), color: 'app-color', handler: () => this.onSeeAllChats() }];
  private readonly chatUtils = inject(ChatUtilsService);
  private readonly selection = inject(ChatSelection);
  private readonly navigation = inject(FrameNavigation);

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(fromEvent<MediaQueryListEvent>(this.narrow, 'change'), ({ matches }) => this.isNarrow.set(matches));
    // A preview has no place for an open chat, so it must not follow the selection. The width is
    // followed in both cases, as that subscription comes before this line.
    if (this.preview()) return;
    // A change without a channel is passed over, so the open chat stays.
    this.addSubscription(this.selection.changes$, ({ channel }) => channel && this.show(channel));
    // Reads the choice that already stands, so that a chat chosen before this page was created is
    // opened, too.
    const { channel } = this.selection.latest;
    if (channel) this.show(channel);
  }

  protected async onItemSelect(channel: ChatChannel): Promise<void> {
    // Channels are compared by name, as a list that was read again may hold another object for the
    // same chat. This test comes first, so a tap on the open chat does not even start the upload
    // check. When that check answers false, the open chat stays and nothing is tracked. In a
    // preview selectedChannel is never set, so there each tap passes the first test.
    if (channel.channel === this.selectedChannel()?.channel || !(await this.chatUtils.onMediaUploadCheck())) return;
    this.eventTracking.trackEvent(this.isTeam(channel) ? 'chatOpenTeam' : 'chatOpen');
    await this.open(channel);
  }

  private readonly isTeam = (channel: ChatChannel): boolean => this.channels.collectionOf(channel) === 'channels';

  /**
   * The order matters in a preview: the panel closes, the page of chats is reached, and only then
   * is the chat chosen. selectedChannel is not set here, because the page gets it from the
   * selection.
   */
  private async open(channel: ChatChannel): Promise<void> {
    if (this.preview()) {
      await this.closeModal();
      await this.navigation.goTo('chats', true);
    }
    this.selection.choose({ channel, multiple: this.isTeam(channel) });
  }

  /**
   * currentTarget is read while the click is still being handled; the browser sets it to null
   * afterwards, so it must not move behind an await.
   */
  protected onCreateChat(event: Event): void {
    void this.utils.showChatCreate({
      ev: event,
      host: event.currentTarget as Element,
      placement: 'below',
      enableVideocall: Boolean(this.permissions.canVideoCall),
    });
  }

  protected override onCreated(channel: ChatChannel): void {
    super.onCreated(channel);
    // The base class checks this only for its own change of tab, so it is checked again before the
    // new chat opens.
    if (this.isOnScreen()) void this.open(channel);
  }

  /**
   * Only closes the panel and hands over seeAll; going to the page of chats is left to whoever
   * receives that result.
   */
  private onSeeAllChats(): void {
    void this.closeModal({ seeAll: true });
  }

  /**
   * The chat may come from elsewhere and be of the other kind, so the tab moves along with it.
   * Otherwise the lists would not contain the chat that is open beside them.
   */
  private show(channel: ChatChannel): void {
    this.showKindOf(channel);
    this.selectedChannel.set(channel);
  }
}
