/** A grey shape of the card that will come, while its list loads. */
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '../../foundation/theme/base-styles';
import { ZuxElement } from '../../foundation/zux-element';
import { shapeOf } from './shapes';
import { placeholderStyles } from './zux-card-placeholder.styles';

@customElement('zux-card-placeholder')
export class ZuxCardPlaceholderComponent extends ZuxElement {
  static override styles = [baseStyles, placeholderStyles];
  static override follows = [];

  /** The display type of the list: "card-list", "card-feed" … */
  @property() displayType?: string;
  @property() entityType?: string;
  /** "search" for the first placeholder of a list that has a search field or filters. */
  @property() header?: string;

  override connectedCallback(): void {
    super.connectedCallback();
    this.ariaHidden = 'true';
  }

  protected override render() {
    return shapeOf(this);
  }
}
