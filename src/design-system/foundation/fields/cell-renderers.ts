/**
 * The way to what draws the cells of lists: readonly fields show their values like them. It stands above the design system
 * and loads with the first field that names a renderer.
 */
import type { ColumnDefinition } from '@models/form-field';

/** Answers what a template takes: a text, or an element. */
export type DrawCell = (value: unknown, column: ColumnDefinition) => unknown;

let load: (() => Promise<DrawCell>) | undefined;

export function provideCellRenderers(loader: () => Promise<DrawCell>): void {
  load = loader;
}

export const drawCell = async (value: unknown, column: ColumnDefinition): Promise<unknown> => (await load?.())?.(value, column);
