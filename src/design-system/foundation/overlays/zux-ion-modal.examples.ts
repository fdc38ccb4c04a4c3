/*
 * Renders buttons that each open the same made-up page in a modal of another shape, for trying out
 * sizes, sheets and side panels by hand. A click builds a fresh content element, hooks up its
 * closing and passes it to `presentModal` with the options, class and animations of that example.
 * Closing runs the other way: a footer button or the content's own `closed` event calls
 * `dismissTopModal` with an element from inside the modal. The examples share no state beyond the
 * constants for the animations.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../widgets/overlays/zux-modal';
import '../components/zux-button';
import { dismissTopModal, presentModal } from './presenters';
import './zux-ion-modal-controller';

/**
 * `Object.assign` goes through the element's setters, so `innerHTML` becomes real child nodes and
 * `onclick` a working handler, which attributes in a template string would not give. `lines` sets
 * how much there is to scroll: 3 paragraphs by default, 40 for a page that has to overflow.
 */
const page = (title: string, lines = 3): HTMLElement =>
  Object.assign(document.createElement('zux-modal'), {
    heading: title,
    scrollEnabled: true,
    hasFooter: true,
    innerHTML: `${'<p>From outside, the whole window, no reflections.</p>'.repeat(lines)}
      <footer><zux-button>Back</zux-button><zux-button color="app-color">Next</zux-button></footer>`,
    // One handler on the content serves both footer buttons, as their clicks bubble up to it.
    // `closest` also matches the button itself and finds nothing for a click on the text, so that
    // leaves the modal open. No result is handed over, hence `undefined`.
    onclick: ({ target }: Event) =>
      target instanceof Element && target.closest('zux-button') && dismissTopModal(undefined, target),
  });

/**
 * Returns a function that renders, not a template, so it can stand directly as an example; where
 * it is embedded in a larger template it has to be called once more. The content is built within
 * the click because a modal removes its content when it goes, and a second click needs a new
 * element. The `closed` listener is added before `open`, so it is in place when the modal appears.
 * Without `lines`, `undefined` reaches `page`, whose default of 3 applies.
 */
const opener = (title: string, open: (content: HTMLElement) => unknown, lines?: number) => () => html`
  <zux-button
    @click=${() => {
      const content = page(title, lines);
      content.addEventListener('closed', () => dismissTopModal(undefined, content));
      void open(content);
    }}
  >
    ${title}
  </zux-button>
`;
/**
 * `as const` makes this a tuple of two, which TypeScript requires for spreading it into the
 * separate enter and leave parameters. On the desktop a modal that grows while it fades in swaps
 * such names: `slideYEnterAnimation` becomes `fadeEnterAnimation`, unless
 * `forceCustomAnimationOnWeb` is set.
 */
const slideY = ['slideYEnterAnimation', 'slideYLeaveAnimation'] as const;
/**
 * The order matters here too: enter first, then leave. A `quickview` on the desktop keeps these
 * names, since it does not count as scaled; a `fullscreen` modal there does, and fades unless told
 * otherwise.
 */
const push = ['slideXEnterReverseAnimation', 'slideXLeaveReverseAnimation'] as const;

/**
 * The third argument names the class that picks the shape in the modal's styles. `half` makes a
 * sheet only off the desktop, where the upper edge starts at half the height: 400px down in a
 * modal 800px high, without a `coeffHalf`. On the desktop the same example shows an ordinary box.
 */
export default examples('zux-ion-modal', {
  'A page': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    ${opener('Summer window display', (content) => presentModal(content, null, '', ...slideY, true), 40)()}
  `,
  'As high as its content': opener('Opening checklist', (content) =>
    presentModal(content, { height: 'auto' }, '', ...slideY, true),
  ),
  'A half sheet on the phone': opener('Filters', (content) => presentModal(content, { half: true }, '', ...slideY, true), 20),
  'A panel at the side': opener('Lyon Part-Dieu', (content) => presentModal(content, null, 'quickview', ...push, true)),
  'The whole screen': opener('Photo report', (content) => presentModal(content, null, 'fullscreen', ...push, true)),
});
