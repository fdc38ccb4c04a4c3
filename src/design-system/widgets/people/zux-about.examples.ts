/*
 * Shows zux-about with a logo, a version and both addresses, so the optional logo, version line
 * and link row are all drawn.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-about';

export default examples('zux-about', {
  'With the pages of the maker': () => html`
    <zux-about
      logo="./assets/variants/app/assets/logo/horizontal.svg"
      app="Zuvexa"
      version="1.0.0 - SANDBOX"
      twitter="https://social.example/zuvexa"
      linkedin="https://work.example/zuvexa"
    ></zux-about>
  `,
});
