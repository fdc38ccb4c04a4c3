/** Head office builds an app by hand, without any prepared data, and a seller works with it. */
import { writeFileSync } from 'node:fs';
import type { Locator, Page } from 'playwright/test';
import { barcodePicture, connectCamera } from './camera';
import { expect, journey, typeKeys, writeIn } from './journey';

const CODE = '3760123000024';
const SHEET = `Barcode;Product;Price\n3760123000031;Green tea;4\n${CODE};Honey of the alps;7.9`;

/** The app creator, as the author of the app uses it. */
class Creator {
  readonly creator: Locator;
  readonly steps: Locator;
  readonly form: Locator;

  constructor(private readonly page: Page) {
    this.creator = page.locator('app-creator-page');
    this.steps = page.locator('app-creator-drawflow');
    this.form = page.locator('app-form-dynamic-dialog-page').last();
  }

  async open(app: string): Promise<void> {
    const { page } = this;
    await page.locator('zux-side-menu').locator('button.account').first().click();
    await page.getByText('Configuration', { exact: true }).click();
    await page.locator('app-configuration-page zux-side-menu').getByText('App creator', { exact: true }).click();
    await page.locator('app-customapps-page app-grid').getByText(app).click();
  }

  async show(view: string): Promise<void> {
    await this.creator.getByRole('button', { name: view, exact: true }).click();
  }

  async add(block: string, where = this.creator): Promise<void> {
    await where.getByRole('button', { name: `Add: ${block}`, exact: true }).focus();
    await this.page.keyboard.press('Enter');
  }

  /** Chooses an option; `at` is the number of the field among the form's pickers. */
  async choose(at: number, option: string): Promise<void> {
    await this.form.locator('zux-form-autocomplete').nth(at).click();
    await typeKeys(this.page, option);
    const entry = this.page.getByRole('option', { name: option, exact: true });
    await entry
      .or(this.page.locator('zux-entity', { hasText: option }))
      .last()
      .click();
  }

  async save(name = 'Save'): Promise<void> {
    await this.form.getByRole('button', { name, exact: true }).click();
    await expect(this.page.locator('app-form-dynamic-dialog-page')).toHaveCount(0);
  }

  async addTile(block: string, title: string, describe?: () => Promise<unknown>): Promise<void> {
    await this.add(block);
    await writeIn(this.form.getByRole('textbox', { name: 'Title' }), title);
    await describe?.();
    await this.save();
  }
}

