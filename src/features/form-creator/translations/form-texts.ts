/**
 * The texts of a form in its languages, while somebody works on it. The form holds the texts themselves then; stored, it holds
 * their tokens. Each text gets its own token back, because the answers that were given know it.
 */
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import type { FormDefinition, FormField, FormSlide } from '@models/form-definition/definition';
import { translateFormContent } from '@models/form-definition/texts';
import {
  type FindTranslation,
  type TranslationEntry,
  FORM_TEXTS,
  copyTranslationWithNewKey,
  languagesOf,
  restoreFieldTexts,
  translationFinder,
  translationsIn,
  usedTranslations,
} from '@models/form-definition/translations';

/** Texts to choose from belong to the whole tenant, whichever form shows them. */
const SHARED = ['isReject', 'isVisitType', 'isPhotoAnnotation', 'isCalendarEventType'] as const;

/** A form with its texts, while its editor is closed. */
export interface KeptForm {
  /** With its tokens, where it is translated. */
  form: FormDefinition;
  records: TranslationEntry[];
  changed: string[];
  removed: TranslationEntry[];
}

export class FormTexts {
  /** Those without `_id` are stored together with the form. */
  records: TranslationEntry[] = [];
  /** They lose their translations once the form that no longer shows them is stored. */
  removed: TranslationEntry[] = [];
  /** Stored ones that differ from what is stored, until the form is stored, too. */
  readonly changed = new Set<TranslationEntry>();
  /** The record of each text, by the place where it stands: other places may say the same. */
  private places = new Map<string, Map<unknown, TranslationEntry>>();

  /** `found` are the records of the tokens in the form, which become texts. Those of other forms are copied. */
  open(form: FormDefinition, found: readonly TranslationEntry[]): void {
    // It was translated once, and is in one language again.
    if (!translationsIn(form, translationFinder(found)).length) return;
    for (const slide of form.slides ?? []) slide._id ??= generateUniqueId();
    const own = new Map(found.map((record) => [record, isOf(form, record) ? record : copyFor(form, record)] as const));
    const find = translationFinder(found);
    this.records = [...own.values()];
    this.remember(form, (text) => own.get(find(text) as TranslationEntry));
    restoreFieldTexts(form, found);
  }

  /**
   * Puts tokens into the places of the texts and answers their records in the order of the form. What is new or was rewritten
   * gets a record, with the translations of another text that says the same.
   */
  close(form: FormDefinition): TranslationEntry[] {
    const { records, places } = this;
    const byToken = translationFinder(records);
    const byText = new Map(records.map((record) => [record.value, record]));
    const count = records.length;
    const { baseLanguage = '' } = form;
    translateFormContent(
      form,
      records,
      baseLanguage,
      undefined,
      (text, holder) => byToken(text) ?? places.get(placeOf(holder))?.get(text),
    );
    for (const record of records.slice(count)) {
      const twin = byText.get(record.value);
      for (const language of languagesOf(twin)) record[language] ??= twin?.[language];
    }
    this.remember(form, translationFinder(records));
    const { usedTranslations: used } = usedTranslations(records, form);
    const isUsed = new Set(used);
    this.records = records.filter((record) => record._id || isUsed.has(record));
    return used.sort((one, other) => (one.order ?? 0) - (other.order ?? 0));
  }

  /** Lets `change` rewrite records. Wherever the form says what they said, it then says what they say. */
  rewrite(form: FormDefinition, change: (records: readonly TranslationEntry[]) => void): void {
    this.close(form);
    change(this.records);
    this.remember(form, translationFinder(this.records));
    restoreFieldTexts(form, this.records);
  }

  /** `form` is a copy, which loses its texts. */
  keep(form: FormDefinition): KeptForm {
    if (this.records.length) this.close(form);
    const { records, removed } = this;
    return { form, records, removed, changed: [...this.changed].map(({ key }) => key) };
  }

  /** Answers the form with its texts. */
  resume({ form, records, changed, removed }: KeptForm): FormDefinition {
    this.clear();
    if (records.length) this.open(form, records);
    this.removed = removed;
    for (const record of this.records) if (changed.includes(record.key)) this.changed.add(record);
    return form;
  }

  /** The form is in one language again. */
  clear(): void {
    this.removed.push(...this.records.filter(({ _id }) => _id));
    this.records = [];
    this.changed.clear();
    this.places = new Map();
  }

  /** The texts of a question. */
  ofField(name: string): TranslationEntry[] {
    const records = new Set(this.places.get(`field ${name}`)?.values());
    return [...records].sort((one, other) => (one.order ?? 0) - (other.order ?? 0));
  }

  private remember(form: FormDefinition, find: FindTranslation): void {
    this.places = new Map();
    const { slides = [], scoring = [] } = form;
    const add = (holder: object, ...members: unknown[]): void => {
      const place = placeOf(holder);
      const known = this.places.get(place) ?? new Map<unknown, TranslationEntry>();
      for (const record of translationsIn(members, find)) known.set(record.value, record);
      this.places.set(place, known);
    };
    add(form, ...FORM_TEXTS.map((name) => form[name]));
    for (const each of scoring) add(each, each.title, each['description']);
    for (const slide of slides) {
      add(slide, slide.title, slide.description);
      for (const field of slide.items ?? []) {
        // Conditions repeat the options of other questions. An answer knows its option, not the heading that says the same.
        const { condition: _, parentConditions: __, title: heading, description, ...others } = field;
        add(field, heading, description, others);
      }
    }
  }
}

function placeOf(holder: object = {}): string {
  if ('items' in holder) return `page ${(holder as FormSlide)._id}`;
  if ('slides' in holder) return 'form';
  return 'selectedFields' in holder || !('name' in holder) ? 'scoring' : `field ${(holder as FormField).name}`;
}

const isOf = ({ _id }: FormDefinition, record: TranslationEntry): boolean =>
  record.missionDescriptionRef ? record.missionDescriptionRef === _id : !SHARED.some((use) => record[use]);

function copyFor({ baseLanguage = '' }: FormDefinition, record: TranslationEntry): TranslationEntry {
  const { missionDescriptionRef: _, ...copy } = copyTranslationWithNewKey(record, baseLanguage);
  for (const use of SHARED) delete copy[use];
  return copy as TranslationEntry;
}

/** Whoever reads the form in a language into which nobody has translated it reads what was written. */
export function fillOtherLanguages(record: TranslationEntry): void {
  for (const language of languagesOf(record)) record[language] ||= record.value;
}

/** In all languages what was written. */
export const withoutTranslations = (record: TranslationEntry): Partial<TranslationEntry> => ({
  _id: record._id,
  ...Object.fromEntries(languagesOf(record).map((language) => [language, record.value])),
});
