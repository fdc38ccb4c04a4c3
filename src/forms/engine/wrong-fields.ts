/** Marks the answers that keep a form from being sent, and scrolls to the first of them. */
import { translateKey } from '@helpers/texts';
import type { FormQuestion } from './form-options';
import type { ZuxFormDynamic } from './zux-form-dynamic';

/** How many fields are marked within one frame, as marking takes time. Those on the screen come first. */
const MARKED_AT_ONCE = 10;
/**
 * Milliseconds to wait before a field is marked. The message moves everything below it, which must not happen while a finger
 * is pressing there.
 */
const PRESS = 150;

export class WrongFields {
  /** The names of the marked fields. */
  readonly marked = new Set<string>();
  /** The names of the fields that were invalid when the user last tried to send the form. */
  failed: readonly string[] = [];
  /** The invalid field that the user is filling in. It is only marked when he leaves it. */
  private later?: FormQuestion;
  private marking = 0;

  constructor(private readonly form: ZuxFormDynamic) {}

  async lead(isRefused: boolean): Promise<void> {
    const invalid = this.form.answers.state.invalid;
    if (!invalid.length) return;
    if (isRefused) {
      this.failed = [...invalid];
      void this.tell(invalid.length);
    }
    let first = this.firstOf(this.form.pages.shown);
    if (!first && isRefused) {
      const page = this.form.slides?.findIndex((_, number) => this.firstOf(number)) ?? -1;
      if (page < 0) return;
      await this.form.goToSlide(page, true);
      first = this.firstOf(this.form.pages.shown);
    }
    if (first) {
      const element = await this.form.drawField(first);
      await this.form.scrolling.toField(element, true);
    }
    this.highlight();
  }

  private firstOf(page: number): FormQuestion | undefined {
    const { fields, pages } = this.form.answers.state;
    if (pages[page]?.hidden) return undefined;
    return this.form.slides?.[page]?.items.find(({ name }) => fields.get(name)?.validity === false);
  }

  private async tell(count: number): Promise<void> {
    const { presentToast } = await import('@design-system/foundation/overlays/presenters');
    await presentToast({
      message: translateKey(count === 1 ? 'INVALIDFIELD' : 'INVALIDFIELDS', { n: count }),
      duration: 2000,
      // At the bottom it would cover the button with which the user goes on.
      position: 'top',
      icon: 'rejected',
      cssClass: 'danger header',
      closable: true,
    });
  }

  /** Marks all invalid fields, and removes the mark from all others. */
  highlight(): void {
    const { invalid } = this.form.answers.state;
    for (const name of this.failed) if (!invalid.includes(name)) this.unmark(name);
    const seen = this.form.inputElements.filter(({ el }) => el.getBoundingClientRect().bottom > 0).map(({ name }) => name);
    const isWrong = new Set(invalid);
    const waiting = [...new Set([...seen.filter((name) => isWrong.has(name)), ...invalid])];
    cancelAnimationFrame(this.marking);
    const markSome = (): void => {
      for (const name of waiting.splice(0, MARKED_AT_ONCE)) this.marked.add(name);
      this.form.requestUpdate();
      if (waiting.length) this.marking = requestAnimationFrame(markSome);
    };
    markSome();
  }

  /** Marks or unmarks a field. While the user is still typing in it, a new mark waits. */
  judge(field: FormQuestion, isGood: boolean, isBeingFilled: boolean): void {
    if (this.later === field) this.later = undefined;
    if (isGood) this.unmark(field.name);
    else if (isBeingFilled && !this.marked.has(field.name)) this.later = field;
    else this.mark(field);
  }

  /** Called when the user has left a field. */
  leave(field: FormQuestion): void {
    if (this.later !== field) return;
    this.later = undefined;
    this.mark(field);
  }

  private mark(field: FormQuestion): void {
    setTimeout(() => {
      if (this.marked.has(field.name) || this.form.answers.stateOf(field)?.validity !== false) return;
      this.marked.add(field.name);
      this.form.requestUpdate();
    }, PRESS);
  }

  private unmark(name: string): void {
    if (this.marked.delete(name)) this.form.requestUpdate();
  }
}