journey('Head office builds an app by hand, and a seller uses all of it', async ({ openClient }, info) => {
  const sheet = info.outputPath('goods.csv');
  writeFileSync(sheet, SHEET);
  const page = await openClient({ user: 'admin@marigold.example' });
  const author = new Creator(page);
  await author.open('Stocktaking');

  // Two datasets: one from a spreadsheet, and one that gets its fields from a form.
  await author.show('Data');
  await page.getByRole('button', { name: 'New dataset' }).click();
  await writeIn(author.form.getByRole('textbox', { name: 'Title' }), 'Goods');
  const choosing = page.waitForEvent('filechooser');
  await page.getByText('Choose a file').click();
  await (await choosing).setFiles(sheet);
  await author.save();
  await expect(author.creator.getByText('Honey of the alps')).toBeVisible();
  await author.creator.getByText('Manage', { exact: true }).click();
  await page.getByRole('button', { name: 'New dataset' }).click();
  await writeIn(author.form.getByRole('textbox', { name: 'Title' }), 'Counts');
  await author.save();
  await expect(page.getByRole('button', { name: 'New page' }).last()).toBeVisible();
  await page.getByRole('button', { name: 'Close', exact: true }).last().click();

  await author.show('Forms');
  await page.getByRole('button', { name: 'New form' }).click();
  await writeIn(author.form.getByRole('textbox', { name: 'Title' }), 'Count it');
  await author.choose(0, 'Counts');
  await author.save();
  await page.getByRole('button', { name: 'New page' }).last().click();
  await author.save('OK');
  const block = (name: string) =>
    page.locator('zux-form-creator-field-selector .category-block-selection').filter({ hasText: name }).first();
  await block('Text').click();
  await writeIn(page.locator('zux-form-creator').getByRole('textbox', { name: 'Title' }), 'Product');
  for (const name of ['Photo', 'Number']) await block(name).click();
  await page.getByRole('button', { name: 'Save', exact: true }).last().click();
  await page.getByRole('button', { name: 'Close', exact: true }).last().click();
  await expect(page.locator('zux-toast').getByText('“Counts” now also has: Product, Photo, Number')).toBeVisible();

  // One tile of each kind.
  await author.show('Pages');
  await author.creator.locator('app-entry-list').getByText('Stocktaking').first().click();
  await author.addTile('Page', 'To the documents', () => author.choose(1, 'Documents'));
  await author.addTile('Record', 'How we work', async () => {
    await author.choose(1, 'Documents');
    await author.choose(2, 'Handbook for stores');
  });
  await author.addTile('List', 'Our notes', () => author.choose(1, 'Notes'));
  await author.addTile('Dataset', 'All counts', async () => {
    await author.choose(1, 'Counts');
    await author.form.getByText('Records can be added').click();
  });
  for (const block of ['Chat', 'Contacts']) await author.add(block);

  // The steps that follow a press on the button "Count".
  await author.addTile('Button', 'Count');
  await author.creator.getByRole('button', { name: 'More: Count' }).click();
  await page.getByText('Actions', { exact: true }).last().click();
  await author.add('Scan', author.steps);
  await author.add('Look up', author.steps);
  await author.choose(0, 'Goods');
  await author.form.getByRole('button', { name: 'Add a filter' }).click();
  await page.getByText('Barcode', { exact: true }).last().click();
  await author.form.getByRole('combobox', { name: 'Barcode' }).click();
  await author.form.getByText('is', { exact: true }).click();
  await writeIn(author.form.locator('zux-form-filter-text input').last(), '{inputValue}');
  // The box for the condition is still open, but saving must work all the same.
  await author.save();
  await author.add('Form', author.steps);
  await writeIn(author.form.getByRole('textbox', { name: 'Title' }), 'How many?');
  await author.choose(0, 'Count it');
  await author.save();
  await author.add('Save a row', author.steps);
  await author.choose(0, 'Counts');
  await author.save();
  await author.steps.getByRole('button', { name: 'Save and exit' }).click();
  await author.show('Settings');
  await author.creator.getByText('Active', { exact: true }).click();
  await author.creator.getByRole('button', { name: 'Save', exact: true }).click();
  // Agree to replace the app that people have had so far.
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.locator('zux-toast').getByText('App saved')).toBeVisible();

  const phone = await openClient({ device: 'phone', user: 'seller@marigold.example' });
  await connectCamera(phone, barcodePicture(CODE));
  const tab = phone.locator('zux-mobile-tabbar').getByRole('button', { name: 'Stocktaking' });
  const tiles = phone.locator('app-tiles');
  const dialog = phone.locator('zux-ion-modal').last();
  await tab.tap();
  await tiles.getByRole('button', { name: 'Count', exact: true }).tap();
  // The form already contains the product that was found by its code.
  await expect(dialog.getByRole('textbox', { name: 'Product' })).toHaveValue('Honey of the alps');
  await dialog.getByRole('button', { name: /Add photo/ }).tap();
  await phone.getByText('Take a photo').tap();
  await phone.getByRole('button', { name: 'Take the photo' }).tap();
  await writeIn(dialog.getByRole('spinbutton', { name: 'Number' }), '12');
  await dialog.getByRole('button', { name: 'Save', exact: true }).tap();
  const counts = tiles.locator('app-grid', { hasText: 'All counts' });
  await expect(counts.getByText('Honey of the alps')).toBeVisible();
  // A row that she adds in the full list also appears on the page.
  await counts.getByText('All counts').tap();
  await dialog.getByRole('button', { name: 'Create' }).tap();
  await writeIn(dialog.getByRole('textbox', { name: 'Product' }), 'Green tea');
  await dialog.getByRole('button', { name: 'Save', exact: true }).tap();
  await expect(dialog.getByText('Green tea')).toBeVisible();
  await dialog.getByRole('button', { name: 'Close' }).first().tap();
  await expect(counts.getByText('Green tea')).toBeVisible();

  await tiles.getByText('The street is closed').tap();
  await expect(dialog.getByText('Deliveries come to the back door')).toBeVisible();
  await dialog.getByRole('button', { name: 'Close' }).first().tap();
  await tiles.getByText('How we work').tap();
  await expect(dialog.getByText('Handbook for stores')).toBeVisible();
  await dialog.getByRole('button', { name: 'Close' }).first().tap();
  await tiles.getByText('To the documents').tap();
  await phone.waitForURL(/documents$/);

  // Head office sees the row with its photo.
  await author.show('Data');
  await author.creator.getByText('Counts').first().click();
  await author.creator.getByText('Honey of the alps').click();
  const photo = page.locator('zux-ion-modal').last().locator('img').first();
  await expect.poll(() => photo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(100);
});
