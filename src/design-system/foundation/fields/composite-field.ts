/**
 * The base of fields that are made of several inputs. Outside they are one field: the events of the inner ones stay
 * within, the focus is reported when it comes and when it goes, not while it moves inside.
 */
import { runInputValidation } from './form-input-helpers';
import { ZuxField } from './zux-field';

const INNER_EVENTS = [
  'inputChanged',
  'inputFocused',
  'inputBlurred',
  'validityChanged',
  'enterPressed',
  'tabPressed',
  'iconClicked',
  'checkboxClicked',
];
/** A field, a form, or what holds forms. */
type Part = Element & { finishInput?(): Promise<void>; finishInputs?(): Promise<void> };

const FOCUSABLE = 'input, textarea, button, [tabindex], [contenteditable]';

export abstract class ZuxCompositeField<Value = unknown> extends ZuxField<Value> {
  private hasFocus = false;
  /** Inner fields that hold something wrong: with them the whole is wrong. */
  private readonly wrongParts = new Set<Node>();

  override get inputElement(): HTMLElement | null {
    const elements = this.renderRoot?.querySelectorAll<HTMLElement>('*') ?? [];
    return Array.from(elements).find((element) => element instanceof ZuxField || element.matches(FOCUSABLE)) ?? null;
  }

  /** What the inner ones hold back is part of the whole. */
  override async finishInput(): Promise<void> {
    const parts = this.renderRoot?.querySelectorAll<Part>('*') ?? [];
    await Promise.all(Array.from(parts, (part) => part.finishInput?.() ?? part.finishInputs?.()));
    await super.finishInput();
  }

  /** Reports a new whole value with these parts in it. The old one stays as it was, so that a dialog can be cancelled. */
  protected change(parts: Partial<Value>): Promise<void> {
    return this.setValue({ ...(this.localValue as Value), ...parts });
  }

  protected override createRenderRoot(): HTMLElement | DocumentFragment {
    const root = super.createRenderRoot();
    for (const name of INNER_EVENTS) root.addEventListener(name, (event) => event.stopPropagation());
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
    // A part that has gone, such as a row, is not wrong any more.
    for (const part of this.wrongParts) if (!this.renderRoot.contains(part)) this.wrongParts.delete(part);
    this.judgeParts();
  }

  private hasWrongParts = false;

  private judgeParts(): void {
    const hasWrongParts = this.wrongParts.size > 0;
    if (hasWrongParts === this.hasWrongParts) return;
    this.hasWrongParts = hasWrongParts;
    this.prepareValidation();
    // Without rules of its own it has nothing else to be judged by.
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
