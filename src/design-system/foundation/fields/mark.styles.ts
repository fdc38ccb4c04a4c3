/** The small box or circle that shows whether something is chosen. Drawn without an icon, as lists have many of them. */
import { css } from '../theme/css';

export const markStyles = css`
  .mark {
    flex: none;
    display: inline-grid;
    place-items: center;
    width: 1.25rem;
    height: 1.25rem;
    border: 1.5px solid var(--ink-faint);
    border-radius: var(--border-radius-04);
    background: var(--surface);
    transition: background calc(var(--motion) * 0.15s);
  }
  .mark.round {
    border-radius: 50%;
  }
  :host([invalid]) .mark {
    border-color: var(--danger);
  }
  .mark.on {
    border-color: var(--chosen, var(--app-color));
    background: var(--chosen, var(--app-color));
  }
  .mark.on::before {
    content: '';
    width: 0.3125rem;
    height: 0.625rem;
    margin-top: -0.125rem;
    border: solid var(--light);
    border-width: 0 2px 2px 0;
    rotate: 45deg;
  }
  .mark.round.on::before {
    width: 0.5rem;
    height: 0.5rem;
    margin: 0;
    /* Not a background, as high contrast leaves these out. */
    border: 0.25rem solid var(--light);
    border-radius: 50%;
    rotate: none;
  }
`;
