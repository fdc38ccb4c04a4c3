/** The answers of a form, and the state that its rules derive from them. Every change of an answer goes through this class. */
import { getFieldValue, getSlideFields } from '@helpers/conditions/field-value';
import type { FormSession } from '@helpers/conditions/session-placeholders';
import { FormFieldType } from '@helpers/field-types';
import { readSession } from '@helpers/host-bridge';
import { isEmptyValue } from '@helpers/objects';
import { applyComputedFields } from '../rules/computed-fields';
import { setFieldValue } from '../rules/field-rules';
import { type FieldState, type FormState, type InputReport, formState } from '../rules/form-state';
import type { FormData, FormPage, FormQuestion } from './form-options';

/** The parts of the form on which its rules depend. */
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
  /** The names of optional fields that the user has opened. */
  readonly switchedOn = new Set<string>();
  private readonly reports = new Map<string, InputReport>();
  /**
   * The names of questions that cannot be answered here, and so never keep the form from being sent. Only `excuse` changes
   * this list.
   */
  private readonly excused = new Set<string>();
  /** Counts how often the answer of each field was written. Its input is drawn anew with each change. */
  private readonly revisions = new Map<string, number>();
  /** Answers to questions that were hidden by other answers, by their parts. They return together with their question. */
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

  /**
   * Writes an answer, or what belongs to it, such as a comment. Answers to other questions that are stored within it, such as
   * the description of a to-do, are kept.
   */
  write(field: FormQuestion, value: unknown, suffix = this.form.suffix, isByUser = true): void {
    this.isDirty ||= isByUser;
    const within = this.questions.filter(({ name }) => name.startsWith(`${field.name}.`));
    const kept = within.map((inner) => [inner, this.valueOf(inner)] as const);
    setFieldValue(field, value, this.data, suffix);
    if (value) for (const [inner, answer] of kept) if (answer !== undefined) setFieldValue(inner, answer, this.data, suffix);
    this.touch(field);
  }

  /** Stores whether an input considers its answer valid; with null the rules decide. Answers false when nothing has changed. */
  report(field: FormQuestion, validity: boolean | null): boolean {
    const { validity: before, required = false } = this.stateOf(field) ?? {};
    if (validity === null && before === true) return false;
    if (validity === null) this.reports.delete(field.name);
    else this.reports.set(field.name, { validity, required });
    return validity !== before;
  }

  /** Runs code that may change answers. What inputs have reported about the changed answers no longer counts. */
  watch<Result>(work: () => Result): Result {
    const findChanges = this.follow(this.questions);
    const result = work();
    findChanges();
    return result;
  }

  /** Remembers the values of fields. The returned function tells whether one of them has changed since. */
  private follow(fields: FormQuestion[]): () => boolean {
    const before = fields.map((field) => this.valueOf(field));
    return () => {
      const changed = fields.filter((field, index) => this.valueOf(field) !== before[index]);
      changed.forEach((field) => this.forget(field));
      return changed.length > 0;
    };
  }

  /**
   * Writes the answers that are computed from others. Resolves with true when an answer that was looked up elsewhere has
   * changed later.
   */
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

  /** Applies all rules. */
  judge(): void {
    this.state = this.evaluate();
  }

  /**
   * Call this after each change. Writes computed answers, and removes or restores the answers of questions that are hidden
   * or shown again. Resolves with true when an answer that was looked up elsewhere has changed later.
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

  /**
   * Marks a question that cannot be answered here, because its input is unknown or its content is missing. Answers false
   * when nothing has changed.
   */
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

  /**
   * Removes the answers of hidden questions and restores those of visible ones. Each answer moves only once per change,
   * because two questions may hide each other.
   */
  private moveAnswers(before: FormState, moved: Set<string>): boolean {
    const count = moved.size;
    // Comments and tasks belong to an answer, and go with it.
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
        for (const part of given) this.write(field, null, part, false);
      } else {
        for (const [part, value] of this.putAside.get(name) ?? []) if (!isGiven(part)) this.write(field, value, part, false);
        this.putAside.delete(name);
      }
      this.reports.delete(name);
      moved.add(name);
    }
    return moved.size > count;
  }
}
