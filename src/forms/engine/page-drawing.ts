/**
 * How much of each page is drawn. Many fields come in steps: those in view at once, the others with the next frames. What
 * once stands stays, hidden when its question goes, as fields hold uploads, recordings and half-typed texts.
 */
import { isAppOffline } from '@design-system/foundation/helpers/host-bridge';
import { isMissing, loadInputs } from './element-code';
import { isButton } from './form-chrome';
import type { FormPage, FormQuestion } from './form-options';
import { tagOf } from './render-field';
import type { ZuxFormDynamic } from './zux-form-dynamic';

const FIRST = 15;
const WITH_EACH_FRAME = 8;

/** A field with what tells it apart on its page: names may repeat. */
export interface DrawnField {
  key: string;
  field: FormQuestion;
}

export class PageDrawing {
  /** By the number of the page. */
  private readonly drawn = new Map<number, Set<string>>();
  private frame?: number;

  constructor(private readonly form: ZuxFormDynamic) {}

  /**
   * Resolves when the inputs of a page can be drawn: false when the code of one did not arrive, and something can be done about
   * it. Without a network it is enough that the question itself says so.
   */
  async load(page: FormPage): Promise<boolean> {
    const items = page.items.filter((field) => !isButton(field));
    const tags = new Set(items.map(tagOf));
    if (items.some(({ allowTask }) => allowTask)) tags.add('zux-form-task');
    const isWhole = await loadInputs(tags);
    for (const field of items) if (isMissing(tagOf(field))) this.form.answers.excuse(field);
    return isWhole || isAppOffline();
  }

  /** The fields of a page that stand, hidden ones included. */
  fieldsOf(number: number): DrawnField[] {
    const keys = this.keysOn(number);
    return this.allOf(number).filter(({ key }) => keys.has(key));
  }

  private keysOn(number: number): Set<string> {
    const keys = this.drawn.get(number) ?? new Set<string>();
    this.drawn.set(number, keys);
    return keys;
  }

  private allOf(number: number): DrawnField[] {
    const counts = new Map<string, number>();
    return (this.form.slides?.[number]?.items ?? []).map((field) => {
      const count = counts.get(field.name) ?? 0;
      counts.set(field.name, count + 1);
      return { key: `${field.name} ${count}`, field };
    });
  }

  /** Takes up more fields of the pages that are in view, as many as a frame has time for. */
  takeUp(numbers: Iterable<number>): void {
    for (const number of numbers) {
      const keys = this.keysOn(number);
      const isNew = !keys.size;
      if (this.frame !== undefined && !isNew) continue;
      let room = this.form.isPdf ? Infinity : isNew ? FIRST : WITH_EACH_FRAME;
      for (const { key, field } of this.allOf(number)) {
        if (keys.has(key) || !this.form.answers.stateOf(field)?.visible || this.isFolded(field)) continue;
        if (room-- > 0) keys.add(key);
        else {
          this.goOn();
          break;
        }
      }
    }
  }

  private isFolded({ fold }: FormQuestion): boolean {
    return fold !== undefined && !this.form.openFolds.has(fold);
  }

  private goOn(): void {
    this.frame ??= requestAnimationFrame(() => {
      this.frame = undefined;
      this.form.requestUpdate();
    });
  }

  /** Draws up to a field that somebody asks for. */
  async drawUpTo(number: number, name: string): Promise<void> {
    const all = this.allOf(number);
    const end = all.findIndex(({ field }) => field.name === name) + 1;
    for (const { key, field } of all.slice(0, end)) if (this.form.answers.stateOf(field)?.visible) this.keysOn(number).add(key);
    this.form.requestUpdate();
    await this.form.updateComplete;
  }

  /** Out of the page there are no frames. */
  stop(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    this.frame = undefined;
  }
}
