/** Head office designs a form, and the stores fill it in. */
import type { Locator, Page } from 'playwright';
import { connectCamera } from './camera';
import { chooseFor, openCampaigns } from './campaigns';
import { blocksOf, openCreator, openSettings, paletteBlock } from './creator';
import { expect, journey, logOutElsewhere, typeKeys, writeIn } from './journey';

const CAMPAIGN = 'Price labels, aisle 4';

async function drag(page: Page, from: Locator, to: Locator): Promise<void> {
  const [start, end] = [await from.boundingBox(), await to.boundingBox()];
  await page.mouse.move(start!.x + 40, start!.y + 12);
  await page.mouse.down();
  await page.mouse.move(end!.x + 60, end!.y + 8, { steps: 15 });
  await page.mouse.move(end!.x + 62, end!.y + 10, { steps: 3 });
  await page.mouse.up();
}

async function nameField(page: Page, title: string): Promise<void> {
  await writeIn((await openSettings(page)).getByRole('textbox', { name: 'Title' }), title);
}

journey(
  'An author builds a form by mouse and keyboard, a phone shows it at once, and the store gets it',
  async ({ openClient }) => {
    const page = await openClient({ user: 'office@marigold.example' });
    await openCreator(page, CAMPAIGN);
    const preview = page.locator('zux-form-creator .preview');
    const count = await blocksOf(page).count();

    await drag(page, paletteBlock(page, 'Yes or no'), blocksOf(page).first());
    await expect(blocksOf(page)).toHaveCount(count + 1);
    await nameField(page, 'Is the shelf full?');
    await expect(preview.getByText('Is the shelf full?')).toBeVisible();

    await page.getByRole('button', { name: 'Add a condition' }).first().click();
    await page.getByRole('button', { name: 'A new field' }).click();
    await paletteBlock(page, 'Text').first().getByRole('button').focus();
    await page.keyboard.press('Enter');
    await blocksOf(page).first().locator('.grip').filter({ hasText: 'Text' }).click();
    await nameField(page, 'What was on it?');
    await expect(preview.getByText('What was on it?')).toBeHidden();

    await page.getByRole('button', { name: 'Try on your phone' }).click();
    const code = await page.locator('zux-alert img').getAttribute('src');
    await page.getByRole('button', { name: 'OK' }).click();
    const phone = await openClient({ user: 'office@marigold.example', device: 'phone' });
    await phone.waitForURL(/menu/);
    await connectCamera(phone, code!);
    await phone.getByRole('button', { name: /scan/i }).first().tap();
    await expect(phone.getByText('Is the shelf full?').first()).toBeVisible();

    await blocksOf(page).first().locator('.grip').first().click();
    await nameField(page, 'Is every shelf full?');
    await expect(phone.getByText('Is every shelf full?')).toBeVisible();

    await page.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(page.locator('zux-toast').getByText('Mission saved')).toBeVisible();
    await page.getByRole('button', { name: 'Close' }).click();
    await expect(page.locator('zux-form-creator')).toHaveCount(0);

    const seller = await openClient({ user: 'seller@marigold.example', device: 'phone' });
    await seller.getByText('Missions', { exact: true }).first().tap();
    await seller.locator('zux-ion-modal').last().getByText(CAMPAIGN, { exact: true }).first().tap();
    await seller.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').tap();
    const form = seller.locator('mission-form-page');
    await expect(form.getByText('Is every shelf full?')).toBeVisible();
    await expect(form.getByText('What was on it?')).toBeHidden();
    await form.getByText('Is every shelf full?').tap();
    await expect(form.getByText('What was on it?')).toBeVisible();
  },
);

