/** A file with its preview; a sound plays in place. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-img';
import { ClassedElement } from '../classed-element';
import { lateElement } from '../late-element';

/**
 * There are two separate paths: a sound becomes a player and nothing else, while any other type
 * gets a preview, its words and, if wanted, a cross.
 */
@customElement('zux-card-file')
export class ZuxCardFileComponent extends ClassedElement {
  /**
   * The cross comes first in the markup but order: 1 moves it to the end of the row, so the
   * keyboard reaches it in the markup's place. Its ::after box widens the area that can be clicked
   * by 8px on each side. The words need min-width: 0, or a long name would push the row wider
   * instead of being cut.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        font-size: var(--font-size-12);
      }
      .outer-container {
        position: relative;
        display: flex;
        align-items: center;
        gap: var(--spacing-12-deprecated);
      }
      .image-container {
        position: relative;
        display: flex;
        flex: none;
        align-items: center;
        justify-content: center;
        width: 3rem;
        height: 3rem;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        overflow: hidden;
      }
      zux-img {
        width: 100%;
        height: 100%;
      }
      .overlay {
        position: absolute;
        inset: 0;
        display: flex;
        align-items: center;
        justify-content: center;
        background: var(--dark-40);
      }
      .words {
        flex: 1;
        min-width: 0;
      }
      .heading,
      .subheading {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .heading {
        color: var(--ink);
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
      }
      .subheading {
        color: var(--ink-soft);
      }
      .close {
        all: unset;
        position: relative;
        display: flex;
        order: 1;
        padding: var(--spacing-04);
        border-radius: 50%;
        color: var(--ink-soft);
        cursor: pointer;
      }
      .close::after {
        content: '';
        position: absolute;
        inset: -8px;
      }
      .close:focus-visible {
        outline: 2px solid var(--accent);
      }
    `,
  ];

  /**
   * Wins over icon when both are set.
   */
  @property() imgSrc?: string;
  /**
   * "audio" and "video" change what is drawn. For the other types the value only becomes a class
   * on the preview box.
   */
  @property() type?: string;
  /** In place of a preview. */
  @property() icon?: string;
  /**
   * Left out, the icon gets no color attribute and keeps its own default.
   */
  @property() iconColor?: string;
  @property() heading?: string;
  @property() subheading?: string;
  /** The cross does nothing itself: a click on it reaches the owner of the card. */
  @property({ type: Boolean }) isClosable = false;
  /** A sound that is out of sight pauses. */
  @property({ attribute: false }) isVisible = true;
  /**
   * Used only for a sound, as the source of the player.
   */
  @property({ attribute: false }) _downloadURL?: string;

  protected override render() {
    const { type, heading, subheading, isVisible } = this;
    // Returns before the rest, so a sound shows no heading, icon or cross, even with isClosable
    // set.
    if (type === 'audio') return lateElement('zux-audio-player', { src: this._downloadURL, isVisible });
    return html`
      <div class="outer-container">
        ${
          this.isClosable
            ? html`
                <button class="close" aria-label=${translateKey('CLOSE')}>
                  <zux-icon name="cross" size="small"></zux-icon>
                </button>
              `
            : nothing
        }
        ${this.renderImage()}
        ${
          heading || subheading
            ? html`
                <div class="words">
                  <div class="heading" dir="auto">${heading}</div>
                  <div class="subheading"><bdi>${subheading}</bdi></div>
                </div>
              `
            : nothing
        }
      </div>
    `;
  }

  /**
   * Without picture and icon no box is drawn at all, so the words start at the edge of the row.
   * The play sign needs a picture too: a video that has only an icon shows just that icon.
   */
  private renderImage() {
    const { imgSrc, icon, iconColor, type = '' } = this;
    if (!imgSrc && !icon) return nothing;
    return html`
      <div class="image-container ${type}">
        ${
          imgSrc
            ? html`
                <zux-img .src=${imgSrc}></zux-img>
              `
            : html`
                <zux-icon
                  name=${icon ?? ''}
                  color=${iconColor ?? nothing}
                  size=${this.has('feed') ? 'large' : 'small'}
                ></zux-icon>
              `
        }
        ${
          imgSrc && type === 'video'
            ? html`
                <span class="overlay"><zux-icon name="play" color="light"></zux-icon></span>
              `
            : nothing
        }
      </div>
    `;
  }
}
