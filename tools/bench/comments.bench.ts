/**
 * Comments on posts with the processor of a simple phone: reading them, compared with those on missions, and writing one
 * below 300 others.
 */
import type { Page } from 'playwright';
import type { Compare } from './compare';
import { slowDown } from './page';
import { type SignedIn, showRecord, signedIn } from './signed-in';

/**
 * Both `postWith` and `missionWith` give the comment with number 0 this text, so one search serves
 * for posts and missions.
 */
const FIRST = 'Comment 0.';
const SETTLED = 1500;

interface Stored {
  _id: string;
}

/**
 * All records are made before the processor is slowed down, and every round uses them again. The
 * works return their own milliseconds, so `compare` leaves out the closing of the dialog and the
 * wait for it to settle.
 */
export default async function (compare: Compare): Promise<void> {
  const client = await signedIn('office@marigold.example');
  const [few, none, many] = [await postWith(client, 20), await postWith(client, 0), await postWith(client, 300)];
  const mission = await missionWith(client, 20);
  const page = await client.open('menu/calendar');
  await slowDown(page);
  const read = (type: string, id: string) => () => timeToRead(page, type, id);
  const name = '20 comments with their answers on a post, against those on a mission';
  await compare(name, read('feeds', few), read('missions', mission), { atMost: 1.2, rounds: 5 });
  // Written comments stay. With 7 rounds and one to warm up, `none` grows from 0 to 8 comments and
  // `many` from 300 to 308.
  const write = (id: string) => () => timeToWrite(page, id);
  await compare('A comment below 300 others, against the first ones', write(many), write(none), { atMost: 1.2, rounds: 7 });
  await client.close();
}

/**
 * Takes the group and the rights from the first post that the backend lists. At least one post
 * must exist, or the destructuring throws.
 */
async function postWith({ call, userId }: SignedIn, count: number): Promise<string> {
  const [{ group, _acl }] = await call<[{ group: string[]; _acl: object }]>('GET', 'feeds');
  const now = new Date();
  const post = { description: 'The window', startDate: now, date: now, language: 'all', userRef: userId, group, _acl };
  const { _id: feedRef } = await call<Stored>('POST', 'feeds', post);
  const say = async (at: number): Promise<void> => {
    // Each comment is dated one millisecond after the one before, which gives them a definite
    // order.
    const said = { userRef: userId, date: new Date(now.getTime() + at) };
    // The answer lies within its comment and needs an id made here: the start of the post's id and
    // four digits, such as `0007` for the seventh after the first.
    const comments = [{ ...said, _id: `${feedRef.slice(0, 20)}${String(at).padStart(4, '0')}`, text: `Answer ${at}.` }];
    await call('POST', 'feedsComments', { ...said, feedRef, text: `Comment ${at}.`, comments });
  };
  // The requests run at the same time and may arrive in any order. The dates still follow `at`.
  await Promise.all(Array.from({ length: count }, (_, at) => say(at)));
  return feedRef;
}

/**
 * Adds the comments to the first mission listed instead of making one. An answer is a record of
 * its own here and needs the id of its comment, so the requests run one after the other.
 */
async function missionWith({ call, userId }: SignedIn, count: number): Promise<string> {
  const [{ _id: entityRef }] = await call<[Stored]>('GET', 'missions');
  const start = Date.now();
  for (let at = 0; at < count; at++) {
    const said = { entityRef, entityType: 'missions', userRef: userId, date: new Date(start + at) };
    const { _id: parentRef } = await call<Stored>('POST', 'comments', { ...said, text: `Comment ${at}.` });
    await call('POST', 'comments', { ...said, parentRef, text: `Answer ${at}.` });
  }
  return entityRef;
}

async function timeToRead(page: Page, type: string, id: string): Promise<number> {
  const start = performance.now();
  await showRecord(page, type, id);
  // `attached` is enough: the row counts even if it is scrolled out of sight.
  await page.locator('.row', { hasText: FIRST }).first().waitFor({ state: 'attached' });
  const took = performance.now() - start;
  await close(page);
  return took;
}

/**
 * The time runs from the keydown of Enter to the first frame in which the new row begins above the
 * lower edge of the content. The row is found by its index: with 300 entries in `shown`, it is
 * number 300.
 */
async function timeToWrite(page: Page, id: string): Promise<number> {
  await showRecord(page, 'feeds', id);
  // Wait until the opening of the post has settled.
  await page.waitForTimeout(SETTLED);
  await page.getByRole('textbox').last().click();
  await page.keyboard.insertText('We have some left');
  // The page itself watches for the new comment: searching for it from the test would take longer, the more comments there are.
  await page.evaluate(`(() => {
    const dialog = document.querySelector('app-feed-dialog-page');
    const { renderRoot, shown } = dialog.querySelector('zux-grid');
    const next = '.row[data-index="' + shown.length + '"]';
    const end = dialog.querySelector('zux-ion-content').getBoundingClientRect().bottom;
    const isSeen = () => renderRoot.querySelector(next)?.getBoundingClientRect().top < end;
    window.standing = new Promise((resolve) => {
      const look = (start) => (isSeen() ? resolve(performance.now() - start) : requestAnimationFrame(() => look(start)));
      addEventListener('keydown', () => look(performance.now()), { once: true, capture: true });
    });
  })()`);
  // The listener must be in place by now, as it starts the clock. It hears one keydown only, so no
  // other key may be pressed before Enter.
  await page.keyboard.press('Enter');
  // Evaluating the promise waits until it resolves with the milliseconds.
  const took = await page.evaluate<number>('standing');
  await close(page);
  return took;
}

async function close(page: Page): Promise<void> {
  await page.keyboard.press('Escape');
  // The dialog has to be gone before the next record opens, or the next search could find the old
  // one.
  await page.locator('zux-ion-modal').waitFor({ state: 'detached' });
}
