/** Marks a field that has the focus, or that was left with a right or a wrong value. */
import { type FieldComponent, type UiValidation, currentValue } from './field-component';

const CONTAINER = '.input-container';
/** Milliseconds after which a left field loses its marks: enough for a click on one of its own icons to give the focus back. */
const DELAY = 150;

const blurs = new WeakMap<FieldComponent, ReturnType<typeof setTimeout>>();

const part = (input: FieldComponent, selector: string): Element | null =>
  (input.shadowRoot ?? input.host).querySelector(selector);
const suffixIcons = (input: FieldComponent): Element[] =>
  [...(input.shadowRoot ?? input.host).querySelectorAll('.icon-suffix-focus')].slice(0, 2);

export function handleInputFocus(input: FieldComponent, container = CONTAINER): void {
  clearTimeout(blurs.get(input));
  part(input, container)?.classList.add('focused');
  part(input, '.valid-icon')?.classList.remove('valid');
  for (const icon of suffixIcons(input)) icon.classList.add('focused');
}

export function clearFocusClasses(input: FieldComponent, container = CONTAINER): void {
  for (const element of [part(input, '.invalid-message'), part(input, container), ...suffixIcons(input)]) {
    element?.classList.remove('focused');
  }
}

/** Removes the mark for a right value when the application has cleared the value. */
export function clearGoodMark(input: FieldComponent): void {
  for (const selector of [CONTAINER, '.valid-icon']) part(input, selector)?.classList.remove('valid');
}

/** Reports that the field was left and marks it a moment later. Fields of the type "text" are never marked good or wrong. */
export function handleInputBlur(
  event: Event,
  input: FieldComponent | null | undefined,
  container = CONTAINER,
  type = 'text',
  uiValidation: UiValidation | null = { valid: true, invalid: true },
): void {
  if (!input) return;
  clearTimeout(blurs.get(input));
  input.emit('inputBlurred', event);
  const value = currentValue(input);
  const isPresent = Boolean(value) || value === 0;
  const mark = (): void => {
    clearFocusClasses(input, container);
    const frame = part(input, container);
    if (!uiValidation || !frame) return;
    const icon = part(input, '.valid-icon');
    frame.classList.remove('valid', 'invalid');
    icon?.classList.remove('valid');
    if (type !== 'text' && isPresent) {
      if (input.validity === false && uiValidation.invalid) frame.classList.add('invalid');
      else if ((input.validity || input.borderColor) && uiValidation.valid) {
        frame.classList.add('valid');
        icon?.classList.add('valid');
      }
    }
    input.requestUpdate();
  };
  blurs.set(input, setTimeout(mark, DELAY));
}
