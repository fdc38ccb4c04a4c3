/*
 * Tests the record fields as a user meets them, including the dialogs in which tasks and dataset
 * rows are filled in. A test draws a field beside the overlay controllers, opens a dialog from it,
 * waits for the form with dialogForm, fills it in and closes it with press or another way out. The
 * new answer is then read from the field, mostly by waiting, since it arrives after the dialog has
 * closed. The checklist and the ordered items need no dialog and are used directly, and the
 * grouping functions are also checked on plain data.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { FormFieldType } from '@helpers/field-types';
import type { ZuxFormDynamicDialog } from '../chrome/zux-form-dynamic-dialog';
import { modals } from '@design-system/foundation/overlays/controllers';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import '../engine/zux-form-dynamic';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { type ReorderValue, groupsOf, moved, valueOf } from './reorder-groups';
import './zux-form-checklist';
import type { ZuxFormChecklist } from './zux-form-checklist';
import './zux-form-reorder';
import type { ZuxFormReorder } from './zux-form-reorder';
import './zux-form-table';
import type { ZuxFormTable } from './zux-form-table';
import './zux-form-task';
import type { ZuxFormTask } from './zux-form-task';

// Stands outside the groups, so it clears the page after the tests of the whole file. A dialog or
// field that stayed behind could be found by the document-wide queries below.
afterEach(unmountAll);

/**
 * Puts a field into a page that has the modal and alert controllers its dialogs need. The
 * properties are set before the element is appended, so they are there when it is connected and
 * first rendered.
 */
async function draw<Field extends HTMLElement & { updateComplete: Promise<unknown> }>(tag: string, props: object) {
  const box = await mount(html`
    <div>
      <zux-ion-modal-controller></zux-ion-modal-controller>
      <zux-ion-alert-controller></zux-ion-alert-controller>
    </div>
  `);
  const field = Object.assign(document.createElement(tag), props) as Field;
  box.append(field);
  await settled(field);
  return field;
}

const buttonsOf = (field: HTMLElement, selector = 'button') =>
  Array.from(field.shadowRoot!.querySelectorAll<HTMLElement>(selector));
/**
 * Waits for the form inside the open dialog. A form without input elements does not count yet,
 * because a value set at that moment would have no field to go to.
 */
const dialogForm = () =>
  vi.waitUntil(() => {
    const form = document.querySelector('zux-form-dynamic-dialog')?.shadowRoot?.querySelector<ZuxFormDynamic>('zux-form-dynamic');
    return form?.inputElements.length ? form : undefined;
  });
/**
 * Presses a dialog button by its text and returns once the dialog has left the page. The button is
 * looked up anew at each attempt, as rendering may replace it, and it is not clicked before it is
 * enabled.
 */
const press = async (text: string) => {
  const dialog = document.querySelector<HTMLElement>('zux-form-dynamic-dialog')!;
  const button = () => buttonsOf(dialog, 'zux-button').find(({ textContent }) => textContent?.trim() === text);
  await vi.waitFor(() => expect(button()).toMatchObject({ disabled: false }));
  button()?.click();
  await vi.waitUntil(() => !dialog.isConnected);
};

describe('Tasks of a question', () => {
  const slides = [{ title: 'Task', items: [{ name: 'text', title: 'What?', type: FormFieldType.text }] }];

  it('are written in the form that the application brings, after the tap or before it', async () => {
    const field = await draw<ZuxFormTask>('zux-form-task', {
      type: 'photo',
      name: 'shelf_tasks',
      value: [{ text: { value: 'Old' } }],
    });
    // Kept to show at the end that the answer is replaced and the old list is not extended in
    // place.
    const before = field.value;
    const click = (detail: string) => field.getRootNode().dispatchEvent(new CustomEvent('taskClicked', { detail }));
    // The field is named shelf_tasks, so the tap on 'window' is not meant for it and the one on
    // 'shelf' is. One task is added in the end, not two.
    click('window');
    click('shelf');
    // The slides arrive after the tap here, and the dialog has to open nevertheless.
    await field.setSlides(slides);
    const form = await dialogForm();
    await form.setFieldInputValue('text', 'New');
    await press('ZUVEXASAVE');
    await vi.waitFor(() => expect(field.value).toHaveLength(2));
    // The form has a text field alone. The hasphoto entry is added by the field, whose type is
    // photo.
    expect(field.value?.[1]).toEqual({ text: { value: 'New' }, hasphoto: { value: true } });
    expect(before).toHaveLength(1);
  });
});