journey(
  'An author changes his mind about a condition, a choice and a title, and the seller meets what he settled on',
  async ({ openClient }) => {
    const page = await openClient({ user: 'office@marigold.example' });
    await openCreator(page, CAMPAIGN);
    const save = page.getByRole('button', { name: 'Save', exact: true });
    const condition = page.locator('zux-form-creator-condition-block').last();
    const add = async (kind: string, title: string): Promise<void> => {
      const count = await blocksOf(page).locator('.block').count();
      await paletteBlock(page, kind).first().getByRole('button').first().click();
      await expect(blocksOf(page).locator('.block')).toHaveCount(count + 1);
      // A question that a condition has added stays closed, so open it.
      const added = blocksOf(page)
        .locator('.block')
        .filter({ has: page.getByText(kind, { exact: true }) })
        .last();
      if (!(await blocksOf(page).locator('.block.open').count())) await added.locator('.grip').click();
      await nameField(page, title);
    };

    await add('Number', 'How many are missing?');
    await page.getByRole('button', { name: 'Add a condition' }).click();
    await writeIn(condition.getByRole('spinbutton'), '5');
    await condition.getByRole('combobox').first().click();
    await page.getByRole('option', { name: 'is at least' }).click();
    await expect(condition.getByRole('spinbutton')).toHaveValue('');
    await condition.getByRole('button', { name: 'A new field' }).click();
    await paletteBlock(page, 'Text').first().getByRole('button').first().click();
    await expect(condition.getByRole('img', { name: 'Choose what the answer is compared with' })).toBeVisible();
    await expect(save).toBeDisabled();
    await writeIn(condition.getByRole('spinbutton'), '3');
    await expect(save).toBeEnabled();
    await blocksOf(page).locator('.grip').filter({ hasText: 'Text' }).last().click();
    await nameField(page, 'Who was told?');

    await add('Choice of one', 'Is it tidy?');
    const choices = (await openSettings(page)).locator('zux-form-multi-input input');
    await writeIn(choices, 'Yes');
    await page.keyboard.press('Enter');
    await typeKeys(page, 'No');
    await page.getByRole('button', { name: 'Add a condition' }).click();
    const offered = page.getByRole('listbox', { name: 'Choose entries' });
    await condition.getByRole('combobox').last().click();
    for (const name of ['Yes', 'No']) await offered.getByRole('option', { name }).click();
    await page.keyboard.press('Escape');
    await condition.getByRole('button', { name: 'A new field' }).click();
    await paletteBlock(page, 'Text').first().getByRole('button').first().click();
    await blocksOf(page).locator('.grip').filter({ hasText: 'Text' }).last().click();
    await nameField(page, 'What is in the way?');
    await blocksOf(page).locator('.grip').filter({ hasText: 'Is it tidy?' }).click();
    await choices.last().click();
    await page.keyboard.press('End');
    for (const key of ['Backspace', 'Backspace', 'G', 'a', 'p', 's']) await page.keyboard.press(key, { delay: 100 });

    await add('Number', 'Boxes');
    await add('Formula', 'Total');
    const formula = page.getByRole('textbox', { name: 'Formula' });
    await writeIn(formula, 'Boxes * 2');
    await blocksOf(page).locator('.grip').filter({ hasText: 'Boxes' }).click();
    await nameField(page, 'Crates');
    await blocksOf(page).locator('.grip').filter({ hasText: 'Total' }).click();
    await expect(formula).toHaveValue('Crates * 2');
    await formula.press('End');
    await typeKeys(page, ' + 3');
    await save.click();
    await expect(page.locator('zux-toast').getByText('Mission saved')).toBeVisible();

    const seller = await openClient({ user: 'seller@marigold.example', device: 'phone' });
    await seller.getByText('Missions', { exact: true }).first().tap();
    await seller.locator('zux-ion-modal').last().getByText(CAMPAIGN, { exact: true }).first().tap();
    await seller.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').tap();
    const form = seller.locator('mission-form-page');
    const missing = form.getByRole('spinbutton', { name: 'How many are missing?' });
    await writeIn(missing, '2');
    await form.getByText('Yes', { exact: true }).last().tap();
    for (const title of ['Who was told?', 'What is in the way?']) await expect(form.getByText(title)).toBeHidden();
    await writeIn(missing, '3');
    await form.getByText('Gaps', { exact: true }).tap();
    for (const title of ['Who was told?', 'What is in the way?']) await expect(form.getByText(title)).toBeVisible();
    await writeIn(form.getByRole('spinbutton', { name: 'Crates' }), '4');
    await expect(form.locator('.field-placeholder.formula')).toContainText('11');
  },
);

journey('What was not saved when the session ended is there after the next login', async ({ openClient, backend }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  await openCreator(page, CAMPAIGN);
  await blocksOf(page).nth(1).locator('.grip').first().click();
  await nameField(page, 'Labels that nobody has saved');
  await logOutElsewhere(page);

  await page.goto(`/?device=web#/login/${await backend.signIn('office@marigold.example')}`);
  await openCampaigns(page);
  await chooseFor(page, CAMPAIGN, 'Design the form');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(blocksOf(page).getByText('Labels that nobody has saved').first()).toBeVisible();
});

journey('The last words before closing are kept, although the network fails while they are saved', async ({ openClient }) => {
  const page = await openClient({ user: 'office@marigold.example' });
  await openCreator(page, CAMPAIGN);
  const creator = page.locator('zux-form-creator');
  await blocksOf(page).nth(1).locator('.grip').first().click();
  await nameField(page, 'Labels, "old" and <b>new</b>');
  await page.route('**/api/missiondescriptions**', (route) => route.abort());
  const question = page.getByText('Save your changes before you leave?');
  await page.keyboard.press('Escape');
  await expect(question).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(question).toBeHidden();
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.locator('zux-toast').getByText('saving failed')).toBeVisible();
  await expect(creator).toBeVisible();

  await page.unroute('**/api/missiondescriptions**');
  // A double click, as of somebody who is not sure to have hit the button.
  await page.getByRole('button', { name: 'Save', exact: true }).dblclick();
  await expect(page.locator('zux-toast').getByText('Mission saved')).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(creator).toHaveCount(0);
  await openCreator(page, CAMPAIGN);
  await expect(creator.getByText('Labels, "old" and <b>new</b>').first()).toBeVisible();
});
