/**
 * Records as cards in columns. Cards can be moved between columns, and columns can be sorted, by finger, mouse or arrow
 * keys. The board only changes copies: the page stores each change, and sets the new board.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/cards/zux-entity';
import '@design-system/foundation/components/zux-icon';
import { cssColor } from '@design-system/foundation/fields/choices';
import { menuEntry } from '@helpers/actions';
import { readAuthentication, readSession } from '@helpers/host-bridge';
import { getAtPath, isEmptyValue } from '@helpers/objects';
import { onPressKey } from '@helpers/press-key';
import { type SortMove, makeSortable } from '@helpers/sortable';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-tag';
import type { FormField, Workflow } from '@models/form-definition/definition';
import type { CustomModel } from '@design-system/cards/entries/custom-model-entry';
import { textOf } from '@design-system/cards/entries/record-parts';
import type { GridItem } from '../state/grid-types';
import { type BoardColumn, type StoredColumn, CardOrder, arrangeCards, keyOf } from './board-columns';
import { kanbanStyles } from './zux-kanban.styles';

/**
 * Sections are positions of columns on the board, items are positions of cards within them.
 * itemIndexTo counts after the card was taken out: in x, y, z, moving x one place down gives from
 * 0 and to 1. itemId is read from the card's element, so it is a string even if the record's id is
 * not.
 */
export interface KanbanCardUpdate {
  sectionIndexFrom: number;
  sectionIndexTo: number;
  itemIndexFrom: number;
  itemIndexTo: number;
  itemId: string;
  /** The new column of the card. */
  column: BoardColumn;
}

type MenuEntry = [text: string, icon: string, handler: () => unknown];

/** How many cards of a column are drawn at first, and how many more each time that the last one comes into view. */
const CARDS_AT_ONCE = 20;

/**
 * The properties are the input, and willUpdate arranges them into the private board, from which
 * the columns and cards are drawn. After each update, updated() attaches sorting and the observer
 * to the new elements. A drop replaces the board at once and tells the page, without touching the
 * records. The moved state lasts until one of the arranging properties is set again, for example
 * by new items from the page; then everything is arranged anew.
 */
@customElement('zux-kanban')
export class ZuxKanbanComponent extends ZuxElement {
  /**
   * Leaving the page ends the sorters and the observer, and only updated() sets them up again, so
   * the board needs an update when it comes back.
   */
  static override redrawsOnReturn = true;
  static override styles = [baseStyles, kanbanStyles];

  @property({ attribute: false }) columns?: StoredColumn[] | null;
  @property({ attribute: false }) workflow?: Workflow | null;
  @property({ type: Boolean }) readonly = false;
  @property({ attribute: false }) boardFields?: FormField[] | null;
  /**
   * If set, the columns are the answers to this field. Cards can still be moved between them, but
   * columns can't be added, sorted or edited.
   */
  @property() columnField?: string | null;
  @property({ attribute: false }) items?: GridItem[] | null;
  @property() displaySize?: string;
  /**
   * Added to a field's name to get the path of its answer in a card: 'size' with '.value' reads
   * size.value.
   */
  @property() suffix = '';
  @property() entityType?: string;
  /** The dataset to which the records belong. Its cards look as in the dataset's list, and can't be moved to a backlog. */
  @property({ attribute: false }) customModel?: CustomModel | null;
  /** The ids of cards on which other people are working. */
  @property({ attribute: false }) lockedIds?: readonly string[] | null;

