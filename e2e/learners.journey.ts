/** Assigning a course: people get it, are invited with it, are removed from it and reminded of it. */
import type { OutboxItem } from '@contract/routes';
import type { Page } from 'playwright';
import { expect, journey, writeIn } from './journey';

const field = (page: Page, name: string) => page.locator(`[attr-name="f-${name}"]`);
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).last().click();
/** Chooses entries in a picker. If it allows several, it stays open until it is closed. */
async function pick(page: Page, name: string, ...entries: string[]): Promise<void> {
  await field(page, name).click();
  const list = page.locator('zux-form-autocomplete-dialog');
  for (const entry of entries) {
    const search = list.getByRole('textbox', { name: 'Search' });
    if (await search.count()) await writeIn(search, entry);
    await list.getByText(entry, { exact: true }).first().click();
  }
  const done = list.getByRole('button', { name: 'Done' });
  if (await done.count()) await done.click();
  // On the phone a picker for one entry closes by itself.
  else if (page.viewportSize()!.width > 1000) await page.keyboard.press('Escape');
  await expect(list).toHaveCount(0);
}

journey('A regional manager invites a seller with a course, which waits behind a password of her own', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'region@marigold.example', path: 'menu/home' });
  await page.getByRole('button', { name: 'What would you like to create?' }).click();
  await page.getByText('Invite somebody').click();
  await writeIn(field(page, 'email').locator('input'), 'Nina@marigold.example');
  await pick(page, 'groups', '0202 LBC');
  await pick(page, 'aclRole', 'Seller');
  await pick(page, 'courses', 'Welcome to the store');
  await press(page, 'Invite');
  await expect(page.getByText('“Welcome to the store” waits there')).toBeVisible();
  await press(page, 'OK');

  const seller = await openClient({ device: 'phone' });
  const link = await seller.evaluate(async () => {
    const items = (await (await fetch('/outbox/items?kind=mail&to=nina@marigold.example')).json()) as OutboxItem[];
    return items[0]?.links[0] ?? '';
  });
  await seller.goto(link);
  await writeIn(seller.getByLabel('New password', { exact: true }), 'my own secret');
  await writeIn(seller.getByLabel('Repeat the new password'), 'my own secret');
  await press(seller, 'Save the password');
  await press(seller, 'OK');
  await writeIn(seller.getByLabel('User name'), 'nina@marigold.example');
  await writeIn(seller.getByLabel('Password', { exact: true }), 'my own secret');
  await press(seller, 'Log in');
  await seller.waitForURL(/#\/menu/);
  await seller.goto('/?device=phone#/menu/courses');
  await expect(seller.locator('zux-card-course-row').getByText('Welcome to the store')).toBeVisible();
});

journey('Head office gives a course to people, takes some off, and reminds the late ones by name', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example', path: 'menu/coursesmanager' });
  await page.getByText('Selling on a full Saturday', { exact: true }).first().click();
  await page.getByRole('tab', { name: 'Users' }).click();
  const rows = page.locator('app-course-learners').getByRole('row');
  await expect(rows.filter({ hasText: 'Ongoing' }).first()).toBeVisible();
  await press(page, 'Give it to people');
  await pick(page, 'users', 'Clément Bernard');
  await press(page, 'Assign');
  await expect(page.getByText('People with something new to learn: 1')).toBeVisible();
  await press(page, 'OK');
  const own = rows.filter({ hasText: 'Clément' });
  await expect(own).toContainText('Not started');
  await own.getByRole('button', { name: 'Take off the course' }).click();
  await press(page, 'Yes');
  await expect(own).toHaveCount(0);

  await press(page, 'Remind late learners');
  await writeIn(field(page, 'template').locator('textarea'), '{{name}} , {{number}} course is late');
  await press(page, 'Send');
  await press(page, 'Yes');
  await expect(page.getByText(/\d+ reminders have arrived/)).toBeVisible();
  const bodies = await page.evaluate(async () => {
    const items = (await (await fetch('/outbox/items?kind=push')).json()) as { content: { body?: string } }[];
    return items.map(({ content }) => content.body ?? '');
  });
  expect(bodies.some((body) => /^\p{L}+, 1 course is late$/u.test(body))).toBe(true);
});

journey('A course is translated whole, and who leads a store reads it in French', async ({ openClient }) => {
  const page = await openClient({ edition: 'quill', user: 'office@quill.example', path: 'menu/coursesmanager' });
  await page.getByText('Lifting without pain', { exact: true }).first().click();
  await press(page, 'Translate');
  await press(page, 'Translate the texts');
  await page.locator('zux-form-creator-translate-dialog').getByRole('combobox').last().click();
  await page.getByText('French', { exact: true }).last().click();
  await page.keyboard.press('Escape');
  await press(page, 'Translate');
  await press(page, 'Translate');
  await page.getByText('[fr] Lifting without pain', { exact: true }).click();
  await writeIn(field(page, 'fr').locator('textarea'), 'Porter sans douleur');
  await press(page, 'Save');
  await expect(page.getByText('Porter sans douleur')).toBeVisible();
  await press(page, 'Save');
  await expect(page.getByText('Course saved').first()).toBeVisible();

  const reader = await openClient({ edition: 'quill', user: 'store@quill.example', path: 'menu/catalog', language: 'fr' });
  await expect(reader.getByText('Porter sans douleur', { exact: true })).toBeVisible();
});
