/*
 * Demo scenes for the picture element: cropped, whole, disabled, behind content, in its own shape,
 * and without a usable file. The pictures are drawn as SVG data addresses, so they need no files.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-img';

/**
 * Encoding is needed because a bare "#" in a colour would end the data. The "#.png" at the end is
 * such a fragment on purpose: it changes the address, not the drawing.
 */
const picture = (color: string, width: number, height: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${color}"/><circle cx="50%" cy="50%" r="${height / 4}" fill="#fff8"/></svg>`,
  )}#.png`;
const box = (content: unknown, style = '') => html`
  <div style="width:160px;height:120px;--border-radius:8px;${style}">${content}</div>
`;
/**
 * 600 by 200 is a ratio of 3, so the scaled-up scene, 280px wide, becomes about 93px high.
 */
const WIDE = picture('#7577ff', 600, 200);
const TALL = picture('#3aa76d', 300, 400);

export default examples('zux-img', {
  'Covering its box, and as a whole': () => html`
    <div style="display:flex;gap:16px">
      ${box(html`
        <zux-img src=${TALL} alt="A window"></zux-img>
      `)}
      ${box(html`
        <zux-img contained src=${TALL}></zux-img>
      `)}
      ${box(html`
        <zux-img disabled src=${TALL}></zux-img>
      `)}
    </div>
  `,
  'Behind other content': () =>
    box(html`
      <zux-img type="background" src=${WIDE}><b style="color:#fff;padding:8px;display:block">Summer window</b></zux-img>
    `),
  'In its own shape': () => html`
    <div style="width:280px"><zux-img scaled-up src=${WIDE}></zux-img></div>
  `,
  'Missing, broken': () => html`
    <div style="display:flex;gap:16px">
      ${box(html`
        <zux-img></zux-img>
      `)}
      ${box(html`
        <zux-img src="./assets/no-such.png"></zux-img>
      `)}
    </div>
  `,
});
