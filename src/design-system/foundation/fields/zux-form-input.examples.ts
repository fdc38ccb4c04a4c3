/*
 * Shows the text input in the states a form can bring it into: empty and filled, invalid,
 * disabled, readonly, with icons and additions, in three sizes and as a search field. Each entry
 * is a function that returns a template, and `row` gives them all the same grid. The tooltip and
 * the input are imported for their side effects, which register the tags.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../widgets/zux-tooltip';
import './zux-form-input';

/**
 * Fits as many columns of at least 16rem as the width allows. With a root size of 16px, 800px hold
 * exactly three (3 × 256 + 2 × 16); one pixel less leaves two. Because of `auto-fit`, a single
 * field takes the whole row.
 */
const row = (content: unknown) => html`
  <div style="display:grid;grid-template-columns:repeat(auto-fit,minmax(16rem,1fr));gap:16px">${content}</div>
`;

/**
 * Numbers and `false` are bound as properties with a dot, as attributes would turn them into
 * strings.
 */
export default examples('zux-form-input', {
  'As in forms': () =>
    row(html`
      <zux-form-input placeholder="What should head office know?"></zux-form-input>
      <zux-form-input .value=${'The display stands since Monday.'}></zux-form-input>
      <zux-form-input type="email" .value=${'lyon@marigold.example'} .hasIconPrefix=${false}></zux-form-input>
      <zux-form-input type="number" .value=${128} .hasIconPrefix=${false}></zux-form-input>
      <zux-form-input type="password" .value=${'in-the-open'} .hasIconPrefix=${false}></zux-form-input>
    `),
  'With something wrong': () =>
    row(html`
      <zux-form-input required invalid placeholder="What should head office know?"></zux-form-input>
      <zux-form-input
        type="email"
        invalid
        .value=${'lyon@marigold'}
        .validators=${[{ name: 'email' }]}
        .hasIconPrefix=${false}
      ></zux-form-input>
    `),
  'With icons and what else stands in it': () =>
    row(html`
      <zux-form-input type="email" placeholder="name@company.com"></zux-form-input>
      <zux-form-input type="number" .value=${3}></zux-form-input>
      <zux-form-input type="password" .value=${'in-the-open'}></zux-form-input>
      <zux-form-input icon-prefix="shorttext" maxCharacters="40" .value=${'Summer window display'}></zux-form-input>
      <zux-form-input
        type="number"
        .value=${4}
        .hasIconPrefix=${false}
        tooltip="Points for a full shelf"
        .initialCheckboxParams=${{ header: 'N/A' }}
      ></zux-form-input>
    `),
  // The last field combines a value with a ticked "N/A", so both can be seen disabled together.
  Disabled: () =>
    row(html`
      <zux-form-input disabled placeholder="What should head office know?"></zux-form-input>
      <zux-form-input disabled .value=${'The display stands since Monday.'}></zux-form-input>
      <zux-form-input
        type="number"
        disabled
        .value=${-1337}
        .hasIconPrefix=${false}
        .initialCheckboxParams=${{ header: 'N/A', value: true }}
      ></zux-form-input>
    `),
  // `factor` is an attribute and starts as a string, whereas `value` arrives as a number.
  Readonly: () =>
    row(html`
      <zux-form-input readonly .value=${'The display stands since Monday.'}></zux-form-input>
      <zux-form-input readonly type="number" factor="1000" textSuffix="k€" .value=${1500}></zux-form-input>
      <zux-form-input readonly iconSuffix="store" .value=${'Lyon Part-Dieu'}></zux-form-input>
    `),
  // `map` yields an array of templates, which lit renders one after another as the content of the
  // row.
  Sizes: () =>
    row(
      ['small', 'medium', 'large'].map(
        (size) => html`
          <zux-form-input size=${size} icon-prefix="search" placeholder="Search missions, stores…"></zux-form-input>
        `,
      ),
    ),
  'As a search': () =>
    row(html`
      <zux-form-input
        class="search"
        size="medium"
        icon-prefix="search"
        autocapitalize="none"
        placeholder="Search missions, stores…"
      ></zux-form-input>
    `),
});
