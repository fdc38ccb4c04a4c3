/** The answers of a form, and what the rules make of them. Whatever changes an answer goes through here. */
import { getFieldValue, getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import type { FormSession } from '@design-system/foundation/helpers/conditions/session-placeholders';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { readSession } from '@design-system/foundation/helpers/host-bridge';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { applyComputedFields } from '../rules/computed-fields';
import { setFieldValue } from '../rules/field-rules';
import { type FieldState, type FormState, type InputReport, formState } from '../rules/form-state';
import type { FormData, FormPage, FormQuestion } from './form-options';

/** What the answers belong to. */
export interface AnsweredForm {
  readonly slides?: FormPage[];
  readonly session?: FormSession;
  readonly suffix: string;
  readonly forceReadonly: boolean;
  readonly isLivePreview: boolean;
  readonly isLesson: boolean;
  readonly lockIndex?: boolean[];
}

const NOTHING: FormState = { fields: new Map(), pages: [], validity: true, invalid: [], progress: 0 };

export class FormAnswers {
  data: FormData = {};
  state: FormState = NOTHING;
  isDirty = false;
  /** Secondary fields that the user has switched on. */
  readonly switchedOn = new Set<string>();
  private readonly reports = new Map<string, InputReport>();
  /** Questions that cannot be asked here never keep a form from being sent: `excuse` alone says which. */
  private readonly excused = new Set<string>();
  /** How often a field's answer was written: its input is drawn again with each time. */
  private readonly revisions = new Map<string, number>();
  /** Answers to questions that others have taken away, part by part. They come back with their question. */
  private readonly putAside = new Map<string, Map<string, unknown>>();

  constructor(private readonly form: AnsweredForm) {}

  open(data: FormData): void {
    this.data = data;
    this.reports.clear();
    this.putAside.clear();
    this.touchAll();
  }

  get questions(): FormQuestion[] {
    return getSlideFields<FormQuestion>(this.form.slides);
  }

  find(name: string): FormQuestion | undefined {
    return this.questions.find((field) => field.name === name);
  }

  stateOf({ name }: FormQuestion): FieldState | undefined {
    return this.state.fields.get(name);
  }

  valueOf(field: FormQuestion): unknown {
    return getFieldValue(field, this.data, this.form.suffix);
  }

  revisionOf({ name }: FormQuestion): number {
    return this.revisions.get(name) ?? 0;
  }

  touch({ name }: Pick<FormQuestion, 'name'>): void {
    this.revisions.set(name, (this.revisions.get(name) ?? 0) + 1);
  }

  touchAll(): void {
    this.questions.forEach((field) => this.touch(field));
  }

  /** An answer may hold those to other questions, such as a to-do its description: these stay. */
  write(field: FormQuestion, value: unknown, suffix = this.form.suffix): void {
    const within = this.questions.filter(({ name }) => name.startsWith(`${field.name}.`));
    const kept = within.map((inner) => [inner, this.valueOf(inner)] as const);
    setFieldValue(field, value, this.data, suffix);
    if (value) for (const [inner, answer] of kept) if (answer !== undefined) setFieldValue(inner, answer, this.data, suffix);
    this.touch(field);
  }

  /** What the input says of its value. Without a verdict the rules judge; false when nothing has changed. */
  report(field: FormQuestion, validity: boolean | null): boolean {
    const { validity: before, required = false } = this.stateOf(field) ?? {};
    if (validity === null && before === true) return false;
    if (validity === null) this.reports.delete(field.name);
    else this.reports.set(field.name, { validity, required });
    return validity !== before;
  }

  /** Runs what may write answers by itself. The inputs' verdicts on those no longer count. */
  watch<Result>(work: () => Result): Result {
    const findChanges = this.follow(this.questions);
    const result = work();
    findChanges();
    return result;
  }

  /** The answer tells whether one of the fields has got another value since. */
  private follow(fields: FormQuestion[]): () => boolean {
    const before = fields.map((field) => this.valueOf(field));
    return () => {
      const changed = fields.filter((field, index) => this.valueOf(field) !== before[index]);
      changed.forEach((field) => this.forget(field));
      return changed.length > 0;
    };
  }

  /** Writes what follows from other answers. The promise tells whether something that was looked up has changed one more. */
  async compute(): Promise<boolean> {
    const { slides, forceReadonly, suffix, session } = this.form;
    const computed = this.questions.filter(({ isComputed, type }) => isComputed || type === FormFieldType.formula);
    if (forceReadonly || !computed.length) return false;
    const lookups = this.watch(() => applyComputedFields(slides, this.data, suffix, session));
    const findChanges = this.follow(computed);
    await lookups;
    return findChanges();
  }

  forget(field: FormQuestion): void {
    this.reports.delete(field.name);
    this.touch(field);
  }

  /** Evaluates all rules. */
  judge(): void {
    this.state = this.evaluate();
  }

  /**
   * After a change: writes what follows from it, and lets answers go and come back with their questions. The promise tells
   * whether something that was looked up has changed one more.
   */
  async applyChange(): Promise<boolean> {
    const before = this.state;
    const moved = new Set<string>();
    const lookups: Promise<boolean>[] = [];
    do {
      lookups.push(this.compute());
      this.judge();
    } while (!this.form.forceReadonly && this.moveAnswers(before, moved));
    return (await Promise.all(lookups)).includes(true);
  }

  /** Its input is unknown here, or what it is about is missing. False when that was known. */
  excuse({ name }: FormQuestion, isExcused = true): boolean {
    if (this.excused.has(name) === isExcused) return false;
    if (isExcused) this.excused.add(name);
    else if (this.excused.delete(name)) this.reports.delete(name);
    this.judge();
    return true;
  }

  isExcused = ({ name }: FormQuestion): boolean => this.excused.has(name);

  private evaluate(): FormState {
    const state = this.applyRules();
    const stuck = state.invalid.filter((name) => this.excused.has(name));
    if (!stuck.length) return state;
    for (const name of stuck) this.reports.set(name, { validity: true, required: Boolean(state.fields.get(name)?.required) });
    return this.applyRules();
  }

  private applyRules(): FormState {
    const { slides, suffix, forceReadonly: readonly, isLivePreview: livePreview, isLesson: lesson, lockIndex } = this.form;
    const { switchedOn, reports } = this;
    return formState({ slides }, this.data, this.form.session ?? readSession(), {
      suffix,
      readonly,
      livePreview,
      lesson,
      switchedOn,
      reports,
      lockIndex,
    });
  }

  /** Each answer moves once for a change: two questions may take each other away. */
  private moveAnswers(before: FormState, moved: Set<string>): boolean {
    const count = moved.size;
    // What was said and is to be done beside an answer belongs to it.
    const parts = this.form.suffix ? [this.form.suffix, '.comments', '.tasks'] : [''];
    for (const field of this.questions) {
      const { name } = field;
      const { ruledOut } = this.stateOf(field) ?? {};
      if (moved.has(name) || field.deleteOnHidden === false || (!ruledOut && !this.putAside.has(name))) continue;
      const isGiven = (part: string): boolean => !isEmptyValue(getFieldValue(field, this.data, part));
      if (ruledOut) {
        const given = parts.filter(isGiven);
        if (before.fields.get(name)?.ruledOut !== false || !given.length) continue;
        this.putAside.set(name, new Map(given.map((part) => [part, getFieldValue(field, this.data, part)])));
        for (const part of given) this.write(field, null, part);
      } else {
        for (const [part, value] of this.putAside.get(name) ?? []) if (!isGiven(part)) this.write(field, value, part);
        this.putAside.delete(name);
      }
      this.reports.delete(name);
      moved.add(name);
    }
    return moved.size > count;
  }
}
