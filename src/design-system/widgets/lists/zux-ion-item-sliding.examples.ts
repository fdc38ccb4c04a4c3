/*
 * Shows three rows, each with an edit and a delete button at its end that a sideways push
 * uncovers.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-icon';
import './zux-ion-item';
import './zux-ion-item-options';
import './zux-ion-item-sliding';
import './zux-ion-list';

/**
 * The color is the name of a custom property without its dashes, so 'danger' becomes
 * var(--danger). As an inline style, it wins over the background that the options give their
 * buttons.
 */
const button = (icon: string, text: string, color = 'app-color') => html`
  <button style="background:var(--${color})">
    <zux-icon name=${icon} size="small"></zux-icon>
    ${text}
  </button>
`;

export default examples('zux-ion-item-sliding', {
  'Push a row aside': () => html`
    <zux-ion-list>
      ${['Order baskets', 'Call the florist', 'Count the plinths'].map(
        (text) => html`
          <zux-ion-item-sliding>
            <zux-ion-item>${text}</zux-ion-item>
            <zux-ion-item-options>${button('pen', 'Edit')} ${button('delete', 'Delete', 'danger')}</zux-ion-item-options>
          </zux-ion-item-sliding>
        `,
      )}
    </zux-ion-list>
  `,
});
