/** Reads a sheet beside the backend, and hands its rows over in bits: nobody else waits for it. */
import { unzipSync, zipSync } from 'fflate';
import { register } from 'tsx/esm/api';
import { parentPort, workerData } from 'node:worker_threads';

register();
const { isFilled, readSheetRows } = await import('../../src/contract/sheet-rows.ts');

const BIT = 500;

/**
 * A workbook is a package: a few kilobytes can be gigabytes. It is unpacked here as far as there is room, and handed on as it is
 * then, so that nothing in it is larger than it says.
 */
function unpacked(bytes) {
  if (bytes[0] !== 0x50 || bytes[1] !== 0x4b) return bytes;
  let size = 0;
  const hasRoom = ({ originalSize }) => {
    size += originalSize;
    if (size > workerData.mostUnpacked) throw new Error('SHEETTOOLARGE');
    return true;
  };
  return zipSync(unzipSync(bytes, { filter: hasRoom }), { level: 0 });
}

try {
  const [rows = []] = await readSheetRows(unpacked(workerData.bytes));
  // What was deleted in a program often stays behind as empty rows.
  const end = rows.findLastIndex(isFilled) + 1;
  if (end > workerData.mostRows) throw new Error('SHEETTOOLARGE');
  for (let at = 0; at < end; at += BIT) parentPort.postMessage({ rows: rows.slice(at, Math.min(at + BIT, end)) });
  parentPort.postMessage({ isDone: true });
} catch (error) {
  parentPort.postMessage({ problem: /^SHEET/.test(error.message) ? error.message : 'SHEETUNREADABLE' });
}
