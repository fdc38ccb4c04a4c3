/**
 * On a simple phone, how soon people without an account see the figures of a store with many finished checks, compared with
 * opening the link to one mission.
 */
import { signedIn } from './signed-in';
import type { EntityBase } from '../../src/contract/wire';
import type { Compare } from './compare';
import { slowDown } from './page';

/**
 * Sent in parts of 500, so four requests make the 2,000 checks.
 */
const CHECKS = 2000;
const AT_ONCE = 500;
const HOUR = 3_600_000;

export default async function (compare: Compare): Promise<void> {
  const { backend, browser, call, close } = await signedIn('admin@marigold.example');
  const find = async (collection: string, where: object): Promise<EntityBase> => {
    const [found] = await call<EntityBase[]>('POST', `${collection}/query`, { where, limit: 1 });
    if (!found) throw new Error(`The demo has no such record in ${collection}`);
    return found;
  };
  const { _id: descriptionRef } = await find('missiondescriptions', { title: 'Weekly cold-chain check' });
  const known = await find('missions', { descriptionRef, status: 'finished' });
  const locationRef = known['locationRef'] as string;
  // The copies leave out the `_id` of the known mission but keep its location, so they all add to
  // the figures of one store.
  const { _id: _, ...check } = known;
  for (let done = 0; done < CHECKS; done += AT_ONCE) {
    // The checks lie five hours apart, going back from now: the first of the second part is 500 *
    // 5 = 2,500 hours old, the last of all 9,995 hours, more than a year.
    const dates = Array.from({ length: AT_ONCE }, (_, at) => new Date(Date.now() - (done + at) * 5 * HOUR));
    const some = dates.map((finishedDate) => ({ ...check, finishedDate }));
    await call('POST', 'missions', some);
  }

  // Fetches the token once, before any round, so only opening the link is timed.
  const read = async (mode: string, id: string, [procedure, idName]: [string, string], ready: string) => {
    const { data } = await call<{ data: { token: string } }>('POST', `businesslogic/${procedure}`, { params: { [idName]: id } });
    const address = `${backend.addressOf('tolvarin')}/#/missionviewer?mode=${mode}&token=${data.token}&id=${id}&external=true`;
    return async (): Promise<number> => {
      // A new context for each round starts with an empty cache, as for somebody who comes for the
      // first time.
      const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage();
      await slowDown(page);
      const start = performance.now();
      // `commit` returns as soon as the answer begins to arrive. What ends the measurement is the
      // first element that matches `ready`.
      await page.goto(address, { waitUntil: 'commit' });
      await page.locator(ready).first().waitFor();
      const time = performance.now() - start;
      await page.context().close();
      return time;
    };
  };
  const answer = 'mission-results-page zux-form-input-container';
  await compare(
    'What a store with 2,000 checks tells visitors, against the link of one mission',
    await read('location', locationRef, ['getLocationExternalToken', 'locationId'], 'zux-chart svg'),
    await read('mission', known._id, ['getMissionExternalToken', 'missionId'], answer),
    { atMost: 1.5, rounds: 5 },
  );
  await close();
}
