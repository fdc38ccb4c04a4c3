/** How long the client's own code takes for the encrypted local database and for a change of the language. */
import type { Compare } from './compare';
import { openPage } from './page';

export default async function (compare: Compare): Promise<void> {
  const { timed, close } = await openPage('client');
  await compare('2 MB written encrypted, against plain', timed('writeEncrypted'), timed('writePlain'), { atMost: 5 });
  await compare('2 MB read encrypted, against plain', timed('readEncrypted'), timed('readPlain'), { atMost: 5 });
  await compare('1,000 elements in another language, against drawing them', timed('translate'), timed('draw'), { atMost: 1 });
  await compare('2 MB written encrypted, of 50 ms', timed('writeEncrypted'), () => 50);
  await compare('2 MB read encrypted, of 50 ms', timed('readEncrypted'), () => 50);
  await compare('1,000 elements in another language, of 100 ms', timed('translate'), () => 100);
  await close();
}
