/** What a translator works on: one form, or a course with all its lessons. */
import type { CreatorDraft } from '@forms/creator/creator-draft';
import type { TranslatedField } from '@forms/creator/translation/zux-form-creator-translate-dialog';
import type { FormDefinition } from '@models/form-definition/definition';
import type { TranslationEntry } from '@models/form-definition/translations';
import { storageForm } from '../definition-store';
import type { FormTexts } from './form-texts';

export interface TranslatedWork {
  /** The form that says the languages. */
  readonly form: Pick<FormDefinition, 'title' | 'type' | 'baseLanguage' | 'languages'> & { active?: boolean };
  readonly isTranslator: boolean;
  /** Whether texts without any translation can be translated here, also by users who may only translate. */
  readonly takesNewTexts: boolean;
  /** The ids by which the client loads the texts again. */
  readonly ids: readonly string[];
  readonly records: readonly TranslationEntry[];
  /** Returns the records of all texts as they are now, in the order of the form. */
  close(): TranslationEntry[];
  /** Lets `change` edit the records, and updates the texts in the form. */
  rewrite(change: (records: readonly TranslationEntry[]) => void): void;
  clear(): void;
  noteChanged(record: TranslationEntry): void;
  /** The parts that the user translates one after the other. Only texts in `known` are included. */
  fields(known: ReadonlySet<TranslationEntry>): TranslatedField[];
  /** Stores new languages, if there are any, and answers those that others have added since the form was read. */
  storeLanguages(languages: readonly string[]): Promise<string[]>;
  /** Says that there is something to save. */
  changed(): void;
  /** Adds a step that the author can undo. */
  commit(): void;
}

/** What the page of the form is told. */
interface FormEvents {
  changed(): void;
  /** The texts have changed: whatever shows them must be drawn again. */
  rewritten(): void;
  storeLanguages: TranslatedWork['storeLanguages'];
}

export class TranslatedForm implements TranslatedWork {
  constructor(
    private readonly draft: CreatorDraft,
    private readonly texts: FormTexts,
    readonly isTranslator: boolean,
    private readonly page: FormEvents,
  ) {}

  get takesNewTexts(): boolean {
    return !this.isTranslator;
  }
  get form(): FormDefinition {
    return this.draft.form;
  }
  get ids(): string[] {
    return this.form._id ? [this.form._id] : [];
  }
  get records(): readonly TranslationEntry[] {
    return this.texts.records;
  }

  close = (): TranslationEntry[] => this.texts.close(storageForm(this.draft));
  clear = (): void => this.texts.clear();
  changed = (): void => this.page.changed();
  commit = (): void => this.draft.commit();
  noteChanged(record: TranslationEntry): void {
    this.texts.changed.add(record);
  }

  rewrite(change: (records: readonly TranslationEntry[]) => void): void {
    this.texts.rewrite(this.form, change);
    this.page.rewritten();
  }

  fields(known: ReadonlySet<TranslationEntry>): TranslatedField[] {
    const questions = this.draft.slides.flatMap(({ items }) => items);
    return questions.map(({ name, title = '' }) => ({ name, title, translations: this.texts.ofField(name).filter((record) => known.has(record)) })); // prettier-ignore
  }

  async storeLanguages(languages: readonly string[]): Promise<string[]> {
    return this.form._id && this.records.some(({ _id }) => _id) ? this.page.storeLanguages(languages) : [];
  }
}
