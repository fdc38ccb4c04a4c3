/*
 * Places buttons on the page that each open one kind of alert: a question, a deletion, a notice
 * and a rename. The first example also puts the alert controller element on the page.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-button';
import { showConfirm, showRename } from '../../foundation/overlays/presenters';
import '../../foundation/overlays/zux-ion-alert-controller';

/**
 * Takes a function rather than a result, so that drawing the example opens nothing and each click
 * opens an alert.
 */
const opener = (title: string, open: () => unknown) => html`
  <zux-button @click=${open}>${title}</zux-button>
`;

export default examples('zux-alert', {
  'A question': () => html`
    <zux-ion-alert-controller></zux-ion-alert-controller>
    ${opener('Leave', () => showConfirm('Leave without saving?', ['Stay', 'Leave'], 'Your answers on this page will be lost.', 'danger'))}
  `,
  'Something that cannot be undone': () =>
    opener('Delete', () => showConfirm('Delete 3 missions?', ['Cancel', 'Delete'], 'They disappear for all stores.', 'danger')),
  'A notice': () => opener('Notice', () => showConfirm('There is no camera', ['OK'], 'Connect one, or choose a picture.')),
  'A new name': () => opener('Rename', () => showRename('Rename the folder', undefined, 'Summer 2024')),
});
