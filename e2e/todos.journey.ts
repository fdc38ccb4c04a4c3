/** To-dos, which a manager writes and the staff do, also without a network; a request with scanned prices; filters of lists. */
import type { Page } from 'playwright';
import { barcodePicture, connectCamera, holdBeforeCamera } from './camera';
import { expect, journey, typeKeys, untilQuiet, writeIn } from './journey';
import { onThisMachine } from './offline';

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
const TITLE = /To-do list - .*Samir Barbier/;
const network = (page: Page, type: 'none' | 'wifi') => page.evaluate((name) => window.playedPhone.set({ network: name }), type);
const dialogOf = (page: Page) => page.locator('zux-ion-modal').last();
/** Opens the to-do from the full list behind a widget of the home page. */
async function openTodo(page: Page, list: 'Missions' | 'To-do lists'): Promise<void> {
  await page.getByRole('button', { name: list, exact: true }).click();
  // Click at the beginning of the title, as the row's buttons cover its end.
  await dialogOf(page)
    .getByText(TITLE)
    .first()
    .click({ position: { x: 5, y: 5 } });
}
const taskOf = (page: Page, text: string) => page.locator('zux-form-todo-single section', { hasText: text });

journey('A manager writes five tasks, a seller does them without a network, and the manager sees it', async ({ openClient }) => {
  const manager = await openClient({ user: 'store@marigold.example', path: 'menu/home' });
  await manager.getByRole('button', { name: 'New', exact: true }).click();
  await manager.getByText('To-do list', { exact: true }).last().click();
  const form = dialogOf(manager);
  await writeIn(form.frameLocator('iframe').getByRole('textbox', { name: 'Description' }), 'Before the inspection on Monday');
  await form.getByRole('button', { name: 'Add the first task' }).click();
  for (const text of ['Paint the door', 'Order lamps', 'Wash the windows']) {
    await typeKeys(manager, text);
    await manager.keyboard.press('Enter');
    await expect(form.getByRole('button', { name: text, exact: true })).toBeVisible();
  }
  await typeKeys(manager, 'Photograph the shelf');
  await form.getByRole('button', { name: 'Assign' }).click();
  await dialogOf(manager).locator('.row.entry', { hasText: "Margaux D'Angelo" }).click();
  await dialogOf(manager).getByRole('button', { name: 'Save', exact: true }).click();
  await form.getByRole('button', { name: 'The photo is needed' }).click();
  await form.getByRole('button', { name: 'Add', exact: true }).click();
  // A task that was typed last is saved even without pressing Enter.
  await typeKeys(manager, 'Count the till');
  await form.getByRole('button', { name: 'Submit' }).click();

  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await openTodo(seller, 'To-do lists');
  await expect(seller.locator('zux-form-todo-single section')).toHaveCount(5);
  await untilQuiet(seller);
  await network(seller, 'none');
  await seller.getByRole('checkbox', { name: 'Done: Paint the door' }).click();
  await seller.getByRole('checkbox', { name: 'Not possible: Order lamps' }).click();
  await taskOf(seller, 'Order lamps').getByRole('button', { name: 'Add a comment' }).click();
  await typeKeys(seller, 'They are sold out');
  const shelf = taskOf(seller, 'Photograph the shelf');
  const camera = seller.waitForEvent('filechooser');
  await shelf.getByRole('button', { name: /photo/i }).first().click();
  await (await camera).setFiles({ name: 'shelf.png', mimeType: 'image/png', buffer: PICTURE });
  await seller.getByRole('checkbox', { name: 'Done: Photograph the shelf' }).click();
  await expect(seller.getByRole('checkbox', { name: 'Done: Photograph the shelf' })).toBeChecked();

  // Meanwhile the manager does another task.
  await openTodo(manager, 'Missions');
  await manager.getByRole('checkbox', { name: 'Done: Wash the windows' }).click();
  await expect(manager.getByRole('checkbox', { name: 'Done: Wash the windows' })).toBeChecked();
  await untilQuiet(manager);

  await network(seller, 'wifi');
  await expect(async () => {
    await manager.reload();
    await openTodo(manager, 'Missions');
    // The manager sees what the seller has done and cannot change it.
    await expect(taskOf(manager, 'Paint the door').locator('zux-icon[name="check"]')).toBeVisible({ timeout: 5000 });
  }).toPass();
  await expect(taskOf(manager, 'Order lamps').locator('zux-icon[name="cross"]')).toBeVisible();
  await expect(manager.getByRole('checkbox', { name: 'Done: Wash the windows' })).toBeChecked();
  await expect(taskOf(manager, 'Order lamps').getByText('They are sold out')).toBeVisible();
  await expect(taskOf(manager, 'Photograph the shelf').locator('zux-form-capture img')).toBeVisible();
});

