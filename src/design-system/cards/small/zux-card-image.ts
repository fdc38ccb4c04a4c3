/** A tile with a picture and a name over it. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { translateStoredText } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/zux-img';
import { ZuxCard } from '../zux-card';

/**
 * With a picture the title is light on a darkened ground; without one the tile takes the plain
 * look and shows an icon beside the title.
 */
@customElement('zux-card-image')
export class ZuxCardImageComponent extends ZuxCard {
  /**
   * The picture and its dark layer sit at z-index -1, behind the title. isolation: isolate keeps
   * them inside the tile; without it they could slip behind the tile's own background. The dark
   * layer has the same z-index as the picture and covers it only because it comes later in the
   * markup.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: flex;
        align-items: center;
        justify-content: center;
        gap: var(--spacing-08);
        isolation: isolate;
        min-height: 5.375rem;
        padding: var(--spacing-08);
        border-radius: var(--border-radius-08);
        background: var(--stable);
        overflow: hidden;
      }
      zux-img,
      .overlay {
        position: absolute;
        inset: 0;
        z-index: -1;
      }
      .overlay {
        background: rgba(0, 0, 0, 0.5);
      }
      /* Without a picture, like other cards. */
      :host(.plain) {
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      :host(.plain) .title {
        color: var(--ink);
      }
      .title {
        max-height: 4.5rem;
        overflow: hidden;
        color: var(--light);
        font-size: var(--font-size-14);
        font-weight: var(--font-weight-700);
        text-align: center;
        overflow-wrap: anywhere;
      }
      :host(.missiondescriptions) .title {
        max-height: none;
      }
    `,
  ];

  /**
   * Tests the same value as render, so the look and the content change together. A tile without an
   * entry counts as plain.
   */
  protected override hostClasses() {
    return { plain: !this.entry?.imgSrc };
  }

  protected override render() {
    // A missing entry is read as an empty one and draws the folder icon alone.
    const { imgSrc, icon, title, isGridCell } = this.entry ?? {};
    return html`
      ${
        imgSrc
          ? html`
              <zux-img type="background" .src=${imgSrc} .instant=${isGridCell ?? false}></zux-img>
              <div class="overlay"></div>
            `
          : html`
              <zux-icon name=${icon ?? 'folder'} color="ink-soft"></zux-icon>
            `
      }
      ${
        title
          ? html`
              <div class="title"><bdi>${translateStoredText(title)}</bdi></div>
            `
          : nothing
      }
    `;
  }
}
