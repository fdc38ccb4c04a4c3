/*
 * Mounts the element with an open task, one that needs a photo and one of another person, clicks
 * two of the buttons and checks the reported updates and the struck-out titles.
 */
import { html } from 'lit';
import { registerElements } from '@design-system/element-registry';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import { mount, unmountAll } from '@design-system/testing/mount';
import type { TodoTaskEntry } from './todo-tasks';
import './zux-form-todo-single';
import type { ZuxFormTodoSingle } from './zux-form-todo-single';

// These tests take no photos, so they do not need this element.
registerElements({ 'zux-form-capture': () => Promise.resolve() });
afterEach(unmountAll);

it('marks tasks, but none whose photo is missing and none of somebody else', async () => {
  const updates: { values: TodoTaskEntry[]; index: number }[] = [];
  const values = [
    { text: { value: 'Paint' } },
    { text: { value: 'Photograph' }, isphotorequired: { value: true } },
    { text: { value: 'Order' }, user: { value: { _id: 'somebody' } } },
  ];
  // Marking the task without its photo opens a confirmation, which needs this controller in the
  // page.
  await mount(html`
    <zux-ion-alert-controller></zux-ion-alert-controller>
  `);
  const list = await mount<ZuxFormTodoSingle>(html`
    <zux-form-todo-single .values=${values} @update=${(event: CustomEvent) => updates.push(event.detail)}></zux-form-todo-single>
  `);
  // Two buttons for each of the first two tasks, none for the third, which is fixed.
  const choices = [...list.renderRoot.querySelectorAll<HTMLElement>('.choice')];
  expect(choices).toHaveLength(4);
  // Index 1 refuses the first task, index 2 marks the second as done.
  choices[1]!.click();
  choices[2]!.click();
  // The refusal is stored as false. The second update resets the state to null because the photo
  // is missing.
  expect(updates.map(({ values: tasks, index }) => tasks[index]?.finished?.value)).toEqual([false, null]);
  await list.updateComplete;
  // Only the refused task has a state, so only its title is struck out.
  expect(list.renderRoot.querySelectorAll('.break-line')).toHaveLength(1);
});
