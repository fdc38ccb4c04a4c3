/** A field for the order of a list. */
import { nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import type { SortsAndFilters } from '@models/sorts-and-filters';
import type { QueriedModel } from './zux-form-query-builder';

type Sorts = NonNullable<SortsAndFilters['sorts']>;

/**
 * The sorting itself is done by `zux-entity-search-sorts`; this field supplies the model's fields
 * and the current order, and stores the order that comes back.
 */
@customElement('zux-form-sorts')
export class ZuxFormSorts extends ZuxField<Sorts> {
  static override styles = [baseStyles, fieldStyles];

  @property({ attribute: false }) model?: QueriedModel | null;

  protected override renderReadonly() {
    return nothing;
  }

  protected override renderEditable() {
    // A missing model or answer becomes an empty list, so the inner element gets arrays in both
    // cases.
    const properties = { fields: this.model?.fields ?? [], values: this.localValue ?? [] };
    const sort = (event: CustomEvent<Sorts>): void => {
      // Stopped even when disabled, so the inner event does not travel on beside the field's own
      // report. The disabled state is not passed down, so it is enforced here.
      event.stopPropagation();
      if (!this.disabled) void this.setValue(event.detail);
    };
    return lateElement('zux-entity-search-sorts', properties, { listeners: { sort } });
  }
}
