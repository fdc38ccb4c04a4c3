/** Writes a sheet beside the backend, whose rows come in bits: nobody else waits for it. */
import { utils, write } from '@e965/xlsx';
import { parentPort } from 'node:worker_threads';

const rows = [];

parentPort.on('message', ({ bit, type }) => {
  for (const row of bit) rows.push(row);
  // It comes with the last ones.
  if (type) parentPort.postMessage(fileOf(type));
});

function fileOf(type) {
  const sheet = utils.aoa_to_sheet(rows);
  // Programs read the letters of a plain file right when it says which ones they are.
  if (type === 'csv') return Buffer.from(`\uFEFF${utils.sheet_to_csv(sheet, { FS: ';' })}`);
  const book = utils.book_new();
  utils.book_append_sheet(book, sheet, 'Data');
  return write(book, { type: 'buffer', bookType: 'xlsx', compression: true });
}
