/** The panel beside the table, in which people choose columns, groups, and the figures for groups. */
import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import '@design-system/foundation/components/zux-icon';
import { isBooleanField } from '@helpers/conditions/field-kinds';
import { translateKey } from '@helpers/texts';
import type { TableColumn } from './columns';
import type { Figure } from './flat-rows';
import type { GridState } from './grid-state';
import type { ColumnState } from './table-library';

/**
 * Draws the panel from the setup and column state it is given, and holds no state of its own. What
 * the reader chooses goes out through PanelActions, and the caller has to render again with the
 * new values. Visibility and pinning are sent for single columns, whereas groups, figures and the
 * pivot column are sent as parts of the setup. The drop-down lists share renderSelect.
 */
const FIGURES: Figure[] = ['sum', 'avg', 'min', 'max'];
const COUNTED: Figure[] = ['countValues'];
/** The figures for a column: sums and so on for numbers; for choices, how often each was made. */
const figuresOf = ({ isNumber, field, ofGroup }: TableColumn): Figure[] =>
  ofGroup ? [] : isNumber ? FIGURES : field.values?.length || isBooleanField(field) ? COUNTED : [];

export interface PanelActions {
  close(): void;
  show(colId: string, isShown: boolean): void;
  pin(colId: string, isPinned: boolean): void;
  /**
   * Gets only the parts that change, so the receiver has to merge them into the setup. Each part
   * is complete in itself: the panel copies the other groups or figures into it.
   */
  change(setup: Partial<GridState>): void;
}

/** `state` contains the present order and visibility of the columns in the table. */
export function renderColumnsPanel(
  columns: readonly TableColumn[],
  setup: GridState,
  state: readonly ColumnState[],
  act: PanelActions,
) {
  const { groups = [], figures = {}, pivot = null } = setup;
  // The state has the order of the table, while the panel lists columns in the order of `columns`,
  // so they are matched by id.
  const stateOf = new Map(state.map((column) => [column.colId, column]));
  // Number columns are offered neither for groups nor as the pivot.
  const plain = columns.filter(({ isNumber }) => !isNumber);
  // Falls back to the id, so that a group whose column is missing still gets a chip by which it
  // can be removed.
  const titleOf = (id: string): string => columns.find((column) => column.id === id)?.title ?? id;
  // The pivot column isn't offered as a group. The other way round, a grouped column can become
  // the pivot and then leaves the groups: with groups city and type, choosing type leaves only
  // city.
  const free = plain.filter(({ id }) => !groups.includes(id) && id !== pivot);
  // The list for adding a group has an empty value each time, so it returns to its prompt after a
  // choice. Choosing a figure also shows its column, as the figure would otherwise belong to a
  // hidden one. The empty option stores undefined for that column and leaves the other figures as
  // they are.
  return html`
    <aside aria-label=${translateKey('AGGRIDCOLUMNS')}>
      <h3>
        ${translateKey('AGGRIDCOLUMNS')}
        <button type="button" class="icon" aria-label=${translateKey('CLOSE')} @click=${act.close}>
          <zux-icon name="close" size="small"></zux-icon>
        </button>
      </h3>
      ${/* A pivot table has columns of its own. */ pivot ? nothing : columns.map(({ id, title }) => renderColumn(id, title, stateOf.get(id), act))}
      <h4>${translateKey('AGGRIDGROUPBY')}</h4>
      ${groups.map(
        (id) => html`
          <p class="chip">
            <span>${titleOf(id)}</span>
            <button
              type="button"
              class="icon"
              aria-label="${translateKey('AGGRIDUNGROUPBY')}: ${titleOf(id)}"
              @click=${() => act.change({ groups: groups.filter((one) => one !== id) })}
            >
              <zux-icon name="cross" size="small"></zux-icon>
            </button>
          </p>
        `,
      )}
      ${renderSelect({
        label: 'AGGRIDGROUPBY',
        options: [['', translateKey('AGGRIDADDGROUP')], ...free.map(({ id, title }) => [id, title] as const)],
        value: '',
        choose: (id) => id && act.change({ groups: [...groups, id] }),
      })}
      <h4>${translateKey('AGGRIDVALUES')}</h4>
      ${columns
        .filter((column) => figuresOf(column).length)
        .map((column) => {
          const { id, title } = column;
          const options = figuresOf(column).map((figure) => [figure, translateKey(`AGGRID${figure.toUpperCase()}`)] as const);
          const choose = (figure: string): void => {
            if (figure) act.show(id, true);
            act.change({ figures: { ...figures, [id]: (figure || undefined) as Figure } });
          };
          return html`
            <label>
              <span>${title}</span>
              ${renderSelect({ label: title, options: [['', translateKey('AGGRIDNONE')], ...options], value: figures[id] ?? '', choose })}
            </label>
          `;
        })}
      <h4>${translateKey('AGGRIDPIVOTMODE')}</h4>
      ${renderSelect({
        label: 'AGGRIDPIVOTMODE',
        options: [['', translateKey('AGGRIDNONE')], ...plain.map(({ id, title }) => [id, title] as const)],
        value: pivot ?? '',
        choose: (id) => act.change({ pivot: id || null, groups: groups.filter((one) => one !== id) }),
      })}
    </aside>
  `;
}

/**
 * A column without state in the table appears unticked and not pinned.
 */
function renderColumn(id: string, title: string, state: ColumnState | undefined, act: PanelActions) {
  const isPinned = !!state?.pinned;
  const pin = (event: Event): void => {
    // The button sits inside the label, so this keeps its click from also changing the tick box.
    event.preventDefault();
    act.pin(id, !isPinned);
  };
  // The tick is set as a property, since the checked attribute no longer has an effect once the
  // reader has used the box.
  return html`
    <label>
      <input
        type="checkbox"
        .checked=${!!state && !state.hide}
        @change=${(event: Event) => act.show(id, (event.target as HTMLInputElement).checked)}
      />
      <span>${title}</span>
      <button
        type="button"
        class="icon pin ${isPinned ? 'on' : ''}"
        aria-pressed=${isPinned}
        aria-label="${translateKey('AGGRIDPINCOLUMN')}: ${title}"
        title=${translateKey('AGGRIDPINCOLUMN')}
        @click=${pin}
      >
        <zux-icon name="pin" size="small"></zux-icon>
      </button>
    </label>
  `;
}

interface Select {
  /** A text or a text key. */
  label: string;
  /**
   * The titles are shown as they are, so callers translate them first; only the label is
   * translated by renderSelect.
   */
  options: readonly (readonly [value: string, title: string])[];
  value: string;
  /**
   * Also called with an empty value, when the first option is chosen. Adding a group ignores that,
   * while figures and pivot are cleared by it. The result isn't used.
   */
  choose(value: string): unknown;
}

/**
 * `live` compares with the value in the page instead of the one last rendered. Otherwise the list
 * for adding groups, always rendered with an empty value, would keep showing the reader's last
 * choice. On the first rendering the value is set before the options exist, so `selected` marks
 * the right one.
 */
const renderSelect = ({ label, options, value, choose }: Select) => html`
  <select
    aria-label=${translateKey(label)}
    .value=${live(value)}
    @change=${(event: Event) => {
      const select = event.target as HTMLSelectElement;
      choose(select.value);
    }}
  >
    ${options.map(
      ([id, title]) => html`
        <option value=${id} ?selected=${id === value}>${title}</option>
      `,
    )}
  </select>
`;
