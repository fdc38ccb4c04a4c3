/**
 * Decides which fields of a page are drawn. Long pages are drawn in steps: first the fields on the screen, then more with
 * each frame. A field that has been drawn stays in the document, even when its question is hidden, because it may hold
 * uploads, recordings or half-typed texts.
 */
import { isAppOffline } from '@helpers/host-bridge';
import { untilLoaded } from '@helpers/next-try';
import { isMissing, loadInputs } from './element-code';
import { isButton } from './form-chrome';
import type { FormPage, FormQuestion } from './form-options';
import { tagOf } from './render-field';
import type { ZuxFormDynamic } from './zux-form-dynamic';

const FIRST = 15;
const WITH_EACH_FRAME = 8;

/** A field with a key that is unique on its page, as names may occur twice. */
export interface DrawnField {
  key: string;
  field: FormQuestion;
}

export class PageDrawing {
  /** The keys of the drawn fields, by the index of their page. */
  private readonly drawn = new Map<number, Set<string>>();
  private frame?: number;

  constructor(private readonly form: ZuxFormDynamic) {}

  /**
   * Loads the code of a page's inputs. Answers false when some code is missing and loading it again may help. Without a
   * network it answers true, because the questions themselves then say what is missing.
   */
  async load(page: FormPage): Promise<boolean> {
    const items = page.items.filter((field) => !isButton(field));
    const tags = new Set(items.map(tagOf));
    if (items.some(({ allowTask }) => allowTask)) tags.add('zux-form-task');
    const isWhole = await loadInputs(tags);
    if (!isWhole) void this.loadLater(tags);
    for (const field of items) if (isMissing(tagOf(field))) this.form.answers.excuse(field);
    return isWhole || isAppOffline();
  }

  /** Questions whose code did not load without a network appear once it does, while their form is open. */
  private async loadLater(tags: Set<string>): Promise<void> {
    await untilLoaded(async () => {
      if (this.form.isConnected && !(await loadInputs(tags))) throw new Error('Some questions are not on this device yet.');
    });
    this.form.requestUpdate();
  }

  /** The drawn fields of a page, including hidden ones. */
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

  /** Adds fields to the opened pages, as many as can be drawn within one frame. */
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

  /** Draws all fields up to the given one at once. */
  async drawUpTo(number: number, name: string): Promise<void> {
    const all = this.allOf(number);
    const end = all.findIndex(({ field }) => field.name === name) + 1;
    for (const { key, field } of all.slice(0, end)) if (this.form.answers.stateOf(field)?.visible) this.keysOn(number).add(key);
    this.form.requestUpdate();
    await this.form.updateComplete;
  }

  /** Stops drawing when the form is removed from the document. */
  stop(): void {
    if (this.frame !== undefined) cancelAnimationFrame(this.frame);
    this.frame = undefined;
  }
}
