import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-background-blur';
import './zux-buttons-list';
import './zux-card-header';
import './zux-mention-tag';
import './zux-zoom';

const picture = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="400" height="240"><rect width="400" height="240" fill="#7577ff"/><circle cx="200" cy="120" r="60" fill="#fff"/></svg>',
)}`;

export default examples('zux-buttons-list', {
  'At the end of the line': () => html`
    <zux-buttons-list
      .buttons=${[{ text: 'Hidden', isVisible: () => false }, { text: 'Back' }, { text: 'Next', color: 'app-color' }]}
    ></zux-buttons-list>
  `,
  'Above a list': () => html`
    <zux-card-header .entry=${{ title: 'What do you want to create?', img: picture }}></zux-card-header>
  `,
  'People and links within a text': () => html`
    <div>
      <zux-mention-tag data-id="1">@Camille Roux</zux-mention-tag>
      has put the photos on
      <zux-mention-tag data-type="url" data-url="https://marigold.example">marigold.example</zux-mention-tag>
    </div>
  `,
  'Two fingers, a double tap or the wheel': () => html`
    <zux-zoom animated style="width:20rem;max-width:100%">
      <img src=${picture} alt="" style="display:block;width:100%" />
    </zux-zoom>
  `,
  'Over a blurred picture': () => html`
    <zux-background-blur style="height:6rem;color:#fff" .imageUrl=${picture}>
      <h3 style="margin:0;padding:16px">Summer window</h3>
    </zux-background-blur>
  `,
});
