/**
 * How much of each page is drawn. Long pages come in steps: the fields in view at once, the others with the next frames.
 * What once stands stays, as fields hold uploads, recordings and half-typed texts.
 */
import { loadInputs } from './element-code';
import type { FormPage, FormQuestion } from './form-options';
import { tagOf } from './render-field';
import type { ZuxFormDynamic } from './zux-form-dynamic';

const FIRST = 15;
const WITH_EACH_FRAME = 8;

export class PageDrawing {
  /** How many fields of a page may be drawn, hidden ones included. */
  private readonly limits = new WeakMap<FormPage, number>();
  private frame?: number;

  constructor(private readonly form: ZuxFormDynamic) {}

  /** Resolves when the inputs of a page can be drawn. */
  async load({ items }: FormPage): Promise<void> {
    const tags = new Set(items.map(tagOf));
    if (items.some(({ allowTask }) => allowTask)) tags.add('zux-form-task');
    await loadInputs(tags);
  }

  /** The fields of a page that are to be drawn now. */
  fieldsOf(page: FormPage): FormQuestion[] {
    if (this.form.isPdf) return page.items.filter(this.isVisible);
    const limit = this.limits.get(page) ?? this.countOn(page, 0, FIRST);
    this.limits.set(page, limit);
    return page.items.slice(0, limit).filter(this.isVisible);
  }

  private readonly isVisible = (field: FormQuestion): boolean => this.form.answers.stateOf(field)?.visible ?? false;

  /** Counts on until so many more visible fields are in. */
  private countOn({ items }: FormPage, from: number, more: number): number {
    let left = more;
    for (const [index, field] of items.entries()) {
      if (index < from) continue;
      if (left === 0) return index;
      if (this.isVisible(field)) left--;
    }
    return items.length;
  }

  /** Draws on while a page in view is not complete. */
  goOn(pages: FormPage[]): void {
    if (this.frame !== undefined || this.form.isPdf) return;
    const page = pages.find((candidate) => (this.limits.get(candidate) ?? 0) < candidate.items.length);
    if (!page) return;
    this.frame = requestAnimationFrame(() => {
      this.frame = undefined;
      this.limits.set(page, this.countOn(page, this.limits.get(page) ?? 0, WITH_EACH_FRAME));
      this.form.requestUpdate();
    });
  }

  /** Draws up to a field that somebody asks for. */
  async drawUpTo(page: FormPage, name: string): Promise<void> {
    const needed = page.items.findIndex((field) => field.name === name) + 1;
    if ((this.limits.get(page) ?? 0) < needed) this.limits.set(page, needed);
    this.form.requestUpdate();
    await this.form.updateComplete;
  }

  stop(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    this.frame = undefined;
  }
}
