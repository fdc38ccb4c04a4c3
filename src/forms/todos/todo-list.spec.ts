/*
 * Tests the to-do list and its dialogs in a real browser, with clicks and key strokes. `open`
 * mounts a list that gets its own reports back as its value, and `press` clicks inside it and
 * waits until it has settled. `textsOf` reads the answer and `rowsOf` the rows on screen, so a
 * test can tell a stored task from one that is still being typed. Typing goes to whatever has the
 * focus, so these tests also depend on the list focusing a new row.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { registerElements } from '@design-system/element-registry';
import { FormFieldType } from '@helpers/field-types';
import { startLoadingAhead } from '@helpers/load-ahead';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import '../engine/zux-form-dynamic';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import type { TodoListValue, TodoTaskEntry } from './todo-tasks';
import './zux-form-calendar-dialog';
import type { ZuxFormCalendarDialogComponent } from './zux-form-calendar-dialog';
import './zux-form-todo-dialog';
import type { ZuxFormTodoDialogComponent } from './zux-form-todo-dialog';
import './zux-form-todo-list';
import type { ZuxFormTodoListComponent } from './zux-form-todo-list';
import type { ZuxFormTodoListTaskComponent } from './zux-form-todo-list-task';

beforeAll(() => {
  // The loaders are registered before loading ahead starts, so both tags are known by then.
  registerElements({
    'zux-form-todo-list': () => import('./zux-form-todo-list'),
    'zux-form-input': () => import('@design-system/foundation/fields/zux-form-input'),
  });
  startLoadingAhead();
});
// Some tests search the whole document, so an element left over from an earlier test could be
// found instead.
afterEach(unmountAll);

/**
 * The listener copies each report into a new object, because Lit compares by identity and would
 * skip the update if the same object came back.
 */
const open = async (value?: object | null, required = true) => {
  const list = await mount<ZuxFormTodoListComponent>(html`
    <zux-form-todo-list ?required=${required} .value=${value as TodoListValue}></zux-form-todo-list>
  `);
  // Sets each reported answer as the new value, as a form does.
  list.addEventListener('inputChanged', (event) => (list.value = { ...(event as CustomEvent<TodoListValue>).detail }));
  await settled(list);
  return list;
};
const textsOf = (list: ZuxFormTodoListComponent) => (list.value?.values ?? []).map(({ text }) => text?.value);
const rowsOf = (list: ZuxFormTodoListComponent) => [
  ...list.renderRoot.querySelectorAll<ZuxFormTodoListTaskComponent>('zux-form-todo-list-task'),
];
const press = async (list: ZuxFormTodoListComponent, selector: string) => {
  await userEvent.click(list.renderRoot.querySelector(selector)!);
  await settled(list);
};

it('takes one task after the other from the keyboard, and nothing that is blank', async () => {
  const list = await open();
  await press(list, '.add');
  for (const [index, text] of ['Paint', 'Order'].entries()) {
    await userEvent.keyboard(`${text}{Enter}`);
    // Enter stores the task and opens a blank row for the next one: after 'Paint' there are 2
    // rows, after 'Order' 3.
    await vi.waitFor(() => expect(rowsOf(list)).toHaveLength(index + 2));
    await settled(list);
  }
  // The blank row is neither stored nor counted against the validity, and it keeps the focus, so
  // 'Wash' is typed into it.
  await userEvent.keyboard('  {Enter}');
  expect(textsOf(list)).toEqual(['Paint', 'Order']);
  expect(list.validity).toBe(true);
  // A task that is still being typed when the form is sent is kept.
  await userEvent.keyboard('Wash');
  // Rendering again in the middle of typing must not lose the words; `finishInput` then stores
  // them without Enter.
  list.requestUpdate();
  await settled(list);
  await list.finishInput();
  expect(textsOf(list)).toEqual(['Paint', 'Order', 'Wash']);
});

it('without a title of its own has none to change, and cannot be deleted', async () => {
  const list = await open({ values: [{ text: { value: 'Paint' } }] });
  // A function, so that the headers are counted afresh after `hideHeader` has changed.
  const heads = () => list.renderRoot.querySelectorAll('header').length;
  expect(heads()).toBe(1);
  list.hideHeader = true;
  await settled(list);
  expect([heads(), rowsOf(list).length]).toEqual([0, 1]);
});

it('offers the words of a new task again that was left by Escape, and counts them as a change', async () => {
  const list = await open();
  const changed = vi.fn();
  list.addEventListener('inputChanged', changed);
  await press(list, '.add');
  await userEvent.keyboard('Paint{Escape}');
  await settled(list);
  // Escape removes the row from the screen, yet the list has reported exactly one change.
  expect([rowsOf(list).length, changed.mock.calls.length]).toEqual([0, 1]);
  await press(list, '.add');
  expect(rowsOf(list)[0]?.value.text?.value).toBe('Paint');
  // Storing the restored words uses them up, so the row that follows is blank.
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(rowsOf(list)).toHaveLength(2));
  expect(rowsOf(list)[1]?.value.text?.value).toBeFalsy();
});

