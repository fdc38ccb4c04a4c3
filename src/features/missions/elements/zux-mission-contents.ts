/** How many pages, questions and photos a mission has. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';

/**
 * Shows an icon and a translated text for each count, in the fixed order pages, photos, questions.
 * The three properties are independent, and the component keeps no state besides them.
 */
@customElement('zux-mission-contents')
export class ZuxMissionContentsComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-04) var(--spacing-16);
      }
      span {
        display: inline-flex;
        align-items: center;
        gap: var(--spacing-04);
      }
    `,
  ];

  @property({ type: Number }) slidesNumber?: number;
  @property({ type: Number }) photosNumber?: number;
  @property({ type: Number }) questionsNumber?: number;

  protected override render() {
    // Each entry pairs an icon and a text key with its number, so a new kind of count needs one
    // more line here and one more property.
    const counts: [icon: string, key: string, count?: number][] = [
      ['pages', 'PAGECOUNT', this.slidesNumber],
      ['photo-library', 'PHOTOCOUNT', this.photosNumber],
      ['questions', 'QUESTIONCOUNT', this.questionsNumber],
    ];
    // Zero and undefined are both left out: 4 pages, 0 photos and 12 questions give two entries,
    // and if no number is set the element stays empty.
    return counts.map(([icon, key, count]) =>
      count
        ? html`
            <span>
              <zux-icon name=${icon} size="small" color="stable"></zux-icon>
              ${translateKey(key, { smart_count: count })}
            </span>
          `
        : nothing,
    );
  }
}
