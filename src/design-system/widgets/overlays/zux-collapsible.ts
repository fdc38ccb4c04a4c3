/** A section that opens and closes when its title is pressed. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement, type Watchers } from '../../foundation/zux-element';

/**
 * What is drawn depends on `showContent` alone. `collapsed` sets it from outside, and a press on
 * the title flips it and reports the new state with an event.
 */
@customElement('zux-collapsible')
export class ZuxCollapsible extends ZuxElement {
  /**
   * `all: unset` removes the browser's look from the title button, its focus outline included, so
   * the rules after it must bring back the box sizing and a visible focus. Closed content is
   * hidden with `display: none` but stays in the document.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
      }
      .outer-container {
        min-height: var(--spacing-32);
      }
      .outer-container.collapsed {
        max-height: 60px;
        overflow: hidden;
      }
      .content-container.collapsed {
        display: none;
      }
      .header {
        all: unset;
        box-sizing: border-box;
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        width: 100%;
        min-height: var(--spacing-40);
        padding-block: var(--spacing-08);
        cursor: pointer;
      }
      .header:focus-visible {
        outline: 2px solid var(--accent);
        border-radius: var(--border-radius-04);
      }
      .title {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-width: 0;
        font-weight: var(--font-weight-700);
      }
      .arrow {
        flex: none;
        color: var(--ink-soft);
      }
      zux-button {
        width: 6.25rem;
      }

      :host(.stable) .title,
      :host(.simple) .title {
        color: var(--ink-soft);
        font-weight: var(--font-weight-400);
      }
      :host(.padding) .header {
        padding: 0 0.8rem;
      }
      :host(:is(.simple, .no-padding)) .header {
        padding: 0;
      }
      :host(.form) .title {
        font-size: var(--font-size-16);
      }
      :host(.form) .content-container:not(.collapsed) {
        display: flex;
        flex-wrap: wrap;
        justify-content: center;
        border-radius: var(--border-radius-08);
        background: var(--stable-ultralight-to-light-10);
      }
      :host(.secondary) .header {
        border-bottom: var(--border-width-01) solid var(--line);
      }
      :host(.secondary) .arrow {
        margin-inline-start: auto;
      }
      :host(.transparent) .content-container {
        background: none;
      }
    `,
  ];
  /**
   * A change of `collapsed` from outside replaces whatever the user had chosen by pressing.
   */
  static override watchers: Watchers<ZuxCollapsible> = { collapsed: (collapsible) => collapsible.onCollapsedChanged() };

  @property() header = '';
  /** The state at the start. What the user does later does not change this property. */
  @property({ type: Boolean, reflect: true }) collapsed = true;
  @property() icon?: string;
  /**
   * Sizes both the icon and the arrow of the plain title; the button variant has a fixed size.
   */
  @property() iconSize = 'small';
  /**
   * An empty value falls back to "stable".
   */
  @property() iconColor = 'stable';
  @property({ type: Boolean }) hasArrowIcon = true;
  /**
   * Draws the title as a button whose colour shows the state. This variant has no arrow and no
   * title slot, and it ignores `iconSize`, `iconColor` and `isPdf`.
   */
  @property({ type: Boolean }) useButton = false;
  /** For printing: without icons, and with a bold title. */
  @property({ type: Boolean }) isPdf = false;
  /**
   * Adds the slot "title" after the text of `header`, for titles that need more than plain text.
   */
  @property({ type: Boolean }) slotHeader = false;

  /**
   * The state at this moment. After the first press on a closed section it is true while
   * `collapsed` is still true, so `collapsed` can't tell whether the content is visible.
   */
  @state() private showContent = false;

  protected override componentWillLoad(): void {
    // `showContent` begins as false whatever `collapsed` holds, so the starting state is taken
    // over here.
    this.onCollapsedChanged();
  }

  /**
   * Sets the opposite value: `collapsed` false shows the content. No event is sent, unlike after a
   * press.
   */
  onCollapsedChanged(): void {
    this.showContent = !this.collapsed;
  }

  protected override render() {
    // The same class goes on both containers: the outer one is limited to 60px, which cuts off a
    // very long title, and the inner one disappears.
    const mark = this.showContent ? '' : 'collapsed';
    return html`
      <div class="outer-container ${mark}">
        ${this.useButton ? this.renderButton() : this.renderHeader()}
        <div id="content" class="content-container ${mark}"><slot></slot></div>
      </div>
    `;
  }

  /**
   * A real button, so the keyboard works without further code. `aria-controls` finds the content
   * because both are in the same shadow root.
   */
  private renderHeader() {
    return html`
      <button class="header" aria-expanded=${this.showContent} aria-controls="content" @click=${this.toggleContent}>
        ${
          this.icon && !this.isPdf
            ? html`
                <zux-icon name=${this.icon} size=${this.iconSize} color=${this.iconColor || 'stable'}></zux-icon>
              `
            : nothing
        }
        <span class="title">
          ${this.header}
          ${
            this.slotHeader
              ? html`
                  <slot name="title"></slot>
                `
              : nothing
          }
        </span>
        ${
          this.hasArrowIcon && !this.isPdf
            ? html`
                <zux-icon
                  class="arrow"
                  name=${this.showContent ? 'arrow-up' : 'arrow-down'}
                  size=${this.iconSize}
                  color="dark-to-light"
                ></zux-icon>
              `
            : nothing
        }
      </button>
    `;
  }

  /**
   * Only the button itself reacts to a press, not the row around it. Its icon turns light while
   * the section is open, to stand out on the app colour.
   */
  private renderButton() {
    return html`
      <div class="header">
        <zux-button
          color=${this.showContent ? 'app-color' : 'light-to-dark'}
          aria-expanded=${this.showContent}
          @click=${this.toggleContent}
        >
          ${
            this.icon
              ? html`
                  <zux-icon
                    slot="start"
                    name=${this.icon}
                    size="small"
                    color=${this.showContent ? 'light' : 'dark-to-light'}
                  ></zux-icon>
                `
              : nothing
          }
          ${this.header}
        </zux-button>
      </div>
    `;
  }

  /**
   * An arrow function, so that `this` stays the element wherever the handler is passed.
   */
  private readonly toggleContent = (): void => {
    this.showContent = !this.showContent;
    // Sent after the flip, so listeners get the new state: true when the section has just opened.
    this.emit('contentShown', this.showContent);
  };
}
