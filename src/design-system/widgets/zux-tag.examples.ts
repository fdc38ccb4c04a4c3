/*
 * Shows tags by state, size and colour, then a closable one, icons, a custom colour and a text
 * that is too long. Most examples are laid out by the helper row(), and those for sizes and
 * colours are generated from lists of names.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../foundation/components/zux-icon';
import './zux-tag';

/**
 * Takes a single template as well as an array of them, as Lit renders both.
 */
const row = (content: unknown) => html`
  <div style="display:flex;flex-wrap:wrap;align-items:center;gap:8px">${content}</div>
`;
/**
 * Each name is used both as the colour of a tag and as its text, so a new entry here is enough to
 * show a further colour.
 */
const COLORS = [
  'success',
  'danger',
  'warning',
  'light-orange',
  'energized',
  'info',
  'accent',
  'app-color',
  'stable',
  'dark-to-light',
];

export default examples('zux-tag', {
  // "To do" has no colour on purpose of comparison: it shows the neutral grey that applies without
  // the attribute.
  States: () =>
    row(html`
      <zux-tag color="danger">Late</zux-tag>
      <zux-tag color="light-orange">Today</zux-tag>
      <zux-tag>To do</zux-tag>
      <zux-tag color="success">Score 92 %</zux-tag>
    `),
  Sizes: () =>
    row(
      ['small', 'medium', 'large', 'extra-large'].map(
        (size) => html`
          <zux-tag color="app-color" size=${size}>Marketing</zux-tag>
        `,
      ),
    ),
  Colours: () =>
    row(
      COLORS.map(
        (color) => html`
          <zux-tag color=${color}>${color}</zux-tag>
        `,
      ),
    ),
  'A filter that can be taken off': () =>
    row(html`
      <zux-tag color="app-color" size="large" closable>My stores</zux-tag>
    `),
  'Icons and colours of one’s own': () =>
    row(html`
      <zux-tag color="success" icon="check" size="large"></zux-tag>
      <zux-tag icon="comment" no-background iconOnlySize="medium" iconOnlyColor="stable"></zux-tag>
      <zux-tag customColor="#FF0000">Recall</zux-tag>
      <zux-tag color="accent">
        <zux-icon slot="start" name="user" size="extra-small"></zux-icon>
        Manager
      </zux-tag>
    `),
  'Too long for its place': () => html`
    <div style="width:140px"><zux-tag color="danger">Waiting for validation by the head office</zux-tag></div>
  `,
});
