/*
 * Shows zux-icon in its sizes, in theme colours, as the heart in both states, and once for each
 * known name. The names come from the two generated icon sets, so the last example grows with them
 * and needs no upkeep here.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { commonIcons } from '../../../../.generated/common-icons';
import { icons } from '../../../../.generated/icons';
import './zux-icon';

/**
 * Merging the sets as objects makes a name that is in both appear only once.
 */
const names = Object.keys({ ...commonIcons, ...icons }).sort();
/**
 * `medium` has no rule of its own in the stylesheet: it shows the default `--size`.
 */
const SIZES = ['extra-small', 'small', 'medium', 'large', 'extra-large'];

export default examples('zux-icon', {
  Sizes: () => html`
    ${SIZES.map(
      (size) => html`
        <zux-icon name="store" size=${size}></zux-icon>
      `,
    )}
  `,
  Colours: () => html`
    <zux-icon name="heart" color="danger"></zux-icon>
    <zux-icon name="check" color="success"></zux-icon>
    <zux-icon name="star" color="app-color"></zux-icon>
    <zux-icon name="flag" color="ink-soft"></zux-icon>
  `,
  'The heart of a post': () => html`
    <zux-icon allowHeartAnimation size="large"></zux-icon>
    <zux-icon allowHeartAnimation isLiked size="large"></zux-icon>
  `,
  'All names': () => html`
    <div style="display:grid;grid-template-columns:repeat(auto-fill,minmax(96px,1fr));gap:16px 8px">
      ${names.map(
        (name) => html`
          <div style="text-align:center;font-size:12px;overflow-wrap:anywhere">
            <zux-icon name=${name}></zux-icon>
            <br />
            ${name}
          </div>
        `,
      )}
    </div>
  `,
});
