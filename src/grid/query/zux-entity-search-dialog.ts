/** A dialog for the sorts and filters of a list. Closes with all that are set then, or without data when the user leaves. */
import { html } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import { isAndroidDevice, isNotchIphone, isWebHost } from '@helpers/device';
import { followKeyboard } from '@helpers/keyboard';
import { FEW, countDifferences } from '@helpers/selection';
import { translateKey } from '@helpers/texts';
import { closeButton } from '@design-system/foundation/overlays/dialog-heading';
import { dialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { dismissTopModal, leaveModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@forms/chrome/zux-form-footer';
import { type FilterInput, isFilterField } from '@forms/rules/filter-form';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import { asSimple, countFilters } from './segments';
import './zux-entity-search-filters';
import type { ZuxEntitySearchFiltersComponent } from './zux-entity-search-filters';
import './zux-entity-search-sorts';

/**
 * Holds a draft of sorts and filters, and hands it over when the user applies it. At load, the
 * incoming values are split into `given`, `chosen` and `kept`; after that, events from the two
 * child elements go through `take`, which changes only `chosen`. The sort options are bound to
 * `chosen`, but the filter controls to `given`, so that input is not fed back into them. Applying
 * merges `kept` with `chosen`, and clearing resets all three once the user has confirmed.
 */
type Chosen = Required<Pick<SortsAndFilters, 'sorts' | 'filters'>>;
/**
 * The shared starting value of `chosen` and `given`. Nothing changes it in place: loading, `take`
 * and clearing assign new objects.
 */
const NOTHING: Chosen = { sorts: [], filters: [] };

/**
 * Flattens sorts and filters into one list for comparison. A filter on `status` with the values
 * `a` and `b` gives two entries, `['status', 'a']` and `['status', 'b']`, so each value counts by
 * itself. A value outside an array gives one entry.
 */
const conditionsOf = ({ sorts, filters }: Chosen): unknown[] => [
  ...sorts,
  ...filters.flatMap(({ fieldname, values }) => [values].flat().map((value) => [fieldname, value])),
];

@customElement('zux-entity-search-dialog')
export class ZuxEntitySearchDialogComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    dialogStyles,
    css`
      .content {
        flex: 1;
        display: grid;
        align-content: start;
        gap: var(--spacing-24);
        min-height: 9rem;
        padding: var(--spacing-16);
        overflow: auto;
        overscroll-behavior: contain;
      }
      :host(.web) .content {
        padding: var(--spacing-24);
      }
    `,
  ];

  @property({ attribute: false }) model?: { fields?: FilterInput[] } | null;
  @property({ attribute: false }) values?: SortsAndFilters | null;
  @state() private chosen = NOTHING;
  /** The values that are set on the controls, which keep their own state after that. */
  @state() private given = NOTHING;
  /** What was chosen on a desktop, and has no control here. It stays until everything is cleared. */
  @state() private kept?: SortsAndFilters;
  @state() private keyboardHeight = 0;
  @query('zux-entity-search-filters') private filters?: ZuxEntitySearchFiltersComponent | null;
  /**
   * Stays unset on the web and on Android, where the keyboard is not followed; hence the optional
   * call on disconnecting.
   */
  private leaveKeyboard?: () => void;

  override connectedCallback(): void {
    super.connectedCallback();
    // Android makes room for the keyboard itself.
    if (!isWebHost(this) && !isAndroidDevice()) this.leaveKeyboard = followKeyboard((height) => (this.keyboardHeight = height));
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.leaveKeyboard?.();
  }

  protected override componentWillLoad(): void {
    // Whatever the result holds besides `sorts` and `filters` lands in `kept`, so that `apply` can
    // pass it on although no control shows it.
    const { sorts = [], filters = [], ...kept } = asSimple(this.values ?? {}, (this.model?.fields ?? []).filter(isFilterField));
    this.given = this.chosen = { sorts, filters };
    this.kept = kept;
  }

  /** Asked by the modal before it closes. */
  isDirty(): boolean {
    return countDifferences(conditionsOf(this.chosen), conditionsOf(this.given)) > FEW;
  }

  protected override render() {
    const fields = this.model?.fields ?? [];
    const isExpanded = this.classList.contains('expanded-grid-view');
    const spacer = this.keyboardHeight || (isNotchIphone() ? 137 : 92);
    // Conditions in `kept` count too. Otherwise the button to clear would be disabled while a
    // condition without a control still applies.
    const isEmpty = !this.chosen.sorts.length && !countFilters({ ...this.kept, ...this.chosen });
    return html`
      <header>
        ${closeButton(() => leaveModal(this))}
        <h1>${translateKey('ADVANCEDFILTERS')}</h1>
        <zux-button fill="transparent" color="app-color" ?disabled=${isEmpty} @click=${this.onClear}>
          ${translateKey('CLEAR')}
        </zux-button>
      </header>
      <div class="content">
        <zux-entity-search-sorts
          .fields=${fields}
          .values=${this.chosen.sorts}
          @sort=${(event: CustomEvent<Chosen['sorts']>) => this.take(event, { sorts: event.detail })}
        ></zux-entity-search-sorts>
        <zux-entity-search-filters
          .fields=${fields}
          .values=${this.given.filters}
          @filter=${(event: CustomEvent<Chosen['filters']>) => this.take(event, { filters: event.detail })}
        ></zux-entity-search-filters>
        ${
          isWebHost(this)
            ? ''
            : html`
                <div style=${`height:${spacer}px`}></div>
              `
        }
      </div>
      <zux-form-footer
        class=${isExpanded ? 'expanded-grid-view' : ''}
        .buttons=${[{ text: translateKey('APPLY'), color: 'app-color', size: isExpanded ? 'medium' : 'large', handler: this.apply }]}
      ></zux-form-footer>
    `;
  }

  /**
   * Merges what one child reports, so that a new sort leaves the filters alone and the other way
   * round.
   */
  private take(event: Event, part: Partial<Chosen>): void {
    event.stopPropagation();
    this.chosen = { ...this.chosen, ...part };
  }

  private readonly apply = async (): Promise<void> => {
    // Text inputs wait 500 ms before they report. Finishing them first lets their `filter` events
    // reach `take`, so that the next line reads a complete `chosen`.
    await this.filters?.finishInputs();
    await dismissTopModal({ ...this.kept, ...this.chosen }, this);
  };

  private readonly onClear = async (): Promise<void> => {
    const buttons = [translateKey('CANCEL'), translateKey('ZUVEXAOK')];
    if (!(await showConfirm(translateKey('DELETE'), buttons, translateKey('DELETEALLFILTERS'), 'danger'))) return;
    // Fresh arrays matter here. If a constant were assigned on every clearing, the second one
    // would set the same `given.filters` again, Lit would see no change, and the controls would
    // keep what was entered in between.
    this.given = this.chosen = { sorts: [], filters: [] };
    this.kept = undefined;
  };
}
