/** Asks for places, in a process of its own. */
import type { OutsidePlace } from '@contract/outside';
import { OwnProcesses } from '../../work/own-processes';
import type { Point } from './places';

/** What somebody has typed, or a point with a radius in metres. */
export type PlaceQuestion = { language: string; limit: number } & (
  { text: string; near?: Point } | { near: Point; radius: number }
);

/** In milliseconds. The first question waits until the towns are read. */
const PATIENCE_MS = 30_000;
const finder = new OwnProcesses(new URL('./places.process.ts', import.meta.url), 1, {
  execArgv: ['--import', 'tsx'],
  isKept: true,
});

export const searchPlaces = (question: PlaceQuestion): Promise<OutsidePlace[]> => finder.run(question, PATIENCE_MS);
