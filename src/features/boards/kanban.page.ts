/** Boards on which a team works at the same time: the list of the user's boards, then one of them, with its backlog and finished cards. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, afterNextRender, computed, inject, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { MissionsService } from '@core/services/missions/missions.service';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import type { ButtonConfig } from '@helpers/actions';
import { Latest } from '@helpers/async';
import { generateUniqueId } from '@helpers/ids';
import { focusPageHeading } from '@helpers/page-focus';
import { translateStoredText } from '@helpers/text';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { besideOf } from '@forms/engine/photo-answers';
import { isKanbanColumnField } from '@forms/rules/filter-form';
import { columnTitle, isPerson } from '@grid/modes/board-columns';
import { is } from '@models/filters';
import { KanbanColumn as KanbanColumnForm } from '@models/kanban-column.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings, Row } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { BoardBacklogComponent } from './board-backlog.component';
import { chooseMembers } from './board-members';
import { columnsAfter, copyOf, shortCard, storedColumn, withCopy } from './board-messages';
import { BoardSync } from './board-sync';
import type { Board, KanbanCard, KanbanColumn } from './board-types';
import { KanbansService } from './kanbans.service';

/** The colours of new columns, one after the other. */
const PALETTE = ['accent', 'info', 'energized', 'success', 'warning', 'royal', 'danger'];

/**
 * A card that was dropped in a column. Where a question gives the columns, `column.value` is the
 * new answer; otherwise `column._id` is the new column. Equal section indexes mean that the card
 * stayed in its column.
 */
interface Move {
  sectionIndexFrom?: number;
  sectionIndexTo?: number;
  itemId: string;
  column: { _id?: string; value?: unknown };
}

/**
 * Board and columns live in signals. `loadBoard` fills them, `storeColumns` saves changes made
 * here, and `processRemoteStateChange` applies those of others. BoardSync is provided here so that
 * each page has its own connection and its own `clientUid`; with a shared one, two pages would
 * take each other's messages for their own.
 */
