/*
 * Styles both faces of a task, the row in a list and the editor, which share one element and are
 * told apart by the class `editor` on the host. The class `mobile` changes either of them for the
 * phone. The rules for the phone come on top of the common ones, so a change to a common rule
 * usually shows in both places.
 */
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

/**
 * The buttons of a row lose their browser look through `all: unset`, including the focus ring,
 * which is why `:focus-visible` draws one again. Details are indented by the width of the tick
 * plus the gap, so they start below the text. `.tags:empty` works only while the template has no
 * spaces inside that element. In the phone's editor `column-reverse` puts the tools above the save
 * button, although the button comes first in the markup.
 */
export const taskStyles = css`
  :host {
    display: block;
    padding: var(--spacing-04) 0;
    color: var(--ink);
    font-size: var(--font-size-14);
  }
  .title {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
  }
  .title button {
    all: unset;
    cursor: pointer;
  }
  .title button:disabled {
    cursor: default;
  }
  .title button:focus-visible {
    outline: 2px solid var(--accent);
    border-radius: var(--border-radius-04);
  }
  .title .tick {
    display: grid;
    flex: none;
    place-items: center;
    width: var(--spacing-32);
    height: var(--spacing-32);
    color: ${legible('var(--app-color)')};
  }
  .title .more {
    display: grid;
    flex: none;
    place-items: center;
    width: var(--spacing-32);
    height: var(--spacing-32);
  }
  .title .text {
    flex: 1;
    min-width: 0;
    overflow-wrap: anywhere;
  }
  .title .text.done {
    color: var(--ink-soft);
    text-decoration: line-through;
  }
  :host(.mobile) {
    font-size: var(--font-size-16);
  }
  :host(.mobile) .title {
    min-height: var(--spacing-40);
  }
  /* Fingers push the row aside for these. */
  :host(.mobile) .title .more {
    display: none;
  }
  @media (hover: hover) {
    .more {
      opacity: 0;
    }
    :host(:hover) .more,
    .more:focus-visible {
      opacity: 1;
    }
  }
  .details {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08);
    padding-inline-start: calc(var(--spacing-32) + var(--spacing-04));
    color: var(--ink-soft);
  }
  .details zux-form-text-area {
    flex: 1 0 100%;
  }
  .sign {
    display: flex;
  }
  .who {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-08);
  }

  :host(.editor) {
    padding: 0;
  }
  .fields {
    display: grid;
    gap: var(--spacing-08);
  }
  .tags {
    display: flex;
    flex-wrap: wrap;
    gap: var(--spacing-08);
  }
  .tags:empty {
    display: none;
  }
  .bar,
  .tools {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
  }
  .bar {
    margin-top: var(--spacing-08);
  }

  /* In its dialog on the phone the buttons stand at the bottom, within reach of the thumb. */
  :host(.editor.mobile) {
    display: flex;
    flex-direction: column;
    height: 100%;
  }
  :host(.editor.mobile) .fields {
    flex: 1;
    align-content: start;
    min-height: 0;
    padding: var(--spacing-16);
    overflow: auto;
  }
  :host(.editor.mobile) .bar {
    flex-direction: column-reverse;
    align-items: stretch;
    margin: 0;
    padding: var(--spacing-08) var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
    border-top: var(--border-width-01) solid var(--line);
  }
  :host(.editor.mobile) .tools {
    justify-content: space-evenly;
  }
  :host(.editor.mobile) .save {
    --button-height: var(--spacing-48);
    --button-width-container: 100%;
    --button-font-size: var(--font-size-16);
  }
`;
