/** The properties of a store or a person, as a card with a row for each. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { formatFigure } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

/**
 * Describes one row. Only the title is required, and it is translated before it is shown.
 */
export interface CardProperty {
  /** The text key of the property's name. */
  title: string;
  /**
   * A string is shown unchanged, and the extra symbol is not added to it. Other values go through
   * the figure formatter together with the symbol, so 320 with ' m²' needs to be passed as a
   * number to get its unit.
   */
  value?: unknown;
  /**
   * Without an icon the row's text starts at the edge, not indented.
   */
  icon?: string | null;
  /** Written after the value, such as a unit. */
  extraSymbol?: string | null;
  /** How much the value has changed. */
  variation?: number | null;
}

@customElement('zux-property-card')
export class ZuxPropertyCard extends ZuxElement {
  /**
   * The icon is positioned absolutely in the middle of its row's height, so it takes no room by
   * itself. The indent comes from the rule for rows that contain an icon and has to stay wider
   * than the icon.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        padding: var(--spacing-08) var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow, 0 1px 3px rgb(26 26 46 / 0.08));
      }
      dl {
        margin: 0;
      }
      div {
        position: relative;
        padding: 0.75rem 0;
      }
      div:has(zux-icon) {
        padding-inline-start: 2.25rem;
      }
      div + div {
        border-top: var(--border-width-01) solid var(--line);
      }
      zux-icon {
        position: absolute;
        inset-block: 0;
        inset-inline-start: 0;
        margin-block: auto;
        color: var(--app-color);
      }
      dt,
      dd {
        margin: 0;
        overflow-wrap: anywhere;
      }
      dt {
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      .up {
        color: var(--success-ink);
      }
      .down {
        color: var(--danger-ink);
      }
    `,
  ];

  /**
   * Has to be an array, since the drawing maps over it directly; use an empty one, not null, for a
   * card without rows.
   */
  @property({ attribute: false }) properties: readonly CardProperty[] = [];

  /**
   * Keeps the order of the list. A change of 4 is drawn as +4% in the success colour and one of -3
   * as -3% in the danger colour, with the minus coming from the number itself. A change of 0, null
   * or undefined adds nothing.
   */
  protected override render() {
    return html`
      <dl>
        ${this.properties.map(
          ({ title, value, icon, extraSymbol, variation }) => html`
            <div>
              <dt>
                ${
                  icon
                    ? html`
                        <zux-icon name=${icon}></zux-icon>
                      `
                    : nothing
                }
                ${translateKey(title)}
              </dt>
              <dd>
                ${typeof value === 'string' ? value : formatFigure(value, extraSymbol)}
                ${
                  variation
                    ? html`
                        <span class=${variation > 0 ? 'up' : 'down'}>${variation > 0 ? '+' : ''}${variation}%</span>
                      `
                    : nothing
                }
              </dd>
            </div>
          `,
        )}
      </dl>
    `;
  }
}