describe('Rows of a dataset', () => {
  it('are changed on a copy, each with an id of its own', async () => {
    const model = { formFields: [{ name: 'title', title: 'Device', type: FormFieldType.text }] };
    const field = await draw<ZuxFormTable>('zux-form-table', { model, value: [{ _id: 'till', title: 'Till' }] });
    // Opens a dialog for a row that does not exist yet. The row joins the value after saving,
    // behind 'Till'.
    buttonsOf(field, '.newtask')[0]?.click();
    const form = await dialogForm();
    await form.setFieldInputValue('title', 'Scales');
    await press('ZUVEXASAVE');
    await vi.waitFor(() => expect(field.value?.map(({ title }) => title)).toEqual(['Till', 'Scales']));
    // The form never asks for an id, so the field has to give the new row one, in the form of 24
    // hexadecimal digits.
    expect(field.value?.[1]?._id).toMatch(/^[0-9a-f]{24}$/);
  });

  it('are wrong while something is missing, as the session ended while one was filled in', async () => {
    const formFields = ['title', 'place'].map((name) => ({ name, type: FormFieldType.text, required: true }));
    const field = await draw<ZuxFormTable>('zux-form-table', { model: { formFields }, value: [] });
    buttonsOf(field, '.newtask')[0]?.click();
    await (await dialogForm()).setFieldInputValue('title', 'Scales');
    // Hands over the row without the save button. The title is filled in but the required place is
    // not, so the row is kept and the field becomes invalid.
    await document.querySelector<ZuxFormDynamicDialog>('zux-form-dynamic-dialog')!.handOver();
    await vi.waitFor(() => expect([field.value?.length, field.validity]).toEqual([1, false]));

    // A field that starts with this value has seen no dialog, so it must find the missing place in
    // the stored row itself.
    const later = await draw<ZuxFormTable>('zux-form-table', { model: { formFields }, value: field.value });
    await vi.waitFor(() => expect(later.validity).toBe(false));
  });

  it('can be opened by whoever only reads them, as films and sounds have no room in a cell', async () => {
    const formFields = [
      { name: 'title', title: 'Device', type: FormFieldType.text },
      { name: 'noise', title: 'Its noise', type: FormFieldType.audio },
    ];
    const value = [{ _id: 'till', title: 'Till', noise: 'https://files.example/noise.mp3' }];
    const field = await draw<ZuxFormTable>('zux-form-table', { model: { formFields }, value, readonly: true });
    field.shadowRoot?.querySelector<HTMLElement>('.menu zux-icon-button')?.click();
    const form = await dialogForm();
    // The dialog shows the whole row, with the sound that the cell leaves out, and its form is
    // forced to be read-only.
    expect([form.forceReadonly, form.data]).toEqual([true, value[0]]);
    // Nothing is saved here, so the dialog is closed through its controller.
    await modals.dismiss();
  });
});

describe('A checklist', () => {
  it('takes up again what is marked so, and what was typed last', async () => {
    const value = { previousTasks: [{ text: 'Paint the door' }], currentTasks: ['Count'] };
    const field = await draw<ZuxFormChecklist>('zux-form-checklist', { value });
    // The buttons of the previous action come first, in the order done, not done, again, so index
    // 2 is 'again'. It is a function because a click renders the buttons anew.
    const again = () => buttonsOf(field)[2]!;
    await userEvent.click(again());
    expect(field.value).toEqual({
      previousTasks: [{ text: 'Paint the door', status: 'repeated' }],
      currentTasks: ['Count', 'Paint the door'],
    });
    // A second click takes the mark off, and the action that the mark had added goes with it.
    await userEvent.click(again());
    expect(field.value?.currentTasks).toEqual(['Count']);
    await userEvent.click(field.shadowRoot!.querySelector('zux-form-input')!);
    await userEvent.keyboard('Call Ida');
    // There was no Enter, so finishing the field has to add the typed text.
    await field.finishInput();
    expect(field.value?.currentTasks).toEqual(['Count', 'Call Ida']);
  });
});

describe('Items in order', () => {
  // The locked key is left out unless it is set, so unlocked items look the same as stored ones.
  const item = (name: string, locked?: boolean) => ({ name, ...(locked && { locked }) });
  const definition: ReorderValue = {
    active: { title: 'VISIBLE', values: [item('list', true), item('map')] },
    available: { title: 'HIDDEN', values: [item('board')] },
  };
  // Writes both groups as one line, such as 'list map | board', so that order and group are
  // compared at once.
  const names = ({ active, available }: ReturnType<typeof groupsOf>) =>
    [active, available].map((items) => items.map(({ name }) => name).join(' ')).join(' | ');

  it.each<[string, ReorderValue | null, string]>([
    ['none yet', null, 'list map | board'],
    [
      'an order of its own',
      { active: { values: [item('board'), item('list')] }, available: { values: [item('map')] } },
      'board list | map',
    ],
    ['items that are gone, and lacks new ones', { active: { values: [item('old'), item('map')] } }, 'map list | board'],
  ])('are brought in line with an answer that has %s', (_, value, expected) => {
    // In the last case 'old' is unknown and dropped. 'list' is missing from the answer but locked,
    // so it joins the active group behind 'map', and 'board' becomes available.
    expect(names(groupsOf(definition, value))).toBe(expected);
  });

  it('move between the groups, unless they are locked', async () => {
    const groups = groupsOf(definition, null);
    // The locked item stays where it is, and moving 'map' to index 0 puts it before 'list'.
    expect(names(moved(groups, 'list', 'available', 0))).toBe('list map | board');
    expect(names(moved(groups, 'map', 'active', 0))).toBe('map list | board');
    // A definition without available items gives an answer without that group.
    expect(valueOf(groups, { active: definition.active }).available).toBeUndefined();
    const field = await draw<ZuxFormReorder>('zux-form-reorder', { definition });
    await userEvent.click(buttonsOf(field, 'button.plus')[0]!);
    expect(field.value?.active?.values?.map(({ name, group }) => [name, group])).toEqual([
      ['list', 'active'],
      ['map', 'active'],
      ['board', 'active'],
    ]);
    // The result shows that the second grip is that of 'board', the third item: it moves up past
    // 'map', and the locked 'list' stays first.
    buttonsOf(field, '.grip')[1]?.focus();
    await userEvent.keyboard('{ArrowUp}');
    await vi.waitFor(() => expect(field.value?.active?.values?.map(({ name }) => name)).toEqual(['list', 'board', 'map']));
  });
});
