/** A round button with nothing but an icon: to close a dialog, to go back, to open a menu. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { translateKey } from '@helpers/texts';
import type { UiTopic } from '@helpers/ui-state';
import { ZuxButton } from './zux-button';
import './zux-icon';

@customElement('zux-icon-button')
export class ZuxIconButton extends ZuxButton {
  static override follows: readonly UiTopic[] = ['texts'];

  @property() icon?: string | null;
  @property({ attribute: 'icon-size' }) iconSize = 'medium';
  /** What the button does, as a text or its key, for people who can't see the icon. */
  @property() text = '';

  constructor() {
    super();
    this.color = 'ink';
    this.shape = 'circular';
    this.fill = 'transparent';
  }

  protected override get label(): string {
    return this.ariaLabel ?? translateKey(this.text);
  }

  protected override renderContent() {
    return html`
      <zux-icon name=${this.icon ?? nothing} size=${this.iconSize}></zux-icon>
      <slot></slot>
    `;
  }
}
