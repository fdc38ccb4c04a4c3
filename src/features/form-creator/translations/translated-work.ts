/** What somebody translates: one form, or a course with all its lessons. */
import type { FormCreatorService } from '@core/services/form-creator.service';
import type { CreatorDraft } from '@forms/creator/creator-draft';
import type { TranslatedField } from '@forms/creator/translation/zux-form-creator-translate-dialog';
import type { FormDefinition } from '@models/form-definition/definition';
import type { TranslationEntry } from '@models/form-definition/translations';
import { storageForm } from '../definition-store';
import type { FormTexts } from './form-texts';

export interface TranslatedWork {
  /** It names the languages. */
  readonly form: Pick<FormDefinition, 'title' | 'type' | 'baseLanguage' | 'languages'> & { active?: boolean };
  readonly isTranslator: boolean;
  /** Whoever only translates may begin with texts that nobody has translated yet. */
  readonly takesNewTexts: boolean;
  /** By which the client asks for its texts anew. */
  readonly ids: readonly string[];
  readonly records: readonly TranslationEntry[];
  /** The records of all texts as they are now, in the order of the form. */
  close(): TranslationEntry[];
  /** Lets `change` rewrite records. The form then says what they say. */
  rewrite(change: (records: readonly TranslationEntry[]) => void): void;
  clear(): void;
  noteChanged(record: TranslationEntry): void;
  /** What is translated one after the other, as far as `known` has its texts. */
  fields(known: ReadonlySet<TranslationEntry>): TranslatedField[];
  storeLanguages(languages: string[]): Promise<void>;
  /** There is something to save. */
  changed(): void;
  /** A step that can be taken back. */
  commit(): void;
}

/** What the page of a form hears. */
interface FormEvents {
  changed(): void;
  /** Its texts are others: what shows them begins anew. */
  rewritten(): void;
  /** The stored form differs from now on. */
  stored(form: FormDefinition): void;
}

export class TranslatedForm implements TranslatedWork {
  constructor(
    private readonly draft: CreatorDraft,
    private readonly texts: FormTexts,
    readonly isTranslator: boolean,
    private readonly store: { collectionName: string; forms: FormCreatorService },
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

  async storeLanguages(languages: string[]): Promise<void> {
    const { _id } = this.form;
    if (!_id || !this.records.some((record) => record._id)) return;
    this.page.stored(await this.store.forms.patchMissionDescription(this.store.collectionName, _id, { languages }));
  }
}
