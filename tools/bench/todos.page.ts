/*
 * Gives a bench three works to run in the browser: drawing a list of tasks, grouping many memos by
 * list, and typing in a long list of rows. Their sample data is made once, when the module loads,
 * so repeated runs work on the same records. The two works that draw put a new `main` under the
 * one root each time, and so start from new elements. `typing` measures itself and answers an
 * average, while the other two just do their work.
 */
import '@angular/compiler';
import { MemosService } from '@core/services/memos.service';
import { registerElements } from '@design-system/element-registry';
import '@forms/records/zux-form-multi-input';
import type { ZuxFormMultiInput } from '@forms/records/zux-form-multi-input';
import type { TodoTaskEntry } from '@forms/todos/todo-tasks';
import '@forms/todos/zux-form-todo-list';
import { html, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
registerElements({});

const KEYS = 50;
const people = Array.from({ length: 20 }, (_, index) => ({ _id: `user${index}`, firstName: 'Ana', lastName: `Roux ${index}` }));
/**
 * Task 0, 3, 6 and so on are finished, 67 of the 200. Every fourth has a due date and every fifth
 * a user.
 */
const tasks = Array.from({ length: 200 }, (_, index): TodoTaskEntry => ({
  text: { value: `Task ${index}` },
  finished: { value: index % 3 ? null : true },
  ...(index % 4 === 0 && { duedate: { value: '2030-01-01T18:00' } }),
  ...(index % 5 === 0 && { user: { value: people[index % 20] } }),
}));
/**
 * Each of the 500 lists gets ten memos: `List 7` has memo 7, 507, 1007 and so on.
 */
const memos = Array.from({ length: 5000 }, (_, index) => ({
  _id: `memo${index}`,
  tags: [`List ${index % 500}`],
  done: index % 2 === 0,
  users: [people[index % 20]],
  usersRef: [`user${index % 20}`],
}));
const rows = Array.from({ length: 100 }, (_, index) => `Row ${index}`);

export const works: Works = {
  tasks() {
    const page = document.createElement('main');
    root.replaceChildren(page);
    render(
      html`
        <zux-form-todo-list .value=${{ title: 'Before Monday', values: tasks }}></zux-form-todo-list>
      `,
      page,
    );
    return nextFrame();
  },
  groups: () => new MemosService().getMemoAggregateOptionsOffline()()(memos),
  /** Types in the middle of a long list. Answers the average milliseconds until the list reports a letter. */
  async typing() {
    const page = document.createElement('main');
    root.replaceChildren(page);
    render(
      html`
        <zux-form-multi-input isSimpleArray .columns=${[{ label: '' }]} .value=${rows}></zux-form-multi-input>
      `,
      page,
    );
    await nextFrame();
    const list = page.firstElementChild as ZuxFormMultiInput;
    const input = list.renderRoot.querySelectorAll('zux-form-input')[50]?.shadowRoot?.querySelector('input');
    if (!input) throw new Error('The list is not drawn');
    const start = performance.now();
    for (let count = 0; count < KEYS; count++) {
      // Listens before the letter is sent, as a report that comes at once would otherwise be
      // missed and the loop would wait forever.
      const reported = new Promise((resolve) => list.addEventListener('inputChanged', resolve, { once: true }));
      input.value += 'a';
      input.dispatchEvent(new InputEvent('input', { data: 'a', inputType: 'insertText', bubbles: true }));
      await reported;
      // The list's own redrawing counts as part of the key's time.
      await list.updateComplete;
    }
    return (performance.now() - start) / KEYS;
  },
};
