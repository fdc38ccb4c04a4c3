/** The pages of a form as a row of cards. A tap opens a page, dragging moves it, and each card has a menu. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import type { ButtonConfig } from '@helpers/actions';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { conditionActionItems } from '@models/form-definition/condition-menus';
import { splitConditions } from '@models/form-definition/conditions';
import type { FormCondition, FormSlide } from '@models/form-definition/definition';
import { slotOf } from '@models/form-definition/fields';
import { cardStyles } from './page-cards.styles';
import { faultSign } from './sign';
import { SortableLists } from './sortable-lists';

/**
 * @fires pageClicked with the number of the page
 * @fires newPageClicked with the number that the new page gets
 * @fires pageSettingsClicked with the number of the page
 * @fires pageDuplicateClicked with the number of the page
 * @fires pageDeleteClicked with the number of the page
 * @fires pageOrderChanged `{from, to}`
 * @fires conditionClicked `{slideIndex, conditionId}`
 * @fires removePageCondition `{slideIndex, conditionId}`
 */
@customElement('zux-form-creator-page-card-list')
export class ZuxFormCreatorPageCardListComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    iconButtonStyles,
    cardStyles,
    css`
      :host {
        display: flex;
        gap: var(--spacing-08);
        padding: var(--spacing-04);
        overflow-x: auto;
      }
      .pages {
        display: flex;
        gap: inherit;
      }
      .add {
        flex: none;
        justify-content: center;
        width: 2.5rem;
        border: var(--border-width-01) dashed var(--stable);
        border-radius: var(--border-radius-08);
      }
      :host(.awaited) .card {
        box-shadow: 0 0 0 2px var(--app-color);
      }
      .card.readonly {
        cursor: pointer;
      }
    `,
  ];

  /**
   * The place of a page in this array is the number that the events carry, counted from 0. The _id
   * of a page serves as its key when the cards are drawn, so it has to be unique within the list.
   */
  @property({ attribute: false }) missionSlides: readonly FormSlide[] = [];
  @property({ type: Number }) selectedPageIndex = 0;
  /** Pages can only be opened, not changed. */
  @property({ type: Boolean }) readonly = false;
  /** How many questions of each page have scores. */
  @property({ attribute: false }) scoredFields?: readonly number[] | null;
  /** The slots of the questions that have to be corrected before the form can be saved. */
  @property({ attribute: false }) invalidFields: ReadonlySet<string> = new Set();
  /** Draws something at the end of each card, such as a picker. */
  @property({ attribute: false }) renderPageState?: (page: FormSlide, index: number) => unknown;
  /**
   * render() puts the class readonly on the row when pages may not be changed, and this selector
   * then no longer matches it. Renaming that class in one place only would break the link. The
   * handle is the name button, so that one element serves both for the tap and for the drag.
   */
  protected readonly sorting = new SortableLists(this, '.pages:not(.readonly)', {
    draggable: '.card',
    handle: '.name',
    restFirst: true,
    // The order of missionSlides is not touched here. The owner moves the page and passes in a new
    // array, which then redraws the row.
    onDrop: ({ indexFrom: from, indexTo: to }) => this.emit('pageOrderChanged', { from, to }),
  });

  /**
   * Keying by _id lets the element of a card move along with its page when the order changes,
   * instead of being refilled with another page. The plus button sends the length of the list:
   * with three pages, numbered 0 to 2, the new one gets 3.
   */
  protected override render() {
    const { missionSlides: pages, readonly } = this;
    return html`
      <div class="pages ${readonly ? 'readonly' : ''}">
        ${repeat(
          pages,
          ({ _id }) => _id,
          (page, index) => this.renderPage(page, index),
        )}
      </div>
      ${readonly ? nothing : iconButton({ icon: 'plus', label: translateKey('NEWPAGE'), cssClass: 'add', action: () => this.emit('newPageClicked', pages.length) })}
    `;
  }

  /**
   * The index counts from 0 for the events and for the comparison with selectedPageIndex, but the
   * heading shows index + 1. The fault sign appears as soon as the slot of one question on the
   * page is in invalidFields. A page whose title comes out empty shows a dash, so the button that
   * opens it still has text.
   */
  private renderPage(page: FormSlide, index: number) {
    const isSelected = index === this.selectedPageIndex;
    const { fieldConditions, restrictionConditions } = splitConditions(page.condition);
    // Undefined when there is no list of scores or the list has no entry for this page. The card
    // then shows just the number of questions, such as "5". A count of 0 is a real value and gives
    // "0 / 5", which is why the test below is for undefined and not for a falsy value.
    const scored = this.scoredFields?.[index];
    // A result from renderPageState takes the place of the question count, the condition buttons
    // and the menu together. Only null or undefined brings these back. Lit's nothing counts as a
    // result, so returning it leaves the bottom of the card empty.
    return html`
      <div class="card ${isSelected ? 'selected' : ''}">
        <span class="heading">
          <span>${translateKey('ZUVEXAPAGE')} ${index + 1}</span>
          ${page.items.some((field) => this.invalidFields.has(slotOf(field))) ? faultSign('PAGEINCOMPLETE') : nothing}
          ${
            isSelected
              ? html`
                  <zux-icon name="check" size="small" color="app-color"></zux-icon>
                `
              : nothing
          }
        </span>
        <button type="button" class="name" aria-pressed=${isSelected} @click=${() => this.emit('pageClicked', index)}>
          ${translateStoredText(page.title ?? '') || '–'}
        </button>
        <span class="facts">
          ${
            this.renderPageState?.(page, index) ??
            html`
              <span class="fact">
                <zux-icon name="categories" size="extra-small"></zux-icon>
                ${scored === undefined ? '' : `${scored} / `}${page.items.length}
              </span>
              ${this.renderConditions('condition', fieldConditions, index)}
              ${this.renderConditions('restriction', restrictionConditions, index)}
              ${
                this.readonly
                  ? nothing
                  : iconButton({
                      icon: 'more',
                      label: translateKey('MORE'),
                      cssClass: 'end',
                      action: ({ currentTarget }) => this.showMenu(currentTarget as Element, index),
                    })
              }
            `
          }
        </span>
      </div>
    `;
  }

  /**
   * The icon name also decides the kind: conditionActionItems is told that it deals with
   * restrictions when the name is exactly "restriction". Giving that button another icon would
   * therefore change its menu as well. Without conditions no button is drawn.
   */
  private renderConditions(icon: string, conditions: FormCondition[], slideIndex: number) {
    if (!conditions.length) return nothing;
    // The entries are built at the moment of the click, from the conditions of the latest render.
    // Both callbacks add the page number to the detail they receive, so the owner knows which page
    // the condition belongs to.
    const open = ({ currentTarget }: Event): void => {
      const entries = conditionActionItems(
        icon === 'restriction',
        conditions,
        (detail) => this.emit('conditionClicked', { slideIndex, ...detail }),
        (detail) => this.emit('removePageCondition', { slideIndex, ...detail }),
      );
      void openActionSheet(entries, '', {}, currentTarget as Element, null, 'below');
    };
    return iconButton({ icon, label: translateKey('DISPLAYRESTRICTIONCONDITION'), size: 'extra-small', action: open });
  }

  private showMenu(button: Element, index: number): void {
    // One helper is enough for the three entries because their events all carry the same thing,
    // the number of the page.
    const entry = (text: string, icon: string, event: string): ButtonConfig => ({
      text: translateKey(text),
      icon,
      handler: () => this.emit(event, index),
    });
    // Deleting is offered only while there is more than one page, so the menu of the last
    // remaining page has two entries instead of three and the form can't lose all its pages this
    // way.
    const entries = [
      entry('ZUVEXAEDIT', 'pen', 'pageSettingsClicked'),
      entry('DUPLICATE', 'duplicate', 'pageDuplicateClicked'),
      ...(this.missionSlides.length > 1 ? [entry('DELETE', 'delete', 'pageDeleteClicked')] : []),
    ];
    void openActionSheet(entries, '', {}, button, null, 'below');
  }
}
