/** A row of buttons at the end of the line. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../../foundation/components/zux-button';
import type { ButtonConfig } from '../../foundation/helpers/actions';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-buttons-list')
export class ZuxButtonsList extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex-wrap: wrap;
        justify-content: flex-end;
        gap: var(--spacing-16);
      }
    `,
  ];

  @property({ attribute: false }) buttons: ButtonConfig[] = [];

  protected override render() {
    return this.buttons
      .filter((button) => !button.isVisible || button.isVisible())
      .map(
        ({ text, color, type, size, shape, fill, rippleType, animated, disabled, cssClass, handler }) => html`
          <zux-button
            class=${cssClass ?? ''}
            color=${color ?? 'light'}
            type=${(type as 'button' | null | undefined) ?? 'button'}
            size=${size ?? 'medium'}
            shape=${shape ?? 'rectangular'}
            fill=${fill ?? 'solid'}
            ripple-type=${rippleType ?? 'bounded'}
            ?animated=${Boolean(animated)}
            ?disabled=${Boolean(disabled)}
            @click=${(event: Event) => handler?.(event)}
          >
            ${text ?? nothing}
          </zux-button>
        `,
      );
  }
}
