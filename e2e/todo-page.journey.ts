/** A to-do on which a manager and a store look at the same time. */
import { expect, journey } from './journey';

journey('A manager adds tasks to a to-do beside the list, and the store does them before their eyes', async ({ openClient }) => {
  const store = await openClient({ user: 'store@marigold.example', device: 'phone' });
  const entry = store.locator('.entry', { hasText: 'Before the inspection' }).first();
  // There are several of this title: lists say in the same words when each is due.
  const due = await entry.getByText(/late|Today|Tomorrow/).innerText();
  await entry.click();
  const todo = store.locator('mission-todo-page');
  await expect(todo.getByText('Check the first-aid box')).toBeVisible();

  const manager = await openClient({ user: 'region@marigold.example', path: 'menu/missions' });
  await manager.getByRole('tab', { name: 'To-do lists' }).click();
  await manager.locator('missions-page').getByRole('textbox', { name: 'Search' }).fill('Before the inspection');
  const row = manager.getByRole('row', { name: /Before the inspection/ }).filter({ hasText: due });
  await row.filter({ hasText: 'Lyon Part-Dieu' }).click();
  const beside = manager.locator('quickview-mission-page');
  await expect(beside.getByText('Check the first-aid box')).toBeVisible();

  await beside.getByRole('button', { name: 'More' }).click();
  await manager.getByText('Add tasks').click();
  const dialog = manager.locator('zux-ion-modal').last();
  await dialog.getByText('Add the first task').click();
  await manager.keyboard.type('Water the plants');
  await manager.keyboard.press('Enter');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(beside.getByText('Water the plants')).toBeVisible();

  await todo.getByRole('checkbox', { name: 'Done: Water the plants' }).click();
  await expect(beside.getByText('Water the plants')).toHaveCSS('text-decoration-line', 'line-through');
  await beside.getByRole('button', { name: 'Close' }).click();
  await expect(beside).toBeHidden();

  // Both find it so when they open it again.
  await row.filter({ hasText: 'Lyon Part-Dieu' }).click();
  await expect(beside.getByText('Water the plants')).toHaveCSS('text-decoration-line', 'line-through');
  // What was open opens again by itself.
  await store.reload();
  await expect(todo.getByRole('checkbox', { name: 'Done: Water the plants' })).toBeChecked();
});
