/** A course with all its lessons, which are translated together. Each of them has its own texts, and is saved on its own. */
import type { TranslatedField } from '@forms/creator/translation/zux-form-creator-translate-dialog';
import { deepCopy } from '@helpers/objects';
import { generateUniqueId } from '@helpers/ids';
import type { FormDefinition } from '@models/form-definition/definition';
import type { TranslationEntry } from '@models/form-definition/translations';
import type { Plan } from '@models/plan.model';
import { FormTexts, type KeptForm } from './form-texts';
import type { TranslatedWork } from './translated-work';

export interface CoursePart {
  /** The form with texts instead of tokens. */
  readonly form: FormDefinition;
  /** The form as it is stored. */
  before: FormDefinition;
  readonly texts: FormTexts;
}

/** What is kept on the device until the editor is opened again. */
export interface KeptCourse {
  form: Pick<FormDefinition, 'baseLanguage' | 'languages'>;
  parts: (KeptForm & Pick<CoursePart, 'before'>)[];
}

const pagesOf = (sections: NonNullable<Plan['sections']>) =>
  sections.map((section) => ({ _id: section.uid, title: section.title, items: [] }));

/** The course itself, as a form whose pages are the sections. */
export const formOfPlan = (plan: Plan): FormDefinition => {
  const { _id, _lmt, title, description, sections = [], group, baseLanguage, languages } = plan;
  return { _id, _lmt, title, text: description, group, baseLanguage, languages, slides: pagesOf(sections) };
};

/** Takes over what others have saved since the part was read. */
export function renewPart(part: CoursePart, stored: FormDefinition, found: readonly TranslationEntry[]): void {
  for (const slide of stored.slides ?? []) slide._id ??= generateUniqueId();
  part.before = deepCopy(stored);
  part.texts.renew(stored, found);
  Object.assign(part.form, stored);
}

function partOf(stored: FormDefinition, found: readonly TranslationEntry[]): CoursePart {
  const form = deepCopy(stored);
  for (const slide of form.slides ?? []) slide._id ??= generateUniqueId();
  const before = deepCopy(form);
  const texts = new FormTexts();
  if (found.length) texts.open(form, found);
  return { form, before, texts };
}

export class TranslatedCourse implements TranslatedWork {
  readonly form: TranslatedWork['form'];
  readonly course: CoursePart;
  readonly lessons: readonly CoursePart[];
  readonly takesNewTexts = true;

  /** `textsOf` finds the records of the tokens in a form. */
  constructor(
    plan: Plan,
    lessons: readonly FormDefinition[],
    textsOf: (form: FormDefinition) => TranslationEntry[],
    readonly isTranslator: boolean,
    private readonly page: { changed(): void; storeLanguages: TranslatedWork['storeLanguages'] },
  ) {
    const own = formOfPlan(plan);
    this.course = partOf(own, textsOf(own));
    this.lessons = lessons.map((lesson) => partOf(lesson, textsOf(lesson)));
    // If the course itself is not translated yet, but a lesson is, the language of that lesson counts.
    const first = this.course.texts.records.length ? undefined : this.lessons.find(({ texts }) => texts.records.length);
    this.form = {
      title: plan.title,
      type: 'course',
      active: plan.isActive !== false,
      baseLanguage: first?.form.baseLanguage ?? plan.baseLanguage,
      languages: [...new Set([own, ...lessons].flatMap(({ languages }) => languages ?? []))],
    };
  }

  get parts(): CoursePart[] {
    return [this.course, ...this.lessons];
  }
  get ids(): string[] {
    return this.parts.flatMap(({ form }) => form._id ?? []);
  }
  get records(): readonly TranslationEntry[] {
    return this.parts.flatMap(({ texts }) => texts.records);
  }

  close(): TranslationEntry[] {
    return this.parts.flatMap((part) => {
      const records = part.texts.close({ ...deepCopy(part.form), baseLanguage: this.form.baseLanguage });
      for (const record of records) if (!record._id) record.location = this.placeOf(part, record);
      return records;
    });
  }

  rewrite(change: (records: readonly TranslationEntry[]) => void): void {
    const { baseLanguage } = this.form;
    for (const { form, texts } of this.parts) {
      if (texts.records.length) texts.rewrite(Object.assign(form, { baseLanguage }), change);
    }
  }

  clear(): void {
    for (const { form, texts } of this.parts) {
      texts.clear();
      form.languages = [];
    }
  }

  noteChanged(record: TranslationEntry): void {
    this.parts.find(({ texts }) => texts.records.includes(record))?.texts.changed.add(record);
  }

  /** First the title and other own texts of each lesson, then those of its questions. */
  fields(known: ReadonlySet<TranslationEntry>): TranslatedField[] {
    return this.parts.flatMap(({ form, texts }) => {
      const ofQuestions = (form.slides ?? [])
        .flatMap(({ items }) => items)
        .map(({ name, title = '' }) => ({ name: `${form._id}/${name}`, title, translations: texts.ofField(name) }));
      const taken = new Set(ofQuestions.flatMap(({ translations }) => translations));
      const own = {
        name: form._id ?? '',
        title: form.title ?? '',
        translations: texts.records.filter((record) => !taken.has(record)),
      };
      return [own, ...ofQuestions].map((field) => ({
        ...field,
        translations: field.translations.filter((record) => known.has(record)),
      }));
    });
  }

  keep(): KeptCourse {
    const { baseLanguage, languages } = this.form;
    const parts = this.parts.map(({ form, texts, before }) => ({ ...texts.keep({ ...deepCopy(form), baseLanguage }), before }));
    return { form: { baseLanguage, languages }, parts };
  }

  /** Lessons that were added meanwhile stay as they are stored. */
  resume({ form, parts }: KeptCourse): void {
    Object.assign(this.form, form);
    for (const part of this.parts) {
      const kept = parts.find((other) => other.form._id === part.form._id);
      if (kept) Object.assign(part.form, part.texts.resume(kept));
      if (kept) part.before = kept.before;
    }
  }

  storeLanguages = (languages: readonly string[]): Promise<string[]> => this.page.storeLanguages(languages);
  changed = (): void => this.page.changed();
  /** The editor of courses cannot undo steps. */
  commit = (): void => this.page.changed();

  private placeOf(part: CoursePart, { location, type }: TranslationEntry): string | undefined {
    const isOwn = location === 'campaign' || location === 'course' || location === 'lesson';
    if (part !== this.course) return isOwn ? 'lesson' : location;
    return isOwn ? 'course' : type === 'title' ? 'section' : location;
  }
}
