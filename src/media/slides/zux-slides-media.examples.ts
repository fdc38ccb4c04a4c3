import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-slides-media';

const picture = (color: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="400"><rect width="100%" height="100%" fill="${color}"/><circle cx="300" cy="200" r="120" fill="#fff8"/></svg>`,
  )}#.png`;

export default examples('zux-slides-media', {
  'Two pictures': () => html`
    <zux-slides-media
      style="height:20rem"
      hideCloseButton
      .items=${[{ value: picture('#7577ff') }, { value: picture('#3aa76d') }]}
    ></zux-slides-media>
  `,
});
