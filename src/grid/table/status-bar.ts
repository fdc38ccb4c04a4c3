/** The line below a table, with the number of records, the number of selected ones, and figures for those. */
import { html, nothing } from 'lit';
import { translateKey } from '@helpers/texts';
import type { GridItem } from '../state/grid-types';
import { formatNumber } from '@helpers/format';
import type { TableColumn } from './columns';
import { type Figure, figureOf } from './flat-rows';
import { SIGNS } from './row-cells';

export interface Status {
  /** The number of records that the filters let through. */
  shown: number;
  loaded: number;
  total: number;
  chosen: readonly GridItem[];
  /** Includes selected records that are not loaded. */
  chosenCount: number;
  columns: readonly TableColumn[];
  figures: Record<string, Figure | undefined>;
}

export function renderStatus({ shown, loaded, total, chosen, chosenCount, columns, figures }: Status) {
  const sums = Object.entries(figures).flatMap(([id, figure]) => {
    const column = columns.find((one) => one.id === id);
    const value = figure === 'countValues' ? undefined : figureOf(chosen, column, figure);
    return column && figure && value !== undefined ? `${column.title} ${SIGNS[figure]} ${formatNumber(value)}` : [];
  });
  return html`
    <span role="status">
      <b>${formatNumber(shown)}</b>
      ${shown < loaded ? `/ ${formatNumber(loaded)}` : nothing} / ${formatNumber(total)}
    </span>
    ${
      chosenCount
        ? html`
            <span>
              <b>${formatNumber(chosenCount)}</b>
              ${translateKey('SELECTED', { smart_count: chosenCount })}
            </span>
          `
        : nothing
    }
    ${sums.map(
      (text) => html`
        <span>${text}</span>
      `,
    )}
  `;
}
