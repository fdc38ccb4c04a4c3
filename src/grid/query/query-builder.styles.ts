import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';

export const chipStyles = css`
  .chip {
    all: unset;
    box-sizing: border-box;
    display: inline-flex;
    flex: none;
    align-items: center;
    gap: var(--spacing-04);
    max-width: 16rem;
    min-height: var(--spacing-32);
    padding: 0 var(--spacing-12-deprecated);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--spacing-24);
    background: var(--surface);
    font-size: var(--font-size-14);
    white-space: nowrap;
    cursor: pointer;
  }
  .chip:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  .chip.on {
    border-color: var(--app-color);
    color: ${legible('var(--app-color)')};
  }
  .chip.active zux-icon {
    color: var(--app-color);
  }
  .chip.open {
    border-color: var(--app-color);
    background: var(--app-color-10);
  }
  .name {
    overflow: hidden;
    text-overflow: ellipsis;
  }
`;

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
  .filters-container {
    display: grid;
    gap: var(--spacing-12-deprecated);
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
