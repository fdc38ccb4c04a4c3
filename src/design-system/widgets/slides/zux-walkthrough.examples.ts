/*
 * Shows the walkthrough with pictures, with animations and with a single entry. The frame gives it
 * a height, as the element fills its parent. A single entry is also the last one, so the button
 * that finishes is there at once, in place of the two for skipping and going on.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-walkthrough';

const pictures = ['learning', 'learning-skills', 'learning-questions', 'todo', 'feed', 'chat', 'geolocation', 'notification'];
const animations = ['todo', 'chat', 'feed', 'learning', 'notification'];
/**
 * The texts common to the examples; the caller adds `image` or `lottie`.
 */
const entry = (name: string) => ({
  title: `What “${name}” is good for`,
  subtitle: 'Everything that the day asks for in one place, with what belongs to it.',
});
const frame = (content: unknown) => html`
  <div style="height:640px;background:var(--surface);border-radius:8px">${content}</div>
`;

export default examples('zux-walkthrough', {
  Pictures: () =>
    frame(html`
      <zux-walkthrough
        logo="./assets/tenants/marigold/assets/logo/horizontal.svg"
        .entries=${pictures.map((image) => ({ ...entry(image), image }))}
      ></zux-walkthrough>
    `),
  Animations: () =>
    frame(html`
      <zux-walkthrough .entries=${animations.map((lottie) => ({ ...entry(lottie), lottie }))}></zux-walkthrough>
    `),
  'The last one': () =>
    frame(html`
      <zux-walkthrough .entries=${[{ ...entry('todo'), image: 'todo' }]}></zux-walkthrough>
    `),
});
