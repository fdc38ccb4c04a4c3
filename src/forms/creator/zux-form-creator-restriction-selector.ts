/**
 * The panel with which conditions and restrictions are added to questions and pages: from a menu, or by dragging them onto a
 * question.
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { menuEntry } from '@helpers/actions';
import type { SortMove } from '@helpers/sortable';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { FormCondition } from '@models/form-definition/definition';
import { categoryBadge, categoryBadgeStyles } from '@design-system/widgets/category-badge';
import { SortableLists } from './sortable-lists';

/** What is added to a question or page: a new condition of a certain type, or a restriction that exists already. */
export interface Addition {
  /**
   * For a new condition this is "field", "tags" or "groups". For an existing restriction it is
   * copied from the type of the condition.
   */
  type: string;
  /**
   * Being set is what marks the addition as an existing restriction: the row then gets the "more"
   * icon and the entries for editing and deleting.
   */
  condition?: FormCondition;
}

/**
 * Translates the type of an addition into the category of its badge. A type that is not listed
 * here gets the badge "restriction".
 */
const KINDS: Record<string, string> = { field: 'condition', tags: 'tag', groups: 'group' };
/**
 * The position in this array is the value of selectedTab, and render() takes 0 to mean the tab for
 * new restrictions. Changing the order would swap the labels but not the contents.
 */
const TABS = ['ZUVEXANEW', 'EXISTING'];

/**
 * @fires additionClicked with the addition, and `onPage` for a page
 * @fires additionDropped with the addition and where it was dropped
 * @fires editRestriction `{condition}`
 * @fires deleteCondition `{conditionId}`
 */
