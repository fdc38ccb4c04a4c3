/** Learners take lessons and get points for them. */
import type { Page } from 'playwright';
import type { RunningBackend } from './backend';
import { cutNetwork, expect, journey, logOutElsewhere, restoreNetwork } from './journey';
import { onThisMachine } from './offline';

const SELLER = { edition: 'quelm', user: 'seller@quill.example', path: 'menu/courses' } as const;
const lessonOf = (page: Page, title: string) => page.locator('zux-card-lesson').filter({ hasText: title });
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
const openCourse = (page: Page) => page.locator('zux-card-course-row').filter({ hasText: 'Fresh until the last day' }).click();
/** Answers the questions one after the other. Each answer is marked before the next question comes. */
const answer = async (page: Page, answers: string[], verdict: string): Promise<void> => {
  for (const [at, text] of answers.entries()) {
    await page.locator('lesson-form-page .page.shown').getByText(text, { exact: true }).click();
    await press(page, at === answers.length - 1 ? 'Submit' : 'Check');
    await expect(page.getByRole('heading', { name: verdict })).toBeVisible();
    await press(page, 'Next');
  }
};

async function ask<Answer>(backend: RunningBackend, token: string, path: string, params?: object): Promise<Answer> {
  const answered = await fetch(`${onThisMachine(backend.addressOf('quelm'))}/api/${path}`, {
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    ...(params && { method: 'POST', body: JSON.stringify({ params }) }),
  });
  return (await answered.json()) as Answer;
}

/** Removes the seller from a course. */
async function takeAway(backend: RunningBackend, title: string): Promise<void> {
  const [admin, own] = [await backend.signIn('admin@quill.example'), await backend.signIn(SELLER.user)];
  // Battles have the titles of their courses, but nobody can ask questions in them.
  const where = encodeURIComponent(JSON.stringify({ where: { title, enableQuestions: true } }));
  const [plan] = await ask<{ _id: string }[]>(backend, admin, `plans?filter=${where}`);
  const { _id: seller } = JSON.parse(Buffer.from(own.split('.')[1]!, 'base64url').toString()) as { _id: string };
  await ask(backend, admin, 'businesslogic/courseDelete', { planId: plan!._id, userIds: [seller] });
}

journey('A seller fails a quiz, sees why, repeats it, and its points count at once', async ({ openClient }) => {
  const page = await openClient({ ...SELLER, device: 'phone' });
  await openCourse(page);
  await lessonOf(page, 'First in, first out').click();
  await press(page, 'Start');
  await answer(page, ['In front', 'Never', 'It costs more'], 'Not quite');
  await expect(page.getByText('is not passed yet')).toBeVisible();
  await press(page, 'Try again');
  await expect(page.getByText('Attempts so far')).toBeVisible();
  await press(page, 'Try again');
  await answer(page, ['Behind the old one', 'Two days before the date', 'It may still be good'], 'That is right');
  await expect(page.getByText('You have passed')).toBeVisible();
  await press(page, 'Next, 2 minutes');
  await expect(page.getByRole('heading', { name: 'Filling the cold shelf' })).toBeVisible();
  await press(page, 'Close');
  await expect(lessonOf(page, 'First in, first out')).toContainText('30/30');
});

journey('Who is in the middle of a lesson is asked before it gives way', async ({ openClient }) => {
  const page = await openClient(SELLER);
  await openCourse(page);
  await page.getByRole('tab', { name: 'Lessons' }).click();
  await lessonOf(page, 'Markdowns').click();
  await expect(page.getByRole('heading', { name: 'Markdowns' })).toBeVisible();
  await press(page, 'Start');
  const chosen = page.locator('lesson-form-page').getByText('12 °C', { exact: true });
  await chosen.click();
  const elsewhere = [page.getByRole('tab', { name: 'Leaderboard' }), lessonOf(page, 'The last day'), page.getByText('Questions')];
  for (const place of elsewhere) {
    await place.first().click();
    await expect(page.getByText('Leave the lesson?')).toBeVisible();
    await press(page, 'Go on');
    await expect(chosen).toBeVisible();
  }
  await press(page, 'Check');
  await expect(page.getByRole('heading', { name: 'Not quite' })).toBeVisible();
  await press(page, 'Next');

  // Once all is answered, nobody loses his points by going on before the last explanation is closed.
  await page.getByText('The food bank', { exact: true }).click();
  await press(page, 'Check');
  await press(page, 'Next');
  await page.getByText('Every morning', { exact: true }).click();
  await press(page, 'Submit');
  await expect(page.getByRole('heading', { name: 'That is right' })).toBeVisible();
  await lessonOf(page, 'The last day').click();
  await expect(page.getByRole('heading', { name: 'The last day', exact: true })).toBeVisible();
  await expect(lessonOf(page, 'Markdowns')).toContainText('20/30');
});