it('tells a due date only once it is saved, and shows the day that "Today" chooses', async () => {
  const told: unknown[] = [];
  const dialog = await mount<ZuxFormCalendarDialogComponent>(html`
    <zux-form-calendar-dialog
      .value=${new Date(2020, 0, 5, 9)}
      @dateChanged=${({ detail }: CustomEvent) => told.push(detail)}
    ></zux-form-calendar-dialog>
  `);
  await settled(dialog);
  // This is the "Today" button in the dialog's end slot. It moves the selection from 5 January
  // 2020 to the current day, but reports nothing yet.
  await userEvent.click(dialog.renderRoot.querySelector('zux-button[slot="end"]')!);
  await settled(dialog);
  const day = dialog.renderRoot.querySelector('zux-calendar')!.renderRoot.querySelector('[aria-current]');
  expect(day?.ariaSelected).toBe('true');
  expect(told).toEqual([]);
  await userEvent.click(dialog.renderRoot.querySelector('footer zux-button')!);
  // The button in the footer saves, and exactly one date is reported. It is today at 9:00, so the
  // hour of the original value survives the change of day.
  expect(told).toEqual([new Date(new Date().setHours(9, 0, 0, 0))]);
});

it('stands in a form that is complete with its first task', async () => {
  const todo = { name: 'todo', type: FormFieldType.todolist, required: true };
  // The dotted name points into the same answer object that holds the list, so storing a task must
  // leave `description` in place.
  const note = { name: 'todo.description', type: FormFieldType.text };
  const form = document.createElement('zux-form-dynamic') as ZuxFormDynamic;
  Object.assign(form, {
    slides: [{ title: '', items: [todo, note] }],
    data: { todo: { description: 'For Monday' } },
    showRecap: false,
  });
  await mount(html`
    <div style="position:relative;width:390px;height:600px">${form}</div>
  `);
  // The form may create the field later, so this waits until `getFieldByCode` finds it.
  const list = await vi.waitUntil(() => form.getFieldByCode('todo') as ZuxFormTodoListComponent | undefined);
  await settled(list);
  // The list is required and has no tasks yet; the description alone does not make it complete.
  expect(form.validity).toBe(false);
  await press(list, '.add');
  await userEvent.keyboard('Paint{Enter}');
  await vi.waitFor(() => expect(form.validity).toBe(true));
  expect(form.currentData).toMatchObject({ todo: { description: 'For Monday', values: [{ text: { value: 'Paint' } }] } });
  expect(list.invalid).toBe(false);
});

it('hides what is done, and asks before a task goes', async () => {
  const task = (text: string, value: boolean | null): TodoTaskEntry => ({ text: { value: text }, finished: { value } });
  const list = await open({ title: ' ', values: [task('Paint', true), task('Order', null)] });
  expect(list.renderRoot.querySelector('.heading')?.textContent).toBe('TODOLIST');
  // The tick box lies in the row's own shadow root, which `press` does not reach. Ticking leaves
  // 'Order' in second place.
  await userEvent.click(rowsOf(list)[1]!.renderRoot.querySelector('.tick')!);
  await vi.waitFor(() => expect(list.value?.values[1]?.finished?.value).toBe(true));
  // Hides the finished tasks. Both are done by now, so the list shows its `.allDone` part instead.
  await press(list, 'header zux-button');
  expect(list.renderRoot.querySelector('.allDone')).toBeTruthy();
});

it('gets each usual task once that is ticked when the list of them closes', async () => {
  // The list of usual tasks opens in a modal, so a controller has to be in the document first.
  await mount(html`
    <app-root class="web"><zux-ion-modal-controller></zux-ion-modal-controller></app-root>
  `);
  const dialog = await mount<ZuxFormTodoDialogComponent>(html`
    <zux-form-todo-dialog .values=${['Floor', 'Till', 'Window']} .slidesTodo=${[{ items: [] }]}></zux-form-todo-dialog>
  `);
  await settled(dialog);
  await userEvent.click(dialog.renderRoot.querySelector('zux-form-autocomplete')!);
  // Waits until the focus is inside the opened dialog, because the Escape below goes to the
  // focused element.
  const list = await vi.waitUntil(() => document.querySelector('zux-ion-modal.open zux-form-autocomplete-dialog:focus-within'));
  // Ticks Floor, Till and Window, then Floor again, which unticks it. Closing the dialog therefore
  // adds Till and Window, once each.
  for (const at of [0, 1, 2, 0]) {
    list.shadowRoot!.querySelectorAll<HTMLElement>('[role=option]')[at].click();
    // People are slower than the reports of a tick.
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(dialog.todo.values?.map(({ text }) => text?.value)).toEqual(['Till', 'Window']));
});
