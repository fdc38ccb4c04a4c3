/*
 * Styles an inner `button` through the attributes and classes of its host. Size rules set the
 * height, font size and padding; shape rules derive radius and width from the height. Colours
 * start from `--color`, which has to come from outside: a filled button makes its ground from it
 * and then the words from that ground. Further rules override this for surface, outline and
 * transparent buttons. Two pseudo-elements add a layer under the pointer and a larger touch area,
 * both placed against the relatively positioned `button`.
 */
import { legible, underWords, wordsOn } from '../theme/color-value';
import { css } from '../theme/css';

/**
 * `all: unset` must stay first in its rule, as it would wipe the declarations before it. A
 * circular button is as wide as it is high and has half of that as its radius: 32px gives 16px.
 * The touch area reaches at least 40px: at a height of 24px the inset is min(0px, -8px), so 8px
 * more on each side, while at 48px it is min(0px, 4px), which adds nothing. The border width is
 * subtracted because insets count from inside the border. `0px` needs its unit, since `min()`
 * can't mix plain numbers with lengths.
 */
export const buttonStyles = css`
  :host {
    --height: var(--button-height, var(--spacing-32));
    --radius: var(--border-radius-08);
    display: inline-flex;
    max-width: 100%;
    width: var(--button-width-container, auto);
    font-size: var(--button-font-size, var(--font-size-14));
    border-radius: var(--radius);
    vertical-align: middle;
  }
  :host([size='extra-small']),
  :host([size='small']) {
    --height: var(--spacing-24);
    font-size: var(--font-size-12);
  }
  :host(:is([size='large'], [size='extra-large'])) {
    --height: var(--spacing-48);
    font-size: var(--font-size-16);
  }
  :host(.full-width) {
    display: flex;
    width: 100%;
  }

  button {
    all: unset;
    box-sizing: border-box;
    position: relative;
    flex: 1;
    min-width: 0;
    min-height: var(--height);
    display: flex;
    align-items: center;
    justify-content: center;
    padding: var(--side-padding, 0 var(--button-padding, var(--spacing-16)));
    border: var(--border-width-01) solid transparent;
    border-radius: var(--border-radius-top-left, var(--radius)) var(--border-radius-top-right, var(--radius))
      var(--border-radius-bottom-right, var(--radius)) var(--border-radius-bottom-left, var(--radius));
    font-weight: var(--font-weight-700);
    line-height: 1.25;
    text-align: center;
    white-space: nowrap;
    cursor: pointer;
    user-select: none;
  }
  :host([size='large']) button {
    --button-padding: var(--spacing-24);
  }
  :host(:is([size='small'], [size='extra-small'])) button {
    --button-padding: var(--spacing-08);
  }
  #hover {
    display: inline-flex;
    align-items: center;
    justify-content: center;
    min-width: 0;
    gap: var(--spacing-08);
  }
  #main-content {
    min-width: 0;
    overflow: hidden;
    text-overflow: ellipsis;
  }

  button {
    --ground: ${underWords('var(--color)')};
    background: var(--ground);
    border-color: var(--ground);
    color: ${wordsOn('var(--ground)')};
  }
  :host(.surface) button {
    background: var(--surface);
    border-color: var(--line);
    color: var(--ink);
  }
  /* Buttons with a custom colour are always filled. */
  :host(:is([fill='outline'], [fill='transparent'], [fill='clear']):not(.custom)) button {
    background: transparent;
    color: var(--color);
  }
  /* Company colours may be too light or too dark for words, and those of states are too light. */
  :host(
      :is(
        [color='app-color'],
        [color='stable'],
        [color='success'],
        [color='danger'],
        [color='warning'],
        [color='light-orange']
      ):not([fill='solid'], [shape='circular'], [shape='square'], .custom)
    )
    button {
    color: ${legible('var(--color)')};
  }
  :host(:is([fill='transparent'], [fill='clear']):not(.custom)) button {
    border-color: transparent;
  }
  :host([fill='outline']:not(.custom)) button {
    border-color: currentColor;
  }
  :host([fill='outline'][color='ink']:not(.custom)) button {
    border-color: var(--line);
  }
  :host(.surface[fill='outline']) button {
    border-color: var(--line);
    color: var(--ink);
  }

  /* Under the pointer, a thin layer in the colour of the text. */
  button::before {
    content: '';
    position: absolute;
    inset: calc(var(--border-width-01) * -1);
    border-radius: inherit;
    background: var(--hover-color, color-mix(in srgb, currentColor 8%, transparent));
    opacity: 0;
    transition: opacity calc(var(--motion) * 0.15s);
    pointer-events: none;
  }
  @media (hover: hover) {
    button:hover::before {
      opacity: 1;
    }
  }
  button:active::before {
    background: color-mix(in srgb, currentColor 16%, transparent);
    opacity: 1;
  }

  :host([shape='circular']),
  :host([shape='round']) {
    --radius: calc(var(--height) / 2);
  }
  :host(:is([shape='circular'], [shape='square'])) button {
    width: var(--height);
    min-width: var(--height);
    padding: var(--side-padding, 0);
  }
  :host([shape='circular']) {
    flex: none;
  }

  /* Fingers need a larger area than small buttons show. */
  :host(.mobile) button::after {
    content: '';
    position: absolute;
    inset: calc(min(0px, (var(--height) - 40px) / 2) - var(--border-width-01));
  }

  :host([disabled]) {
    pointer-events: none;
  }
  button:disabled {
    opacity: 0.4;
    cursor: default;
  }
`;
