/** A field for a stored query: the filters and the order of a list. */
import { nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import type { FormField } from '@models/form-field';
import type { SortsAndFilters } from '@models/sorts-and-filters';

/** The kind of record that the query finds. */
export interface QueriedModel {
  id?: string;
  fields?: FormField[];
  collectionName?: string;
}

@customElement('zux-form-query-builder')
export class ZuxFormQueryBuilder extends ZuxCompositeField<SortsAndFilters> {
  static override styles = [baseStyles, fieldStyles];

  @property({ attribute: false }) model?: QueriedModel | null;
  /** Also offers "me" and "my store" as values. */
  @property({ type: Boolean }) includeSessionValues = false;
  /** A number can also be compared to a placeholder. */
  @property({ type: Boolean }) includeStepValue = false;

  protected override renderReadonly() {
    return nothing;
  }

  protected override renderEditable() {
    const { model, includeSessionValues, includeStepValue, disabled } = this;
    const properties = {
      model,
      includeSessionValues,
      includeStepValue,
      disabled,
      values: this.localValue,
      isOpen: true,
      showAdvancedQueryBuilder: true,
    };
    const changed = (event: CustomEvent<SortsAndFilters>): void => {
      event.stopPropagation();
      void this.setValue(event.detail);
    };
    return lateElement('zux-entity-query-builder', properties, { listeners: { changed } });
  }
}
