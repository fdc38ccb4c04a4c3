import { css } from './css';

/** A list of choices behind a text, which sets its width: the element around both has a position. */
export const coveringSelect = css`
  select {
    position: absolute;
    inset: 0;
    width: 100%;
    opacity: 0;
    font-size: var(--font-size-16);
    cursor: pointer;
  }
  option {
    color: var(--ink);
    background: var(--surface);
  }
`;
