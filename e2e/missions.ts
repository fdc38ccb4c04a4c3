/** What journeys share to work with missions on the phone. */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect } from 'playwright/test';
import { writeIn } from './journey';
import type { FileChooser, Locator, Page } from 'playwright';

type Photo = Parameters<FileChooser['setFiles']>[0];

const PICTURE = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);
export const TITLE = 'Winter window display';
export const formOf = (page: Page) => page.locator('mission-form-page');

export async function openMission(page: Page, title = TITLE, list: Page | Locator = page): Promise<void> {
  await list.getByText(title, { exact: true }).first().click();
  await page.locator('mission-detail-page zux-button.start, mission-detail-page zux-button.continue').click();
  await expect(formOf(page).locator('zux-form-dynamic')).toBeVisible();
}

/**
 * Adds a photo to a question. The browser only opens its file dialog shortly after a tap: if the camera's code took longer
 * to load, tap again, as people do.
 */
export async function addPhoto(
  page: Page,
  photo: Photo = { name: 'photo.png', mimeType: 'image/png', buffer: PICTURE },
): Promise<void> {
  await expect(async () => {
    await formOf(page)
      .getByRole('button', { name: /Add photo/ })
      .click();
    const camera = page.waitForEvent('filechooser', { timeout: 15_000 });
    const [chooser] = await Promise.all([camera, page.getByText('Take a photo').click()]);
    await chooser.setFiles(photo);
  }).toPass();
}

/** Takes a photo from a file of the disk, and deletes that file: what was taken is sent all the same. */
export async function takePhoto(page: Page): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'photo-'));
  const photo = join(folder, 'photo.png');
  writeFileSync(photo, PICTURE);
  await addPhoto(page, photo);
  await expect(formOf(page).getByText('1/1 taken')).toBeVisible();
  rmSync(folder, { recursive: true });
}

/** Chooses what a new photo shows, for questions that ask for it. */
export async function tagPhoto(page: Page, tag: string): Promise<void> {
  const dialog = page.locator('zux-form-capture-tag-dialog');
  const option = page.getByRole('option', { name: tag });
  // While the dialog is still opening, it may close the list again: so try until the list stays.
  await expect(async () => {
    await dialog.getByText('Choose a tag').click();
    await expect(option).toBeVisible({ timeout: 3000 });
  }).toPass();
  await option.click();
  await page.getByText('Done', { exact: true }).click();
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog).toHaveCount(0);
}

export async function answerWindow(page: Page): Promise<void> {
  const form = formOf(page);
  await form.getByRole('option', { name: 'Partly' }).click();
  await takePhoto(page);
  await form.getByRole('button', { name: 'Next' }).click();
  await writeIn(form.getByRole('textbox', { name: 'Comment' }), 'The garland is missing');
}

export async function submit(page: Page): Promise<void> {
  // A double click, as of somebody who is not sure to have hit the button.
  await formOf(page).getByRole('button', { name: 'Submit' }).dblclick();
  await page.getByRole('button', { name: 'Yes' }).click();
}

export async function askForRepair(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Create' }).click();
  await page.getByText('Order something, or report what is broken').click();
  // The page behind the dialog lists earlier requests with the same name.
  await page.getByRole('dialog', { name: 'Requests' }).getByText('Repair request').click();
  await formOf(page).getByRole('option', { name: 'Outside' }).click();
  await takePhoto(page);
  await formOf(page).getByRole('option', { name: 'Yes' }).click();
  await submit(page);
}
