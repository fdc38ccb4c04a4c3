/**
 * Options to choose from, drawn into the element that uses it: by finger, mouse, and keys from one place that holds the
 * focus. Of long lists only a part stands; more comes while one scrolls, or with a button where the page scrolls.
 *
 *     private readonly list = new OptionList<string>(this);
 *     this.list.render({ items, selection, titleOf, choose: (item) => …, label: 'Days' });
 */
import { type LitElement, type ReactiveController, html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-icon';
import type { Selection } from '@design-system/foundation/helpers/selection';
import { plainText } from '@design-system/foundation/helpers/text';
import { translateKey } from '@design-system/foundation/helpers/texts';

export interface OptionListContent<Item> {
  items: readonly Item[];
  selection: Selection;
  titleOf(item: Item): string;
  choose(item: Item): unknown;
  /** What the list is called, for those who do not see what stands above it. */
  label?: string | null;
  description?: string | null;
  /** What stands in an option in place of its title. */
  renderOption?(item: Item, isSelected: boolean): unknown;
  /** What the selection is asked for, where that is not the item itself. */
  keyOf?(item: Item): unknown;
  /** What stands above the first of some options that belong together. */
  groupOf?(item: Item): string | undefined;
  /** What colours an option that is chosen, in place of the tenant's colour. */
  colorOf?(item: Item): string | undefined;
  /** "list" unless given; other looks bring their own styles. */
  look?: string;
  /** The list stands in a frame of its own height and scrolls in it. */
  scrolls?: boolean;
  /** The items are what somebody else has found for the search text. */
  isFound?: boolean;
  /** The end of the items has come into view. */
  reachedEnd?(): void;
  disabled?: boolean;
  required?: boolean;
  invalid?: boolean;
}

interface SearchOptions {
  placeholder?: string;
  inputMode?: 'numeric';
  /** In place of a search through the titles. */
  onInput?(text: string): void;
  /** When it chose nothing. */
  onEnter?(): void;
}

/** So many options are drawn at first, and so many are added at a time. */
const FIRST = 20;
const MORE = 40;
/** Where the page scrolls, a longer list must not push the next question out of reach. */
const FIRST_OF_LONG = 10;
/** Options drawn above the one at which the list opens. */
const ABOVE = 4;
/** So near to the end of what stands, in pixels, more is drawn. */
const EDGE = 200;
const PAGE = 8;
/** Letters typed within this time belong together. */
const TYPING_PAUSE = 700;

export class OptionList<Item = unknown> implements ReactiveController {
  private content?: OptionListContent<Item>;
  private text = '';
  /** The search text and the list for which `shown` was made. */
  private shownFor?: { text: string; items: readonly Item[] };
  private shown: readonly Item[] = [];
  /** What of `shown` is drawn. */
  private from = 0;
  private to = 0;
  /** The option that the keys have reached. */
  private active = -1;
  private typed = { text: '', at: 0 };
  /** The height of the list before options came above what is seen. */
  private heightBefore?: number;
  /** The option that comes into the middle once it is drawn. */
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

  /** Shows only the options whose title holds each of the words. */
  search(text: string): void {
    this.text = text;
    this.host.requestUpdate();
  }

  /** Draws the part of the list around this option and goes there. */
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

  /** A box to search in. Its arrow keys and Enter work on the list. */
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
            if (event.key === 'Enter' && !event.isComposing && !event.defaultPrevented) onEnter?.();
          }}
        />
      </label>
    `;
  }

  hostUpdated(): void {
    const list = this.content?.scrolls ? this.element : null;
    // Asked first, the height of a short list would have the whole form laid out once for each question.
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

  /** Keeps what is found while neither the list nor the search text changes. */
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
    // A list that gets more items stays where it is.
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
    // Groups are there to be looked over.
    const isGrouped = length > 0 && Boolean(this.content?.groupOf?.(this.shown[0]));
    const first = isGrouped ? length : scrolls || length <= FIRST ? FIRST : FIRST_OF_LONG;
    this.from = scrolls ? Math.max(0, Math.min(index - ABOVE, length - FIRST)) : 0;
    this.to = Math.min(length, Math.max(this.from + first, index + 1));
    this.centered = index;
  }

  /** What stands, and where nothing scrolls also what is chosen further down. */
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
    if (event.isComposing || event.ctrlKey || event.metaKey || event.altKey || this.content?.disabled) return;
    const isTyping = event.target instanceof HTMLInputElement;
    const target = this.targetOf(key, isTyping) ?? (isTyping || key === ' ' ? undefined : this.findTyped(event));
    const chooses = (key === 'Enter' || (key === ' ' && !isTyping)) && this.active >= 0;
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

  /** The next option that begins with the letters typed last. */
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
