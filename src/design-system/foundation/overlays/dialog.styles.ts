import { css } from '../theme/css';

/** A dialog fills its frame. */
export const framedStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    height: 100%;
    min-height: 0;
    color: var(--ink);
  }
`;

/** The title of a dialog, in one line. */
export const dialogTitleStyles = css`
  h1 {
    flex: 1;
    min-width: 0;
    margin: 0;
    overflow: hidden;
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
    text-overflow: ellipsis;
    white-space: nowrap;
  }
`;

/** At the top stand the button that closes the dialog, the title and the button that finishes the work; below them `main` scrolls. */
export const dialogStyles = css`
  ${framedStyles}
  header {
    flex: none;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--spacing-56);
    padding: var(--safe-area-inset-top) var(--spacing-08) 0;
    border-bottom: var(--border-width-01) solid var(--line);
  }
  ${dialogTitleStyles}
  main {
    position: relative;
    flex: 1;
    min-height: 0;
    overflow: auto;
  }
`;

/** The same styles for a dialog with its title in the middle. */
export const centredDialogStyles = [
  dialogStyles,
  css`
    header {
      display: grid;
      grid-template-columns: 1fr auto 1fr;
    }
    header > :first-child {
      justify-self: start;
    }
    header > :nth-child(3) {
      justify-self: end;
    }
  `,
];
