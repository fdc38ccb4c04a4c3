/** The user's chats in two lists: with single people, and with teams. One of them is shown, both are kept up to date. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type OnInit,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChildren,
} from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-icon';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import '@design-system/widgets/lists/zux-ion-refresher';
import { keepOfflinePicture } from '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-tag';
import type { ChatChannel } from '@models/chat-channel.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { PagePart } from '@shell/pages/page-part';
import { firstValueFrom } from 'rxjs';
import { ChannelService, type ChatCollection } from './channel.service';
import { ChatCounts } from './chat-counts';
import { ChatMenus } from './chat-menus';
import { type ChatRows, ChatRowsFactory } from './chat-rows';
import { ChatUtilsService } from './chat-utils.service';
import { LeftMessagesComponent } from './left-messages.component';

export type ChatKind = 'direct' | 'team';

/**
 * The grid is optional at each step, because the dialog's component and the grid in it may not
 * exist yet when a handler asks for them.
 */
type ArchiveDialog = ZuxIonModal & { componentInstance?: { grid?(): AppGridComponent | undefined } };

/**
 * What belongs to one of the two lists. The kind decides the collection: 'direct' reads from
 * 'channel' and 'team' from 'channels', which differ by one letter and are easily confused.
 */
interface ChatList {
  kind: ChatKind;
  collectionName: ChatCollection;
  settings: GridSettings;
  rows: ChatRows;
}

/**
 * Both lists are always rendered in the same grid cell, and a change of kind only moves the class
 * and the inert attribute. Inert keeps the hidden list out of reach of the keyboard; null removes
 * the attribute from the list that is shown.
 */
