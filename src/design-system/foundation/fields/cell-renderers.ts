/**
 * Gives readonly fields the function that draws the cells of lists, so that both show values alike. That function belongs
 * to a higher floor and loads with the first field that names a renderer.
 */
import type { ColumnDefinition } from '@models/form-field';

/** Gives anything that a template can show: a text or an element. */
export type DrawCell = (value: unknown, column: ColumnDefinition) => unknown;

let load: (() => Promise<DrawCell>) | undefined;

export function provideCellRenderers(loader: () => Promise<DrawCell>): void {
  load = loader;
}

export const drawCell = async (value: unknown, column: ColumnDefinition): Promise<unknown> => (await load?.())?.(value, column);
