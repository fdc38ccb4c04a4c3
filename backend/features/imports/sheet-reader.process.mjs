/** Reads a sheet in a process of its own, so that nobody else waits for it, and hands its rows over in bits. */
import { unzipSync, zipSync } from 'fflate';
import { register } from 'tsx/esm/api';

register();
const { isFilled, readSheetRows } = await import('../../../src/contract/sheet-rows.ts');

/** So many cells are handed over at a time, whenever the next ones are asked for. */
const BIT = 5_000;

/**
 * A workbook is a zip file, of which a few kilobytes can become gigabytes. It is unpacked here, as far as there is room, and read from the
 * unpacked files, so that nothing in it is larger than it says.
 */
function unpacked(bytes, most) {
  if (bytes[0] !== 0x50 || bytes[1] !== 0x4b) return bytes;
  let size = 0;
  const hasRoom = ({ originalSize }) => {
    size += originalSize;
    if (size > most) throw new Error('SHEETTOOLARGE');
    return true;
  };
  return zipSync(unzipSync(bytes, { filter: hasRoom }), { level: 0 });
}

/** A file names a long text once, and shows it in as many cells as it likes: each of them takes its room where the rows are written. */
function isTooLarge(rows, { rows: mostRows, cells, letters }) {
  if (rows.length > mostRows) return true;
  for (const row of rows) {
    cells -= row.length;
    for (const text of row) letters -= text?.length ?? 0;
    if (cells < 0 || letters < 0) return true;
  }
  return false;
}

async function read({ bytes, most }) {
  const [all = []] = await readSheetRows(unpacked(bytes, most.unpacked));
  // Rows that were deleted in a program often stay behind as empty ones.
  const rows = all.slice(0, all.findLastIndex(isFilled) + 1);
  if (isTooLarge(rows, most)) throw new Error('SHEETTOOLARGE');
  return rows;
}

let left;
process.on('message', async (message) => {
  try {
    left ??= (await read(message)).reverse();
    const rows = [];
    for (let cells = 0; left.length && cells < BIT; cells += rows.at(-1).length + 1) rows.push(left.pop());
    process.send({ rows });
  } catch (error) {
    process.send({ problem: /^SHEET/.test(error.message) ? error.message : 'SHEETUNREADABLE' });
  }
});