@customElement('zux-form-creator-restriction-selector')
export class ZuxFormCreatorRestrictionSelectorComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    iconButtonStyles,
    categoryBadgeStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
      }
      h2 {
        margin: 0 0 var(--spacing-04);
        font-size: var(--font-size-16);
      }
      section + section {
        margin-top: var(--spacing-32);
      }
      p {
        margin: 0 0 var(--spacing-12-deprecated);
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      .condition-block-selection {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        min-height: 2.75rem;
        padding: 0 var(--spacing-12-deprecated);
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        font-size: var(--font-size-14);
        cursor: grab;
      }
      .condition-block-selection + .condition-block-selection {
        margin-top: var(--spacing-08);
      }
      .title {
        flex: 1;
        min-width: 0;
      }
      .tabs {
        display: flex;
        gap: var(--spacing-16);
        margin-bottom: var(--spacing-12-deprecated);
      }
      .tabs button {
        padding: var(--spacing-04) 0;
        border-radius: 0;
        border-bottom: 2px solid transparent;
        font-size: var(--font-size-14);
      }
      .tabs [aria-selected='true'] {
        border-color: var(--app-color);
        color: var(--ink);
        font-weight: var(--font-weight-700);
      }
    `,
  ];

  @property({ attribute: false }) restrictionConditions: readonly FormCondition[] = [];
  @property({ type: Number }) initialSelectedTab = 0;
  @state() private selectedTab = 0;

  /**
   * The selector matches both lists of the panel, the one with the field condition and the one
   * below the tabs, so rows can be dragged from either. Each dropped row ends in drop().
   */
  protected readonly dragging = new SortableLists(this, '.additions', {
    draggable: '.condition-block-selection',
    group: 'fields',
    isSource: true,
    restFirst: true,
    onDrop: (move) => this.drop(move),
  });

  /**
   * Resolves after the chosen tab has been drawn, so a caller can wait for it before it looks for
   * rows of that tab.
   */
  async updateSelectedTab(index: number): Promise<void> {
    this.selectedTab = index;
    await this.updateComplete;
  }

  /**
   * The tab follows initialSelectedTab only when that property has changed, so a tab chosen by
   * hand survives other updates, such as a new list of restrictions. Setting the same number again
   * has no effect; updateSelectedTab() is the way to return to a tab. As this runs before
   * render(), the new tab is drawn in the same update.
   */
  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('initialSelectedTab')) this.selectedTab = this.initialSelectedTab;
  }

  /**
   * The addition is read from the dragged element itself, where renderAddition() has stored it as
   * a property. A drop without an addition or without a place is ignored, so no event follows.
   */
  private drop({ element, at }: SortMove): void {
    const { addition } = element as HTMLElement & { addition?: Addition };
    if (addition && at) this.emit('additionDropped', { ...addition, at });
  }

  protected override render() {
    const isNew = this.selectedTab === 0;
    // The first tab always has two rows, tags and groups, whose labels are TAGSCONDITION and
    // GROUPSCONDITION. The other tab has one row for each existing restriction and can be empty,
    // which is the only case in which NORESTRICTIONS is shown.
    const shown = isNew
      ? ['tags', 'groups'].map((type) => this.renderAddition({ type }, translateKey(`${type.toUpperCase()}CONDITION`)))
      : this.restrictionConditions.map((condition) =>
          this.renderAddition({ type: condition.type, condition }, condition.title ?? ''),
        );
    return html`
      <section>
        <h2>${translateKey('ADDCONDITION')}</h2>
        <p>${translateKey('FIELDTOOLTIP')}</p>
        <div class="additions">${this.renderAddition({ type: 'field' }, translateKey('FIELDCONDITION'))}</div>
      </section>
      <section>
        <h2>${translateKey('ADDRESTRICTION')}</h2>
        <p>${translateKey('RESTRICTIONTOOLTIP')}</p>
        <div class="tabs" role="tablist">
          ${TABS.map(
            (text, index) => html`
              <button
                type="button"
                role="tab"
                aria-selected=${index === this.selectedTab}
                @click=${() => (this.selectedTab = index)}
              >
                ${translateKey(text)}
              </button>
            `,
          )}
        </div>
        <div class="additions">
          ${shown}
          ${
            shown.length
              ? nothing
              : html`
                  <p>${translateKey('NORESTRICTIONS')}</p>
                `
          }
        </div>
      </section>
    `;
  }

  /**
   * A click on the title and one on the button do the same. For the type "field" there is nothing
   * to choose, so the addition is sent at once with onPage false. Other types open a menu first.
   */
  private renderAddition(addition: Addition, title: string) {
    const { type, condition } = addition;
    const isRestriction = type !== 'field';
    // Returns a handler instead of sending the event directly, because the menu entries need a
    // function to call later.
    const apply = (onPage: boolean) => () => this.emit('additionClicked', { ...addition, onPage });
    // The menu grows with the addition: a new tags condition has two entries, for a question or a
    // page, and an existing restriction has four, with editing and deleting added.
    const entries = [
      menuEntry('ONAFIELD', 'field', apply(false)),
      ...(isRestriction ? [menuEntry('ONAPAGE', 'pages', apply(true))] : []),
      ...(condition
        ? [
            menuEntry('ZUVEXAEDIT', 'pen', () => this.emit('editRestriction', { condition })),
            menuEntry('DELETE', 'delete', () => this.emit('deleteCondition', { conditionId: condition._id })),
          ]
        : []),
    ];
    const open = ({ currentTarget }: Event): void => {
      if (isRestriction) void openActionSheet(entries, '', {}, currentTarget as Element, null, 'below');
      else apply(false)();
    };
    // The property has to sit on the element with the class condition-block-selection, since that
    // is the one being dragged and the one drop() reads. An attribute would not do, because it
    // could only hold text and not the object.
    return html`
      <div class="condition-block-selection" .addition=${addition}>
        ${categoryBadge(KINDS[type] ?? 'restriction', 'condition')}
        <span class="title" @click=${open}>${title}</span>
        ${iconButton({ icon: condition ? 'more' : 'circle-plus', label: `${translateKey('ADD')}: ${title}`, action: open })}
      </div>
    `;
  }
}