  /** For screen readers: the new place of a card that was just moved. */
  private told = '';
  /**
   * What is drawn now. For each column, item holds the cards and itemsOrder their ids. A move puts
   * a new array here and does not change the old one.
   */
  private board: BoardColumn[] = [];
  /** The order of cards is not stored in the records, so it is kept only as long as the board exists. */
  private readonly byHand = new CardOrder();
  /** For each column, how many cards are drawn. */
  private drawn: number[] = [];
  /**
   * The last number of cards by the key of the column, not by its position, so that sorting
   * columns does not look like a change of their numbers.
   */
  private readonly counts = new Map<string, number>();
  private sorters: { list: Element; destroy(): void }[] = [];
  /** Set while something is dragged. Nothing is drawn meanwhile, as others may change the board. */
  private dragging?: Promise<void>;
  private drop = (): void => undefined;
  /**
   * The margin draws the next cards while the end of a column is still up to 400px out of view.
   */
  private readonly seen = new IntersectionObserver((entries) => this.drawMore(entries), { rootMargin: '400px' });

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // If the board is removed in the middle of a drag, an update may be waiting for its end. This
    // lets it go on even if onEnd is not called any more.
    this.drop();
    this.seen.disconnect();
    this.stopSorting();
  }

  protected override scheduleUpdate(): void | Promise<unknown> {
    // Lit awaits the promise, and changes made meanwhile join the same waiting update. Because the
    // elements stay as they were when the drag began, the positions reported by a drop still fit
    // this.board.
    return this.dragging ? this.dragging.then(() => super.scheduleUpdate()) : super.scheduleUpdate();
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    const isArranged = ['columns', 'workflow', 'boardFields', 'columnField', 'items', 'suffix'].some((name) => changed.has(name));
    // Updates for 'board' or 'drawn' are named and so don't come in here, which keeps a card where
    // it was just dropped. An update that names no change arranges everything again.
    if (isArranged || !changed.size) this.board = this.byHand.apply(arrangeCards(this));
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    this.followSorting();
    // Observing anew makes the observer report each marker again. Without the disconnect, a marker
    // that is still in view after more cards were drawn would not be reported, and the column
    // would stop growing.
    this.seen.disconnect();
    for (const end of this.renderRoot.querySelectorAll('.more-cards')) this.seen.observe(end);
    this.renderRoot.querySelectorAll('.count').forEach((element, at) => this.animateCount(element, this.board[at]));
  }

  protected override render() {
    const isOpen = !this.readonly && !this.columnField;
    return html`
      <div class="told" role="status">${this.told}</div>
      <div class="board">
        ${repeat(this.board, keyOf, (column, at) => this.renderColumn(column, at, isOpen))}
        ${
          isOpen
            ? html`
                <button class="add-column" @click=${this.addColumn}>
                  <zux-icon name="plus" size="small"></zux-icon>
                  ${translateKey('ADDNEWBOARD')}
                </button>
              `
            : nothing
        }
      </div>
    `;
  }

  private renderColumn(column: BoardColumn, at: number, isOpen: boolean) {
    const { title, item } = column;
    // The heading shows the full number, but only the first cards are drawn. With 45 cards, 20 are
    // drawn, then 40, then all 45, and the marker at the end is left out.
    const cards = item.slice(0, this.drawn[at] ?? CARDS_AT_ONCE);
    return html`
      <section class="kanban-board" aria-label=${title}>
        <header
          class=${isOpen ? 'grip' : ''}
          role=${isOpen ? 'group' : nothing}
          tabindex=${isOpen ? 0 : nothing}
          aria-label=${isOpen ? translateKey('MOVEWITHARROWS', { title }) : nothing}
        >
          <i class="dot" style="--color:${cssColor(column.color) ?? 'var(--stable)'}"></i>
          <h2><bdi>${title}</bdi></h2>
          <span class="count">${item.length}</span>
          ${
            this.readonly
              ? nothing
              : html`
                  <button aria-label=${translateKey('ADD')} @click=${() => this.emit('cardAdded', column)}>
                    <zux-icon name="plus" size="small" color="app-color"></zux-icon>
                  </button>
                `
          }
          ${isOpen ? this.renderMore((event) => this.showColumnMenu(event, column)) : nothing}
        </header>
        <div class="cards">
          ${repeat(
            cards,
            ({ _id }) => String(_id),
            (card) => this.renderCard(card),
          )}
          ${
            cards.length < item.length
              ? html`
                  <i class="more-cards" data-column=${at}></i>
                `
              : nothing
          }
        </div>
      </section>
    `;
  }

  /**
   * The id of the element matters beyond the look: after a drop it is sent as itemId. Click and
   * key share one handler, so both tell the same event.
   */
  private renderCard(card: GridItem) {
    const isLocked = this.lockedIds?.includes(card._id);
    const select = (): unknown => this.emit('cardSelected', card);
    return html`
      <div
        class="item-container ${isLocked ? 'locked' : ''}"
        id=${card._id}
        role="group"
        tabindex="0"
        aria-label=${textOf(card['title']) || nothing}
        aria-description=${translateKey('CARDKEYS')}
        @click=${select}
        @keydown=${onPressKey(select)}
      >
        <zux-entity
          .displayType=${this.customModel ? 'card-list' : 'card-kanban'}
          .entityType=${this.entityType}
          .customModel=${this.customModel}
          .item=${card}
        ></zux-entity>
        ${this.renderFields(card)}
        ${
          isLocked
            ? html`
                <zux-tag class="lock" color="app-color">
                  <zux-icon slot="start" name="edit" size="extra-small"></zux-icon>
                  ${translateKey('BEINGEDITED')}
                </zux-tag>
              `
            : nothing
        }
        ${this.readonly || !isOwn(card) ? nothing : this.renderTools(card)}
      </div>
    `;
  }

  private renderTools(card: GridItem) {
    const finish = (event: Event): void => {
      // The tools lie inside the card, whose own click would otherwise select it as well.
      event.stopPropagation();
      this.emit('cardFinished', card);
    };
    return html`
      <div class="tools">
        ${
          this.customModel
            ? nothing
            : html`
                <button aria-label=${translateKey('FINISH')} @click=${finish}>
                  <zux-icon name="check" size="small"></zux-icon>
                </button>
              `
        }
        ${this.renderMore((event) => this.showCardMenu(event, card))}
      </div>
    `;
  }

  private renderMore(open: (event: Event) => unknown) {
    return html`
      <button class="more" aria-label=${translateKey('MORE')} @click=${open}>
        <zux-icon name="more" size="small"></zux-icon>
      </button>
    `;
  }

  /** Large cards also show the answers that the form marks for cards. */
  private renderFields(card: GridItem) {
    const isTold = ({ name, showInCard }: FormField): boolean =>
      !!showInCard && !isEmptyValue(getAtPath(card, `${name}${this.suffix}`));
    const fields = this.displaySize === 'large' ? (this.boardFields ?? []).filter(isTold) : [];
    // Without this, a card with nothing to show would still get the wrapper and its margin.
    if (!fields.length) return nothing;
    return html`
      <div class="fields">
        ${lateElement('zux-form-dynamic', {
          slides: [{ items: fields }],
          data: card,
          suffix: this.suffix,
          forceReadonly: true,
          scrollable: false,
          showRecap: false,
        })}
      </div>
    `;
  }

  private readonly addColumn = (event: Event): void => {
    event.stopPropagation();
    this.emit('columnAdded');
  };

  private showColumnMenu(event: Event, column: BoardColumn): void {
    this.showMenu(event, [
      ['ZUVEXAEDIT', 'edit', () => this.emit('columnsEdited', column)],
      ['DUPLICATE', 'copy', () => this.emit('columnsDuplicated', column)],
      ['DELETE', 'delete', () => this.emit('columnsDeleted', column)],
    ]);
  }

  private showCardMenu(event: Event, card: GridItem): void {
    this.showMenu(event, [
      ...(this.customModel ? [] : [['BACKLOG', 'archive', () => this.emit('cardArchived', card)] as MenuEntry]),
      ['DELETE', 'delete', () => this.emit('cardDeleted', card)],
    ]);
  }

  private showMenu(event: Event, entries: MenuEntry[]): void {
    // The menu's button lies in a card or a heading. Without this, opening the menu of a card
    // would also select the card.
    event.stopPropagation();
    const buttons = entries.map(([text, icon, handler]) => menuEntry(text, icon, handler));
    // The button is read from currentTarget right here, as the browser clears it once the event
    // has been handled.
    void openActionSheet(buttons, '', {}, event.currentTarget as Element, event, 'below');
  }

  private drawMore(entries: IntersectionObserverEntry[]): void {
    const visible = entries.filter(({ isIntersecting }) => isIntersecting);
    for (const { target } of visible) {
      const at = Number((target as HTMLElement).dataset['column']);
      // The first time nothing is stored for the column, so 20 + 20 = 40 cards are drawn, the next
      // time 60. A number above the length does no harm, as slice stops at the end.
      this.drawn[at] = (this.drawn[at] ?? CARDS_AT_ONCE) + CARDS_AT_ONCE;
    }
    // The name keeps this update from arranging the cards again, which would undo a move that the
    // page has not sent back yet.
    if (visible.length) this.requestUpdate('drawn');
  }

  /** When the number of cards changes, the new number moves in from the top or the bottom. */
  private animateCount(element: Element, column: BoardColumn): void {
    const key = keyOf(column);
    const [former, now] = [this.counts.get(key), column.item.length];
    this.counts.set(key, now);
    // The number is stored before this check, so a column's first appearance and a change without
    // animation still count as the former number next time. Going from 3 to 4, the number rises
    // from below; from 4 to 3, it comes down from above.
    if (former === undefined || former === now || animationsDisabled()) return;
    element.animate([{ opacity: 0, transform: `translateY(${now > former ? 60 : -60}%)` }, {}], {
      duration: 250,
      easing: 'ease-out',
    });
  }

  // Dragging

  private followSorting(): void {
    const lists = this.readonly ? [] : [...this.renderRoot.querySelectorAll<HTMLElement>('.cards')];
    const board = this.columnField ? null : this.renderRoot.querySelector<HTMLElement>('.board');
    // The board itself is sorted only if its columns can be moved. Two columns then give three
    // sorters, the board's first. A read-only board has no lists and so gets none at all.
    const wanted = lists.length && board ? [board, ...lists] : lists;
    // Most updates leave the elements alone, and then the sorters stay. They are compared in
    // order, so moved columns give new sorters. The drop of a card relies on this, as it takes a
    // list's place among the sorters for the column's index.
    if (wanted.length === this.sorters.length && wanted.every((list, at) => list === this.sorters[at].list)) return;
    this.stopSorting();
    this.sorters = wanted.map((list) => ({
      list,
      ...makeSortable(list, { ...(list === board ? this.columnSorting : this.cardSorting), ...this.holding }),
    }));
  }

  private stopSorting(): void {
    for (const sorter of this.sorters) sorter.destroy();
    this.sorters = [];
  }

  private readonly holding = {
    onStart: () => {
      // Each drag gets its own promise, which drop() settles. The field is cleared first, so that
      // later updates no longer wait.
      this.dragging = new Promise((resolve) => {
        this.drop = () => {
          this.dragging = undefined;
          resolve();
        };
      });
    },
    // Calls the field at the time of the event, since onStart replaces drop for each drag.
    onEnd: () => this.drop(),
  };

  private readonly columnSorting = {
    draggable: '.kanban-board',
    handle: 'header',
    onDrop: ({ indexFrom, indexTo }: SortMove) => {
      const board = [...this.board];
      // The inner splice runs first, so indexTo counts without the moved column. Taking index 2 of
      // a, b, c to 0 leaves a, b and then gives c, a, b.
      board.splice(indexTo, 0, ...board.splice(indexFrom, 1));
      this.arrange(board);
    },
  };

  /**
   * The shared group lets cards pass from one column's list to another's. With restFirst, a finger
   * has to rest before it takes a card, so that a swipe across the cards can scroll.
   */
  private readonly cardSorting = {
    draggable: '.item-container',
    group: 'items',
    restFirst: true,
    onDrop: ({ element, from, to, indexFrom, indexTo }: SortMove) => {
      const lists = this.sorters.map(({ list }) => list).filter((list) => list.matches('.cards'));
      const [sectionIndexFrom, sectionIndexTo] = [lists.indexOf(from), lists.indexOf(to)];
      // The card was dropped on another board.
      if (sectionIndexTo < 0) return;
      const card: GridItem = this.board[sectionIndexFrom].item[indexFrom];
      const cards = this.board.map(({ item }) => [...item]);
      // The card is taken out before it is put in, as both may concern the same column: x from 0
      // to 1 in x, y, z leaves y, z and gives y, x, z. The lists are copies, so the former board
      // stays intact.
      cards[sectionIndexFrom].splice(indexFrom, 1);
      cards[sectionIndexTo].splice(indexTo, 0, card);
      this.arrange(
        this.board.map((column, at) => ({ ...column, item: cards[at], itemsOrder: cards[at].map(({ _id }) => String(_id)) })),
      );
      // Read only after arrange(), which has replaced the board; the former column would lack the
      // card and its new order.
      const column = this.board[sectionIndexTo];
      this.told = translateKey('CARDMOVED', { column: column.title, place: indexTo + 1, total: column.item.length });
      // Keeps the order of the column that got the card, for the next time that cards are
      // arranged. Taking a card away does not change the order of those left behind.
      this.byHand.keep(column);
      const places = { sectionIndexFrom, sectionIndexTo, itemIndexFrom: indexFrom, itemIndexTo: indexTo };
      this.emit<KanbanCardUpdate>('cardUpdated', { ...places, itemId: element.id, column });
    },
  };

  private arrange(board: BoardColumn[]): void {
    this.board = board;
    // The update must be named. With no name nothing would count as changed, willUpdate would
    // arrange the old items again, and the move would be lost.
    this.requestUpdate('board');
    this.emit('columnsChanged', board);
  }
}

interface Rights {
  isAdmin?(): boolean;
}

/** Whether the user can delete the card: he made it, it is assigned to him, or he is an administrator. */
function isOwn(card: GridItem): boolean {
  const userId = readSession<{ userId?: string }>()?.userId;
  const { creatorRef } = (card.mission ?? {}) as { creatorRef?: string };
  // The test of userId is needed: without a session it is undefined, and so is the userRef of a
  // card that is assigned to nobody, so the two would match. If the authentication is missing or
  // has no isAdmin, the user does not count as an administrator.
  return (!!userId && [card.userRef, creatorRef].includes(userId)) || readAuthentication<Rights>()?.isAdmin?.() === true;
}
