/** The bar at the top of a page or dialog: buttons, a title in the middle, further buttons, and a second row below. */
import { PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { ZuxElement, type Watchers } from '../foundation/zux-element';
import { baseStyles } from '../foundation/theme/base-styles';
import { colorValue } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';

@customElement('zux-navbar')
export class ZuxNavbar extends ZuxElement {
  /**
   * The background comes from --background, which render() sets on the host. The grid has equal
   * outer columns, which centre the title without any measuring. The handle is centred by left:
   * 50% and a negative margin of half its width.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        position: relative;
        color: var(--ink);
        background: var(--background, transparent);
        box-shadow: var(--bottom-shadow, none);
        transition: background-color calc(var(--motion) * 0.2s);
      }
      .top {
        display: flex;
        align-items: center;
        min-height: 2.75rem;
        padding: 0 var(--spacing-16);
      }
      :host(.web) .top {
        min-height: var(--toolbar-web-height);
        padding-inline: var(--spacing-24) var(--spacing-16);
      }
      .start,
      .end {
        flex: none;
        display: flex;
        align-items: center;
      }
      /* Aligns the icons of round buttons with the page. */
      slot[name='start']::slotted(*) {
        margin-inline: calc(var(--spacing-04) * -1) var(--spacing-08);
      }
      slot[name='end']::slotted(*) {
        margin-inline: var(--spacing-08) calc(var(--spacing-04) * -1);
      }
      /* Buttons with a text end where the page ends. */
      slot[name='end']::slotted(zux-button[shape='rectangular']) {
        margin-inline-end: 0;
      }
      :host(.web) slot[name='end']::slotted(zux-button[shape='rectangular']:last-child) {
        margin-inline-end: var(--spacing-08);
      }
      .center {
        flex: 1;
        min-width: 0;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-900);
        line-height: 1.3;
      }
      /* Main pages have a larger title. */
      :host(.main) .center {
        font-size: var(--font-size-24);
      }
      :host(.main.web) .center {
        font-size: var(--font-size-20);
      }
      /* The last breadcrumb looks like a title. */
      :host(.main) {
        --title-size: var(--font-size-20);
        --title-weight: var(--font-weight-900);
      }
      :host([center-title]) .center {
        text-align: center;
      }
      :host(.grid) .top {
        display: grid;
        grid-template-columns: 1fr auto 1fr;
      }
      :host(.grid) .end {
        justify-self: end;
      }
      .swipe-bar {
        position: absolute;
        top: var(--spacing-04);
        left: 50%;
        width: var(--spacing-32);
        height: var(--spacing-04);
        margin-left: calc(var(--spacing-16) * -1);
        border-radius: var(--border-radius-02);
        background: var(--stable-alt-to-text-color);
      }
    `,
  ];
  /**
   * adjustTitle() leaves the bar alone in grid mode, so the padding it gave the title earlier has
   * to be cleared here, or it would still shift the title.
   */
  static override watchers: Watchers<ZuxNavbar> = { grid: (navbar) => navbar.resetPaddings() };
  static override follows = [];

  /**
   * Reflected because the styles match the attribute center-title. To start with a title at the
   * side, set the property to false; leaving out the attribute keeps the default.
   */
  @property({ type: Boolean, attribute: 'center-title', reflect: true }) centerTitle = true;
  /** Shows the handle by which a sheet can be dragged. */
  @property({ type: Boolean }) swipeable = false;
  /**
   * Centres the title by three grid columns instead of the calculated padding.
   */
  @property({ type: Boolean }) grid = false;
  /**
   * Serves twice: as a class on the host and, without a leading "bg-", as the name of the colour
   * for the background.
   */
  @property() backgroundClass?: string;
  /**
   * The colour that setColor() takes as the buttons' present one. Setting it does not recolour a
   * button, so it has to match the buttons' own colour from the start.
   */
  @property() buttonColor?: string;
  /** False for the bar of the application's frame, which contains a logo, and for bars over a picture. */
  @state() private hasTitle = false;
  @query('.center') private center?: HTMLElement;
  @query('.title slot') private titleSlot?: HTMLSlotElement;
  private readonly sizes = new ResizeObserver(() => this.adjustTitle());
  /** Notices changes within the title's text, which the slot does not report. */
  private readonly words = new MutationObserver(() => this.onTitleChange());

  /** Changes the colour of the bar, and of those buttons that have the bar's present colour. Used while a page scrolls, for example. */
  async setColor(backgroundClass: string, buttonColor: string): Promise<void> {
    if (backgroundClass === this.backgroundClass && buttonColor === this.buttonColor) return;
    // Has to run before the new values are stored, as it recognises the buttons to change by the
    // old buttonColor. A button with another colour, such as a highlighted one, keeps it.
    for (const button of this.querySelectorAll<HTMLElement & { color?: string }>('zux-button')) {
      if (button.color === this.buttonColor) button.color = buttonColor;
    }
    Object.assign(this, { backgroundClass, buttonColor });
    await this.updateComplete;
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // Only edits of existing text are watched; nodes that enter or leave the title's slot are
    // reported by its slotchange event.
    this.words.observe(this, { characterData: true, subtree: true });
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.words.disconnect();
    this.sizes.disconnect();
  }

  protected resetPaddings(): void {
    if (this.center) this.center.style.paddingInline = '0';
  }

  protected override hostClasses() {
    return { [this.backgroundClass ?? '']: true, grid: this.grid };
  }

  /**
   * The title can be centred only after rendering, when the widths of the sides and of the text
   * can be measured.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    this.adjustTitle();
  }

  protected override render() {
    // For example, "bg-app-color" becomes "app-color", whose value then fills --background in the
    // styles.
    this.style.setProperty('--background', colorValue(this.backgroundClass?.replace(/^bg-/, '')) ?? '');
    return html`
      <div class="outer-container">
        <div class="top">
          <div class="start"><slot name="start" @slotchange=${this.onSlotChange}></slot></div>
          <div class="center">
            <span class="title" role=${this.hasTitle ? 'heading' : nothing} aria-level=${this.hasTitle ? 1 : nothing}>
              <slot @slotchange=${this.onTitleChange}></slot>
            </span>
          </div>
          <div class="end"><slot name="end" @slotchange=${this.onSlotChange}></slot></div>
        </div>
        <div class="content"><slot name="content"></slot></div>
      </div>
      ${
        this.swipeable
          ? html`
              <div class="swipe-bar"></div>
            `
          : nothing
      }
    `;
  }

  /**
   * Flattening looks through slots that are passed on from an outer component to the nodes they
   * really show. If one of these has words, the title becomes a heading of level 1; hasTitle is
   * state, so a change renders the bar again.
   */
  private onTitleChange(): void {
    const nodes = this.titleSlot?.assignedNodes({ flatten: true }) ?? [];
    this.hasTitle = nodes.some(hasWords);
  }

  /** Buttons have their final width only once they are drawn. */
  private onSlotChange(): void {
    // Drops the elements observed so far, so that a removed one no longer triggers measuring. Only
    // the first element of each side is observed, as adjustTitle() uses no other.
    this.sizes.disconnect();
    for (const side of [this.firstOf('start'), this.firstOf('end')]) if (side) this.sizes.observe(side);
    this.adjustTitle();
  }

  /** Adds padding on the narrower side, so that the title stands in the middle of the bar, as far as there is room. */
  private adjustTitle(): void {
    // If the start is 40 wide and the end 100, the difference is 60. With 300 pixels for the
    // centre and a title of 200, there is room for 100, so the full 60 go before the title. With a
    // title of 270 only 30 are left, and the title moves as far as that allows.
    const { center } = this;
    if (this.grid || !center) return;
    // Removes the inline padding altogether, so that a title at the side is left to the styles.
    if (!this.centerTitle) return void (center.style.paddingInline = '');
    const difference = (this.firstOf('end')?.offsetWidth ?? 0) - (this.firstOf('start')?.offsetWidth ?? 0);
    // Clears the padding of the previous run before measuring, so that the new result does not
    // build on the old one.
    center.style.paddingInline = '0';
    const title = this.renderRoot.querySelector<HTMLElement>('.title')?.offsetWidth ?? 0;
    // A title wider than the centre would make the room negative, for example 180 - 200 = -20; the
    // outer maximum turns that into 0.
    const padding = Math.max(Math.min(Math.abs(difference), center.clientWidth - title), 0);
    // A positive difference means that the end is wider, so the padding goes to the start, and
    // otherwise to the end. As it is inline padding, it follows the direction of writing.
    center.style.paddingInline = difference > 0 ? `${padding}px 0` : `0 ${padding}px`;
  }

  /**
   * Gives just the first element in the slot, so several buttons on one side need a common wrapper
   * to be measured together. An empty side gives undefined, which adjustTitle() counts as width 0.
   */
  private firstOf(name: string): HTMLElement | undefined {
    const slot = this.renderRoot.querySelector<HTMLSlotElement>(`slot[name=${name}]`);
    return slot?.assignedElements()[0] as HTMLElement | undefined;
  }
}

/** Whether a node shows text. Elements of the design system draw their text themselves, except for pictures. */
const hasWords = (node: Node): boolean =>
  node instanceof HTMLElement && node.localName.includes('-')
    ? node.localName !== 'zux-img'
    : !(node instanceof Comment) && Boolean(node.textContent?.trim());
