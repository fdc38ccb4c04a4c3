/** Reads a sheet in a thread of its own, so that nobody else waits for it, and hands its rows over in bits. */
import { unzipSync, zipSync } from 'fflate';
import { register } from 'tsx/esm/api';
import { parentPort, workerData } from 'node:worker_threads';

register();
const { isFilled, readSheetRows } = await import('../../../src/contract/sheet-rows.ts');

const BIT = 500;

/**
 * A workbook is a zip file, of which a few kilobytes can become gigabytes. It is unpacked here, as far as there is room, and read from the
 * unpacked files, so that nothing in it is larger than it says.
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
  // Rows that were deleted in a program often stay behind as empty ones.
  const end = rows.findLastIndex(isFilled) + 1;
  if (end > workerData.mostRows) throw new Error('SHEETTOOLARGE');
  for (let at = 0; at < end; at += BIT) parentPort.postMessage({ rows: rows.slice(at, Math.min(at + BIT, end)) });
  parentPort.postMessage({ isDone: true });
} catch (error) {
  parentPort.postMessage({ problem: /^SHEET/.test(error.message) ? error.message : 'SHEETUNREADABLE' });
}
