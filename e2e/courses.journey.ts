/** Learners find their courses, choose others, and go through them. */
import type { Page } from 'playwright';
import { expect, journey } from './journey';

const SELLER = { edition: 'quelm', user: 'seller@quill.example' } as const;
const rowsOf = (page: Page) => page.locator('zux-card-course-row');
const titlesOf = (page: Page) => rowsOf(page).locator('.title').allTextContents();
const lessonsOf = (page: Page) => page.locator('course-detail-page zux-card-lesson');

journey('A seller finds what is late first, chooses a course once, leaves it and comes back', async ({ openClient }) => {
  const page = await openClient({ ...SELLER, path: 'menu/courses' });
  await expect(rowsOf(page).first()).toContainText('Selling on a full Saturday');
  await expect(rowsOf(page).first()).toContainText('40/120');
  await expect(rowsOf(page).first()).toContainText('5 Lessons');
  await expect(rowsOf(page).first()).toContainText('days late');
  const shut = rowsOf(page).filter({ hasText: 'Fire, and what to do' });
  await expect(shut).toContainText('Opens in');
  await shut.click();
  await expect(page).toHaveURL(/menu\/courses/);
  await page.getByRole('tab', { name: 'Completed' }).click();
  await expect(rowsOf(page)).toHaveCount(2);

  await page.getByRole('tab', { name: 'Discover' }).click();
  await page.getByText('Safe and well', { exact: true }).click();
  await rowsOf(page).filter({ hasText: 'Lifting without pain' }).click();
  await page.getByRole('button', { name: 'Start', exact: true }).dblclick();
  await expect(page).toHaveURL(/course\?id=\w+&activeTab=lessons/);
  await expect(lessonsOf(page)).toHaveCount(5);
  await page.reload();
  await expect(lessonsOf(page)).toHaveCount(5);

  const address = page.url();
  await page.getByRole('button', { name: 'Leave the course' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page).toHaveURL(/course\?planId=/);
  await expect(page.getByRole('button', { name: 'Take the course' })).toBeVisible();
  // The address of the course that was left leads to the list now.
  await page.goto(address);
  await page.reload();
  await expect(rowsOf(page).first()).toBeVisible();
  expect(await titlesOf(page)).not.toContain('Lifting without pain');
});

journey('On the phone a lesson opens when the one before is passed', async ({ openClient }) => {
  const page = await openClient({ ...SELLER, device: 'phone', path: 'menu/courses' });
  await rowsOf(page).filter({ hasText: 'FAQ' }).tap();
  await expect(lessonsOf(page)).toHaveCount(5);
  await expect(lessonsOf(page).nth(2)).toHaveAttribute('lesson-state', 'finished');
  await expect(lessonsOf(page).nth(3)).toHaveAttribute('lesson-state', 'highlighted');
  await expect(lessonsOf(page).nth(4)).toHaveAttribute('lesson-state', 'locked');
  await page.locator('course-detail-page').getByRole('tab', { name: 'Leaderboard' }).tap();
  await expect(page.locator('course-detail-page zux-podium')).toContainText('pts');
  await page.locator('course-detail-page').getByRole('button', { name: 'Close' }).tap();
  await expect(page.locator('course-detail-page')).toHaveCount(0);

  const store = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await store.getByText('Selling on a full Saturday').tap();
  await expect(lessonsOf(store)).toHaveCount(5);
});

journey('Courses that were taken away, are empty, or are forty more', async ({ openClient, backend }) => {
  const page = await openClient({ ...SELLER, device: 'phone', path: 'menu/courses' });
  await expect(rowsOf(page).first()).toBeVisible();
  const [admin, own] = [await backend.signIn('admin@quill.example'), await backend.signIn(SELLER.user)];
  const seller = (JSON.parse(Buffer.from(own.split('.')[1]!, 'base64url').toString()) as { _id: string })._id;
  const ask = async (path: string, body: object): Promise<{ _id: string }[]> => {
    const answer = await fetch(`${backend.addressOf('quelm').replace('quelm.', '')}/api/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${admin}` },
      body: JSON.stringify(body),
    });
    return (await answer.json()) as { _id: string }[];
  };
  const plan = (_: unknown, at: number) => ({ title: `Course ${String(at).padStart(2, '0')}`, isActive: true, group: [seller] });
  const plans = await ask('plans', Array.from({ length: 41 }, plan));
  const planIds = plans.map(({ _id }) => _id);
  const lesson = (planId: string) => ({
    type: 'lesson',
    lessonType: 'quizz',
    title: 'One',
    points: 5,
    order: 1,
    plansRef: [planId],
  });
  await ask('missiondescriptions', planIds.slice(1).map(lesson));
  await ask('businesslogic/courseCreate', { params: { planIds, userIds: [seller] } });

  await page.reload();
  await expect(rowsOf(page).filter({ hasText: 'Course 40' })).toBeAttached();
  const titles = (await titlesOf(page)).filter((title) => /^Course \d\d$/.test(title));
  expect(titles).toEqual(titles.toSorted());
  expect(titles).toHaveLength(40);

  await page.getByRole('tab', { name: 'Completed' }).tap();
  await rowsOf(page).filter({ hasText: 'Course 00' }).tap();
  await expect(page.getByText('There are no lessons in this course yet.')).toBeVisible();
  await page.locator('course-detail-page').getByRole('button', { name: 'Close' }).tap();
  await page.getByRole('tab', { name: 'Ongoing' }).tap();
  const gone = rowsOf(page).filter({ hasText: 'Course 07' });
  await expect(gone).toBeAttached();
  await ask('businesslogic/courseDelete', { params: { planId: planIds[7], userIds: [seller] } });
  await gone.tap();
  await expect(page.getByText('This course does not exist, or it is not open to you.')).toBeVisible();
});
