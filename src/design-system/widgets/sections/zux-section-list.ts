/** Titled sections with items, which can be sorted, folded, filtered and ticked. The page gets events about that, and saves the changes. */
import { menuEntry } from '@helpers/actions';
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { classMap } from 'lit/directives/class-map.js';
import { guard } from 'lit/directives/guard.js';
import { ref } from 'lit/directives/ref.js';
import { repeat } from 'lit/directives/repeat.js';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import '../../foundation/fields/zux-form-checkbox';
import '../../foundation/fields/zux-form-input';
import { generateUniqueId } from '@helpers/ids';
import { onPressKey } from '@helpers/press-key';
import { type SortMove, type SortOptions, makeSortable } from '@helpers/sortable';
import { plainText } from '@helpers/plain-text';
import { translateStoredText } from '@helpers/text';
import { words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import type { ContextMenuButton } from '../../foundation/overlays/overlay-options';
import { showRename } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { type Given, type Raising, ZuxElement } from '../../foundation/zux-element';
import { itemKey, itemKeys } from '../lists/item-keys';
import '../lists/zux-avatars';
import '../overlays/zux-context-menu';
import '../zux-tooltip';
import '../zux-truncate';
import { countText } from './count-text';
import { type Section, type SectionItem, type SectionItemAction, type SectionItemMove, itemMatches } from './section-list-types';
import { sectionListStyles } from './zux-section-list.styles';

/** The list has a search field from this number of items on. */
const SEARCHED_FROM = 10;

/** Sections are recognised by `uid` and items by `_id`, so the page can set new objects for the same records. */
@customElement('zux-section-list')
export class ZuxSectionList extends ZuxElement {
  /**
   * `disconnectedCallback` ends all sorting and only `updated` starts it again, so an element that
   * comes back to the page needs an update.
   */
  static override redrawsOnReturn = true;
  static override styles = [baseStyles, sectionListStyles];

  /** Moving sections or items changes this array itself. */
  @property({ attribute: false }) sections: Section[] = [];
  /** The text keys of the titles above the columns. */
  @property({ attribute: false }) headers: string[] = [];
  /**
   * Each `text` is a key, and each `handler` gets the item of its row. Rows compare this array by
   * identity, so set a new array rather than changing the old one.
   */
  @property({ attribute: false }) itemActions: SectionItemAction[] = [];
  /** The kind of items that are counted: "lessons", "users". */
  @property() countSuffix = '';
  @property() icon?: string;
  @property({ type: Boolean }) disableSortable = false;
  @property({ type: Boolean }) disableBatchActions = false;
  /**
   * Stops sorting, renaming and deleting. Ticks and `itemActions` don't depend on it.
   */
  @property({ type: Boolean }) isReadonly = false;
  /**
   * Ticks need this role. If none of the three roles is set, sections can still be renamed and
   * deleted; a publisher or viewer who is not also the owner can't do that.
   */
  @property({ type: Boolean }) isOwner = false;
  @property({ type: Boolean }) isPublisher = false;
  @property({ type: Boolean }) isViewer = false;
  /**
   * Compared by key, so the page may pass copies of the items. Each change sets a new array
   * instead of adding to this one.
   */
  @property({ attribute: false }) selectedItems: SectionItem[] = [];

  @state() private filter = '';
  /**
   * The keys of folded sections. The set is replaced on every change, because Lit compares by
   * identity and would miss a change within it.
   */
  @state() private closed: ReadonlySet<string> = new Set();
  /**
   * One sorter for each list element that is sortable now; `followSorting` fills the map and
   * `stopSorting` empties it.
   */
  private readonly sorting = new Map<HTMLElement, { destroy(): void }>();
  /** Items can't be dragged into other elements of this kind. */
  private readonly group = generateUniqueId();

  /** Shows the new title of a section; called when it has been saved. */
  renameSection(index: number, title: string): void {
    // The index is the place in the current order, after any moves; one without a section is
    // ignored. The title changes within the object, which Lit doesn't notice, hence the request
    // for an update.
    if (this.sections[index]) this.sections[index].title = title;
    this.requestUpdate();
  }

  /** Shows only sections and items that contain the text. */
  async filterSections(text = ''): Promise<void> {
    this.filter = text;
    // Callers that wait for this find the result already drawn.
    await this.updateComplete;
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // `stopSorting` deletes from the map during the loop, which a JavaScript `Map` allows: the
    // remaining keys are still visited.
    for (const list of this.sorting.keys()) this.stopSorting(list);
  }

  /** A focused row keeps the focus when it moves to another place. */
  protected override update(changed: PropertyValues): void {
    // Has to be read before drawing: `repeat` moves a row by inserting its element elsewhere, and
    // the browser then drops the focus.
    const focused = this.shadowRoot?.activeElement as HTMLElement | null | undefined;
    super.update(changed);
    // A row that was removed is no longer connected and gets no focus. `preventScroll` keeps the
    // page from jumping after the moved row.
    if (focused?.isConnected && this.shadowRoot?.activeElement !== focused) focused.focus({ preventScroll: true });
  }

  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    // Runs after drawing, as it looks for the list elements in the shadow root.
    this.followSorting();
  }

  /** Whether an item contains the text that is searched for. */
  private get isShown(): (item: SectionItem) => boolean {
    // The search text is prepared once, and the returned function then tests many items with it.
    // If nothing remains of the text, every item passes.
    const wanted = plainText(this.filter);
    return (item) => !wanted || itemMatches(item, wanted);
  }

  protected override render() {
    // True whenever there is no filter, so a list without sections doesn't claim that a search
    // found nothing.
    const hasFound = !this.filter || this.sections?.some(({ items }) => items?.some(this.isShown));
    // A section without `uid` is known by its title. The same keys serve `repeat` and the set of
    // folded sections.
    const keys = itemKeys((this.sections ?? []).map(({ uid, title }) => uid ?? title));
    return html`
      ${this.renderSearch()}
      ${
        this.headers?.length
          ? html`
              <div class="headers">
                ${this.headers.map(
                  (header) => html`
                    <span>${translateKey(header)}</span>
                  `,
                )}
              </div>
            `
          : nothing
      }
      ${
        hasFound
          ? nothing
          : html`
              <p class="nothing" role="status">${translateKey('NORESULTS')}</p>
            `
      }
      <div class="sections">
        ${repeat(
          this.sections ?? [],
          (_section, index) => keys[index],
          (section, index) => this.renderSection(section, keys[index]),
        )}
      </div>
    `;
  }

  private renderSearch() {
    const total = (this.sections ?? []).reduce((sum, { items }) => sum + (items?.length ?? 0), 0);
    // The total counts all items, not just those found. A filter keeps the field in place even
    // below the limit: with 4 items and a filter set through `filterSections`, the user can still
    // clear it.
    if (total < SEARCHED_FROM && !this.filter) return nothing;
    const onInput = (event: CustomEvent<string | null>): void => {
      // The event belongs to the field within; the page should hear only the events of the list.
      event.stopPropagation();
      // An emptied field may send `null`, which becomes `undefined` here and so the default `''`,
      // which ends the search.
      void this.filterSections(event.detail?.trim());
    };
    return html`
      <zux-form-input
        class="search"
        size="medium"
        icon-prefix="search"
        placeholder=${translateKey('SEARCH')}
        .value=${this.filter}
        @inputChanged=${onInput}
      ></zux-form-input>
    `;
  }

  /**
   * Decides both whether grips are drawn and whether sorters are started, so the two always agree.
   */
  private get canSort(): boolean {
    return !this.disableSortable && !this.isReadonly;
  }

  private renderSection(section: Section, key: string) {
    const items = section.items ?? [];
    const keys = itemKeys(items);
    const { isShown } = this;
    // What is found is shown, also in a folded section.
    const isClosed = !this.filter && this.closed.has(key);
    // `sortable` is the class by which the sorter picks sections, and it follows the same test as
    // `moveSection`, which translates the indexes. A section is judged by its items alone: during
    // a search, one without items is hidden too. Hidden sections stay in the DOM.
    const classes = {
      section: true,
      sortable: section.isSortable !== false,
      closed: isClosed,
      hidden: Boolean(this.filter) && !items.some(isShown),
    };
    // The section object receives its own element, and `undefined` once that is taken out. Rows of
    // a folded section remain in the DOM, so `inert` is needed to keep them out of reach of the
    // keyboard.
    return html`
      <section class=${classMap(classes)} ${ref((element) => (section.el = element))}>
        <div class="title-row">
          ${
            this.icon
              ? html`
                  <zux-icon name=${this.icon} color="text-color-to-light-60"></zux-icon>
                `
              : nothing
          }
          <h3>${translateStoredText(section.title)}</h3>
          <span class="count">${this.countSuffix ? countText(items.length, this.countSuffix.toUpperCase()) : items.length}</span>
          ${this.canSort && section.isSortable !== false ? this.renderGrip(section.title) : nothing}
          ${this.renderSectionMenu(section)}
          <button class="fold" aria-expanded=${!isClosed} aria-label=${translateKey('EXPAND')} @click=${() => this.fold(key)}>
            <zux-icon name="arrow-up" size="small" color="text-color-to-light-60"></zux-icon>
          </button>
        </div>
        <div class="fold-frame" ?inert=${isClosed}>
          <div class="items">
            ${repeat(
              items,
              (_item, index) => keys[index],
              (item) => this.renderRow(item, isShown(item)),
            )}
          </div>
        </div>
      </section>
    `;
  }

  private renderGrip(title?: string) {
    return html`
      <span
        class="draggable"
        role="button"
        tabindex="0"
        aria-label=${translateKey('MOVEWITHARROWS', { title: words(translateStoredText(title ?? '')) })}
      >
        <zux-icon name="draggable" color="text-color"></zux-icon>
      </span>
    `;
  }

  private renderSectionMenu(section: Section) {
    const actions = section.hasActions === false ? [] : this.sectionActions(section);
    // A single action becomes a plain button, and none draws nothing. An owner of a read-only list
    // has only "select all" and gets the button; an owner who may edit has three actions and gets
    // the menu.
    if (actions.length < 2) {
      return actions.map(
        ({ text, icon, handler }) => html`
          <button aria-label=${text ?? nothing} @click=${handler}>
            <zux-icon name=${icon ?? 'more'} color="text-color-to-light-60"></zux-icon>
          </button>
        `,
      );
    }
    return html`
      <zux-context-menu placement="below" .contentButtons=${actions}>
        <zux-icon name="more-circle" color="text-color-to-light-60" role="img" aria-label=${translateKey('MORE')}></zux-icon>
      </zux-context-menu>
    `;
  }

  private sectionActions(section: Section): ContextMenuButton[] {
    const canSelect = this.isOwner && !this.disableBatchActions;
    // The owner's right outweighs the other two roles: owner and viewer together may edit, a
    // viewer alone may not. `isReadonly` outweighs them all.
    const canEdit = !this.isReadonly && (this.isOwner || !(this.isPublisher || this.isViewer));
    return [
      ...(canSelect ? [menuEntry('SELECTALL', 'select-all', () => this.selectAll(section))] : []),
      ...(canEdit
        ? [
            menuEntry('RENAME', 'pen', () => this.rename(section)),
            menuEntry('DELETE', 'delete', () => this.emit('sectionDeleted', section)),
          ]
        : []),
    ];
  }

  /** Draws a row again only if it looks different, as there may be hundreds. */
  private renderRow(item: SectionItem, isShown: boolean) {
    const isSelected = this.selectedItems.some(isSameAs(item));
    const { canSort, itemActions, isOwner, isPublisher, isViewer, disableBatchActions } = this;
    // The fields are listed beside the item because the page may change an item in place. They are
    // compared by identity, so a value changed within `columns` or `user` goes unnoticed until a
    // new array or object is set. The translated text is there to redraw rows when the language
    // changes. A field that is newly drawn in a row belongs in this list as well.
    const seen = [item, item.title, item.text, item.note, item.columns, item.user, isShown, isSelected, translateKey('MORE')];
    const allowed = [canSort, itemActions, isOwner, isPublisher, isViewer, disableBatchActions];
    return guard([...seen, ...allowed], () => this.renderItem(item, isShown, isSelected));
  }

  private renderItem(item: SectionItem, isShown: boolean, isSelected: boolean) {
    // `isSelectable` excludes an item only when it is `false`; a missing value allows the tick.
    // `selectAll` follows the same rule.
    const canSelect = !this.disableBatchActions && this.isOwner && item.isSelectable !== false;
    return html`
      <div class=${classMap({ item: true, selectable: true, selected: isSelected, hidden: !isShown })}>
        ${
          canSelect
            ? html`
                <zux-form-checkbox
                  size="small"
                  aria-label=${translateKey('SELECT')}
                  .value=${isSelected}
                  @inputChanged=${(event: CustomEvent<boolean>) => this.onSelect(event, item)}
                ></zux-form-checkbox>
              `
            : nothing
        }
        <div
          class="body"
          role="button"
          tabindex="0"
          @click=${() => this.emit('itemClicked', item)}
          @keydown=${onPressKey(() => this.emit('itemClicked', item))}
        >
          ${
            item.user
              ? html`
                  <zux-avatars size="small" layout="list" .users=${[item.user]}></zux-avatars>
                `
              : nothing
          }
          ${
            item.title
              ? html`
                  <zux-truncate class="title" content=${translateStoredText(item.title)}></zux-truncate>
                `
              : nothing
          }
          ${
            item.text
              ? html`
                  <zux-truncate class="text">${item.text}</zux-truncate>
                `
              : nothing
          }
          ${
            item.note
              ? html`
                  <span class="text">${item.note}</span>
                `
              : nothing
          }
        </div>
        ${(item.columns ?? []).map(
          ({ icon, color, value }) => html`
            <span class="column" @click=${() => this.emit('itemClicked', item)}>
              ${
                icon
                  ? html`
                      <zux-icon name=${icon} size="small" color=${color ?? 'stable'}></zux-icon>
                    `
                  : nothing
              }
              ${value}
            </span>
          `,
        )}
        ${this.canSort ? this.renderGrip(item.title) : nothing} ${this.renderItemActions(item)}
      </div>
    `;
  }

  private renderItemActions(item: SectionItem) {
    // Lessons show a lock in place of the menu to publishers and viewers who don't own them, even
    // if `itemActions` is empty. The suffix is compared exactly, in lower case.
    if (!this.isOwner && (this.isPublisher || this.isViewer) && this.countSuffix === 'lessons') {
      return html`
        <zux-tooltip class="rights" requestAccess ?isPublisher=${this.isPublisher} clickable>
          <zux-icon name="lock" size="small" color="stable"></zux-icon>
        </zux-tooltip>
      `;
    }
    if (!this.itemActions?.length) return nothing;
    // `visible` is taken out of the copy and wrapped, as it needs the item, which the menu doesn't
    // know. An action without it counts as visible.
    const buttons = this.itemActions.map(({ handler, visible, ...action }) => ({
      ...action,
      text: translateKey(action.text),
      handler: () => handler(item),
      isVisible: () => !visible || visible(item),
    }));
    // Among users, a viewer sees the menu button but can't open it.
    const isOff = this.isViewer && this.countSuffix === 'users';
    return html`
      <zux-context-menu placement="below" .contentButtons=${buttons} ?disabled=${isOff}>
        <zux-button fill="transparent" ?disabled=${isOff} aria-label=${translateKey('MORE')}>
          <zux-icon name="more" size="small" color="stable"></zux-icon>
        </zux-button>
      </zux-context-menu>
    `;
  }

  private fold(key: string): void {
    const closed = new Set(this.closed);
    // `delete` tells whether the key was there, which makes this a switch: from {1}, folding 1
    // gives an empty set, and folding 2 gives {1, 2}.
    if (!closed.delete(key)) closed.add(key);
    this.closed = closed;
  }

  private async rename(section: Section): Promise<void> {
    const shown = translateStoredText(section.title);
    const title = await showRename(translateKey('RENAME'), null, shown);
    // Nothing is sent for an empty answer or an unchanged title; the comparison uses the
    // translated title, as that is what the user saw. The section itself keeps its old title until
    // the page calls `renameSection`.
    if (title && title !== shown) this.emit('sectionRenamed', { uid: section.uid, title });
  }

  private onSelect(event: CustomEvent<boolean>, item: SectionItem): void {
    event.stopPropagation();
    // The item is first removed by its key, then added again if ticked. So a copy of the same
    // record replaces the older one and never stands in the selection twice.
    const others = this.selectedItems.filter((other) => !isSameAs(item)(other));
    this.select(event.detail ? [...others, item] : others);
  }

  private selectAll({ items = [] }: Section): void {
    const { isShown } = this;
    // During a search only the items found are added. Earlier ticks stay, also those in other
    // sections: with one of three items ticked, the other two are appended.
    const added = items.filter(
      (item) => isShown(item) && item.isSelectable !== false && !this.selectedItems.some(isSameAs(item)),
    );
    this.select([...this.selectedItems, ...added]);
  }

  private select(items: SectionItem[]): void {
    // The list updates its own selection without waiting for the page, which receives the same
    // array in the event.
    this.selectedItems = items;
    this.emit('selectedItemsChanged', items);
  }

  /** Makes the lists of new sections sortable. While a filter is set, nothing can be sorted. */
  private followSorting(): void {
    const isOn = this.canSort && !this.filter;
    const lists = isOn ? Array.from(this.renderRoot.querySelectorAll<HTMLElement>('.sections, .items')) : [];
    // Lists that have left the DOM lose their sorter, and all of them do when sorting is off,
    // since `lists` is then empty.
    for (const list of this.sorting.keys()) if (!lists.includes(list)) this.stopSorting(list);
    // A list that already has a sorter keeps it, so its options are made only once and not after
    // each drawing.
    for (const list of lists) if (!this.sorting.has(list)) this.sorting.set(list, makeSortable(list, this.sortOptions(list)));
  }

  private sortOptions(list: HTMLElement): SortOptions {
    const shared = { handle: '.draggable', onMove: () => void this.emit('autoscroll') };
    // Item lists share a group, so a row can move from one section to another. The outer list has
    // none, and its sections only change their order.
    return list.matches('.items')
      ? { ...shared, draggable: '.item', group: this.group, onDrop: (move) => this.moveItem(move) }
      : { ...shared, draggable: '.section.sortable', onDrop: (move) => this.moveSection(move) };
  }

  private stopSorting(list: HTMLElement): void {
    this.sorting.get(list)?.destroy();
    this.sorting.delete(list);
  }

  private moveSection({ indexFrom, indexTo }: SortMove): void {
    // `indexFrom` and `indexTo` count only sections that can be moved.
    const sortable = this.sections.filter(({ isSortable }) => isSortable !== false);
    // With a fixed section A before B and C, moving C in front of B arrives as 1 to 0. Among the
    // movable sections these are C and B, so the places in `sections` are 2 and 1, and the event
    // carries those.
    const [from, to] = [indexFrom, indexTo].map((index) => this.sections.indexOf(sortable[index]));
    // The inner `splice` runs first, so `to` is the place after removal: moving B from 1 to 2 in
    // A, B, C leaves A, C and then gives A, C, B.
    this.sections.splice(to, 0, ...this.sections.splice(from, 1));
    this.requestUpdate();
    this.emit('sectionOrderChanged', { indexFrom: from, indexTo: to });
  }

  private moveItem({ from, to, indexFrom, indexTo }: SortMove): void {
    const frames = Array.from(this.renderRoot.querySelectorAll('.items'));
    // Each section draws exactly one `.items`, even when it is folded or empty, so the position of
    // a frame is also the index of its section. Leaving a frame out would assign rows to the wrong
    // section.
    const [sectionFrom, sectionTo] = [from, to].map((frame) => this.sections[frames.indexOf(frame)]);
    const [item] = sectionFrom.items?.splice(indexFrom, 1) ?? [];
    // Removal comes first here too: in a, b, c, a move from 0 to 2 within one section gives b, c,
    // a. A section that had no array of items gets one.
    (sectionTo.items ??= []).splice(indexTo, 0, item);
    this.requestUpdate();
    this.emit<SectionItemMove>('itemOrderChanged', { item, sectionFrom, sectionTo, indexFrom, indexTo });
  }
}

/**
 * Takes the items one after the other, so that `isSameAs(item)` can be passed straight to `some`.
 * Two objects with the same key count as one item.
 */
const isSameAs =
  (item: SectionItem) =>
  (other: SectionItem): boolean =>
    itemKey(other) === itemKey(item);

declare global {
  interface HTMLElementTagNameMap {
    'zux-section-list': Raising<
      ZuxSectionList,
      {
        itemClicked: Given;
        itemOrderChanged?: SectionItemMove;
        sectionDeleted?: Given;
        /**
         * Both indexes are places in the whole of `sections`, including those that can't be moved.
         */
        sectionOrderChanged?: { indexFrom: number; indexTo: number };
        sectionRenamed?: { uid: string; title: string };
        /**
         * The whole selection after the change, not only what was added or removed.
         */
        selectedItemsChanged?: Given[];
      }
    >;
  }
}
