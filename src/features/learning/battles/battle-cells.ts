/** Cells for the tables of battles and of the ranking, on the desktop. */
import { type TemplateResult, html } from 'lit';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import type { GridColumn } from '@grid/rows/columns';
import type { BattleListEntry } from '@models/battle.model';

/**
 * Missing points show as 0. The default applies to undefined but not to null.
 */
export const starred = (points = 0): TemplateResult => html`
  <zux-icon name="star" size="small" color="light-orange"></zux-icon>
  ${points}
`;

/** How many answers were wrong and how many right. */
export const answersOf = (questions: number, right: number): TemplateResult => html`
  <div>
    <div>
      <zux-icon name="cross" size="small" color="danger"></zux-icon>
      ${questions - right} ${translateKey('INCORRECT', { smart_count: questions - right })}
    </div>
    <div>
      <zux-icon name="check" size="small" color="success"></zux-icon>
      ${right} ${translateKey('CORRECT', { smart_count: right })}
    </div>
  </div>
`;

/**
 * What a caller describes for one button. `buttonCells` adds the looks and the handling of the
 * click.
 */
interface CellButton {
  /** The translation key of the text. */
  text: string;
  /**
   * The main button is solid in the colour of the app, the others are light outlines.
   */
  isMain: boolean;
  /**
   * The result is ignored: nothing waits for a promise, so a handler has to deal with its own
   * errors.
   */
  handler(): unknown;
}

/** A column with buttons. */
export const buttonCells = (buttonsOf: (item: BattleListEntry) => CellButton[]): GridColumn => ({
  title: '',
  width: 240,
  // `buttonsOf` gets the entry of the row, so the buttons can differ from row to row, and an empty
  // array leaves the cell empty. Stopping the event keeps a click on a button from also counting
  // as a click on the row around it.
  getValue: (item: BattleListEntry) => html`
    <div style="display:flex;justify-content:flex-end;gap:var(--spacing-08)">
      ${buttonsOf(item).map(({ text, isMain, handler }) => {
        const onClick = (event: Event): void => {
          event.stopPropagation();
          handler();
        };
        return html`
          <zux-button size="small" color=${isMain ? 'app-color' : 'light'} fill=${isMain ? 'solid' : 'outline'} @click=${onClick}>
            ${translateKey(text)}
          </zux-button>
        `;
      })}
    </div>
  `,
});
