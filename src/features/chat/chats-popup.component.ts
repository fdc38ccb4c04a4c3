/**
 * The box of chats in the lower corner of every page on the web, except on the page of chats. When reduced, it is a bar with the number of
 * unread messages. Its lists and the chat load when it is first opened.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, effect, inject, signal } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-loader';
import type { ButtonConfig } from '@helpers/actions';
import { muteBackground } from '@design-system/foundation/overlays/overlay-focus';
import { underWords } from '@design-system/foundation/theme/color-value';
import '@design-system/widgets/zux-badge';
import type { ChatChannel } from '@models/chat-channel.model';
import { FrameNavigation } from '@shell/frame/frame-navigation';
import { lateCode } from '@shell/pages/late-code';
import { PagePart } from '@shell/pages/page-part';
import { filter } from 'rxjs';
import { ChatCounts } from './chat-counts';
import { CHATS, type ChosenChat, ChatSelection } from './chat-selection';
import { ChatsPopupBodyComponent } from './chats-popup-body.component';

/** The layer at which dialogs begin. */
const DIALOGS = 20_000;

@Component({
  selector: 'app-chats-popup',
  imports: [ChatsPopupBodyComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  host: {
    role: 'complementary',
    // A press beside its buttons puts the focus on the box, not on what lies behind it.
    tabindex: '-1',
    // Escape would close the dialog behind the box.
    '(keydown.escape)': '$event.preventDefault()',
    '[attr.aria-label]': 'label()',
    '[hidden]': '!isVisible() || isCovered()',
    '[class.expanded]': 'popupExpanded()',
    '[style.--bar]': 'bar',
  },
  template: `
    @if (!popupExpanded() || !chat()) {
      <header role="group" (click)="onToggleChat()">
        <h2>{{ 'ZUVEXACHAT' | translate }}</h2>
        @if (unreadNumber(); as count) {
          <zux-badge color="danger" [attr.text]="count" />
        }
        <span></span>
        @for (button of buttons(); track button.icon) {
          <zux-icon-button
            [icon]="button.icon"
            size="small"
            color="light"
            [attr.aria-label]="button.text! | translate"
            [title]="button.text! | translate"
            (click)="$event.stopPropagation(); button.handler!($event)"
          />
        }
      </header>
    }
    @defer (when wasExpanded() && hasBody()) {
      <app-chats-popup-body
        [hidden]="!popupExpanded()"
        [chat]="chat()"
        [isExpanded]="popupExpanded()"
        (selected)="open($event)"
        (closed)="chat.set(undefined)"
        (more)="onMoreClick($event)"
        (reduced)="onToggleChat()"
      />
    } @placeholder {
      @if (wasExpanded()) {
        <zux-loader />
      }
    }
  `,
  styles: `
    :host {
      position: fixed;
      inset-block-end: 0;
      inset-inline-end: var(--spacing-24);
      display: flex;
      flex-direction: column;
      width: 17rem;
      border-radius: var(--border-radius-08) var(--border-radius-08) 0 0;
      overflow: hidden;
      background: var(--surface);
      box-shadow: 0 0 1.5rem rgb(26 26 46 / 0.24);
    }
    :host([hidden]) {
      display: none;
    }
    :host(.expanded) {
      width: 22.5rem;
      height: min(34rem, 100vh - 4rem);
    }
    header {
      flex: none;
      display: flex;
      align-items: center;
      gap: var(--spacing-08);
      min-height: 2.5rem;
      padding: 0 var(--spacing-08) 0 var(--spacing-16);
      color: #fff;
      background: var(--bar);
      cursor: pointer;
    }
    h2 {
      margin: 0;
      font-size: var(--font-size-14);
      font-weight: var(--font-weight-700);
    }
    span {
      flex: 1;
    }
    app-chats-popup-body {
      flex: 1;
      min-height: 0;
    }
    app-chats-popup-body[hidden] {
      display: none;
    }
  `,
})
export class AppChatsPopupComponent extends PagePart implements OnInit {
  protected readonly bar = String(underWords('var(--app-color)'));
  protected readonly isVisible = signal(true);
  protected readonly popupExpanded = signal(false);
  protected readonly wasExpanded = signal(false);
  protected readonly chat = signal<ChatChannel | undefined>(undefined);
  protected readonly unreadNumber = computed(() => {
    const { direct, team } = this.counts.counts();
    return (direct ?? 0) + (team ?? 0);
  });
  protected readonly label = computed(() => {
    this.translate.version();
    return this.translate.get('ZUVEXACHAT');
  });

  private readonly router = inject(Router);
  private readonly navigation = inject(FrameNavigation);
  private readonly counts = inject(ChatCounts);
  private readonly selection = inject(ChatSelection);
  protected readonly hasBody = lateCode(() => import('./chats-popup-body.component'));
  /** The number of open dialogs. A reduced box would cover the buttons at their foot, so it is hidden then. */
  private readonly openModals = signal(0);
  private overlayId = 0;
  protected readonly isCovered = computed(() => this.openModals() > 0 && !this.popupExpanded());
  /** The user has closed the box: it stays away until something opens it. */
  private hideUntilShow = false;

  protected readonly buttons = computed((): ButtonConfig[] => [
    ...(this.canWrite()
      ? [{ text: 'WRITETOCOLLEAGUES', icon: 'create-chat', handler: (event?: Event) => this.onCreate(event) }]
      : []),
    { text: 'CHATSMENU', icon: 'more', handler: (event?: Event) => this.onMoreClick(event) },
    {
      ...(this.popupExpanded() ? { text: 'COLLAPSECHATS', icon: 'arrow-down' } : { text: 'EXPANDCHATS', icon: 'arrow-up' }),
      handler: () => this.onToggleChat(),
    },
  ]);

  private canWrite(): boolean {
    const { canChatSingle, canChatMultiple } = this.utils.getPermissions();
    return canChatSingle || canChatMultiple;
  }

  constructor() {
    super();
    effect(() => {
      const { style } = document.documentElement;
      style.setProperty('--corner-height', this.isVisible() ? '2.5rem' : '0px');
      style.setProperty('--corner-width', this.isVisible() ? '18.5rem' : '0px');
    });
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    for (const name of ['--corner-height', '--corner-width']) document.documentElement.style.removeProperty(name);
  }

  ngOnInit(): void {
    this.popupDisplayCheck();
    let page = this.navigation.currentPath;
    this.addSubscription(this.router.events.pipe(filter((event) => event instanceof NavigationEnd)), () => {
      this.popupDisplayCheck();
      // Reduced on a new page, which it would cover. Unfinished text stays in it.
      if (page !== this.navigation.currentPath) this.popupExpanded.set(false);
      page = this.navigation.currentPath;
    });
    const count = (more: number) => () => this.openModals.update((open) => Math.max(0, open + more));
    // A notification may have opened a dialog before this box had loaded.
    void this.dialog.modalGetOpened().then((open) => this.openModals.set(open.size));
    void this.rise();
    this.addSubscription(this.dialog.modalOpened$, count(1));
    // A small call has a far greater id than the dialogs that open later.
    this.addSubscription(this.dialog.modalOpened$, ({ overlayId }) => overlayId < this.overlayId && this.stand(overlayId));
    this.addSubscription(this.dialog.modalClosed$, count(-1));
    this.addSubscription(this.selection.changes$, (chosen) => this.onChosen(chosen));
    this.addSubscription(this.utils.popupChatState$, ({ name }) => name === 'toggle' && this.toggleWrapper());
  }

  protected onToggleChat(): void {
    this.popupExpanded.update((isExpanded) => !isExpanded);
    this.wasExpanded.set(true);
  }

  protected open(channel: ChatChannel): void {
    this.selection.choose({ channel });
  }

  protected onMoreClick(event?: Event): void {
    const entry = (text: string, icon: string, act: () => unknown): ButtonConfig => ({
      text: this.translate.get(text),
      icon,
      handler: () => void act(),
    });
    const buttons = [
      entry('ENLARGCHATDETAIL', 'maximize-web', () => this.enlarge()),
      entry('CLOSEPOPUP', 'close', () => this.close()),
    ];
    void this.dialog.actionsheet({ buttons, placement: 'above' }, event?.currentTarget as Element | undefined, event);
  }

  private onCreate(event?: Event): void {
    const host = event?.currentTarget as Element | undefined;
    void this.utils.showChatCreate({ ev: event, host, placement: 'above', openInPopup: true });
  }

  /** Opens the chosen chat. On the page of chats, that page shows it. */
  private onChosen({ channel }: ChosenChat): void {
    if (!channel || this.isOnChats()) return;
    this.hideUntilShow = false;
    this.isVisible.set(true);
    this.popupExpanded.set(true);
    this.wasExpanded.set(true);
    this.chat.set(channel);
    void this.rise();
  }

  /** Puts the box in front of all open dialogs and of a small call, where it can be used. */
  private async rise(): Promise<void> {
    this.stand(Math.max(0, ...(await this.dialog.modalGetOpened()).keys()) + 1);
  }

  /** A dialog with this id, or with a greater one, covers the box. */
  private stand(overlayId: number): void {
    this.overlayId = overlayId;
    Object.assign(this.el.nativeElement, { overlayId }).style.zIndex = String(DIALOGS + overlayId);
    muteBackground();
  }

  private toggleWrapper(): void {
    const isVisible = !this.isVisible() && !this.isOnChats();
    this.hideUntilShow = !isVisible;
    this.isVisible.set(isVisible);
    if (isVisible) this.popupExpanded.set(true);
    this.wasExpanded.update((was) => was || isVisible);
  }

  private popupDisplayCheck(): void {
    this.isVisible.set(!this.isOnChats() && !this.hideUntilShow);
    // The page of chats shows the same chat.
    if (this.isOnChats()) this.chat.set(undefined);
  }

  /** Opens the page of chats, which shows the chat that was chosen last. */
  private async enlarge(): Promise<void> {
    if (!(await this.navigation.mayLeaveUpload(false)) || !(await this.dialog.modalUncoverPage())) return;
    await this.navigation.goTo('chats', true);
    this.popupExpanded.set(false);
  }

  private async close(): Promise<void> {
    if (!(await this.navigation.mayLeaveUpload(false))) return;
    this.hideUntilShow = true;
    this.isVisible.set(false);
    this.chat.set(undefined);
  }

  private isOnChats(): boolean {
    return this.navigation.currentPath === CHATS;
  }
}
