/**
 * The base of fields that consist of several inputs, but act as one field: it is wrong while one of them is, and it reports
 * the focus only when the focus enters or leaves the whole field.
 */
import { runInputValidation } from './form-input-helpers';
import { ZuxField } from './zux-field';

/** A field, a form, or an element that holds forms. */
type Part = Element & { finishInput?(): Promise<void>; finishInputs?(): Promise<void> };

const FOCUSABLE = 'input, textarea, button, [tabindex], [contenteditable]';

export abstract class ZuxCompositeField<Value = unknown> extends ZuxField<Value> {
  private hasFocus = false;
  /** Inner fields with a wrong value: while there are any, the whole field is wrong. */
  private readonly wrongParts = new Set<Node>();

  override get inputElement(): HTMLElement | null {
    const elements = this.renderRoot?.querySelectorAll<HTMLElement>('*') ?? [];
    return Array.from(elements).find((element) => element instanceof ZuxField || element.matches(FOCUSABLE)) ?? null;
  }

  /** Waits until the inner fields have reported what they still hold back. */
  override async finishInput(): Promise<void> {
    const parts = this.renderRoot?.querySelectorAll<Part>('*') ?? [];
    await Promise.all(Array.from(parts, (part) => part.finishInput?.() ?? part.finishInputs?.()));
    await super.finishInput();
  }

  /** Reports a new value in which these parts are changed. The old value stays untouched, so that a dialog can be cancelled. */
  protected change(parts: Partial<Value>): Promise<void> {
    return this.setValue({ ...(this.localValue as Value), ...parts });
  }

  protected override createRenderRoot(): HTMLElement | DocumentFragment {
    const root = super.createRenderRoot();
    root.addEventListener('validityChanged', ({ target, detail }: Event & { detail?: unknown }) => {
      if (detail === false) this.wrongParts.add(target as Node);
      else this.wrongParts.delete(target as Node);
      this.judgeParts();
    });
    root.addEventListener('focusin', () => this.onFocusIn());
    root.addEventListener('focusout', (event) => this.onFocusOut(event as FocusEvent));
    return root;
  }

  protected override prepareValidation(): void {
    super.prepareValidation();
    if (this.wrongParts.size) this._validator = () => false;
  }

  protected override updated(changed: Map<PropertyKey, unknown>): void {
    super.updated(changed);
    // A part that has been removed, such as a row, does not count any more.
    for (const part of this.wrongParts) if (!this.renderRoot.contains(part)) this.wrongParts.delete(part);
    this.judgeParts();
  }

  private hasWrongParts = false;

  private judgeParts(): void {
    const hasWrongParts = this.wrongParts.size > 0;
    if (hasWrongParts === this.hasWrongParts) return;
    this.hasWrongParts = hasWrongParts;
    this.prepareValidation();
    // A field without rules of its own is right once its parts are.
    this._validator ??= () => true;
    void runInputValidation(this, this.localValue, true);
  }

  protected override onBlur(event: Event): void {
    this.hasFocus = false;
    super.onBlur(event);
  }

  private onFocusIn(): void {
    if (this.hasFocus || this.isFixed) return;
    this.hasFocus = true;
    this.onFocus();
  }

  private onFocusOut(event: FocusEvent): void {
    if (this.hasFocus && !this.isAsking && !this.renderRoot.contains(event.relatedTarget as Node | null)) this.onBlur(event);
  }
}
