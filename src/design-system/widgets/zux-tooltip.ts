/**
 * Shows a tooltip beside its content: a text, a note that can be edited, or the people whom to ask for access. Texts are
 * taken as markup and made safe; plain names must go through `escapeMarkup` first.
 */
import { type TemplateResult, html, nothing, render } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import { loadElement } from '../element-registry';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon-button';
import { focusContentEditableEnd } from '@helpers/caret';
import { enableKeyboardResize } from '@helpers/keyboard';
import { sanitizeMarkup } from '@helpers/markup';
import { writtenName } from '@helpers/text';
import { translateKey, translateLabel } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { colorValue } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { PALETTE } from '../foundation/theme/tokens';
import { ZuxElement, type Watchers } from '../foundation/zux-element';
import { TooltipBox, TooltipOptions } from './tooltip-box';
import type { AvatarUser } from './zux-avatar';

/**
 * The element itself renders only a slot. What the tooltip shows is drawn separately into the
 * content element of a `TooltipBox`, so a changed property does not reach an open box by rendering
 * alone: a watcher or `updated` has to call `draw`. `configureTooltip` makes the box, `removeBox`
 * destroys it, and the rest works with the box that is there at the time.
 */
@customElement('zux-tooltip')
export class ZuxTooltip extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: inline-flex;
        align-items: center;
        max-width: 100%;
        min-width: 0;
      }
      ::slotted(*) {
        min-width: 0;
      }
    `,
  ];
  /**
   * New content can be drawn into the present box. The other two switch between a plain tip and a
   * form, which also changes the theme and the colour, so they start again with a new box.
   */
  static override watchers: Watchers<ZuxTooltip> = {
    content: (tooltip) => tooltip.reconfigureTooltip(),
    editable: (tooltip) => tooltip.rebuild(),
    requestAccess: (tooltip) => tooltip.rebuild(),
  };

  /** A text as markup, or a template for elements. The first element of a template gets the tooltip as its property `tooltip`. */
  @property() content?: string | TemplateResult;
  @property() placement = 'auto';
  /** With both, a mouse opens the tooltip by hovering and a finger by a tap. Not for buttons: each tap would leave a tooltip behind. */
  @property({ type: Boolean }) hoverable = false;
  @property({ type: Boolean }) clickable = false;
  /**
   * Has no attribute because it is true by default, and a boolean attribute that is missing could
   * not turn it off. Set it as a property.
   */
  @property({ attribute: false }) hideOnClick = true;
  @property({ attribute: false }) delay: number | [number, number] = 0;
  @property({ type: Boolean }) showOnCreate = false;
  @property() theme = '';
  @property() size = 'small';
  @property() name = '';
  /** The greatest width of the tooltip, as a fraction of the window's width. */
  @property({ type: Number }) coeffMaxWidth = 0.8;
  @property({ type: Number }) tZIndex?: number;
  /**
   * Handed to the first element of a template only when set, so that otherwise the element keeps
   * its own value.
   */
  @property({ attribute: false }) extraButtons?: unknown[];
  @property({ type: Boolean }) editable = false;
  /**
   * Opens the note for writing even if it has content already.
   */
  @property({ type: Boolean }) forceEditable = false;
  /**
   * Unset or 0 means that there is no limit, and no counter is shown.
   */
  @property({ type: Number }) maxCharacters?: number;
  @property() color?: string;
  @property({ type: Boolean }) requestAccess = false;
  @property({ type: Boolean }) isPublisher = false;
  @property({ attribute: false }) owner?: AvatarUser;
  /**
   * Set anew each time the box asks for its content. As it is a state, a change leads to
   * `updated`, which draws the open note again in its new form.
   */
  @state() private isReadonly = true;

  private box?: TooltipBox;

  /** The box, open or closed; undefined when there is nothing to show. */
  async getInstance(): Promise<TooltipBox | undefined> {
    await this.updateComplete;
    return this.box;
  }

  /** The text in the open box as markup, with its line breaks. */
  async getEditedText(): Promise<string> {
    // A note with nothing but spaces or empty elements counts as empty and gives an empty string,
    // as does a tooltip without a note. Otherwise the markup that was typed is sanitized again
    // before it leaves.
    return this.note?.textContent?.trim() ? sanitizeMarkup(this.note.innerHTML).trim() : '';
  }

  focusText(): void {
    focusContentEditableEnd(this.note);
  }

  /**
   * Reads the text before it hides the box, since what was typed exists only in the box's
   * elements. `content` is not changed here: whoever listens to `saveTooltip` receives the markup
   * and has to store it.
   */
  async saveContent(): Promise<void> {
    const value = await this.getEditedText();
    this.isReadonly = true;
    this.box?.hide();
    this.emit('saveTooltip', { value, refTooltip: this.box?.reference });
  }

  /** Creates the box when there is something to show, and removes it otherwise. */
  configureTooltip(): TooltipBox | undefined {
    // An editable tooltip needs a box even without content, or nobody could write the first note.
    const isNeeded = Boolean(this.editable || this.requestAccess || this.content);
    if (isNeeded && !this.box) {
      // The options are passed as a function, which reads the properties at the time of the call
      // and not once for good.
      this.box = new TooltipBox(this, () => this.boxOptions());
      // Holds for each new box, so the tooltip also opens again after `rebuild` or after it was
      // moved in the page.
      if (this.showOnCreate) this.box.show();
    } else if (!isNeeded) this.removeBox();
    return this.box;
  }

  /** Reads the content again, also while the box is open. */
  reconfigureTooltip(): TooltipBox | undefined {
    const box = this.configureTooltip();
    // A closed box needs nothing here, as it gets its content through the `draw` option. An
    // editable one is left to `updated`, which keeps what was typed.
    if (box?.state.isVisible && !this.editable) this.draw(box.content);
    return box;
  }

  /**
   * The old box has to go first, because `configureTooltip` keeps a box that exists.
   */
  protected rebuild(): void {
    this.removeBox();
    this.configureTooltip();
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // On the first connection nothing has rendered yet, and `componentDidLoad` makes the box. When
    // the element is moved, `disconnectedCallback` has removed the box, and it must be made again
    // here.
    if (this.hasUpdated) this.configureTooltip();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.removeBox();
  }

  protected override componentDidLoad(): void {
    this.configureTooltip();
  }

  protected override updated(): void {
    // Each key typed into the note requests an update and so arrives here, which keeps the counter
    // and the save button in step. `isNew` stays false, so the text itself is not replaced.
    if (this.box?.state.isVisible && this.editable) this.draw(this.box.content);
  }

  protected override render() {
    return html`
      <slot></slot>
    `;
  }

  private get text(): string {
    return typeof this.content === 'string' ? this.content : '';
  }

  /**
   * Looks the note up each time, as it belongs to the box's content. Gives undefined without a box
   * and null while the content holds no note.
   */
  private get note(): HTMLElement | null | undefined {
    return this.box?.content.querySelector<HTMLElement>('.note');
  }

  private removeBox(): void {
    this.box?.destroy();
    this.box = undefined;
  }

  private boxOptions(): TooltipOptions {
    const look = this.editable || this.requestAccess ? 'form' : '';
    const theme = [this.name, this.theme, this.size, look].filter(Boolean).join(' ');
    // Takes the first word that stands for a colour. With the theme "app-color" and the default
    // size, the words are "app-color small" and the first one is chosen. The name comes before the
    // theme, so a name that is also a colour would win.
    const color = theme.split(' ').find((word) => word in PALETTE || word === 'app-color' || word.includes('-to-'));
    // Hovering goes before clicking, and with neither the box opens only when code shows it. Forms
    // get no colour. The greatest width is worked out from the window at each call: 1000 pixels
    // give 800 with the default fraction.
    return {
      placement: this.placement,
      trigger: this.hoverable ? 'hover' : this.clickable ? 'click' : 'manual',
      opensByTap: this.hoverable && this.clickable,
      delay: this.delay,
      hideOnClick: this.hideOnClick,
      theme,
      color: look ? undefined : colorValue(color),
      maxWidth: window.innerWidth * this.coeffMaxWidth,
      zIndex: this.tZIndex,
      draw: (content) => {
        // Must come before drawing, which reads it. A note with content starts for reading, an
        // empty one for writing.
        this.isReadonly = !this.forceEditable && Boolean(this.content);
        this.draw(content, true);
      },
      onShown: () => focusContentEditableEnd(this.note),
      onHidden: () => this.emit('closeTooltip', { name: this.name }),
    };
  }

  private draw(content: HTMLElement, isNew = false): void {
    if (this.editable) {
      // With `host`, lit calls the event listeners with this element as `this`. The template
      // passes `this.limit` unbound, and the method would fail without it.
      render(this.renderEditable(), content, { host: this });
      // Later drawings stop here. Setting the text again would throw away what the user has typed
      // and move the caret.
      if (!isNew || !this.note) return;
      this.note.innerHTML = sanitizeMarkup(this.text);
      // Draws again, as the number of characters and the button still belong to the former text.
      this.requestUpdate();
    } else if (this.requestAccess) render(this.renderRequestAccess(), content);
    else this.drawTip(content);
  }

  private drawTip(content: HTMLElement): void {
    const isTemplate = typeof this.content === 'object';
    // A template is rendered as it is, while a string passes through `sanitizeMarkup` before it
    // goes in as markup.
    render(isTemplate ? this.content : unsafeHTML(sanitizeMarkup(this.text)), content);
    const element = isTemplate && content.firstElementChild;
    if (!element) return;
    Object.assign(element, { tooltip: this, ...(this.extraButtons && { extraButtons: this.extraButtons }) });
    // Only a name with a hyphen can be a custom element; a plain `div` has nothing to load.
    if (element.localName.includes('-')) void loadElement(element.localName);
  }

  private renderEditable() {
    // Counts the visible text of the note, so 16 characters of 25 leave 9. Before the note exists,
    // `text` stands in for it, and there the tags count as well.
    const left = this.maxCharacters ? this.maxCharacters - (this.note?.textContent ?? this.text).length : undefined;
    return html`
      <div class="editable editable-content ${this.isReadonly ? 'readonly' : ''}">
        <div
          class="note"
          role="textbox"
          aria-multiline="true"
          contenteditable=${this.isReadonly ? 'false' : 'true'}
          aria-label=${this.isReadonly ? nothing : translateKey('COMMENT')}
          @focus=${enableKeyboardResize}
          @keyup=${(event: KeyboardEvent) => event.key === 'Enter' && event.preventDefault()}
          @beforeinput=${this.limit}
          @input=${() => this.requestUpdate()}
        ></div>
        <div class="row">
          ${
            left === undefined || this.isReadonly
              ? nothing
              : html`
                  <span class="left">${left}</span>
                `
          }
          ${this.isReadonly ? this.renderNoteActions() : this.renderSave()}
        </div>
      </div>
    `;
  }

  /**
   * Deleting only tells the page through `deleteTooltip`, and the box stays as it is. The pen
   * turns the same note into a field.
   */
  private renderNoteActions() {
    const action = (name: string, label: string, run: () => void) => html`
      <zux-icon-button icon=${name} icon-size="small" color="ink-soft" text=${label} @click=${run}></zux-icon-button>
    `;
    return html`
      ${action('delete', 'DELETE', () => this.emit('deleteTooltip', true))} ${action('pen', 'ZUVEXAEDIT', () => this.edit())}
    `;
  }

  /**
   * A text of spaces cannot be saved, nor one beyond the limit: with 25 allowed, 25 characters
   * pass and 26 do not.
   */
  private renderSave() {
    const text = this.note?.textContent ?? this.text;
    // Keyboards that compose words type beyond the limit.
    const isTooLong = text.length > (this.maxCharacters || Infinity);
    return html`
      <zux-button
        size=${this.size === 'small' ? 'small' : 'medium'}
        color=${this.color || 'app-color'}
        ?disabled=${!text.trim() || isTooLong}
        @click=${() => this.saveContent()}
      >
        ${translateKey('ZUVEXASAVE')}
      </zux-button>
    `;
  }

  private renderRequestAccess() {
    const { owner } = this;
    // The avatar loads only here, as few tooltips need it.
    if (owner) void loadElement('zux-avatar');
    return html`
      <div class="editable">
        <div class="title">${translateKey(this.isPublisher ? 'YOUAREAPUBLISHER' : 'YOUAREAVIEWER')}</div>
        <div class="subtitle">${translateKey('ASKOWNERACCESS')}</div>
        ${
          owner
            ? html`
                <div class="owner">
                  <span class="subtitle">${translateLabel('OWNER')}</span>
                  <zux-avatar size="small" .user=${owner}></zux-avatar>
                  ${writtenName(owner)}
                </div>
              `
            : nothing
        }
      </div>
    `;
  }

  private edit(): void {
    this.isReadonly = false;
    // The note becomes writable only when `updated` has drawn it again, so the caret is set after
    // that.
    void this.updateComplete.then(() => focusContentEditableEnd(this.note));
  }

  /** Refuses input that would make the text too long. Deleting is always possible. */
  private limit(event: InputEvent): void {
    if (!this.maxCharacters || !event.inputType.startsWith('insert')) return;
    // Typed text comes in `data`, pasted text may come in `dataTransfer`. A line break that brings
    // neither counts as nothing.
    const added = event.data ?? event.dataTransfer?.getData('text/plain') ?? '';
    // What is selected will be replaced and must not count. With 24 characters of 25 and three
    // selected, pasting four gives 25 and passes; pasting five gives 26 and is refused.
    const replaced = event.getTargetRanges().reduce((length, range) => length + textIn(range).length, 0);
    if ((this.note?.textContent ?? '').length - replaced + added.length > this.maxCharacters) event.preventDefault();
  }
}

/**
 * A `StaticRange` knows only where it starts and ends, so a live range is made from it to read the
 * text. Tags are left out, as in the `textContent` with which the result is compared.
 */
function textIn({ startContainer, startOffset, endContainer, endOffset }: StaticRange): string {
  const range = document.createRange();
  range.setStart(startContainer, startOffset);
  range.setEnd(endContainer, endOffset);
  return range.toString();
}
