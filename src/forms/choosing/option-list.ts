/**
 * A list of options, drawn within the element that uses it. Options are chosen by touch, mouse or keyboard, with the focus on
 * the list as a whole. Of a long list only a part is drawn: more follows while the list is scrolled, or with a button where
 * the page scrolls.
 *
 *     private readonly list = new OptionList<string>(this);
 *     this.list.render({ items, selection, titleOf, choose: (item) => …, label: 'Days' });
 */
import { type LitElement, type ReactiveController, html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-icon';
import type { Selection } from '@helpers/selection';
import { plainText } from '@helpers/plain-text';
import { translateKey } from '@helpers/texts';

export interface OptionListContent<Item> {
  items: readonly Item[];
  selection: Selection;
  titleOf(item: Item): string;
  choose(item: Item): unknown;
  /** The name of the list for screen readers. */
  label?: string | null;
  description?: string | null;
  /** Draws the content of an option, when it is more than its title. */
  renderOption?(item: Item, isSelected: boolean): unknown;
  /** The value that stands for an option in the selection, when it is not the option itself. */
  keyOf?(item: Item): unknown;
  /** The heading of the group to which an option belongs; shown above the first option of each group. */
  groupOf?(item: Item): string | undefined;
  /** The colour of a chosen option, in place of the tenant's colour. */
  colorOf?(item: Item): string | undefined;
  /** "list" by default. Other looks need styles of their own. */
  look?: string;
  /** The list has a fixed height and scrolls by itself. */
  scrolls?: boolean;
  /** The items are the result of a search elsewhere, so the list does not search them again. */
  isFound?: boolean;
  /** A search elsewhere runs: the items are those from before it, so Enter in the search field chooses none of them. */
  isSearching?: boolean;
  /** Called when the end of the list has come into view. */
  reachedEnd?(): void;
  disabled?: boolean;
  required?: boolean;
  invalid?: boolean;
}

interface SearchOptions {
  placeholder?: string;
  inputMode?: 'numeric';
  /** Gets the search text; then the list does not search the titles itself. */
  onInput?(text: string): void;
  /** Called for Enter when no option was chosen with it. */
  onEnter?(): void;
}

/** How many options are drawn at first, and how many are added each time. */
const FIRST = 20;
const MORE = 40;
/** How many options of a long list are drawn when the page scrolls, so that the next question stays within reach. */
const FIRST_OF_LONG = 10;
/** How many options are drawn above the one at which the list opens. */
const ABOVE = 4;
/** More options are drawn when the end of the drawn ones is this near, in pixels. */
const EDGE = 200;
const PAGE = 8;
/** Letters that are typed within this many milliseconds search for the same option. */
const TYPING_PAUSE = 700;

export class OptionList<Item = unknown> implements ReactiveController {
  private content?: OptionListContent<Item>;
  private text = '';
  /** The search text and the items from which `shown` was computed. */
  private shownFor?: { text: string; items: readonly Item[] };
  private shown: readonly Item[] = [];
  /** The range of `shown` that is drawn. */
  private from = 0;
  private to = 0;
  /** The index of the option that was reached with the keyboard. */
  private active = -1;
  private typed = { text: '', at: 0 };
  /** The height of the list before options were added above the visible ones. */
  private heightBefore?: number;
  /** The index of the option that is scrolled into the middle once it is drawn. */
  private centered = -1;

  constructor(private readonly host: LitElement) {
    host.addController(this);
  }

  get searchText(): string {
    return this.text;
  }

  get isEmpty(): boolean {
    return this.shown.length === 0;
  }

  /** Shows only the options whose title contains every word of the text. */
  search(text: string): void {
    this.text = text;
    this.host.requestUpdate();
  }

  /** Draws the part of the list around an option, and scrolls there. */
  show(index: number): void {
    this.active = index;
    this.host.requestUpdate();
    if (index < this.from || index >= this.to) return this.drawAround(index);
    void this.host.updateComplete.then(() => this.element?.querySelector('.active')?.scrollIntoView({ block: 'nearest' }));
  }

  render(content: OptionListContent<Item>) {
    this.content = content;
    this.find(content);
    const { disabled, look = 'list', scrolls, selection, required, invalid } = content;
    const drawn = this.drawnIndexes();
    return html`
      <div
        class="options ${look} ${scrolls ? 'scrolling' : ''}"
        role="listbox"
        tabindex=${disabled ? nothing : '0'}
        aria-label=${content.label || nothing}
        aria-description=${content.description || nothing}
        aria-describedby="error"
        aria-multiselectable=${Boolean(selection.rules.multiple)}
        aria-disabled=${Boolean(disabled)}
        aria-required=${Boolean(required)}
        aria-invalid=${Boolean(invalid)}
        aria-activedescendant=${this.activeId ?? nothing}
        @click=${this.onClick}
        @keydown=${this.onKeyDown}
        @focus=${this.onFocus}
        @scroll=${scrolls ? this.onScroll : null}
      >
        ${repeat(
          drawn,
          (index) => index,
          (index) => [this.renderGroup(index, content), this.renderOption(this.shown[index], index, content)],
        )}
      </div>
      ${scrolls ? nothing : this.renderMore()}
    `;
  }

  /** Draws a search field. Its arrow keys and Enter work on the list. */
  renderSearch({ placeholder = translateKey('SEARCH'), inputMode, onInput, onEnter }: SearchOptions = {}) {
    return html`
      <label class="search">
        <zux-icon name="search" size="small"></zux-icon>
        <input
          type="search"
          role="combobox"
          aria-expanded="true"
          aria-activedescendant=${this.activeId ?? nothing}
          placeholder=${placeholder}
          aria-label=${placeholder}
          autocomplete="off"
          enterkeyhint="done"
          inputmode=${inputMode ?? nothing}
          .value=${this.text}
          @input=${({ target }: Event) => {
            const { value } = target as HTMLInputElement;
            if (onInput) onInput(value);
            else this.search(value);
          }}
          @keydown=${(event: KeyboardEvent) => {
            this.onKeyDown(event);
            if (event.key === 'Enter' && !event.defaultPrevented) onEnter?.();
          }}
        />
      </label>
    `;
  }

  hostUpdated(): void {
    const list = this.content?.scrolls ? this.element : null;
    // Lists that do not scroll are skipped first: reading their height would make the browser lay out the whole form for each question.
    if (!list?.clientHeight) return;
    if (this.heightBefore !== undefined) list.scrollTop += list.scrollHeight - this.heightBefore;
    this.heightBefore = undefined;
    const option = this.centered < 0 ? null : list.querySelector<HTMLElement>(`#option-${this.centered}`);
    if (option) list.scrollTop = option.offsetTop - (list.clientHeight - option.offsetHeight) / 2;
    this.centered = -1;
    this.drawAtEdges(list);
  }

  private get element(): HTMLElement | null {
    return this.host.renderRoot.querySelector<HTMLElement>('.options');
  }

  private get activeId(): string | undefined {
    return this.active >= this.from && this.active < this.shown.length && this.active >= 0 ? `option-${this.active}` : undefined;
  }

  private isSelected(item: Item): boolean {
    const { selection, keyOf } = this.content as OptionListContent<Item>;
    return selection.has(keyOf ? keyOf(item) : item);
  }

  /** Finds the options to show, unless items and search text are still the same. */
  private find({ items, titleOf, scrolls, isFound }: OptionListContent<Item>): void {
    const text = isFound ? '' : this.text;
    const before = this.shownFor;
    if (before?.items === items && before.text === text) return;
    const isGrown = before?.text === text && this.to > 0 && before.items[0] === items[0];
    const words = plainText(text).split(/\s+/).filter(Boolean);
    this.shown = words.length
      ? items.filter((item) => {
          const title = plainText(titleOf(item));
          return words.every((word) => title.includes(word));
        })
      : items;
    this.shownFor = { text, items };
    // When items were only added, the list stays where it is.
    if (isGrown) this.to = Math.min(Math.max(this.to, FIRST), this.shown.length);
    else {
      this.active = words.length && this.shown.length ? 0 : -1;
      this.drawAround(scrolls && !words.length ? this.firstSelected() : 0);
    }
  }

  private firstSelected(): number {
    const hasSome = this.content?.selection.entries.length;
    return hasSome
      ? Math.max(
          0,
          this.shown.findIndex((item) => this.isSelected(item)),
        )
      : 0;
  }

  private drawAround(index: number): void {
    const { length } = this.shown;
    const scrolls = this.content?.scrolls;
    // Options in groups are all drawn, because people look through them.
    const isGrouped = length > 0 && Boolean(this.content?.groupOf?.(this.shown[0]));
    const first = isGrouped ? length : scrolls || length <= FIRST ? FIRST : FIRST_OF_LONG;
    this.from = scrolls ? Math.max(0, Math.min(index - ABOVE, length - FIRST)) : 0;
    this.to = Math.min(length, Math.max(this.from + first, index + 1));
    this.centered = index;
  }

  /** The indexes of the drawn options. When the page scrolls, these include chosen options further down. */
  private drawnIndexes(): number[] {
    const indexes = Array.from({ length: this.to - this.from }, (_, offset) => this.from + offset);
    if (this.content?.scrolls || this.to === this.shown.length || !this.content?.selection.entries.length) return indexes;
    for (let index = this.to; index < this.shown.length; index++) if (this.isSelected(this.shown[index])) indexes.push(index);
    return indexes;
  }

  private renderGroup(index: number, { groupOf }: OptionListContent<Item>) {
    const group = groupOf?.(this.shown[index]);
    if (!group || (index && group === groupOf?.(this.shown[index - 1]))) return nothing;
    return html`
      <div class="group" role="presentation">${group}</div>
    `;
  }

  private renderOption(item: Item, index: number, { titleOf, renderOption, colorOf, items, selection }: OptionListContent<Item>) {
    const color = colorOf?.(item);
    const isSelected = this.isSelected(item);
    const isPart = this.shown.length > this.to - this.from;
    return html`
      <div
        id="option-${index}"
        class="option ${isSelected ? 'selected' : ''} ${index === this.active ? 'active' : ''}"
        role="option"
        aria-selected=${isSelected}
        aria-setsize=${isPart ? items.length : nothing}
        aria-posinset=${isPart ? index + 1 : nothing}
        data-index=${index}
        style="--choice-index:${index}${color ? `;--chosen:${color}` : ''}"
      >
        ${
          renderOption?.(item, isSelected) ??
          html`
            <span class="mark ${selection.rules.multiple ? '' : 'round'} ${isSelected ? 'on' : ''}"></span>
            <span class="title">${titleOf(item)}</span>
          `
        }
      </div>
    `;
  }

  private renderMore() {
    const left = this.shown.length - this.to;
    return left > 0
      ? html`
          <button type="button" class="more" @click=${() => this.drawMore()}>
            ${translateKey('SHOWMOREOPTIONS', { smart_count: left, n: left })}
          </button>
        `
      : nothing;
  }

  private drawMore(): void {
    this.to = Math.min(this.shown.length, this.to + MORE);
    this.host.requestUpdate();
  }

  private readonly onScroll = ({ target }: Event): void => this.drawAtEdges(target as HTMLElement);

  private drawAtEdges(list: HTMLElement): void {
    const { scrollTop, scrollHeight, clientHeight } = list;
    if (scrollHeight - clientHeight - scrollTop < EDGE) {
      if (this.to < this.shown.length) this.drawMore();
      else this.content?.reachedEnd?.();
    }
    if (scrollTop >= EDGE || this.from === 0 || this.heightBefore !== undefined) return;
    this.heightBefore = scrollHeight;
    this.from = Math.max(0, this.from - MORE);
    this.host.requestUpdate();
  }

  private readonly onFocus = (): void => {
    if (this.active >= 0 && this.active < this.shown.length) return;
    this.active = this.firstSelected();
    this.host.requestUpdate();
  };

  private readonly onClick = (event: Event): void => {
    const option = (event.target as Element).closest<HTMLElement>('.option');
    if (!option || this.content?.disabled) return;
    this.active = Number(option.dataset['index']);
    this.choose();
  };

  private choose(): void {
    const item = this.shown[this.active];
    if (item === undefined) return;
    void this.content?.choose(item);
    this.host.requestUpdate();
  }

  readonly onKeyDown = (event: KeyboardEvent): void => {
    const { key } = event;
    // The button that enlarges the picture of an option has keys of its own.
    if (event.target instanceof HTMLButtonElement) return;
    if (event.ctrlKey || event.metaKey || event.altKey || this.content?.disabled) return;
    const isTyping = event.target instanceof HTMLInputElement;
    const target = this.targetOf(key, isTyping) ?? (isTyping || key === ' ' ? undefined : this.findTyped(event));
    const choosing = isTyping ? key === 'Enter' && !this.content?.isSearching : key === 'Enter' || key === ' ';
    const chooses = choosing && this.active >= 0;
    if (target === undefined && !chooses) return;
    event.preventDefault();
    if (chooses) this.choose();
    else if (this.shown.length) this.show(Math.max(0, Math.min(target ?? 0, this.shown.length - 1)));
  };

  private targetOf(key: string, isTyping: boolean): number | undefined {
    const next = this.active + 1;
    const last = this.active - 1;
    const steps: Record<string, number> = { ArrowDown: next, ArrowUp: last, PageDown: next - 1 + PAGE, PageUp: last + 1 - PAGE };
    if (isTyping) return steps[key];
    const isRightToLeft = document.dir === 'rtl';
    const sides = { ArrowRight: isRightToLeft ? last : next, ArrowLeft: isRightToLeft ? next : last };
    return { ...steps, ...sides, Home: 0, End: this.shown.length - 1 }[key];
  }

  /** The next option whose title begins with the letters that were typed last. */
  private findTyped({ key, timeStamp }: KeyboardEvent): number | undefined {
    const { content } = this;
    if (key.length !== 1 || !content) return undefined;
    const isContinued = timeStamp - this.typed.at < TYPING_PAUSE;
    this.typed = { text: (isContinued ? this.typed.text : '') + plainText(key), at: timeStamp };
    const start = Math.max(0, isContinued ? this.active : this.active + 1);
    const begins = (item: Item): boolean => plainText(content.titleOf(item)).startsWith(this.typed.text);
    const after = this.shown.findIndex((item, index) => index >= start && begins(item));
    const found = after < 0 ? this.shown.findIndex(begins) : after;
    return found < 0 ? undefined : found;
  }
}
