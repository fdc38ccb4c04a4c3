/*
 * Lists sample buttons under names, each sample drawn by a function that returns a template. The
 * samples vary size, colour, fill, shape and the disabled state, and `row` lays buttons out side
 * by side.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-button';
import './zux-icon';

/**
 * Drawn without a `fill`, each with its own name as its words.
 */
const COLORS = [
  'app-color',
  'light',
  'success',
  'danger',
  'warning',
  'light-orange',
  'energized',
  'stable-light',
  'dark',
  'app-color-20',
];
const row = (content: unknown) => html`
  <div style="display:flex;flex-wrap:wrap;align-items:center;gap:8px;margin-bottom:8px">${content}</div>
`;

export default examples('zux-button', {
  'What comes next, and what else': () =>
    row(html`
      <zux-button animated>
        <zux-icon slot="start" name="filters" size="small"></zux-icon>
        Columns
      </zux-button>
      <zux-button color="app-color" animated>
        <zux-icon slot="start" name="plus" size="small"></zux-icon>
        New request
      </zux-button>
      <zux-button color="app-color" fill="transparent">Save draft</zux-button>
    `),
  // Each size in the app colour and in the default look, to compare heights and padding.
  Sizes: () =>
    row(
      ['small', 'medium', 'large'].map(
        (size) => html`
          <zux-button color="app-color" size=${size}>Next</zux-button>
          <zux-button size=${size}>Back</zux-button>
        `,
      ),
    ),
  'Over the whole width': () => html`
    <zux-button class="full-width" color="app-color" size="large">Log in</zux-button>
  `,
  // `ink` is among the fills without a ground because its outline is special: the border takes the
  // line colour, not that of the words.
  Colours: () => html`
    ${row(
      COLORS.map(
        (color) => html`
          <zux-button color=${color}>${color}</zux-button>
        `,
      ),
    )}
    ${['outline', 'transparent'].map((fill) =>
      row(
        ['app-color', 'danger', 'ink'].map(
          (color) => html`
            <zux-button color=${color} fill=${fill}>${fill} ${color}</zux-button>
          `,
        ),
      ),
    )}
  `,
  // The circular and square buttons hold just an icon, so `aria-label` names them. `round` only
  // rounds the ends and keeps its text.
  Round: () =>
    row(html`
      <zux-button shape="circular" fill="transparent" color="ink" aria-label="Close">
        <zux-icon name="close"></zux-icon>
      </zux-button>
      <zux-button shape="circular" color="app-color" size="large" aria-label="Add"><zux-icon name="plus"></zux-icon></zux-button>
      <zux-button shape="square" aria-label="More"><zux-icon name="more" size="small"></zux-icon></zux-button>
      <zux-button shape="round" size="medium">Filters</zux-button>
    `),
  // Own colours stand here with and without `disabled`, as the fading works by opacity and so
  // applies to them too.
  Disabled: () =>
    row(html`
      <zux-button color="app-color" disabled>Next</zux-button>
      <zux-button disabled>Back</zux-button>
      <zux-button custom-color="#0a7" disabled>Own colour</zux-button>
      <zux-button custom-color="#0a7">Own colour</zux-button>
    `),
});
