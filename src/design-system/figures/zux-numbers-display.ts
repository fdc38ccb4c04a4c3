/** Some numbers in one row, each with its name below. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { formatNumber } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { colorValue } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

export interface NumbersDisplayEntry {
  /** The text key of the number's name. */
  title?: string;
  /**
   * Only values of type number are formatted. Anything else, even a numeric string such as "12",
   * shows as "-".
   */
  value?: unknown;
  /** The name of a colour. */
  colorClass?: string;
}

/**
 * Draws one column of equal width for each entry, in the order given.
 */
@customElement('zux-numbers-display')
export class ZuxNumbersDisplayComponent extends ZuxElement {
  /**
   * In a reversed column `flex-end` is the top, so the numbers stay on one line even if some names
   * below them wrap.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
      }
      dl {
        display: flex;
        margin: 0;
      }
      div {
        display: flex;
        flex: 1 1 0;
        flex-direction: column-reverse;
        justify-content: flex-end;
        gap: var(--spacing-04);
        min-width: 0;
        padding: 0 var(--spacing-04);
        text-align: center;
      }
      .ruled {
        border-inline: var(--border-width-01) solid var(--line);
      }
      dt {
        color: var(--ink-soft);
        font-size: var(--font-size-12);
        overflow-wrap: anywhere;
      }
      dd {
        margin: 0;
        font-size: var(--font-size-20);
        font-weight: var(--font-weight-900);
        font-variant-numeric: tabular-nums;
      }
    `,
  ];

  /**
   * Must be an array, as `render` maps over it without a check for null.
   */
  @property({ attribute: false }) entry: NumbersDisplayEntry[] = [];

  protected override render() {
    // Odd positions are ruled on both sides, so neighbours share a single line: of three entries
    // only the middle one, at index 1, gets the class.
    const numbers = this.entry.map(({ title, value, colorClass }, at) => {
      // Titles are put in upper case to form the text key. Without a title, the text of ZUVEXANA
      // takes the place of the name.
      const name = title && translateKey(title.toUpperCase());
      // "danger" gives `var(--danger-ink)` and "black" gives `var(--ink)`; other names go through
      // `colorValue`. Without a colour, the attribute is left off and the number inherits the
      // host's.
      const color = colorClass && `color:${inkOf(colorClass)}`;
      return html`
        <div class=${at % 2 ? 'ruled' : ''}>
          <dt>${name || translateKey('ZUVEXANA')}</dt>
          <dd style=${color || nothing}>${typeof value === 'number' ? formatNumber(value) : '-'}</dd>
        </div>
      `;
    });
    return html`
      <dl>${numbers}</dl>
    `;
  }
}

/** Colours of states have a darker tone for words. */
const inkOf = (name: string): string | undefined =>
  ['danger', 'warning', 'success'].includes(name) ? `var(--${name}-ink)` : name === 'black' ? 'var(--ink)' : colorValue(name);
