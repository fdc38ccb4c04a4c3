/*
 * Shows the lists of chats and lays an opened chat over them in the same grid cell. The lists stay
 * rendered beneath it, inert, so the chosen tab survives while a chat is open. Only that tab is
 * held here: a pressed chat goes out through an output, and the parent passes it back as an input
 * to open it. Closing and reducing are likewise emitted for the parent to carry out.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, ElementRef, computed, effect, inject, input, output, signal } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import type { ZuxChat } from '@design-system/chat/zux-chat';
import '@design-system/widgets/tabs/zux-tabs';
import type { ChatChannel } from '@models/chat-channel.model';
import { AppChatPageComponent, type ChatPageOptions } from './chat.page';
import { ChatCounts } from './chat-counts';
import { type ChatKind, ChatListsComponent } from './chat-lists.component';

/**
 * The order is that of the tabs, and the template turns a tab's index back into a kind with the
 * same array: index 1 gives 'team'.
 */
const KINDS: readonly ChatKind[] = ['direct', 'team'];

/** The content of the box of chats: the lists, and above them the chat that was opened. */
@Component({
  selector: 'app-chats-popup-body',
  imports: [AppChatPageComponent, ChatListsComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <div class="lists" [attr.inert]="chat() ? '' : null">
      <zux-tabs [tabs]="tabs()" (tabSelected)="kind.set(kinds[$event.detail.nextIndex])" />
      <app-chat-lists [inPopup]="true" [kind]="kind()" (selected)="selected.emit($event)" />
    </div>
    @if (chat(); as channel) {
      <app-chat-page
        [channel]="channel"
        [isQuickview]="true"
        [advancedOptions]="chatOptions()"
        (quickviewClosed)="closed.emit()"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template: minmax(0, 1fr) / minmax(0, 1fr);
    }
    .lists,
    app-chat-page {
      grid-area: 1 / 1;
      min-height: 0;
      background: var(--surface);
    }
    zux-tabs {
      padding-inline: var(--spacing-16);
    }
    .lists {
      display: flex;
      flex-direction: column;
    }
  `,
})
export class ChatsPopupBodyComponent {
  readonly chat = input<ChatChannel>();
  readonly isExpanded = input(true);
  readonly selected = output<ChatChannel>();
  readonly closed = output<void>();
  readonly more = output<Event>();
  /**
   * The parent answers by toggling its expanded state, so a second emit for the same press would
   * open the box again.
   */
  readonly reduced = output<void>();

  protected readonly kinds = KINDS;
  protected readonly kind = signal<ChatKind>('direct');
  private readonly translate = inject(TranslateService);
  private readonly counts = inject(ChatCounts);
  private readonly el = inject<ElementRef<HTMLElement>>(ElementRef);

  protected readonly tabs = computed(() => {
    const counts = this.counts.counts();
    // Read only to depend on it, so that the titles are computed again when the version changes.
    // The key for 'direct' is DIRECTCHATS.
    this.translate.version();
    return KINDS.map((kind) => ({ title: this.translate.get(`${kind.toUpperCase()}CHATS`), notif: (counts[kind] ?? 0) > 0 }));
  });

  protected readonly chatOptions = computed<ChatPageOptions>(() => {
    this.translate.language();
    return {
      popupMode: true,
      allowAudio: true,
      allowVideo: true,
      allowDocument: true,
      headerFn: () => this.reduced.emit(),
      extraEndActions: [
        { text: this.translate.get('ZUVEXAMORE'), icon: 'more', color: 'light', handler: (event) => this.more.emit(event) },
        {
          text: this.translate.get('COLLAPSECHATS'),
          icon: 'arrow-down',
          color: 'light',
          handler: () => this.reduced.emit(),
        },
      ],
    };
  });

  constructor() {
    // Messages that came while the box was reduced count as read now.
    effect(() => {
      // The timeout lets the box be shown and the chat be rendered before the query. With no chat
      // open the query finds nothing and the call is skipped. Only isExpanded is tracked, so
      // opening another chat in an expanded box does not run this again.
      if (this.isExpanded()) setTimeout(() => this.el.nativeElement.querySelector<ZuxChat>('zux-chat')?.tellFocus());
    });
  }
}
