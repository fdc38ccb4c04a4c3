/** What forms and the shared functions know about a field, whichever element it is. */
import type { ZuxElement } from '../zux-element';
import type { ExternalValidator, Validator, ValidatorDescriptor } from './field-validators';

/** Whether a field that the user leaves may be marked as right or as wrong. */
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
  /** Replaces all validators: stores its result in `validity` and reports it. */
  validate?: () => boolean | Promise<boolean>;
  /** What the user has entered last. `value` may still be older. */
  localValue?: unknown;
  inputElement?: HTMLElement | null;
  inputContainer?: HTMLElement | null;
  /** The scrolling area in which the other fields of the form are found. */
  ionScroll?: HTMLElement | null;
  borderColor?: string;
}

export const currentValue = (field: FieldComponent): unknown => ('localValue' in field ? field.localValue : field.value);
