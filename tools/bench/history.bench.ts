/** Finding out who changed a record and when, among very many other changes. */
import { startTestBackend } from '../../backend/testing/test-backend';
import type { Compare } from './compare';

const AT_ONCE = 5000;
/** The number of versions of each record. */
const VERSIONS = 2;

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const change = async (name: string, changes: number): Promise<void> => {
    const collection = backend.database.collection(name);
    for (let done = 0; done < changes; done += AT_ONCE) {
      // The numbering starts again after half of the changes, which gives each record its two
      // versions: with 2,000 changes, numbers 7 and 1007 both write `notes-7`. The last batch may
      // be smaller than `AT_ONCE`.
      const some = Array.from({ length: Math.min(AT_ONCE, changes - done) }, (_, at) => ({
        _id: `${name}-${(done + at) % (changes / VERSIONS)}`,
        _tenantRef: 'garden',
        title: `Change ${done + at}`,
      }));
      await collection.put(some, { userId: 'admin' });
    }
  };
  await change('notes', 2000);
  await change('memos', 200_000);
  // Both sides ask for the two latest versions of one record, so they differ only in how many
  // other changes lie around it. An answer other than 200 throws, lest a quick refusal counts as a
  // quick history.
  const history = (name: string) => async (): Promise<void> => {
    const body = { where: { _id: `${name}-7` }, order: ['_lmt DESC'], limit: 2 };
    const { status } = await backend.call('admin', 'POST', `/api/${name}_store/query`, body);
    if (status !== 200) throw new Error(`${status}`);
  };
  await compare('The history of a record among 200,000 changes, against 2,000', history('memos'), history('notes'), {
    atMost: 2,
    rounds: 40,
  });
  await backend.stop();
}
