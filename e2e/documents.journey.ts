/** Documents of a tenant: people share them, read them, and do not see those of others. */
import type { Page, Route } from 'playwright';
import { cutNetwork, expect, journey, typeKeys, untilQuiet, writeIn } from './journey';

const file = (name: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(`What is in ${name}`) });

/** Fails the upload of one file, once. */
function loseOnce(name: string): (route: Route) => unknown {
  let isLost = false;
  return (route) => {
    const isMeant = !isLost && Boolean(route.request().postDataBuffer()?.includes(name));
    isLost ||= isMeant;
    return isMeant ? route.abort() : route.continue();
  };
}

journey('Head office shares a folder with one region, and nobody else finds it', async ({ openClient }) => {
  const calls = { '**/upload': loseOnce('three.txt') };
  const office = await openClient({ user: 'office@marigold.example', path: 'menu/documentsedit', calls });
  await office.getByText('Add', { exact: true }).last().click();
  await office.getByText('New folder', { exact: true }).click();
  await writeIn(office.getByLabel('Title').last(), 'Opening in Paris');
  await office.getByRole('combobox', { name: /^Groups/ }).click();
  await office.getByText('Paris and surroundings', { exact: true }).last().click();
  await office.keyboard.press('Escape');
  const choosing = office.waitForEvent('filechooser');
  await office.getByText('Choose files or drop them here').click();
  const names = ['one', 'two', 'three', 'four', 'five'].map((name) => `${name}.txt`);
  await (await choosing).setFiles(names.map(file));
  await office.getByRole('button', { name: 'Save' }).last().click();
  // The form opens again with only the file that was not uploaded.
  await expect(office.getByText('Add files')).toBeVisible();
  await expect(office.getByText('three.txt')).toBeVisible();
  await expect(office.getByText('two.txt')).toHaveCount(0);
  await office.getByRole('button', { name: 'Save' }).last().click();
  await office.getByText('Opening in Paris').first().click();
  for (const name of names) await expect(office.getByText(name).first()).toBeVisible();

  const seller = await openClient({ device: 'phone', user: 'seller@marigold.example', path: 'menu/documents' });
  await expect(seller.getByText('Store operations')).toBeVisible();
  await expect(seller.getByText('Opening in Paris')).toHaveCount(0);
  await writeIn(seller.getByRole('textbox', { name: 'Search' }), 'three');
  await expect(seller.getByText('Nothing found')).toBeVisible();
});

const close = (page: Page): Promise<void> =>
  page.locator('zux-form-document-dialog').getByRole('button', { name: 'Close', exact: true }).last().click();

async function openChecklist(page: Page): Promise<void> {
  const lists = page.locator('documents-page, documents-detail-page');
  for (const name of ['Store operations', 'Opening and closing', 'Checklists', 'Opening checklist.docx']) {
    await lists.getByText(name, { exact: true }).last().click();
  }
}

journey('A message takes along a document from three folders deep', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await untilQuiet(page);
  const picked = page.evaluate(() => {
    const app = document.querySelector('zux-app') as unknown as { getAsyncExtraData(request: object): Promise<object> };
    return app.getAsyncExtraData({ type: 'show-document', params: { selectionMode: true } });
  });
  await openChecklist(page);
  await page.getByRole('button', { name: 'Send' }).click();
  expect(await picked).toMatchObject({ data: { _filename: 'Opening checklist.docx' } });
  await expect(page.locator('documents-page')).toHaveCount(0);
});

journey('A seller reads a document three folders deep', async ({ openClient }) => {
  const page = await openClient({ device: 'phone', user: 'seller@marigold.example', path: 'menu/documents' });
  await openChecklist(page);
  await expect(page.frameLocator('iframe.box-frame').getByText('Check the lights')).toBeVisible();
  await close(page);
  await expect(page.getByText('Holiday hours.pdf')).toBeVisible();
});

journey('A question brings its document, its pictures and a text with people, also without a network', async ({ openClient }) => {
  const page = await openClient({ user: 'store@marigold.example' });
  // Browsers that are a year old lack this. Documents open there, too.
  await page.evaluate(() => Reflect.deleteProperty(Promise, 'try'));
  await page.getByText('Store work', { exact: true }).first().click();
  await page.getByText('Missions', { exact: true }).first().click();
  await page.getByText('Your year in pictures', { exact: true }).first().click();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();

  const text = page.locator('mission-form-page .mention-container');
  await text.click();
  await typeKeys(page, 'Thank you @');
  const people = page.locator('app-grid-dialog-page zux-entity');
  await people.first().click();
  await people.nth(1).click();
  await page.getByRole('button', { name: 'Done' }).click();
  await expect(text.locator('zux-mention-tag')).toHaveCount(2);
  await typeKeys(page, `see ${new URL(page.url()).origin}/ `);
  await expect(page.locator('zux-form-url').getByText('Marigold Stores')).toBeVisible();

  const pictures = page.locator('zux-form-carousel');
  await expect(pictures.getByText('1/3')).toBeVisible();
  await pictures.getByRole('button', { name: 'Next' }).click();
  await expect(pictures.getByText('2/3')).toBeVisible();

  // Wait until the copies for work without a network have been loaded.
  await untilQuiet(page);
  await cutNetwork(page);
  await page.getByRole('button', { name: 'Telling a story.pdf' }).click();
  await expect(page.locator('zux-pdf canvas').first()).toBeVisible();
  await close(page);

  // A browser that can't draw its pages shows no white sheet.
  await page.evaluate(() => (HTMLCanvasElement.prototype.getContext = () => null));
  await page.getByRole('button', { name: 'Telling a story.pdf' }).click();
  await expect(page.locator('zux-form-document-dialog').getByRole('alert')).toContainText('Telling a story.pdf');
});
