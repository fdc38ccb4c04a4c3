/*
 * Mounts the placeholder and reads the class of the first div in its shadow root, which names the
 * chosen shape.
 */
import { html } from 'lit';
import { mount, unmountAll } from '../../testing/mount';
import './zux-card-placeholder';

afterEach(unmountAll);

// The name toString exists on every object, so its row proves that inherited names pick no shape.
// An undefined result means that no div was drawn at all.
it.each([
  ['card-sticky', 'plans', '', 'card-sticky-plans'],
  ['card-sticky', 'toString', '', 'card-sticky'],
  ['card-feed', 'blog', '', 'card-feed'],
  ['card-feed', 'users', '', undefined],
  ['card-incentive', '', '', 'card-course column'],
  ['card-list', 'missions', 'search', 'pulsing stripe search header'],
  ['card-list', 'coursecategory', 'search', 'card-course-category'],
  ['card-list', 'users', 'search', 'pulsing stripe search header'],
  ['card-kanban', 'userranks', '', 'userranks'],
  ['', 'users', '', 'card-list users'],
])('"%s" of "%s" with the header "%s" has the shape "%s"', async (displayType, entityType, header, shape) => {
  const placeholder = await mount(html`
    <zux-card-placeholder displayType=${displayType} entityType=${entityType} .header=${header}></zux-card-placeholder>
  `);
  expect(placeholder.shadowRoot?.querySelector('div')?.className.trim()).toBe(shape);
});
