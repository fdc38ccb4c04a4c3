/** The panel beside the collapsed side menu, with the sub-menu of one entry. */
import { html } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { dismissTopModal } from '../../foundation/overlays/presenters';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import { type WebMenuItem, renderEntries } from './side-menu-entries';

/**
 * Draws a header that closes the panel, and below it the sub-menu from renderEntries. Choices
 * arrive as accordionHandlerClicked events, caught on the element around the entries. An entry
 * that merely opens its content sends accordionSelected instead and leaves the panel open.
 */
@customElement('zux-side-menu-dialog')
export class ZuxSideMenuDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        width: 22.5rem;
        max-width: 100%;
        height: 100%;
        padding: var(--spacing-16);
        overflow: hidden auto;
        background: var(--surface);
        color: var(--ink);
      }
      .header {
        all: unset;
        display: flex;
        align-items: center;
        gap: 0.75rem;
        width: 100%;
        min-height: var(--spacing-40);
        font-size: var(--font-size-18);
        font-weight: var(--font-weight-900);
        cursor: pointer;
      }
      .header:focus-visible {
        outline: 2px solid var(--accent);
        border-radius: var(--border-radius-08);
      }
      hr {
        height: 1px;
        margin: var(--spacing-08) 0 var(--spacing-16);
        border: 0;
        background: var(--line);
      }
    `,
  ];
  static override follows = ['texts', 'theme'] as const;

  /**
   * The entry whose sub-menu is shown. Without it, or without a sub-menu, the list is empty and
   * the header can still close the panel.
   */
  @property({ attribute: false }) item?: WebMenuItem;

  protected override render() {
    return html`
      <button class="header" @click=${() => this.close()}>
        <zux-icon name="left-circle" color="app-color"></zux-icon>
        ${this.item?.text}
      </button>
      <hr />
      <div @accordionHandlerClicked=${this.onChosen}>${renderEntries(this.item?.subMenu ?? [])}</div>
    `;
  }

  /**
   * Negative indexes are ignored and leave the panel open. Otherwise the choice is reported first
   * and the panel closed afterwards, so that the event leaves from an element that is still in
   * place.
   */
  private onChosen({ detail }: CustomEvent<{ index: number }>): void {
    if (detail.index < 0) return;
    this.emit('subMenuIndexChanged', detail.index);
    this.close();
  }

  /**
   * Sends no event of its own, so closing by the header does not look like a choice.
   */
  private close(): void {
    void dismissTopModal(undefined, this);
  }
}
