/** Reads films and sounds that people send. A small file can ask for more memory and time than there is, so that both are limited. */
import { OwnProcesses } from '../work/own-processes';

const program = new URL('./film-reader.process.mjs', import.meta.url);
const options = { execArgv: ['--max-old-space-size=200'] };
const measurers = new OwnProcesses(program, 2, options);
/** Whoever uploads a film does not wait for the end of somebody's recording. */
const completers = new OwnProcesses(program, 2, options);
const [MEASURE_MS, COMPLETE_MS] = [10_000, 5 * 60_000];

/** The length of a film or a sound in seconds, and its size. */
export const measureFilm = (path: string): Promise<{ width?: number; height?: number; duration: number }> =>
  measurers.run({ path }, MEASURE_MS);

/** Writes a recording anew, with its length and where to find each moment, in `most` bytes at most. Answers the kind of file. */
export const completeFilm = (path: string, completed: string, most: number): Promise<'webm' | 'mp4'> =>
  completers.run({ path, completed, most }, COMPLETE_MS);
