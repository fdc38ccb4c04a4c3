/**
 * The texts of a form in all languages, while somebody edits the form. Stored forms contain tokens, which are replaced by the texts for
 * editing. Each text gets its own token back, because existing answers refer to it.
 */
import { generateUniqueId } from '@helpers/ids';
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

/** Marks of texts that belong to the whole tenant, whichever form uses them. */
const SHARED = ['isReject', 'isVisitType', 'isPhotoAnnotation', 'isCalendarEventType'] as const;

/** A form with its texts, as they are kept on the device while the editor is closed. */
export interface KeptForm {
  /** A translated form contains tokens here. */
  form: FormDefinition;
  records: TranslationEntry[];
  changed: string[];
  removed: TranslationEntry[];
}

export class FormTexts {
  /** Records without `_id` are new. They are stored together with the form. */
  records: TranslationEntry[] = [];
  /** Texts that the form no longer shows. They lose their translations once the form is saved. */
  removed: TranslationEntry[] = [];
  /** Stored records that were changed, and not saved yet. */
  readonly changed = new Set<TranslationEntry>();
  /** The names of copied questions, with those of their originals. */
  originals: ReadonlyMap<string, string> = new Map();
  /** The record of each text, by the page or field that contains it: the same text may stand elsewhere with another record. */
  private places = new Map<string, Map<unknown, TranslationEntry>>();

  /** Replaces the tokens of the form by texts. `found` are the records of these tokens; those that belong to other forms are copied. */
  open(form: FormDefinition, found: readonly TranslationEntry[]): void {
    // The form was translated before, and now has one language only.
    if (!translationsIn(form, translationFinder(found)).length) return;
    for (const slide of form.slides ?? []) slide._id ??= generateUniqueId();
    const own = new Map(found.map((record) => [record, isOf(form, record) ? record : copyFor(form, record)] as const));
    const find = translationFinder(found);
    this.records = [...own.values()];
    this.remember(form, (text) => own.get(find(text) as TranslationEntry));
    restoreFieldTexts(form, found);
  }

  /** Replaces the form by a later version, which others have saved. Texts that are not stored yet stay. */
  renew(form: FormDefinition, found: readonly TranslationEntry[]): void {
    const { records, places } = this;
    const own = new Map(records.map((record) => [record.key, record]));
    this.open(
      form,
      found.map((record) => own.get(record.key) ?? record),
    );
    this.records = [...new Set([...this.records, ...records])];
    for (const [place, texts] of places) this.places.set(place, new Map([...texts, ...(this.places.get(place) ?? [])]));
  }

  /**
   * Replaces the texts by tokens, and returns their records in the order of the form. New and changed texts get new records, with the
   * translations of an equal text if there is one: in copied questions, that of the original.
   */
  close(form: FormDefinition): TranslationEntry[] {
    const { records, places } = this;
    const byToken = translationFinder(records);
    const byText = new Map(records.map((record) => [record.value, record]));
    const count = records.length;
    const twins: (TranslationEntry | undefined)[] = [];
    const { baseLanguage = '' } = form;
    translateFormContent(form, records, baseLanguage, undefined, (text, holder = {}) => {
      const original = this.originals.get((holder as FormField).name);
      // A text without a record gets the next one.
      twins[records.length] = places.get(`field ${original}`)?.get(text);
      return byToken(text) ?? places.get(placeOf(holder))?.get(text);
    });
    for (const [index, record] of [...records.entries()].slice(count)) {
      const twin = twins[index] ?? byText.get(record.value);
      for (const language of languagesOf(twin)) record[language] ??= twin?.[language];
    }
    this.remember(form, translationFinder(records));
    const { usedTranslations: used } = usedTranslations(records, form);
    const isUsed = new Set(used);
    this.records = records.filter((record) => record._id || isUsed.has(record));
    return used.sort((one, other) => (one.order ?? 0) - (other.order ?? 0));
  }

  /** Lets `change` edit the records, and updates the texts in the form. */
  rewrite(form: FormDefinition, change: (records: readonly TranslationEntry[]) => void): void {
    this.close(form);
    change(this.records);
    this.remember(form, translationFinder(this.records));
    restoreFieldTexts(form, this.records);
  }

  /** Prepares form and texts to be kept on the device. `form` has to be a copy, because its texts are replaced by tokens. */
  keep(form: FormDefinition): KeptForm {
    if (this.records.length) this.close(form);
    const { records, removed } = this;
    return { form, records, removed, changed: [...this.changed].map(({ key }) => key) };
  }

  /** Returns the kept form with its texts. */
  resume({ form, records, changed, removed }: KeptForm): FormDefinition {
    this.clear();
    if (records.length) this.open(form, records);
    this.removed = removed;
    for (const record of this.records) if (changed.includes(record.key)) this.changed.add(record);
    return form;
  }

  /** Removes all translations: the form has one language again. */
  clear(): void {
    this.removed.push(...this.records.filter(({ _id }) => _id));
    this.records = [];
    this.changed.clear();
    this.places = new Map();
  }

  /** The texts of one question. */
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
        // Conditions are left out: they repeat the options of other questions. Options come last, so that they win over an equal heading.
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

/** Readers whose language is not translated see the original text. */
export function fillOtherLanguages(record: TranslationEntry): void {
  for (const language of languagesOf(record)) record[language] ||= record.value;
}

/** The record with the original text in all languages. */
export const withoutTranslations = (record: TranslationEntry): Partial<TranslationEntry> => ({
  _id: record._id,
  ...Object.fromEntries(languagesOf(record).map((language) => [language, record.value])),
});
