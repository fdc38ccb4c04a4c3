/** How long importing ten thousand rows of a spreadsheet into a dataset takes. */
import { utils, write } from '@e965/xlsx';
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import type { LongRunningJob } from '../../src/contract/wire';
import type { Compare } from './compare';

const ROWS = 10_000;
/**
 * `writeThem` sends this many records in one request, which makes twenty requests for all rows.
 */
const CHUNK = 500;
const TITLES = ['Code', 'Name', 'Town', 'Count', 'Day'];
const TYPES = ['text', 'text', 'text', 'number', 'date'];

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  // The lower-case titles are the field names, as in `code` for "Code". `writeThem` builds its
  // records with the same names in the same order as the columns of the sheet.
  const items = TITLES.map((title, at) => ({ name: title.toLowerCase(), title, type: TYPES[at] }));
  await backend.fill({
    custommodels: [{ _id: 'd', group: ['all'], slides: [{ items }], _tenantRef: 'garden', _acl: acl(['all']) }],
  });
  // The codes are texts with leading zeros, such as "007", and the counts start again after 89.
  const rows = Array.from({ length: ROWS }, (_, at) => [`00${at}`, `Fridge ${at}`, 'Lyon', at % 90, '2026-02-03']);
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet([TITLES, ...rows]), 'Rows');
  const file = write(book, { type: 'buffer', bookType: 'xlsx', compression: true }) as Buffer;

  const importThem = async () => {
    const head = '--x\r\ncontent-disposition: form-data; name="file"; filename="rows.xlsx"\r\n\r\n';
    // The upload is put together by hand: the empty line at the end of `head` parts the headers
    // from the file, and the closing line must carry the same boundary `x` as the content type.
    const payload = Buffer.concat([Buffer.from(head), file, Buffer.from('\r\n--x--\r\n')]);
    const headers = { 'content-type': 'multipart/form-data; boundary=x' };
    const path = '/public/custom-model-instances/import?custom_model_id=d';
    const { body } = await backend.call('admin', 'POST', path, payload, headers);
    // The upload is answered with a job, so the import is over only when its progress reaches 1.
    // Asking every 10 ms adds little to the time, and the first error that the job reports ends
    // the run.
    for (let job = body as LongRunningJob; job.progress < 1;) {
      await new Promise((resolve) => setTimeout(resolve, 10));
      job = (await backend.call('admin', 'GET', `/public/jobs/${job._id}`)).body as LongRunningJob;
      if (job.data?.output?.errors?.length) throw new Error(JSON.stringify(job.data.output.errors[0]));
    }
  };
  // The yardstick: the same rows as finished records, without a file to read. The requests follow
  // one another, and row 7 becomes a record with `code` "007" and `name` "Fridge 7".
  const writeThem = async () => {
    for (let at = 0; at < ROWS; at += CHUNK) {
      const records = rows.slice(at, at + CHUNK).map((row) => ({
        ...Object.fromEntries(items.map(({ name }, column) => [name, row[column]])),
        custommodelRef: 'd',
        _acl: acl(['all']),
      }));
      await backend.call('admin', 'POST', '/api/custommodelinstances', records);
    }
  };
  await compare('10,000 rows imported, against writing them', importThem, writeThem, { atMost: 2, rounds: 3 });
  await backend.stop();
}
