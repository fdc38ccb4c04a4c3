/** A manager and a store look at the same to-do at the same time. */
import { expect, journey, typeKeys, writeIn } from './journey';

journey('A manager adds tasks to a to-do beside the list, and the store does them before their eyes', async ({ openClient }) => {
  const store = await openClient({ user: 'store@marigold.example', device: 'phone' });
  const entry = store.locator('.entry', { hasText: 'Before the inspection' }).first();
  // Several to-dos have this title, so this one is found by when it is due, which all lists say in the same words.
  const due = await entry.getByText(/late|Today|Tomorrow/).innerText();
  await entry.click();
  const todo = store.locator('mission-todo-page');
  await expect(todo.getByText('Check the first-aid box')).toBeVisible();

  const manager = await openClient({ user: 'region@marigold.example', path: 'menu/missions' });
  await manager.getByRole('tab', { name: 'To-do lists' }).click();
  await writeIn(manager.locator('missions-page').getByRole('textbox', { name: 'Search' }), 'Before the inspection');
  const row = manager.getByRole('row', { name: /Before the inspection/ }).filter({ hasText: due });
  await row.filter({ hasText: '0201 LPD' }).click();
  const beside = manager.locator('quickview-mission-page');
  await expect(beside.getByText('Check the first-aid box')).toBeVisible();

  await beside.getByRole('button', { name: 'More' }).click();
  await manager.getByText('Add tasks').click();
  const dialog = manager.locator('zux-ion-modal').last();
  await dialog.getByText('Add the first task').click();
  await typeKeys(manager, 'Water the plants');
  await manager.keyboard.press('Enter');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(beside.getByText('Water the plants')).toBeVisible();

  await todo.getByRole('checkbox', { name: 'Done: Water the plants' }).click();
  await expect(beside.getByText('Water the plants')).toHaveCSS('text-decoration-line', 'line-through');
  await beside.getByRole('button', { name: 'Close' }).click();
  await expect(beside).toBeHidden();

  // After closing and opening it again, both still see the task as done.
  await row.filter({ hasText: '0201 LPD' }).click();
  await expect(beside.getByText('Water the plants')).toHaveCSS('text-decoration-line', 'line-through');
  // The client opens the to-do again after a reload.
  await store.reload();
  await expect(todo.getByRole('checkbox', { name: 'Done: Water the plants' })).toBeChecked();
});
