/** The settings of a campaign: a card for each part, which opens its form, and how much is still missing. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { formatNumber } from '@helpers/format';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-progress-bar';
import {
  type CampaignSection,
  type EditedCampaign,
  type SectionCard,
  furtherSectionsOf,
  mainSectionsOf,
} from '../campaign-sections';

/**
 * @fires edited with the name of the part
 * @fires previewed
 */
@customElement('zux-campaign-editor-recap')
export class ZuxCampaignEditorRecapComponent extends ZuxElement {
  /**
   * The base styles stand first, so the rules here win at equal specificity. A card is a grid of
   * three columns: the sign spans both rows on the left, title and description lie in the middle,
   * and .end is placed in the third column across both rows. The card class sits on buttons as
   * well as on plain divs; font, color and text-align are set because a browser gives buttons its
   * own values for them.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-08);
      }
      .card {
        display: grid;
        grid-template-columns: auto minmax(0, 1fr) auto;
        align-items: center;
        column-gap: var(--spacing-16);
        padding: var(--spacing-16);
        border: 1px solid transparent;
        border-radius: var(--border-radius-08);
        color: var(--ink);
        background: var(--surface);
        box-shadow: var(--card-shadow);
        font: inherit;
        text-align: start;
      }
      button.card {
        width: 100%;
        cursor: pointer;
      }
      @media (hover: hover) {
        button.card:hover {
          border-color: var(--app-color);
        }
      }
      .sign {
        display: flex;
        align-items: center;
        justify-content: center;
        grid-row: span 2;
        min-width: 3.5rem;
        height: 3.5rem;
        padding: 0 var(--spacing-08);
        border-radius: var(--border-radius-08);
        background: color-mix(in srgb, var(--app-color) 12%, transparent);
        font-size: var(--font-size-24);
        font-weight: var(--font-weight-900);
        font-variant-numeric: tabular-nums;
      }
      b {
        align-self: end;
      }
      .description {
        grid-column: 2;
        align-self: start;
        color: var(--ink-soft);
      }
      .end {
        display: flex;
        grid-area: 1 / 3 / span 2;
        align-items: center;
        gap: var(--spacing-08);
      }
      .progress {
        display: grid;
        gap: var(--spacing-04);
        max-width: 28rem;
        margin-bottom: var(--spacing-08);
        color: var(--ink-soft);
      }
      h3 {
        margin: var(--spacing-16) 0 0;
        font-size: var(--font-size-16);
      }
      .card.small {
        padding: var(--spacing-08) var(--spacing-16);
      }
      .small .sign {
        min-width: var(--spacing-32);
        height: var(--spacing-32);
      }
      zux-button {
        align-self: start;
      }
    `,
  ];

  /**
   * Handed over as an object, so there is no attribute for it. Lit compares by identity: a changed
   * campaign has to arrive as a new object, since a field changed in place does not draw the cards
   * again. Null or undefined draws nothing.
   */
  @property({ attribute: false }) campaign?: EditedCampaign | null;
  /** The user may only translate the form, and change nothing else. */
  @property({ type: Boolean }) isTranslator = false;
  /** Readers only look at the campaign. */
  @property({ type: Boolean }) canEdit = false;

  /**
   * Draws the progress and the main cards from one list, so the numbers agree with the marks on
   * the cards. Further parts come after them for editors; they have no mark and do not count
   * towards the progress.
   */
  protected override render() {
    const { campaign } = this;
    if (!campaign) return nothing;
    const cards = mainSectionsOf(campaign);
    // With 3 of 4 cards valid, the text gets 3 and 4 and the bar gets 75. With 1 of 3 valid, the
    // bar gets 33, since the share is rounded to a whole number.
    const done = cards.filter(({ isValid }) => isValid).length;
    return html`
      <div class="progress">
        ${translateKey('AMOUNTOF', { amount: done, all: cards.length })}
        <zux-progress-bar
          .progressValue=${Math.round((100 * done) / cards.length)}
          .percentProgressColorScheme=${false}
          hideProgressValue
          progressBarCustomColor="app-color"
        ></zux-progress-bar>
      </div>
      ${cards.map((card) => this.renderCard(card))}
      ${
        !this.canEdit
          ? nothing
          : html`
              <h3>${translateKey('ADVANCED')}</h3>
              ${furtherSectionsOf(campaign).map(
                ({ name, icon, title, description }) => html`
                  <button type="button" class="card small" @click=${() => this.emit('edited', name)}>
                    <span class="sign"><zux-icon name=${icon} size="small" color="app-color"></zux-icon></span>
                    <b>${translateKey(title)}</b>
                    <span class="description">${description}</span>
                    <zux-icon class="end" name="arrow-right" size="small" color="stable"></zux-icon>
                  </button>
                `,
              )}
            `
      }
    `;
  }

  /**
   * Draws one main card, and for the content part also the button for the preview. The same inner
   * part goes into a button or a plain div, depending on whether this user may open the form.
   */
  private renderCard({ name, icon, title, count, description, isValid }: SectionCard) {
    // A count takes the place of the icon. A count of 0 is falsy like a missing one, so an empty
    // part shows its icon and no zero.
    const inner = html`
      <span class="sign">
        ${
          count
            ? formatNumber(count)
            : html`
                <zux-icon name=${icon} color="app-color"></zux-icon>
              `
        }
      </span>
      <b>${translateKey(title)}</b>
      <span class="description">${description}</span>
    `;
    // Editors open each part, while translators without that right open the content alone. Anybody
    // else gets a div that emits nothing and shows neither mark nor arrow.
    const mayOpen = this.canEdit || (this.isTranslator && name === 'content');
    // The preview is a sibling of the card, because a button must not contain another button, and
    // so a click on it does not open the form as well. It depends on the count and not on mayOpen,
    // which lets readers see the preview too.
    return html`
      ${
        mayOpen
          ? html`
              <button type="button" class="card" @click=${() => this.emit('edited', name)}>
                ${inner}
                <span class="end">
                  <zux-icon name=${isValid ? 'check' : 'circle'} color=${isValid ? 'success' : 'stable'}></zux-icon>
                  <zux-icon name="arrow-right" size="small" color="stable"></zux-icon>
                </span>
              </button>
            `
          : html`
              <div class="card">${inner}</div>
            `
      }
      ${
        name === 'content' && count
          ? html`
              <zux-button fill="transparent" color="app-color" @click=${() => this.emit('previewed')}>
                <zux-icon name="eye" size="small"></zux-icon>
                ${translateKey('PREVIEW')}
              </zux-button>
            `
          : nothing
      }
    `;
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-campaign-editor-recap': Raising<
      ZuxCampaignEditorRecapComponent,
      {
        /**
         * The name that a card passes on when it is clicked, by which the listener can choose the
         * form to open.
         */
        edited: CampaignSection;
      }
    >;
  }
}
