/** The header of the form creator: the title of the form, and buttons to save it, to try it on a phone, and to leave. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-img';

/**
 * @fires saveClicked
 * @fires closeClicked
 * @fires warningClicked
 * @fires showQrCode
 */
@customElement('zux-form-creator-header')
export class ZuxFormCreatorHeaderComponent extends ZuxElement {
  /**
   * The title takes the space that is left, and `min-width: 0` allows it to shrink below the width
   * of its text, so that it ends in an ellipsis instead of pushing the buttons out. The picture
   * has `flex: none` and keeps its size.
   */
  static override styles = [
    baseStyles,
    iconButtonStyles,
    css`
      :host {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        height: 3rem;
        padding-inline: var(--spacing-12-deprecated) var(--spacing-16);
        border-bottom: var(--border-width-01) solid var(--line);
        background: var(--surface);
        color: var(--ink);
      }
      zux-img {
        flex: none;
        width: 1.75rem;
        height: 1.75rem;
      }
      h1 {
        flex: 1;
        min-width: 0;
        margin: 0;
        margin-inline-start: var(--spacing-04);
        padding-inline-start: var(--spacing-16);
        border-inline-start: var(--border-width-01) solid var(--line);
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
        color: var(--ink-soft);
        font: inherit;
      }
      strong {
        color: var(--ink);
      }
      .warning {
        color: var(--light-orange);
      }
      /* On a phone only the title of the form and the buttons fit. */
      @media (max-width: 40rem) {
        zux-img,
        .kind,
        .share {
          display: none;
        }
        h1 {
          margin: 0;
          padding: 0;
          border: 0;
        }
      }
    `,
  ];

  /**
   * Without an address no picture is drawn, and no gap is left for it.
   */
  @property() logo?: string;
  /**
   * A stored text, translated when shown. If it is missing, the heading holds just the kind of
   * creator and the slash.
   */
  @property() formTitle?: string;
  /** The key of a text that is shown before the title. */
  @property() prefixTitle?: string;
  /**
   * Affects the words before the title only, and those only when `prefixTitle` is empty.
   */
  @property({ type: Boolean }) isLesson = false;
  /** There are changes, and nothing keeps the form from being saved. */
  @property({ type: Boolean }) canSave = false;
  /**
   * Leaves the save button out altogether, whereas a false `canSave` shows it disabled.
   */
  @property({ type: Boolean }) hideSave = false;
  /**
   * Adds a warning button before the others; a click on it is reported as `warningClicked`.
   */
  @property({ type: Boolean }) showWarning = false;
  /** The form can be opened on a phone to try it. */
  @property({ type: Boolean }) isSharable = false;

  /**
   * Draws purely from the properties and keeps no state: each button just emits an event, and the
   * parent acts on it. The title stands in a `bdi` element, so that one written from right to left
   * doesn't disturb the order of the kind and the slash before it.
   */
  protected override render() {
    // An empty prefix counts as none because of the `||`. With `''` and `isLesson` true the key is
    // `LESSONCREATOR`; with a prefix `isLesson` plays no part.
    const kind = this.prefixTitle || (this.isLesson ? 'LESSONCREATOR' : 'CAMPAIGNCREATOR');
    // Stops the click itself before emitting, so that click listeners further out don't respond to
    // it as well. The other buttons let their clicks through.
    const warn = (event: Event): void => {
      event.stopPropagation();
      this.emit('warningClicked');
    };
    return html`
      ${
        this.logo
          ? html`
              <zux-img .src=${this.logo} alt=""></zux-img>
            `
          : nothing
      }
      <h1>
        <span class="kind">${translateKey(kind)} /</span>
        <strong><bdi>${translateStoredText(this.formTitle ?? '')}</bdi></strong>
      </h1>
      ${
        this.showWarning
          ? iconButton({
              icon: 'warning',
              label: translateKey('EDITVALUESWARNING'),
              cssClass: 'warning',
              size: 'medium',
              action: warn,
            })
          : nothing
      }
      ${
        this.isSharable
          ? html`
              <zux-button class="share" fill="outline" @click=${() => this.emit('showQrCode')}>
                <zux-icon slot="start" name="scan" size="small"></zux-icon>
                ${translateKey('SHAREONMOBILE')}
              </zux-button>
            `
          : nothing
      }
      ${
        this.hideSave
          ? nothing
          : html`
              <zux-button color="app-color" ?disabled=${!this.canSave} @click=${() => this.emit('saveClicked')}>
                ${translateKey('ZUVEXASAVE')}
              </zux-button>
            `
      }
      <zux-button fill="outline" @click=${() => this.emit('closeClicked')}>${translateKey('CLOSE')}</zux-button>
    `;
  }
}
