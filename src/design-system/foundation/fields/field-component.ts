/** What forms and the shared functions know of a field, whichever element it is. */
import type { ZuxElement } from '../zux-element';
import type { ExternalValidator, Validator, ValidatorDescriptor } from './field-validators';

/** Whether leaving the field may mark it as good or as wrong. */
export interface UiValidation {
  valid: boolean;
  invalid: boolean;
}

export interface FieldComponent extends ZuxElement {
  value?: unknown;
  name?: string;
  type?: string;
  required?: boolean;
  validators?: ValidatorDescriptor[];
  externalValidators?: ExternalValidator[];
  validity?: boolean | null;
  /** Made by `setValidator`. */
  _validator?: Validator;
  /** Takes the place of all validators: stores the result in `validity` and reports it. */
  validate?: () => boolean | Promise<boolean>;
  /** What the user entered last. `value` may lag behind it. */
  localValue?: unknown;
  inputElement?: HTMLElement | null;
  inputContainer?: HTMLElement | null;
  /** The scrolling area in which the other fields of the form are found. */
  ionScroll?: HTMLElement | null;
  borderColor?: string;
}

export const currentValue = (field: FieldComponent): unknown => ('localValue' in field ? field.localValue : field.value);