journey('A seller notes ten prices of the neighbour, and the number of a caller from abroad', async ({ openClient, backend }) => {
  const headers = { Authorization: `Bearer ${await backend.signIn('seller@marigold.example')}` };
  const filter = encodeURIComponent(JSON.stringify({ where: {}, limit: 10 }));
  const answer = await fetch(`${onThisMachine(backend.addressOf('tolvarin'))}/api/products?filter=${filter}`, { headers });
  const products = (await answer.json()) as { reference: string }[];
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await connectCamera(page);
  await page.locator('app-create-button').click();
  await page.getByText('Request', { exact: true }).last().click();
  await dialogOf(page).getByText('Prices around the corner').click();
  const form = page.locator('mission-form-page');
  await form.getByRole('button', { name: /Scan a product and its price/ }).click();
  for (const [number, { reference }] of products.entries()) {
    await holdBeforeCamera(page, barcodePicture(reference));
    const price = page.locator('zux-form-price-dialog');
    await writeIn(price.getByRole('spinbutton'), String(10 + number));
    await holdBeforeCamera(page, '');
    await page.keyboard.press('Enter');
    await expect(price).toHaveCount(0);
  }
  await page.locator('zux-form-barcode-dialog').getByRole('button', { name: 'Close' }).click();
  await expect(form.locator('zux-form-price-check article')).toHaveCount(10);

  await form.getByRole('button', { name: /^Country/ }).click();
  await typeKeys(page, 'Germany');
  await page.keyboard.press('Enter');
  await typeKeys(page, '0151 12345678');
  const number = form.locator('zux-form-phone-input');
  await expect(number.getByRole('button', { name: 'Country: Germany +49' })).toBeVisible();
  expect(await number.evaluate((field) => (field as HTMLInputElement).value)).toBe('+4915112345678');
});

journey('Lists are narrowed by half a range, and by the last three months', async ({ openClient }) => {
  const filter = async (list: string, name: string) => {
    const page = await openClient({ user: 'admin@marigold.example', path: `menu/lists/${list}` });
    await expect(page.locator('app-grid .row').nth(5)).toBeVisible();
    await page.locator('zux-entity-query-builder').getByRole('button', { name: 'Filters' }).click();
    const field = page.locator(`[attr-name="f-${name}"]`);
    await field.locator('.field').click();
    return { page, field };
  };
  const { page, field: price } = await filter('products', 'price');
  await price.getByText('is between', { exact: true }).click();
  await writeIn(price.locator('.operand input').first(), '12');
  await page.keyboard.press('Enter');
  await expect(async () => {
    const texts = await page.locator('app-grid .row').allInnerTexts();
    expect(texts.length).toBeGreaterThan(5);
    for (const text of texts) expect(Number(/([\d.]+) €/.exec(text)?.[1] ?? 12)).toBeGreaterThanOrEqual(12);
  }).toPass();

  const { page: batches, field: date } = await filter('productbatch', 'date');
  await date.getByText('in the last months', { exact: true }).click();
  await writeIn(date.locator('.operand input'), '3');
  const asked = batches.waitForRequest(
    (request) => /productbatch/.test(request.url()) && /"date"/.test(request.postData() ?? ''),
  );
  await batches.keyboard.press('Enter');
  const since = /"days":\["([^"]+)/.exec((await asked).postData() ?? '')?.[1] ?? '';
  const days = (Date.now() - Date.parse(since)) / (24 * 60 * 60 * 1000);
  expect([days > 88, days < 94]).toEqual([true, true]);
  await expect(batches.getByRole('button', { name: '1 filter' })).toBeVisible();
});
