/** Head office builds an audit by hand, and it works like the one of the demo. */
import type { Page } from 'playwright';
import { openCampaigns } from './campaigns';
import { blocksOf, openSettings, paletteBlock } from './creator';
import { expect, journey, untilTold, writeIn } from './journey';

const agree = (page: Page) => page.getByRole('button', { name: 'Yes' }).click();

journey(
  'Head office makes an audit, a store does it twice and begins with its last answers, and the results are counted',
  async ({ openClient }) => {
    const title = 'The manager’s round';
    const office = await openClient({ device: 'web', user: 'office@marigold.example' });
    await openCampaigns(office);
    await office.getByRole('button', { name: 'Create', exact: true }).click();
    await office.getByRole('button', { name: 'Mission', exact: true }).click();
    const dialog = office.getByRole('dialog').last();
    await writeIn(dialog.getByRole('textbox', { name: 'Title' }), title);
    await dialog.getByRole('button', { name: 'Save', exact: true }).click();
    await office.waitForURL(/campaigneditor/);
    const part = (name: RegExp) => office.locator('zux-campaign-editor-recap').getByRole('button', { name });
    const save = async () => {
      await dialog.getByRole('button', { name: 'Save', exact: true }).click();
      await expect(dialog).toHaveCount(0);
    };

    await part(/Which stores get it/).click();
    await writeIn(dialog.getByRole('textbox', { name: 'Search' }), '0201 LPD');
    await expect(dialog.getByRole('row')).toHaveCount(1);
    await dialog.getByText('0201 LPD').click();
    await dialog.getByRole('button', { name: 'Next' }).click();
    await save();
    await part(/What do the results show/).click();
    await dialog.getByRole('switch', { name: 'An audit: answers in groups' }).click();
    await save();
    await expect(part(/Groups with counts/)).toBeVisible();

    await part(/What is asked/).click();
    await paletteBlock(office, 'Choice of one').first().getByRole('button').click();
    await expect(blocksOf(office)).toHaveCount(1);
    const settings = await openSettings(office);
    await writeIn(settings.getByRole('textbox', { name: 'Title' }), 'Is the floor dry?');
    for (const [at, text] of ['Yes, it is', 'No'].entries()) {
      if (at) await settings.getByRole('button', { name: 'Add' }).click();
      await writeIn(settings.getByRole('textbox', { name: /Choice/ }).nth(at), text);
    }
    await settings.getByRole('button', { name: 'What the store sees' }).click();
    await settings.getByRole('switch', { name: 'Its last five answers' }).click();
    await settings.getByRole('button', { name: 'Customise' }).click();
    const marks = office.getByRole('dialog').last();
    for (const [at, meaning] of ['Satisfactory', 'Unsatisfactory'].entries()) {
      await marks.getByRole('combobox', { name: 'Meaning' }).nth(at).click();
      await office.getByRole('option', { name: meaning, exact: true }).click();
    }
    await marks.getByRole('button', { name: 'Save', exact: true }).click();
    await untilTold(office, 'Mission saved', () => office.getByRole('button', { name: 'Save', exact: true }).click());
    await office.getByRole('button', { name: 'Close', exact: true }).last().click();

    await office.getByRole('button', { name: 'Publish', exact: true }).click();
    await agree(office);
    await expect(office.getByText(/1 mission published/).first()).toBeVisible();

    const seller = await openClient({ device: 'phone', user: 'seller@marigold.example' });
    const form = seller.locator('mission-form-page');
    const begin = async () => {
      await seller.getByText('Missions', { exact: true }).first().tap();
      await seller.locator('zux-ion-modal').last().getByText(title, { exact: true }).first().tap();
      await seller.locator('mission-detail-page zux-button.start').tap();
    };
    await begin();
    await form.getByText('Yes, it is').tap();
    await form.getByRole('button', { name: 'Submit' }).tap();
    await agree(seller);
    await seller.getByRole('button', { name: 'OK', exact: true }).tap();
    await expect(form).toHaveCount(0);

    await office.getByRole('button', { name: 'Publish again' }).click();
    await dialog.getByText('All stores', { exact: true }).click();
    await dialog.getByRole('button', { name: 'Continue' }).click();
    await agree(office);
    await expect(office.getByText(/1 mission published/).first()).toBeVisible();
    await seller.reload();
    await begin();
    // Begin with the answers of the last audit. The form shows the earlier answers below each question, too.
    await agree(seller);
    await expect(form.getByRole('option', { name: 'Yes, it is' })).toHaveAttribute('aria-selected', 'true');
    await expect(form.getByLabel(/Earlier answer of/).first()).toBeAttached();

    await openCampaigns(office);
    await office.getByRole('row', { name: title }).click();
    await office.getByRole('tab', { name: 'Inbox' }).click();
    await office.locator('zux-ag-grid .ag-row', { hasText: 'To be validated' }).first().click();
    await expect(office.locator('mission-results-page').getByText('Satisfactory').first()).toBeVisible();
  },
);
