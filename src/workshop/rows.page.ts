/** All kinds of records as rows, in one layout and look, which the address chooses. The workshop shows this page in its frames. */
import { html, render } from 'lit';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/cards/zux-entity';
import '@design-system/foundation/components/zux-app';
import { prepareLook } from './look';
import { type RowSection, sections } from './rows.data';
import './rows.css';

export async function showPage(): Promise<void> {
  const asked = new URLSearchParams(location.search);
  await prepareLook(asked);
  document.body.className = 'rows';
  // The session is set before the element joins the document, so it is there when the rows are
  // drawn. `u1` is Margaux; `s9` matches none of the stores.
  const app = Object.assign(document.createElement('zux-app'), {
    getSession: () => ({ userId: 'u1', user: { _id: 'u1', locationRef: 's9' } }),
  });
  // Only `web` gives the wide layout; `phone`, another value or none gives `mobile`.
  app.className = asked.get('device') === 'web' ? 'web' : 'mobile';
  document.body.append(app);
  render(
    html`
      <main>${sections.map(section)}</main>
    `,
    app,
  );
}

/**
 * `settings` is spread last and so overrides the defaults; when undefined it adds nothing. Its
 * `displayType` also becomes the list's class, which is empty for plain lists.
 */
const section = ({ title, entityType, rows, settings }: RowSection) => html`
  <section>
    <h2>${title}</h2>
    <ul class=${settings?.['displayType'] ?? ''}>
      ${rows.map(
        (item) => html`
          <li tabindex="0">${lateElement('zux-entity', { displayType: 'card-list', entityType, item, ...settings })}</li>
        `,
      )}
    </ul>
  </section>
`;
