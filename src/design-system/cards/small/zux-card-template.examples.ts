/*
 * Shows two template cards side by side: one with picture, tags and an action, and a plain one in
 * the selected state, which is set by a class and not by a property.
 */
import { html } from 'lit';
import { examples } from '../../testing/examples';
import './zux-card-template';

const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="#7577ff" d="M0 0h4v3H0z"/><path fill="#fcae49" d="M0 3 2 1l2 2z"/></svg>')}`;
/**
 * `icon` and `text` are functions because the card calls them when it renders; an action whose
 * icon is a plain string would be left out.
 */
const actions = [{ icon: () => 'eye', text: () => 'Look at it' }];

export default examples('zux-card-template', {
  'To choose from': () => html`
    <div style="display:grid;grid-template-columns:repeat(2,minmax(0,12rem));gap:16px">
      <zux-card-template
        .image=${picture}
        heading="Opening checklist"
        description="Lights, till, doors: what has to be done before the first customer comes in"
        .tags=${['Daily', 'Store']}
        .topRightActions=${actions}
      ></zux-card-template>
      <zux-card-template class="selected" heading="Store audit" description="Chosen"></zux-card-template>
    </div>
  `,
});