@Component({
  selector: 'app-kanban-page',
  imports: [AppGridComponent, BoardBacklogComponent, FullscreenButtonComponent, TranslatePipe],
  providers: [BoardSync],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './kanban.page.html',
  styleUrl: './kanban.page.css',
})
export class AppKanbanPageComponent extends BasePage {
  /** Set when the page opens in a modal. */
  selectedBoardId?: string;

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly selectedBoard = signal<Board | undefined>(undefined);
  /**
   * Kept apart from the board, since messages and edits change this list but not `kanbanColumns`
   * of the selected board. Code that hands the board to a service puts these columns in first.
   */
  protected readonly columns = signal<KanbanColumn[]>([]);
  /** Messages from others since the last change of the columns here. */
  private heard: Parameters<typeof columnsAfter>[1][] = [];
  /**
   * The question picked as columns, here or by somebody else on the board. Undefined leaves the
   * choice to `columnField`.
   */
  private readonly chosenField = signal<string | undefined>(undefined);
  protected readonly sync = inject(BoardSync);
  private readonly kanbans = inject(KanbansService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly missions = inject(MissionsService);
  /**
   * Lets `loadBoard` recognise an answer that arrives after a newer request has begun.
   */
  private readonly reading = new Latest();
  /** The page was seen again without a network, so its board is not the latest. */
  private isBehind = false;
  /** The id of the board that was opened last. The address may still name the one before. */
  private openedId?: string;
  /**
   * Undefined while no list is rendered, so calls on it are optional.
   */
  private readonly grid = viewChild(AppGridComponent);
  protected readonly backlog = viewChild(BoardBacklogComponent);

  protected readonly tab = computed(() => this.selectedTab()?.value);
  protected readonly boardTitle = computed(() => translateStoredText(this.selectedBoard()?.title ?? ''));
  /**
   * Who is online comes from the presence state and is not stored with the board, so the list
   * follows when people come and go.
   */
  protected readonly members = computed(() =>
    (this.selectedBoard()?.users ?? []).map((user) => ({ ...user, isOnline: this.sync.presentIds().has(user._id) })),
  );
  /** The questions of the board's form, with translated titles. */
  private readonly boardFields = computed(() => (this.selectedBoard()?.slides ?? []).flatMap(({ items }) => items ?? []));
  /**
   * The question whose answers are the columns: where the board has none of its own, the first choice; people only if the user wants it.
   */
  protected readonly columnField = computed(() => {
    const fields = this.boardFields().filter(isKanbanColumnField);
    // The chosen question may belong to the form of another board.
    const chosen = fields.find(({ name }) => name === this.chosenField());
    // With columns of its own and no chosen question, the board gives undefined, and cards go by
    // `kanbanColumnId`. Without columns, a form with a question for a person and then one for a
    // status gives the status.
    return (chosen ?? (this.columns().length ? undefined : fields.find((field) => !isPerson(field))))?.name;
  });
  /**
   * Signals that are read inside `settingsOf`, such as the questions of the board, count as well,
   * so a changed form leads to new settings.
   */
  protected readonly settings = computed(() => this.settingsOf(this.tab(), this.selectedBoard()?._id));
  /**
   * BoardSync compares the locked ids by content, so this object stays the same when people come
   * and go without a change in locks.
   */
  protected readonly boardOptions = computed(() => ({ lockedIds: this.sync.lockedIds() }));

  private readonly historyActions = [
    {
      text: 'SENDBACKTOBOARD',
      icon: 'undo',
      isVisible: () => true,
      handler: (card: KanbanCard) => this.cardUnarchived(card, true),
    },
  ];

  override ngOnInit(): void {
    super.ngOnInit();
    // The order of the keys is the order of the tabs. The list of boards has its own tab on the
    // web; elsewhere it shows on the board tab until a board is open.
    const tabs = { ...(this.isWeb && { project: 'PROJECTS' }), board: 'BOARD', backlog: 'BACKLOG', history: 'HISTORY' };
    this.tabs.set(Object.entries(tabs).map(([value, title]) => ({ title: this.translate.get(title), value })));
    this.initSelectedTab();
    // `messages$` keeps nothing for late listeners, so this comes before the parameters below can
    // lead to a board being followed.
    this.addSubscription(this.sync.messages$, (message) => this.processRemoteStateChange(message));
    // Messages sent during the gap are lost, so the board is read again.
    this.addSubscription(this.sync.missed$, () => this.reload());
    // The board that came with the network did not know yet what was done here without one.
    this.addSubscription(this.utils.databaseUploaded$, () => this.isOnScreen() && this.selectedBoard() && void this.reload());
    this.addSubscription(this.route.queryParams, ({ boardId }) => {
      // The address goes before the id that was given to the modal.
      const id = (boardId as string | undefined) ?? this.selectedBoardId;
      // An address without a board leaves the open one as it is.
      if (id !== this.selectedBoard()?._id) return void (id && this.loadBoard(id));
      // The address names the board on the screen. A read of another board that is still under way
      // is dropped, or it would replace this one when it ends.
      this.reading.drop();
      this.openedId = id;
    });
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    // BoardSync does not clean up by itself. Without this call its subscriptions and the timer of
    // a lock would outlive the page.
    this.sync.leave();
  }

  /** When the page is hidden but kept, the user does not count as present on the board. */
  protected override onSeen(isOnScreen: boolean): void {
    // Leaving also unlocks a card that is being edited. The reload below joins the board again.
    if (!isOnScreen) return this.sync.leave();
    // In a dead spot, the board stays as it was until there is a network.
    this.isBehind = this.network.isOffline() && Boolean(this.selectedBoard());
    // `openedId` may name a board whose read has not ended when the page was hidden. If it is
    // undefined, the default of `reload` applies, which is the board on the screen.
    if (!this.isBehind) void this.reload(this.openedId);
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    // `onSeen` checks the network again and then either reads the board or goes on waiting. A
    // hidden page needs nothing now, as it is checked when it is next seen.
    if (this.isBehind && this.isOnScreen()) this.onSeen(true);
  }

  protected override onLedHere(): void {
    super.onLedHere();
    const boardId = this.getQueryParams()['boardId'] as string | undefined;
    // Compared with `openedId` and not with the board on the screen, so a read of the same board
    // that is under way is not started twice.
    if (boardId && boardId !== this.openedId) void this.loadBoard(boardId);
  }

  // The board

  async loadBoard(boardId?: string): Promise<void> {
    // Started before anything is awaited, and also when there is no id. If A is opened and then B
    // while A is still being read, the answer for A is no longer the latest and is ignored;
    // closing the board cancels a read in the same way.
    const isLatest = this.reading.start();
    this.openedId = boardId;
    if (!boardId) {
      this.sync.leave();
      this.selectedBoard.set(undefined);
      return;
    }
    await this.busy(async () => {
      const board = await this.kanbans.getWithSlides(boardId);
      if (!isLatest()) return;
      if (!board) return this.leaveBoard(boardId);
      this.selectedBoard.set(board);
      this.columns.set(board.kanbanColumns ?? []);
      // Does nothing when this board is followed already, so a reload keeps the channel and the
      // lock of an open card.
      this.sync.join(boardId);
    });
  }

  /** The board was archived meanwhile, or is not for this user. */
  private async leaveBoard(boardId: string): Promise<void> {
    // Must be read first, since `loadBoard` without an id clears the selected board. Somebody who
    // had the board open goes back to the list without an alert.
    const wasOpen = this.selectedBoard()?._id === boardId;
    await this.loadBoard();
    if (!wasOpen) await this.dialog.alert('CAUTION', 'RECORDISGONE');
  }

  protected async onBoardSelected(board: Board): Promise<void> {
    // Loaded before the tab changes, so the board tab has a board to show.
    await this.loadBoard(board._id);
    this.setActiveTab('board', this.tabBar());
    // The row with the focus is gone, so the focus moves to the heading.
    afterNextRender(() => document.activeElement === document.body && focusPageHeading(), { injector: this.injector });
  }

  protected async chooseBoard(): Promise<void> {
    const filters = this.missions.getKanbanFilters();
    const options = {
      collectionName: 'missiondescriptions',
      title: 'SELECTBOARD',
      filters,
      closeOnSelection: true,
      multiple: false,
    };
    const chosen = (await this.utils.showEntityGrid({ ...options, host: this.el.nativeElement }))?.data as Board | undefined;
    // A cancelled choice leaves the present board open.
    if (chosen?._id) await this.loadBoard(chosen._id);
  }

  /** Lets the user bring back one of his archived boards. */
  private async showArchived(): Promise<void> {
    const board = is('type', 'eq', 'kanban');
    // Two groups of filters: boards that the user made, and boards that he owns. Admins get one
    // group without this limit.
    const own = ['creatorRef', 'ownerRef'].map((field) => [board, is(field, 'eq', this.session.userId)]);
    const picked = await this.utils.showEntityGrid({
      title: 'ARCHIVEDBOARDS',
      collectionName: 'missiondescription_archive',
      filters: this.isAdmin ? [[board]] : own,
      multiple: true,
      required: true,
      keepSelection: true,
      showSearch: true,
      displayType: 'card-list',
      emptyState: 'kanban',
      saveText: 'UNARCHIVEBOARD',
    });
    // The data may be one board, a list or nothing; this makes a list of it in each case.
    const chosen = [picked?.data ?? []].flat() as Board[];
    if (await this.utils.unarchiveCampaign(chosen)) await this.reload();
  }

  protected async onCreateBoard(): Promise<void> {
    const board = (await this.utils.showCampaignTypeCreate('kanban')) as Board | null;
    if (!board) return;
    this.grid()?.insert(board, undefined, false, true);
    // The form is designed before the board is opened, so the read that follows brings the new
    // questions.
    if (board.kanbanType !== 'default') await this.utils.showFormCreator(board);
    await this.onBoardSelected(board);
  }

  /** Changes the form of the cards. Everybody on the board then sees the cards with the new form. */
  private async onDesign(board: Board): Promise<void> {
    await this.utils.showFormCreator(board);
    // Others read the board again on this message, so it is sent once the form creator is done.
    this.sync.share('boardChanged', undefined);
    await this.reload();
  }

  protected async onInviteUsers(): Promise<void> {
    const board = this.selectedBoard();
    if (!board) return;
    const users = await chooseMembers(this.utils, board);
    if (users.length) await this.busy(() => this.addMembers(board, users));
  }

  private async addMembers(board: Board, users: NonNullable<Board['users']>): Promise<void> {
    // Cards may name a person who is on the board already, so those are left out here. If nobody
    // remains, nothing is saved or sent.
    const added = users.filter(({ _id }) => !board.usersRef?.includes(_id));
    if (!added.length) return;
    const ids = added.map(({ _id }) => _id);
    await this.kanbans.addMembers(board, ids);
    const joined = (known: string[] = []): string[] => [...known, ...ids];
    // Changes the board that is selected now and not the one passed in, since a reload may have
    // replaced that object during the save.
    this.selectedBoard.update((now) => {
      if (!now) return now;
      const { r, w } = now._acl?.groups ?? {};
      return {
        ...now,
        users: [...(now.users ?? []), ...added],
        usersRef: joined(now.usersRef),
        // New cards copy their access list from the board.
        _acl: { creator: null, ...now._acl, groups: { r: joined(r), w: joined(w) } },
      };
    });
    this.sync.share('boardChanged', undefined);
  }

  protected onShowMore(event: Event): void {
    // On the tab with the list of boards a board can still be selected, but the actions for it are
    // left out there.
    const board = this.tab() === 'project' ? undefined : this.selectedBoard();
    const cards = (this.grid()?.data ?? []) as KanbanCard[];
    const mayDesign = board && (board.creatorRef === this.session.userId || this.isAdmin);
    const buttons: ButtonConfig[] = [
      ...(mayDesign ? [{ text: this.translate.get('DESIGN'), icon: 'form', handler: () => this.onDesign(board) }] : []),
      ...(board
        ? [{ text: this.translate.get('DASHBOARD'), icon: 'dashboards', handler: () => this.goTo(`campaign/${board._id}`) }]
        : []),
      ...(this.isWeb ? [] : [{ text: this.translate.get('SELECTBOARD'), icon: 'dashboards', handler: () => this.chooseBoard() }]),
      { text: this.translate.get('REFRESH'), icon: 'refresh', handler: () => this.reload() },
      { text: this.translate.get('ARCHIVEDBOARDS'), icon: 'archive', handler: () => this.showArchived() },
      ...(board && this.tab() === 'board'
        ? [
            {
              text: this.translate.get('REPAIRBOARD'),
              icon: 'settings',
              // Uses the columns on the screen, because those in the board object may be older.
              // The reload waits until the repair has ended.
              handler: () =>
                this.busy(() => this.kanbans.fixData({ ...board, kanbanColumns: this.columns() }, cards)).then(() =>
                  this.reload(),
                ),
            },
          ]
        : []),
    ];
    void openActionSheet(buttons, '', {}, event.currentTarget as Element, event, 'below');
  }

  /** Applies a change that somebody else has made. */
  private async processRemoteStateChange(message: Parameters<typeof columnsAfter>[1]): Promise<void> {
    const { action, data } = message;
    // Undefined on the other tabs, so messages about single cards do not touch the list of boards
    // or of finished cards.
    const grid = this.tab() === 'board' ? this.grid() : undefined;
    // Kept for `storeColumns`, which applies it again to what it has saved if the message came
    // during the save.
    this.heard.push(message);
    // Messages that do not concern columns, such as 'cardAdded', give back the same list, so the
    // signal does not notify.
    this.columns.update((columns) => columnsAfter(columns, message));
    switch (action) {
      case 'boardChanged':
        return this.reload();
      case 'cardChanged':
        // The list of finished cards stays where the user has scrolled it.
        return grid || this.backlog() ? this.reload() : undefined;
      case 'cardAdded':
        // A card that was made in the backlog is announced without data, so an open backlog is
        // read again instead.
        if (data) grid?.insert(data, undefined, true);
        else await this.backlog()?.load();
        return;
      case 'cardDeleted':
      case 'cardArchived':
      case 'cardFinished':
        return grid?.remove(data);
      case 'cardUnarchived':
        // The message does not say which card came back, so the list is read again.
        return void (await grid?.refresh());
      case 'columnDeleted':
        // Its cards are in the backlog now.
        await Promise.all([grid?.refresh(), this.backlog()?.load()]);
        return;
      case 'columnFieldChanged':
        // The choice of one member holds for the others too; undefined returns them to the
        // default.
        return this.chosenField.set(data);
      case 'backlogGroupCreated':
      case 'backlogChanged':
        await this.backlog()?.load();
    }
  }

  /** Reads everything again. The list keeps its scroll position. */
  private async reload(boardId = this.selectedBoard()?._id): Promise<void> {
    // The board goes first, since the settings of the list are computed from it.
    await this.loadBoard(boardId);
    if (this.tab() !== 'backlog') await this.grid()?.refresh();
  }

  // Columns

  protected async onColumnAdded(): Promise<void> {
    // Seven colours in turn: the first column gets 'accent', and the eighth, with a length of 7
    // and 7 % 7 = 0, gets it again.
    const color = PALETTE[this.columns().length % PALETTE.length];
    // The id is made before the form opens, and a column with that id is taken out before it is
    // added. Saving the same form again therefore replaces the column and does not add a second
    // one.
    const column = await this.editColumn('ADDNEWBOARD', { _id: generateUniqueId(), title: '', color }, (all, added) => [
      ...all.filter(({ _id }) => _id !== added._id),
      added,
    ]);
    if (column) this.sync.share('columnAdded', column);
  }

  protected async onColumnsEdited({ _id = '' }: Partial<KanbanColumn>): Promise<void> {
    const stored = this.columns().find((column) => column._id === _id);
    // Replaces by id within the stored list. If somebody has deleted the column meanwhile, the
    // edit does not bring it back.
    const column =
      stored && (await this.editColumn('UPDATE', stored, (all, edited) => all.map((one) => (one._id === _id ? edited : one))));
    if (column) this.sync.share('columnChanged', column);
  }

  protected async onColumnsDuplicated({ _id }: Partial<KanbanColumn>): Promise<void> {
    const stored = this.columns().find((column) => column._id === _id);
    if (!stored) return;
    // Made once, outside the callback, so the stored copy and the one sent to others have the same
    // id.
    const copy = copyOf(stored);
    const columns = await this.changeColumns((all) => withCopy(all, stored._id, copy));
    if (columns) this.sync.share('cardDuplicated', { after: stored._id, data: copy });
  }

  /** Deletes a column. Its cards move to the backlog first. */
  protected async onColumnsDeleted({ _id }: Partial<KanbanColumn>): Promise<void> {
    const board = this.selectedBoard();
    if (!board || !_id) return;
    await this.busy(async () => {
      // If this fails, the steps below do not run, and the column stays with its cards.
      await this.kanbans.archiveColumn(board, _id);
      const columns = await this.changeColumns((all) => all.filter((column) => column._id !== _id));
      if (columns) this.sync.share('columnDeleted', _id);
      await this.grid()?.refresh();
    });
  }

  /** Also called before a card is moved, when the order of the columns is the same. */
  protected async onColumnsChanged(arranged: Partial<KanbanColumn>[]): Promise<void> {
    const ids = arranged.map(({ _id }) => _id);
    const former = this.columns();
    // When a question gives the columns there is no order to store. An equal order ends here too,
    // so moving a card does not save the columns.
    if (this.columnField() || ids.join() === former.map(({ _id }) => _id).join()) return;
    // Columns missing from `arranged`, such as one that somebody has just added, go to the end in
    // their former order. With a, b, c, d stored and c, a, b arranged, the places are 1, 2, 0 and
    // 3, which gives c, a, b, d.
    const place = ({ _id }: KanbanColumn): number => (ids.includes(_id) ? ids.indexOf(_id) : ids.length);
    const sorted = (columns: KanbanColumn[]): KanbanColumn[] => [...columns].sort((a, b) => place(a) - place(b));
    // Shows the new order before it is saved. The same function then sorts the stored list, which
    // may differ from the one on the screen.
    this.columns.set(sorted(former));
    const columns = await this.changeColumns(sorted);
    // Without a result nothing is sent, and the former order comes back.
    if (columns) this.sync.share('columnChanged', columns);
    else this.columns.set([...former]);
  }

  protected onColumnFieldChanged(name?: string): void {
    // An empty name counts as no choice.
    this.chosenField.set(name || undefined);
    this.sync.share('columnFieldChanged', name || undefined);
  }

  /**
   * For changes without a form. `editColumn` saves from within its form and calls `storeColumns`
   * directly.
   */
  private changeColumns(change: (columns: KanbanColumn[]) => KanbanColumn[]): Promise<KanbanColumn[] | undefined> {
    return this.busy(() => this.storeColumns(change));
  }

  private async storeColumns(change: (columns: KanbanColumn[]) => KanbanColumn[]): Promise<KanbanColumn[] | undefined> {
    const board = this.selectedBoard();
    if (!board) return undefined;
    // Emptied just before the save, so what is heard afterwards came during it. If d is added
    // while 'columnDeleted' arrives for b, the stored a, b, c, d becomes a, c, d. If b is gone
    // from the stored list already, the message changes nothing.
    this.heard = [];
    // The change is applied to the stored list and not to the one on the screen, which keeps what
    // others have saved in between.
    const stored = await this.kanbans.changeBoard(board._id, 'kanbanColumns', (former) => change(former).map(storedColumn));
    // Others may have changed the columns since these were saved.
    const columns = this.heard.reduce(columnsAfter, stored);
    this.columns.set(columns);
    return columns;
  }

  /** Changes the title and colour of a column. Default titles are keys, and stay keys unless the user types another title. */
  private editColumn(
    title: string,
    column: KanbanColumn,
    place: (columns: KanbanColumn[], edited: KanbanColumn) => KanbanColumn[],
  ): Promise<KanbanColumn | null | undefined> {
    const shown = columnTitle(column.title);
    const options = { collectionName: KanbanColumnForm, title, height: 'small' as const, noTenant: true };
    return this.formThenSave.open({ data: { ...column, title: shown }, options }, async (answer: KanbanColumn) => {
      // An empty title saves nothing.
      if (!answer.title) return undefined;
      const kept = answer.title === shown ? column.title || shown : answer.title;
      // The id comes from the column and not from the form, so an edit cannot change it.
      const edited = storedColumn({ ...answer, _id: column._id, title: kept });
      // Gives the column back if the list was stored, and nothing if no board is selected; the
      // callers share a change on that basis.
      return (await this.storeColumns((columns) => place(columns, edited))) && edited;
    });
  }

  // Cards

  protected async createCard(columnId?: string, archived = false, given: Record<string, unknown> = {}): Promise<void> {
    const board = this.selectedBoard();
    if (!board) return;
    const field = this.columnField();
    // Here `columnId` is an answer to the question, so it is filled into the form. An empty answer
    // counts as well; undefined does not.
    const data = field && columnId !== undefined ? { ...given, [field]: columnId } : given;
    const options = { slides: board.slides, title: 'NEWCARD', noTenant: true };
    // Made outside the callback, so repeated saves of the same form share one set.
    const attempts = new Set<string>();
    const card = await this.formThenSave.open({ data, options }, async (missiondata, _, newId) => {
      const { user } = missiondata as { user?: NonNullable<Board['users']>[number] };
      // A person named in the card joins the board first. That changes the access list in the
      // selected board, which is why the board is read from the signal again before the card is
      // made from it.
      if (user?._id) await this.addMembers(board, [user]);
      const campaign = this.selectedBoard() ?? board;
      // When a question gives the columns, `columnId` is no id of a column. The card then gets the
      // first column of the board, if it has one.
      const column = this.columnField() ? this.columns()[0]?._id : columnId;
      return this.kanbans.createKanban({ campaign, missiondata, archived, newId, attempts, ...(column && { columnId: column }) });
    });
    if (!card) return;
    if (archived) await this.backlog()?.load();
    else this.grid()?.insert(card, undefined, true);
    // Without data, the others read their backlog again; otherwise they insert the card, shortened
    // if it is too long for a message.
    this.sync.share('cardAdded', archived ? undefined : shortCard(card));
  }

  protected onCardAdded(column: { _id?: string; value?: unknown }): Promise<void> {
    return this.createCard((this.columnField() ? column.value : column._id) as string | undefined);
  }

  /** The device keeps no cards, but for what was changed in them without a network: then the card is as it is shown. */
  private async readCard(shown: KanbanCard): Promise<KanbanCard> {
    return this.network.isOffline() ? shown : this.kanbans.getCard(shown._id);
  }

  /** Opens a card. While it is open, others can only read it. */
  protected async openCard(shown: KanbanCard): Promise<void> {
    const { _id } = shown;
    const board = this.selectedBoard();
    // Without a board or a card, no form opens and nothing is locked.
    const card = board && (await this.busy(() => this.readCard(shown)));
    if (!card) return;
    // Checked after the card was read, so a lock that somebody took in the meantime counts.
    const readonly = this.sync.lockedIds().includes(_id);
    if (!readonly) this.sync.lockCard(_id);
    const options = { slides: board.slides, title: card.title ?? card.mission.title ?? '', readonly, noTenant: true };
    const changes = await this.formThenSave.open({ data: card, options }, async (values) => {
      // The form may return more than the answers to the questions of the board. What belongs to
      // no question is not saved.
      const names = this.boardFields().flatMap((field) => [field.name, besideOf(field)]);
      const changed = Object.fromEntries(Object.entries(values).filter(([name]) => names.includes(name)));
      await this.kanbans.saveCard(card, changed);
      const { user } = changed as { user?: NonNullable<Board['users']>[number] };
      if (user?._id) await this.addMembers(board, [user]);
      return changed;
    });
    // A reader holds no lock and has changed nothing.
    if (readonly) return;
    // Comes before the check for changes, so a cancelled form unlocks the card too.
    this.sync.unlock();
    if (!changes) return;
    this.sync.share('cardChanged', undefined);
    if (!this.network.isOffline()) return this.busy(() => this.reload());
    // The title is also kept in the mission. If it was not among the changes, the mission keeps
    // the one it had.
    const { title = card.mission.title } = changes as Partial<KanbanCard>;
    this.grid()?.update({ ...card, ...changes, mission: { ...card.mission, title } });
  }

  protected async onCardUpdated({ itemId, column, sectionIndexFrom, sectionIndexTo }: Move): Promise<void> {
    // A card that moves within its column keeps its values.
    if (sectionIndexFrom !== undefined && sectionIndexFrom === sectionIndexTo) return;
    const card = this.grid()?.getById(itemId) as KanbanCard | undefined;
    if (!card) return;
    const name = this.columnField();
    // A column without a value clears the answer. Null says so, whereas undefined would be left
    // out of JSON.
    const value = column.value ?? null;
    // Goes into both the card and its mission, so the two agree on the column.
    const place = { kanbanColumnId: column._id };
    const moved = (
      name ? { ...card, [name]: value } : { ...card, ...place, mission: { ...card.mission, ...place } }
    ) as KanbanCard;
    // The card moves on the screen before it is saved. `moved` is a new object, so `card` still
    // has the old values and can be put back if the save fails.
    this.grid()?.update(moved);
    const isKept = await this.busy(async () => {
      // The mission is sent with its id and the new column alone, so its other fields are not
      // written back from an older state.
      const mission = { _id: card.mission._id };
      if (name) await this.kanbans.saveCard(card, { [name]: value });
      else await this.kanbans.updateCard({ _id: card._id, ...place }, { ...mission, ...place });
      // Tells a finished save from one that failed, which gives no such result.
      return true;
    });
    if (isKept) this.sync.share('cardChanged', undefined);
    else this.grid()?.update({ ...card });
  }

  protected onCardDeleted(card: KanbanCard): Promise<void> {
    return this.takeAway(card, 'cardDeleted', ['DELETE', 'DELETEKANBANCARDCONFIRM'], () =>
      this.kanbans.removeCard(card.mission._id),
    );
  }

  /**
   * Archiving a card means sending it to the backlog. Finished cards are another state and show on
   * the history tab.
   */
  protected cardArchived(card: KanbanCard): Promise<void> {
    return this.takeAway(card, 'cardArchived', ['BACKLOG', 'SENDTOBACKLOGKANBANCARDCONFIRM'], () =>
      this.kanbans.archiveCard(card.mission),
    );
  }

  protected onCardFinished(card: KanbanCard): Promise<void> {
    return this.takeAway(card, 'cardFinished', undefined, async () => {
      const read = await this.readCard(card);
      await this.utils.createTodosOfCard(read, this.boardFields(), (lists) => this.kanbans.saveCardValues(card._id, lists));
      await this.kanbans.finishCard(card.mission);
    });
  }

  /**
   * The common path of cards that leave the board: ask if there is a question, save, then remove
   * the card here and tell the others. A failed save skips the last two steps, so the card stays
   * visible for everybody.
   */
  private async takeAway(
    card: KanbanCard,
    action: 'cardDeleted' | 'cardArchived' | 'cardFinished',
    question: [header: string, message: string] | undefined,
    save: () => Promise<unknown>,
  ): Promise<void> {
    if (question && !(await this.ask(...question, action === 'cardDeleted' ? 'danger' : ''))) return;
    await this.busy(async () => {
      await save();
      this.grid()?.remove(card);
      this.sync.share(action, shortCard(card));
    });
  }

  protected async cardUnarchived(card: KanbanCard, finished: boolean): Promise<void> {
    const board = this.selectedBoard();
    if (!board || !(await this.ask(finished ? 'FINISHED' : 'BACKLOG', 'SENDTOBOARDKANBANCARDCONFIRM'))) return;
    await this.busy(async () => {
      // Gets the columns on the screen, since those in the board object may be older.
      await this.kanbans.unarchiveCard(card.mission, { ...board, kanbanColumns: this.columns() });
      this.sync.share('cardUnarchived', undefined);
      if (this.tab() === 'backlog') {
        // Two messages, as they reach different views: 'cardUnarchived' refreshes the list on the
        // board tab of others, and 'backlogChanged' reads an open backlog again.
        this.sync.share('backlogChanged', undefined);
        await this.backlog()?.load();
      } else {
        this.grid()?.remove(card);
      }
    });
  }

  // Shared

  protected refresh(refresher: unknown): Promise<void> {
    return this.onPullToRefresh({ refresh: () => this.reload() }, refresher as { complete(): unknown });
  }

  private tabBar(): HTMLElement | undefined {
    return this.el.nativeElement.querySelector<HTMLElement>('zux-tabs') ?? undefined;
  }

  /**
   * False and null both count as a no for the callers.
   */
  private ask(header: string, message: string, cssClass?: string): Promise<boolean | null> {
    return this.dialog.confirm({ header: this.translate.get(header), message: this.translate.get(message), cssClass });
  }

  private settingsOf(tab: string | undefined, boardId: string | undefined): GridSettings | undefined {
    // The board tab lists the boards too while none is open, which is how they can be chosen where
    // there is no tab for them.
    if (tab === 'project' || (!boardId && tab === 'board')) {
      return {
        collectionName: 'missiondescriptions',
        filters: this.missions.getKanbanFilters(),
        showSearch: true,
        emptyState: 'kanban',
        ...(this.isWeb &&
          this.permissions.canEditProject && {
            emptyStateActions: [{ text: 'NEWBOARD', handler: () => this.onCreateBoard() }],
          }),
        displayType: 'card-list',
      };
    }
    // The backlog is shown by its own component and needs no settings here. Finished cards need a
    // board.
    if (!boardId || (tab !== 'board' && tab !== 'history')) return undefined;
    const cards = {
      collectionName: 'missiondatas',
      subQuery: this.kanbans.cardsQuery(boardId, tab === 'board' ? 'board' : 'finished'),
    };
    return tab === 'board'
      ? {
          ...cards,
          displayType: 'kanban',
          suffix: '',
          showSearch: true,
          campaignFields: this.boardFields(),
          sorts: [{ colId: '_ect', sort: 'asc' }],
          hideEmptyState: true,
          disableLoadingAnimation: true,
        }
      : {
          ...cards,
          displayType: 'card-list',
          showSearch: true,
          secondaryActions: this.historyActions as GridSettings['secondaryActions'],
        };
  }

  protected onRowSelected(row: Row): void {
    // Goes by the collection and not by the tab, since the board tab can show boards as well as
    // cards.
    if (this.settings()?.collectionName === 'missiondescriptions') void this.onBoardSelected(row as Board);
    else void this.openCard(row as KanbanCard);
  }
}
