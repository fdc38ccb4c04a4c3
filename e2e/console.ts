/** What journeys share to work in the administrators' console. */
import type { Locator, Page } from 'playwright/test';
import { expect, writeIn } from './journey';

export const ADMIN = 'admin@marigold.example';
export const list = (page: Page): Locator => page.locator('app-configuration-page');
export const dialog = (page: Page): Locator => page.getByRole('dialog').last();
export const rowOf = (page: Page, text: string): Locator => list(page).locator('.ag-row', { hasText: text }).first();
export const agree = (page: Page): Promise<void> => page.getByRole('button', { name: 'Yes' }).click();

export async function openAccountMenu(page: Page, entry: string): Promise<void> {
  await page.waitForURL(/menu/);
  await page.locator('app-menu-page, zux-side-menu').locator('button.account').first().click();
  await page.getByText(entry, { exact: true }).click();
}

export async function openList(page: Page, name: string): Promise<void> {
  if (!(await list(page).isVisible())) await openAccountMenu(page, 'Configuration');
  await list(page).locator('zux-side-menu').getByText(name, { exact: true }).click();
}

export async function search(page: Page, text: string): Promise<void> {
  await writeIn(list(page).getByRole('textbox', { name: 'Search' }), text);
}

/** Chooses an action from the menu at the end of a row. */
export async function act(page: Page, text: string, action: string): Promise<void> {
  // Not by its place, which changes when the list is read anew.
  const id = await rowOf(page, text).getAttribute('row-id');
  await list(page).locator(`.ag-row[row-id="${id}"]`).getByRole('button').last().click();
  await page.getByText(action, { exact: true }).last().click();
}

export async function choose(page: Page, field: RegExp, ...names: string[]): Promise<void> {
  const form = dialog(page);
  await form.getByRole('combobox', { name: field }).click();
  for (const name of names) {
    // The list shows only the first of seventy groups or stores, so search.
    if (/Groups|Store/.test(field.source)) {
      await writeIn(form.getByRole('textbox', { name: 'Search' }).last(), name);
      await expect(page.locator('zux-form-autocomplete-dialog zux-entity')).toHaveCount(1);
    }
    await form.getByText(name, { exact: true }).last().click();
  }
  if (names.length > 1) await page.keyboard.press('Escape');
}
