/** The scorings of a form as a row of cards, which can be sorted. The scores of the chosen one are shown. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { menuEntry } from '@helpers/actions';
import { deepCopy } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-tooltip';
import type { Scoring } from '@models/form-definition/definition';
import { freeTitle } from '@models/form-definition/scorings';
import { cardStyles } from './page-cards.styles';
import { SortableLists } from './sortable-lists';

/**
 * @fires scoringSelected with the scoring
 * @fires scoringEdit `{scoring, index}`
 * @fires deleteScoringClicked with its number
 * @fires scoringChanged with the whole list
 */
@customElement('zux-form-creator-score-card-list')
export class ZuxFormCreatorScoreCardListComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    iconButtonStyles,
    cardStyles,
    css`
      :host {
        display: block;
      }
      .cards {
        display: grid;
        grid-template-columns: repeat(2, minmax(0, 1fr));
        gap: 0.625rem;
      }
      .card {
        align-content: start;
        width: auto;
        padding-inline: var(--spacing-08);
        background: var(--sunken);
        box-shadow: none;
      }
      .heading button {
        z-index: 1;
      }
      .facts {
        flex-wrap: wrap;
        row-gap: 0;
      }
      p {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
    `,
  ];

  /**
   * The list belongs to the owner and is not changed in place. Sorting and duplicating send a new
   * array with scoringChanged, and the cards change once the owner passes that array back in.
   */
  @property({ attribute: false }) scoring: readonly Scoring[] = [];
  /** The number of questions in the form. */
  @property({ type: Number }) totalFields = 0;
  /**
   * The selector finds no list while there are no scorings, because render() then draws only the
   * instructions and no element with the class cards.
   */
  protected readonly sorting = new SortableLists(this, '.cards', {
    draggable: '.card',
    handle: '.name',
    group: 'scoring',
    restFirst: true,
    onDrop: ({ indexFrom, indexTo }) => {
      const scoring = [...this.scoring];
      // The inner splice runs first, so indexTo counts in the list from which the card has already
      // been taken. Moving A from 0 to 2 in A, B, C leaves B, C, and inserting at 2 gives B, C, A.
      scoring.splice(indexTo, 0, ...scoring.splice(indexFrom, 1));
      this.emit('scoringChanged', scoring);
    },
  });

  protected override render() {
    if (!this.scoring.length) {
      return html`
        <p>${translateKey('SCORINGINSTRUCTIONS')}</p>
      `;
    }
    return html`
      <div class="cards">${this.scoring.map((scoring, index) => this.renderCard(scoring, index))}</div>
    `;
  }

  /**
   * A total of null means that there is no maximum, and the card shows NA with a tooltip. A
   * missing total counts as 0 instead, so the two must not be treated alike. The initial value is
   * added to the total: 20 with an initial value of 5 gives "25 pts", and a missing total with the
   * same initial value gives "5 pts". Without selectedFields the second fact starts with 0.
   */
  private renderCard(scoring: Scoring, index: number) {
    const { title = '', isSelected, isActive, total, initialValue = 0, selectedFields } = scoring;
    return html`
      <div class="card ${isSelected ? 'selected' : ''}">
        <span class="heading">
          <span>${translateKey(isActive ? 'PRIMARY' : 'SECONDARY')}</span>
          ${
            isSelected
              ? html`
                  <zux-icon name="check" size="small" color="app-color"></zux-icon>
                `
              : nothing
          }
          ${iconButton({
            icon: 'more',
            label: translateKey('MORE'),
            action: ({ currentTarget }) => this.showMenu(currentTarget as Element, scoring, index),
          })}
        </span>
        <button
          type="button"
          class="name"
          aria-pressed=${Boolean(isSelected)}
          @click=${() => this.emit('scoringSelected', scoring)}
        >
          ${translateStoredText(title)}
        </button>
        <span class="facts">
          <span class="fact">
            <zux-icon name="scoring" size="extra-small"></zux-icon>
            ${
              total === null
                ? html`
                    <zux-tooltip hoverable clickable .content=${translateKey('NOMAXSCORE')}>${translateKey('NA')}</zux-tooltip>
                  `
                : `${(total ?? 0) + initialValue} pts`
            }
          </span>
          <span class="fact">
            <zux-icon name="variable" size="extra-small"></zux-icon>
            ${selectedFields?.length ?? 0} / ${this.totalFields}
          </span>
        </span>
      </div>
    `;
  }

  /**
   * The primary scoring, the one with isActive, has no entry for duplicating, so its menu has two
   * entries and that of the others three. Because of this a copy never starts out as a second
   * primary scoring, although duplicate() copies isActive along with the rest.
   */
  private showMenu(button: Element, scoring: Scoring, index: number): void {
    const entries = [
      menuEntry('ZUVEXAEDIT', 'settings', () => this.emit('scoringEdit', { scoring, index })),
      ...(scoring.isActive ? [] : [menuEntry('DUPLICATE', 'duplicate', () => this.duplicate(scoring))]),
      menuEntry('DELETE', 'delete', () => this.emit('deleteScoringClicked', index)),
    ];
    void openActionSheet(entries, '', {}, button, null, 'below');
  }

  /** Results are stored by the title of the scoring, so the copy gets another title. */
  private duplicate(scoring: Scoring): void {
    // The suffix is put on the translated text, so a title such as "Speed" leads to "Speed-COPY"
    // as the wish. The whole list is passed so that freeTitle can compare it with the titles in
    // use.
    const title = freeTitle(`${translateStoredText(scoring.title ?? '')}-COPY`, this.scoring);
    // The order matters: title and isSelected come after the copied values and replace them, so
    // the original stays the selected one. The deep copy keeps nested values, such as
    // selectedFields, from being shared by both scorings. The copy goes to the end of the list.
    this.emit('scoringChanged', [...this.scoring, { ...deepCopy(scoring), title, isSelected: false }]);
  }
}
