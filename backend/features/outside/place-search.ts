/** Asks for places. People take turns, so whoever looks for many keeps nobody else waiting. */
import type { OutsidePlace } from '@contract/outside';
import type { Caller } from '../../backend';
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

export const searchPlaces = (
  { userId, link }: Pick<Caller, 'userId' | 'link'>,
  question: PlaceQuestion,
): Promise<OutsidePlace[]> => finder.run(link?.id ?? userId, question, PATIENCE_MS);
