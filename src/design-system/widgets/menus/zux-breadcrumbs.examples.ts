/*
 * Shows the breadcrumbs in two states for the examples collection: a short path with plain and
 * object items, and a long one that is folded and cut.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/overlays/zux-ion-modal-controller';
import './zux-breadcrumbs';

/**
 * Four steps exceed the default of three, so the middle two fold; the last name has 71 characters
 * and is cut.
 */
export default examples('zux-breadcrumbs', {
  'Three steps': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <zux-breadcrumbs showHome .items=${['Courses', { name: 'New collection' }, 'Briefing']}></zux-breadcrumbs>
  `,
  'Folded, with a long name': () => html`
    <zux-breadcrumbs
      homeName="Documents"
      showHome
      .items=${['Operations', 'Window displays', 'Summer', 'Everything that the stores need to know about the summer window display']}
    ></zux-breadcrumbs>
  `,
});
