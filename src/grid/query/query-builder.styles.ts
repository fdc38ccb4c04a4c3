/*
 * Lays out the header row, the panel of inputs below it and the bordered segments of the query
 * builder.
 */
import { css } from '@design-system/foundation/theme/css';
import { chipStyles } from './chip.styles';

/**
 * The chip rules come first, so rules of equal weight below win over them. The keyframes have no
 * end state, so the panel animates to its own style, which is opacity 0.2 when disabled. With
 * `--motion` at 0 the animation takes no time.
 */
export const queryBuilderStyles = css`
  ${chipStyles}
  :host {
    display: block;
    min-width: 0;
  }
  .header {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-08);
  }
  .space {
    flex: 1 1 0;
    display: flex;
    align-items: center;
    min-width: 0;
  }
  .sorts {
    flex: 0 0 10rem;
  }
  .inputs {
    display: grid;
    gap: var(--spacing-12-deprecated);
  }
  .filters-container {
    margin-top: var(--spacing-12-deprecated);
    padding: var(--spacing-16);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    box-shadow: var(--card-shadow);
    animation: open calc(var(--motion) * 0.2s);
  }
  @keyframes open {
    from {
      opacity: 0;
      transform: translateY(-0.5rem);
    }
  }
  .filters-container.disabled {
    opacity: 0.2;
  }
  .segment {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    padding: var(--spacing-08);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
  }
  .segment zux-form-dynamic {
    flex: 1;
    min-width: 0;
  }
  .operator {
    justify-self: center;
    width: 6rem;
  }
`;
