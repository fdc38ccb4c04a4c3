/*
 * Renders one sample page: a header with a bar, above a zux-ion-content with enough lines to
 * scroll. The frame is a flex column 320 pixels high, because the content takes its height from
 * its surroundings and not from its own lines.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon';
import './zux-header';
import './zux-ion-content';
import './zux-items';
import './zux-navbar';
import './zux-tag';

/**
 * The label goes into aria-label, as the icon alone gives the button no text.
 */
const iconButton = (name: string, label: string) => html`
  <zux-button shape="circular" fill="transparent" color="ink" aria-label=${label}><zux-icon name=${name}></zux-icon></zux-button>
`;

export default examples('zux-ion-content', {
  'A page': () => html`
    <div style="position:relative;height:320px;display:flex;flex-direction:column;border:1px solid var(--line)">
      <zux-header>
        <zux-navbar .centerTitle=${false}>
          <zux-items slot="start">${iconButton('left', 'Back')}</zux-items>
          Summer window display
          <zux-items slot="end" spacing="8">
            <zux-tag color="danger">Late</zux-tag>
            ${iconButton('more', 'More')}
          </zux-items>
        </zux-navbar>
      </zux-header>
      <zux-ion-content class="page-body" scrollEvents>
        ${Array.from(
          { length: 30 },
          (_, index) => html`
            <p>Line ${index + 1}</p>
          `,
        )}
      </zux-ion-content>
    </div>
  `,
});
