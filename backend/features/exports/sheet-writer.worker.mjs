/** Writes a sheet in a thread of its own, so that nobody else waits for it. The rows come in bits. */
import { utils, write } from '@e965/xlsx';
import { parentPort } from 'node:worker_threads';

const rows = [];

parentPort.on('message', ({ bit, type }) => {
  for (const row of bit) rows.push(row);
  // The last rows bring the type, and with it the order to write the file.
  if (type) parentPort.postMessage(fileOf(type));
});

function fileOf(type) {
  const sheet = utils.aoa_to_sheet(rows);
  // Without this mark at its beginning, programs read letters such as "é" of a plain file wrong.
  if (type === 'csv') return Buffer.from(`\uFEFF${utils.sheet_to_csv(sheet, { FS: ';' })}`);
  const book = utils.book_new();
  utils.book_append_sheet(book, sheet, 'Data');
  return write(book, { type: 'buffer', bookType: 'xlsx', compression: true });
}
