/** Reads a sheet beside the backend, and hands its rows over in bits: nobody else waits for it. */
import { register } from 'tsx/esm/api';
import { parentPort, workerData } from 'node:worker_threads';

register();
const { isFilled, readSheetRows } = await import('../../src/contract/sheet-rows.ts');

const BIT = 500;

try {
  const [rows = []] = await readSheetRows(workerData.bytes);
  // What was deleted in a program often stays behind as empty rows.
  const end = rows.findLastIndex(isFilled) + 1;
  if (end > workerData.mostRows) throw new Error('SHEETTOOLARGE');
  for (let at = 0; at < end; at += BIT) parentPort.postMessage({ rows: rows.slice(at, Math.min(at + BIT, end)) });
  parentPort.postMessage({ isDone: true });
} catch (error) {
  parentPort.postMessage({ problem: error.message });
}
