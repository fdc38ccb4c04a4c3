/** How check boxes and switches stand in a form: the control, and beside it what it is about. */
import { css } from '../theme/css';

/**
 * A host with `line` or a header is a block, whose control fills the row. Any other host stands
 * inline and gets its larger touch area from `--reach`: the control is padded by it and the host
 * has the same length as a negative margin, so the two cancel out and the neighbours stay where
 * they are. The mobile rule therefore changes only the variable; changing the padding or the
 * margin alone would shift the layout.
 */
export const switchStyles = css`
  :host {
    display: inline-block;
  }
  :host(:is(.line, [header])) {
    display: block;
  }
  .input-container {
    min-height: 0;
    padding: 0;
    border: 0;
    background: none;
  }
  .input-container:focus-within,
  :host([invalid]) .input-container:focus-within {
    box-shadow: none;
  }
  :host([disabled]) .input-container {
    background: none;
  }
  .control {
    all: unset;
    position: relative;
    display: inline-flex;
    align-items: center;
    gap: 0.75rem;
    min-width: 0;
    cursor: pointer;
    -webkit-tap-highlight-color: transparent;
  }
  :host(:is(.line, [header])) .control {
    flex: 1;
    min-height: 2.5rem;
  }
  /* A larger area for fingers, which reaches over what is around. */
  :host(:not(.line, [header])) {
    --reach: 0.375rem;
    margin: calc(var(--reach) * -1);
    vertical-align: middle;
  }
  :host(.mobile:not(.line, [header])) {
    --reach: 0.625rem;
  }
  :host(:not(.line, [header])) .control {
    padding: var(--reach);
  }
  .control::after {
    content: none;
  }
  .control:disabled {
    cursor: default;
    opacity: 0.5;
  }
  .control:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
    border-radius: var(--border-radius-04);
  }
  .header {
    min-width: 0;
    overflow-wrap: anywhere;
    text-align: start;
  }
`;
