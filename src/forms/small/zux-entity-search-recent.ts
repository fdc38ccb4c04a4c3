/** The user's recent searches, which he can repeat. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { legible } from '@design-system/foundation/theme/color-value';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';

/**
 * @fires selected
 * @fires clear
 */
@customElement('zux-entity-search-recent')
export class ZuxEntitySearchRecent extends ZuxElement {
  /**
   * Entries may break at any character, so that a long search without spaces stays within the
   * width of the list.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        color: var(--ink);
      }
      header {
        display: flex;
        justify-content: space-between;
        font-size: var(--font-size-12);
        color: var(--ink-soft);
        text-transform: uppercase;
      }
      ul {
        margin: 0;
        padding: 0;
        list-style: none;
      }
      button {
        all: unset;
        cursor: pointer;
      }
      header button {
        color: ${legible('var(--app-color)')};
        text-transform: none;
      }
      li button {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        box-sizing: border-box;
        width: 100%;
        min-height: 2.5rem;
        border-bottom: var(--border-width-01) solid var(--line);
        overflow-wrap: anywhere;
      }
    `,
  ];

  /**
   * Takes an array, so it can be set as a property only. Lit compares by identity: hand over a new
   * array, as pushing into the present one would not render again.
   */
  @property({ attribute: false }) values: readonly string[] = [];
  /** The key of the title's text. */
  @property() header = 'RECENT';

  /**
   * The promise resolves before the new list is rendered. Callers that need the buttons have to
   * wait for the update as well.
   */
  async setValues(values: readonly string[]): Promise<void> {
    this.values = values;
  }

  /**
   * Without entries the title disappears too. An empty header drops the title and with it the
   * button for clearing, as both sit in the same element. That button only emits an event and
   * leaves the entries as they are; the owner has to pass an empty list to make them vanish.
   */
  protected override render() {
    const { values, header } = this;
    if (!values.length) return nothing;
    return html`
      ${
        header
          ? html`
              <header>
                ${translateKey(header)}
                <button type="button" @click=${() => this.emit('clear', true)}>${translateKey('CLEAR')}</button>
              </header>
            `
          : nothing
      }
      <ul>
        ${values.map(
          (text) => html`
            <li>
              <button type="button" @click=${(event: Event) => this.select(event, text)}>
                <zux-icon name="history" size="small" color="stable"></zux-icon>
                ${text}
              </button>
            </li>
          `,
        )}
      </ul>
    `;
  }

  /**
   * Keeps the click inside, so that a surrounding element with its own click handler does not
   * react as well. Listeners outside learn of the choice from the event selected, whose detail is
   * the text.
   */
  private select(event: Event, text: string): void {
    event.stopPropagation();
    this.emit('selected', text);
  }
}