@Component({
  selector: 'app-chat-lists',
  imports: [AppGridComponent, LeftMessagesComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @for (list of lists; track list.kind) {
      <zux-ion-content [class.away]="list.kind !== kind()" [attr.inert]="list.kind !== kind() ? '' : null" [scrollEvents]="true">
        @if (!isWeb) {
          <zux-ion-refresher slot="fixed" (ionRefresh)="onMultiplePullToRefresh($event.target)" />
        }
        <app-grid
          [class.team]="list.kind === 'team' && !inPopup()"
          [settings]="list.settings"
          (selected)="$event && selected.emit($event)"
          (dataLoaded)="list.rows.follow($event)"
        >
          @if (list.kind === 'team') {
            <app-left-messages slot="header" />
          }
          @if (!inPopup() && archivedCounts()[list.kind]; as count) {
            <button slot="header" type="button" class="archived" (click)="onViewArchived(list)">
              <zux-icon name="archive" color="app-color" />
              <span>{{ 'ARCHIVEDCHATS' | translate }}</span>
              <zux-tag>{{ count }}</zux-tag>
              <zux-icon name="right" size="small" />
            </button>
          }
        </app-grid>
      </zux-ion-content>
    }
  `,
  styles: `
    :host {
      flex: 1;
      display: grid;
      grid-template: minmax(0, 1fr) / minmax(0, 1fr);
      min-height: 0;
      background: var(--surface);
    }
    :host > * {
      grid-area: 1 / 1;
      /* Rows without boxes, so that more of them fit, with more of their text. */
      --card-shadow: none;
      container-type: inline-size;
      background: var(--surface);
    }
    app-grid {
      --row-gap: 0px;
      --row-padding: var(--spacing-08);
      --head-inset: var(--spacing-08);
      --search-width: 100%;
      --row-face: 3rem;
      padding: var(--spacing-16) var(--spacing-08);
    }
    /* Hidden but not removed, so that each list keeps its scroll position. */
    .away {
      visibility: hidden;
    }
    .archived {
      display: flex;
      align-items: center;
      gap: var(--spacing-12-deprecated);
      width: 100%;
      min-height: 2.75rem;
      padding: var(--spacing-08);
      border: none;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
      cursor: pointer;
    }
    app-grid.team {
      --search-width: 14.5rem;
    }
    .archived span {
      flex: 1;
    }
    .archived zux-icon:first-child {
      width: 3rem;
    }
  `,
})
export class ChatListsComponent extends PagePart implements OnInit {
  readonly kind = input.required<ChatKind>();
  /** Set in the box of chats, which has less room. */
  readonly inPopup = input(false);
  /** The chat that is open beside the lists. */
  readonly open = input<ChatChannel>();
  /**
   * Emits a chat picked in either list as well as one picked in the archive. An empty selection
   * from a grid is not passed on.
   */
  readonly selected = output<ChatChannel>();

  protected readonly isWeb = this.coreConfig.isWeb();
  /**
   * Empty until the first count arrives. A count that is missing or 0 hides the button of that
   * list: with { direct: 3, team: 0 } only the direct chats show one.
   */
  protected readonly archivedCounts = signal<Partial<Record<ChatKind, number>>>({});
  private readonly channels = inject(ChannelService);
  private readonly chatUtils = inject(ChatUtilsService);
  private readonly menus = inject(ChatMenus);
  private readonly counts = inject(ChatCounts);
  private readonly watcher = inject(ChatRowsFactory);
  /**
   * In the order of the template, which is the order of the lists: the effect and gridOf find a
   * grid by its position.
   */
  private readonly grids = viewChildren(AppGridComponent);
  /**
   * Not a signal, so it has to be filled before the template is first rendered. Direct chats come
   * first, then teams.
   */
  protected lists: ChatList[] = [];
  private readonly current = computed(() => this.gridOf(this.kind()));

  constructor() {
    super();
    // Runs again when another chat is opened or when the grids appear. Only these two are tracked;
    // what is read while choosing must not start the effect again.
    effect(() => {
      const open = this.open();
      const grids = this.grids();
      untracked(() => {
        for (const [at, grid] of grids.entries()) {
          const isHere = open && this.channels.collectionOf(open) === this.lists[at].collectionName;
          // The empty array clears the choice in the other list, so that a switch from a direct
          // chat to a team leaves no row marked behind.
          grid.choose(isHere ? [open] : []);
        }
      });
    });
  }

  ngOnInit(): void {
    // Done here and not in the constructor, because listOf reads the inPopup input, which has its
    // value only from now on.
    this.lists = [this.listOf('direct'), this.listOf('team')];
    this.addSubscription(this.utils.channelsDeleted$, (channel) => {
      // The kind of the deleted chat is not checked: both lists are asked to remove it.
      for (const { rows } of this.lists) rows.remove(channel);
    });
    this.addSubscription(this.utils.channelArchiveUpdated$, () => this.countArchived());
    void this.countArchived();
    // Nobody tells this client of a chat from which the user was removed: its unread messages would count for ever.
    void this.counts.refresh();
    keepOfflinePicture();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    for (const { rows } of this.lists) rows.stop();
  }

  /**
   * The lists are read again only when the connection is back, as changes may have been missed
   * meanwhile.
   */
  protected override onNetworkChange(): void {
    super.onNetworkChange();
    if (!this.isOffline()) void this.refresh();
  }

  /**
   * Reloads both lists, also the hidden one. The unread counts are not waited for: they log their
   * own errors and reach the menus by themselves.
   */
  async refresh(): Promise<void> {
    void this.counts.refresh();
    await Promise.all([this.countArchived(), ...this.grids().map((grid) => grid.refresh())]);
  }

  /**
   * Reloads only the list that is shown, while both archive counts are renewed. The refresher is
   * completed even if the grid fails, otherwise it would keep spinning.
   */
  protected async onMultiplePullToRefresh(refresher: { complete(): unknown }): Promise<void> {
    void this.counts.refresh();
    try {
      await Promise.all([this.countArchived(), this.current()?.refresh()]);
    } finally {
      refresher.complete();
    }
  }

  /**
   * Gives undefined as long as the grids are not rendered.
   */
  private gridOf(kind: ChatKind): AppGridComponent | undefined {
    return this.grids()[kind === 'direct' ? 0 : 1];
  }

  private listOf(kind: ChatKind): ChatList {
    const isTeam = kind === 'team';
    const collectionName = isTeam ? 'channels' : 'channel';
    // The shared settings are spread first, so that those below win over them.
    const settings: GridSettings = {
      ...this.channels.getChannelGridConfigs(collectionName),
      showSearch: true,
      showFilters: isTeam && this.isWeb && !this.inPopup(),
      // A direct chat has only a name to search for, so there are no further filters.
      hideAdvancedFilters: !isTeam,
      hideTotal: true,
      hideTags: true,
      multiple: false,
      keepSelection: false,
      hideGlobalActions: true,
      hideRefreshButton: true,
      animated: false,
      disableLoadingAnimation: true,
      emptyState: isTeam ? 'team' : 'chat',
      secondaryActions: isTeam ? this.menus.teamActions : this.menus.directActions,
    };
    // The grid is passed as a function because it does not exist yet: the lists are made before
    // the template that renders them.
    return { kind, collectionName, settings, rows: this.watcher.watch(collectionName, () => this.gridOf(kind)) };
  }

  // Archived chats

  private async countArchived(): Promise<void> {
    // The box of chats has no archive button and needs no count. Offline, the last numbers stay.
    if (this.inPopup() || this.network.isOffline()) return;
    // The same filters as in the archive dialog, so that the number on the button matches the
    // chats listed there. Only the collection separates direct chats from teams.
    const filters = this.channels.getFilters(this.session.user, null, true);
    const count = (collectionName: ChatCollection) =>
      firstValueFrom(this.broker.getCount({ collectionName, filters })).then((answer) => answer.count);
    try {
      // Both numbers are set together: if one request fails, neither changes.
      const [direct, team] = await Promise.all([count('channel'), count('channels')]);
      this.archivedCounts.set({ direct, team });
    } catch (error) {
      this.log.error('How many chats are archived is not known.', error);
    }
  }

  /**
   * Opens the archive of one list. A chat can be picked there, which opens it like a row of the
   * list, or be brought back by the action on its row.
   */
  protected async onViewArchived({ kind, collectionName }: ChatList): Promise<void> {
    const isTeam = kind === 'team';
    // Shared with the dialog as its modalContext. The functions below look up the modal only when
    // they run, since there is none yet at this point.
    const context: { modal?: ArchiveDialog } = {};
    const bringBack = async (channel: ChatChannel): Promise<void> => {
      // The row goes only after unarchiving has succeeded; otherwise the chat stays in the dialog.
      if (await this.chatUtils.unarchiveChannels(channel)) context.modal?.componentInstance?.grid?.()?.remove(channel);
    };
    // A chat in which somebody writes leaves the archive.
    const changes = this.utils.channelArchiveUpdated$.subscribe(() => void context.modal?.componentInstance?.grid?.()?.refresh());
    const picked = await this.utils.showEntityGrid({
      ...this.channels.getChannelGridConfigs(collectionName),
      filters: this.channels.getFilters(this.session.user, null, true),
      title: 'ARCHIVEDCHANNEL',
      saveText: 'ZUVEXAOK',
      hideSave: true,
      required: false,
      editable: false,
      showSearch: true,
      showFilters: isTeam,
      hideTags: true,
      keepSelection: false,
      multiple: false,
      closeOnSelection: true,
      cssClass: 'full-width',
      modalContext: context,
      secondaryActions: [
        {
          icon: 'unarchive',
          text: () => this.translate.get('UNARCHIVECHANNEL'),
          cssClass: this.isWeb ? 'dark-hover' : 'bg-dark-to-light light',
          handler: (channel: ChatChannel) => this.utils.attempt(() => bringBack(channel)),
        },
      ],
    });
    changes.unsubscribe();
    const chosen = picked?.data as ChatChannel | undefined;
    // Without a picked chat there is no id, and nothing is emitted.
    if (chosen?._id) this.selected.emit(this.channels.hydrateOthers(chosen));
  }
}
