/** A single figure with its title. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';

/**
 * Expects finished texts: numbers, units and signs are already formatted in `config`, as
 * `getMicroConfig` returns it.
 */
@customElement('zux-chart-micro')
export class ZuxChartMicroComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-08);
        padding: var(--spacing-16);
        font-variant-numeric: tabular-nums;
      }
      strong {
        color: var(--ink);
        font-size: 1.75rem;
        font-weight: var(--font-weight-700);
        line-height: 1.2;
      }
      span {
        color: var(--ink-soft);
      }
    `,
  ];

  /**
   * Being an object, it is set as a property, not as an attribute. Assign a new object to update
   * the figure, as a change inside the old one does not trigger rendering.
   */
  @property({ attribute: false }) config?: { value?: string | number; title?: string };

  /**
   * Until `config` is set, both elements are rendered empty.
   */
  protected override render() {
    return html`
      <strong>${this.config?.value}</strong>
      <span>${this.config?.title}</span>
    `;
  }
}
