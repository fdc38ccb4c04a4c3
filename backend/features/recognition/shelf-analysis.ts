/** Has stored photos analysed in a process of its own. */
import { Readable } from 'node:stream';
import type { ImageRecognitionAlgorithm } from '@contract/recognition';
import type { AlgorithmKpiFiles } from '@media/vision/analysis/front-line';
import type { Caller } from '../../backend';
import type { FileStore } from '../../media/file-store';
import { kindOf } from '../../media/file-types';
import { type Original, originalOf } from '../../media/originals';
import { keepUpload } from '../../media/receive';
import { OwnProcesses } from '../../work/own-processes';
import type { Analysed, Analysis } from './photo-analysis.process';

/**
 * The process is started from a TypeScript file, so Node has to load tsx first.
 */
const processes = new OwnProcesses(new URL('./photo-analysis.process.ts', import.meta.url), 1, { execArgv: ['--import', 'tsx'] });
/** The longest time for a photo; the start gets as long again. */
const PATIENCE_MS = 30_000;

/**
 * A photo that is missing or of the wrong kind is returned as an error; a failure of the process
 * or of an upload is thrown, and the caller has to catch it.
 */
export async function analyse(
  store: FileStore,
  caller: Pick<Caller, 'tenantId' | 'userId'>,
  photos: readonly unknown[],
  algorithm: ImageRecognitionAlgorithm,
  files: AlgorithmKpiFiles,
): Promise<{ results: object } | { error: string }> {
  // Looked up within the caller's company. The filter drops what is not found and what is no
  // photo; if even one is dropped, nothing is analysed.
  const originals = (await Promise.all(photos.map((photo) => originalOf(store, caller.tenantId, photo)))).filter(isPhoto);
  if (originals.length < photos.length) return { error: 'A photo is not stored here' };
  const analysis: Analysis = { paths: originals.map(({ path }) => path), algorithm, files };
  // Two photos get (2 + 1) × 30 seconds, a minute and a half.
  const { figures, markups } = await processes.run<Analysed>(analysis, (photos.length + 1) * PATIENCE_MS);
  const urls: string[] = [];
  for (const markup of markups) {
    // The ending must fit the format that the process chose by the same setting.
    const name = algorithm.stitch ? 'markup.jpg' : 'markup.png';
    // Stored one by one, so that the addresses keep the order of the photos.
    urls.push((await keepUpload(store, caller, Readable.from([Buffer.from(markup)]), name)).url);
  }
  return { results: { ...figures, markup_image: urls } };
}

/** Whether the file is a photo: drawings were not taken with a camera. */
const isPhoto = (original: Original | undefined): original is Original =>
  original !== undefined && original.ending !== '.svg' && kindOf(original.ending.slice(1)) === 'picture';