journey('A lesson goes on with its answers after the session has ended in the middle of it', async ({ openClient, backend }) => {
  const page = await openClient(SELLER);
  const start = async () => {
    await openCourse(page);
    await page.getByRole('tab', { name: 'Lessons' }).click();
    await lessonOf(page, 'Markdowns').click();
    await press(page, 'Start');
  };
  await start();
  await page.locator('lesson-form-page').getByText('4 °C', { exact: true }).click();
  await press(page, 'Check');
  await press(page, 'Next');
  await logOutElsewhere(page);

  await page.goto(`/?device=web#/login/${await backend.signIn(SELLER.user)}`);
  await page.getByRole('button', { name: 'Learn' }).click();
  await page.getByRole('button', { name: 'Courses' }).click();
  await start();
  await press(page, 'Yes');
  await answer(page, ['The food bank', 'Every morning'], 'That is right');
  await expect(page.getByText('You have passed')).toBeVisible();
});

journey('A call comes during a lesson, the phone ends the client, and the answers are still there', async ({ openClient }) => {
  const page = await openClient({ ...SELLER, device: 'phone' });
  const start = async (shown: Page) => {
    await openCourse(shown);
    await lessonOf(shown, 'First in, first out').click();
    await press(shown, 'Start');
  };
  await start(page);
  await page.locator('lesson-form-page').getByText('Behind the old one', { exact: true }).click();
  await press(page, 'Check');
  await press(page, 'Next');
  await expect(page.locator('lesson-form-page .page.shown').getByText('Two days before the date')).toBeVisible();
  await page.evaluate(() => window.playedPhone.pause());
  // The phone gives the client a moment.
  await page.waitForTimeout(500);
  const again = await page.context().newPage();
  await page.close();
  await again.goto('/?device=phone#/menu/courses');
  await start(again);
  await press(again, 'Yes');
  await answer(again, ['Two days before the date', 'It may still be good'], 'That is right');
  await expect(again.getByText('You have passed')).toBeVisible();
});

journey('Lessons taken without a network arrive, but for those of a course that is gone', async ({ openClient, backend }) => {
  const page = await openClient({ ...SELLER, device: 'phone', hasWorker: true });
  const course = page.locator('course-detail-page');
  const rowOf = (title: string) => page.locator('zux-card-course-row').filter({ hasText: title });
  const close = async (): Promise<void> => {
    await course.getByRole('button', { name: 'Close' }).click();
    await expect(course).toHaveCount(0);
  };
  const learn = async (title: string, lesson: string, answers: string[], begin = 'Start'): Promise<void> => {
    await rowOf(title).click();
    await lessonOf(page, lesson).click();
    await press(page, begin);
    await answer(page, answers, 'That is right');
    await expect(page.getByText('You have passed')).toBeVisible();
    await press(page, 'Course');
    await expect(page.locator('lesson-question-result-page')).toHaveCount(0);
  };
  const [PENS, SATURDAY] = ['Paper, pens and ink', 'Selling on a full Saturday'];
  for (const title of [PENS, SATURDAY]) {
    await rowOf(title).click();
    await course.getByRole('button', { name: 'Keep on this device' }).click();
    await press(page, 'Yes');
    await expect(course.getByRole('button', { name: 'Take off this device' })).toBeVisible();
    await close();
  }
  await cutNetwork(page);
  await learn(PENS, 'Which pen?', ['Smooth, 90 g', 'The weight of a square metre', 'The nib is bent']);
  await close();
  await page.reload();
  const right = ['Greet the third one', '“I am with you in a minute.”', 'Two minutes'];
  await learn(SATURDAY, 'Who comes first?', right, 'Try again');
  await expect(lessonOf(page, 'Who comes first?')).toContainText('30/30');
  await course.getByRole('button', { name: 'Take off this device' }).click();
  await press(page, 'Yes');
  await expect(course.getByRole('button', { name: 'Take off this device' })).toHaveCount(0);

  const own = await backend.signIn(SELLER.user);
  await takeAway(backend, PENS);
  const attempts = async (): Promise<number> => (await ask<object[]>(backend, own, 'lessondatas')).length;
  const before = await attempts();
  await restoreNetwork(page);
  await expect(page.getByText(/do not count any more.*Which pen/)).toBeVisible();
  expect(await attempts()).toBe(before + 1);
});

journey(
  'A course that is taken away in the middle of a lesson says so, and its page shows no lessons any more',
  async ({ openClient, backend }) => {
    const page = await openClient({ ...SELLER, device: 'phone' });
    await openCourse(page);
    await lessonOf(page, 'First in, first out').click();
    await press(page, 'Start');
    await takeAway(backend, 'Fresh until the last day');
    await answer(page, ['Behind the old one', 'Two days before the date', 'It may still be good'], 'That is right');
    await expect(page.getByRole('alertdialog')).toContainText('This course does not exist');
    await press(page, 'OK');
    await expect(page.locator('course-detail-page').getByRole('alert')).toContainText('This course does not exist');
    await expect(lessonOf(page, 'First in, first out')).toHaveCount(0);
  },
);
