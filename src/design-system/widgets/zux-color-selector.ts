/**
 * A row of theme colours, one of which is chosen.
 *
 * @fires colorChanged
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { contrastColorName, themeColorValue } from '@helpers/colors';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';

/** The text keys for the names of colours; other colours show their theme name. */
const LABELS: Record<string, string> = {
  light: 'WHITE',
  dark: 'BLACK',
  accent: 'BLUE',
  success: 'GREEN',
  energized: 'YELLOW',
  warning: 'ORANGE',
  danger: 'RED',
  info: 'PINK',
  royal: 'VIOLET',
};

/**
 * Brings names and CSS colours to one form, so that they can be compared. A value that is already
 * resolved must come back unchanged, because `choose` stores the value and not the name.
 */
const valueOf = (color: string): string => themeColorValue(color, color);

/**
 * A click passes the resolved value to `choose`, which stores it in `selectedColor` and reports
 * it. The next drawing compares that value with each colour to place the check mark.
 */
@customElement('zux-color-selector')
export class ZuxColorSelector extends ZuxElement {
  /**
   * `all: unset` also removes the browser's focus outline, so `:focus-visible` draws a new one.
   * The light border and the dark ring inside it keep the chosen colour recognisable on both pale
   * and deep colours.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        justify-content: center;
      }
      button {
        all: unset;
        display: grid;
        place-items: center;
        flex: 0 1 2.5rem;
        height: 2.75rem;
        cursor: pointer;
      }
      .item {
        display: grid;
        place-items: center;
        width: 1.75rem;
        height: 1.75rem;
        border: 1px solid rgb(255 255 255 / 0.35);
        border-radius: 50%;
      }
      [aria-checked='true'] .item {
        border: 2px solid var(--light);
        box-shadow: inset 0 0 0 2px var(--dark);
      }
      button:focus-visible .item {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
    `,
  ];

  /** Names of theme colours. */
  @property({ attribute: false }) colors: readonly string[] = Object.keys(LABELS);
  /** The name of a theme colour, or a CSS colour. */
  @property() selectedColor = 'light';

  /**
   * Both listeners sit on the element itself and live as long as it does, so nothing has to remove
   * them.
   */
  constructor() {
    super();
    // Keeps the focus in a text, so that people can go on writing in the new colour.
    this.addEventListener('mousedown', (event) => event.preventDefault());
    // The buttons inside have handled the click by the time it bubbles up here. Parents that
    // listen for bubbling clicks hear only `colorChanged`.
    this.addEventListener('click', (event) => event.stopPropagation());
  }

  protected override render() {
    const chosen = valueOf(this.selectedColor);
    // The comparison is by value, so two names with the same value would both be marked.
    // `display:contents` takes the group out of the layout, which makes the buttons flex items of
    // the host.
    return html`
      <div role="radiogroup" aria-label=${translateKey('COLOR')} style="display:contents">
        ${this.colors.map((name) => {
          const value = valueOf(name);
          const isChosen = value === chosen;
          return html`
            <button
              type="button"
              role="radio"
              aria-checked=${isChosen}
              aria-label=${translateKey(LABELS[name] ?? name)}
              @click=${() => this.choose(value)}
            >
              <span class="item" style="background:${value}">
                ${
                  isChosen
                    ? html`
                        <zux-icon name="check" size="small" color=${contrastColorName(value)}></zux-icon>
                      `
                    : nothing
                }
              </span>
            </button>
          `;
        })}
      </div>
    `;
  }

  /**
   * Stores the value before the event, so that a listener already reads the new `selectedColor`.
   * Choosing the present colour again fires the event too.
   */
  private choose(value: string): void {
    this.selectedColor = value;
    this.emit('colorChanged', value);
  }
}
