/**
 * Translates a form or a whole course. Changes of stored texts are stored at once, because translators don't save the form. New texts are
 * stored when the page saves, and lost if it is left before.
 */
import { EventEmitter, Injectable, inject, signal } from '@angular/core';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LogService } from '@core/services/log.service';
import { writeSheets } from '@core/services/spreadsheets';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import { translateStoredText } from '@helpers/text';
import { hasMarkup, words } from '@helpers/words';
import { baseLanguageOf } from '@models/form-definition/normal-form';
import { type TranslationEntry, languagesOf } from '@models/form-definition/translations';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { TextTranslator, isCopied } from './text-translator';
import { changesOfSheet, textSheet } from './text-sheet';
import type { TranslatedWork } from './translated-work';
import { TranslationDialogs } from './translation-dialogs';

/**
 * Keys are language codes. `followed` adds the key `value` when the original text changes, and
 * `store` looks for that key to decide whether the form itself has to be rewritten.
 */
type Texts = Record<string, string>;
export interface TextChange {
  record: TranslationEntry;
  /** The texts by the codes of their languages. */
  texts: Texts;
}

/**
 * Holds the state of the translation view as signals and takes changes from machine translation,
 * dialogs and imported sheets to the records. `open` has to come first, because nearly everything
 * else reads `work`. Changed texts run through `store`, which writes stored records to the server
 * before it touches those in memory, then commits the work if needed and refreshes the list.
 * Choosing languages goes another way: `chooseBase` and `chooseLanguages` change form and records
 * directly. `isWorking` keeps two runs of machine translation from overlapping.
 */
@Injectable()
export class FormTranslations {
  private readonly forms = inject(FormCreatorService);
  private readonly translator = inject(TextTranslator);
  private readonly dialogs = inject(TranslationDialogs);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly translate = inject(TranslateService);
  private readonly sheets = inject(XlsxService);
  private readonly log = inject(LogService);

  readonly baseLanguage = signal('');
  /** The languages into which the form is translated. */
  readonly languages = signal<readonly string[]>([]);
  /** The texts in the order of the form. */
  readonly records = signal<readonly TranslationEntry[]>([]);
  /** Texts whose machine translation has failed. */
  readonly failed = signal<readonly string[]>([]);
  readonly isWorking = signal(false);
  /**
   * Assigned in `open`, not in a constructor, so the getters below throw before that.
   */
  private work!: TranslatedWork;

  /**
   * The base language is the form's own, else the one found by `baseLanguageOf`, else that of the
   * user. The form is not written here, and `records` stays as it was until `refresh`. With base
   * `en`, stored languages `en` and `de` give the list `de`; codes outside TEXT_LANGUAGES are
   * dropped from the signal as well.
   */
  open(work: TranslatedWork): void {
    this.work = work;
    const { form } = work;
    const base = form.baseLanguage ?? baseLanguageOf(form) ?? this.translate.getCurrentLanguage();
    this.baseLanguage.set(base);
    this.languages.set((form.languages ?? []).filter((language) => language !== base && TEXT_LANGUAGES.includes(language)));
  }

  get isTranslator(): boolean {
    return this.work.isTranslator;
  }

  /** The languages of a lesson are those of its course. */
  get isLesson(): boolean {
    return this.form.type === 'lesson';
  }

  get takesNewTexts(): boolean {
    return this.work.takesNewTexts;
  }

  /** Whether texts that are in one language can be translated from here. */
  get canBegin(): boolean {
    return this.takesNewTexts && (!this.isLesson || this.languages().length > 0);
  }

  private get form(): TranslatedWork['form'] {
    return this.work.form;
  }

  /** Shows the texts as they are in the form now. Translators of a campaign only see the stored ones: new texts come from its author. */
  refresh(isBeginning = false): void {
    // A form without records has one language, so the list is emptied and the form is not closed.
    // `begin` passes true to get past this point, as its form may have no records yet.
    if (!this.work.records.length && !isBeginning) return this.records.set([]);
    // Has to precede `close`, where FormTexts reads the base language from the form and would
    // otherwise use an empty string. A language that the form already has is kept.
    this.form.baseLanguage ??= this.baseLanguage();
    const records = this.work.close();
    this.records.set(this.takesNewTexts ? records : records.filter(({ _id }) => _id));
  }

  /** After the form was saved: lists show its title at once, so the client needs the new texts. */
  saved(): void {
    this.translate.addDynamicLanguage(this.translate.getCurrentLanguage(), [...this.work.records]);
    this.refresh();
  }

  // Languages

  chooseBase(language: string): void {
    // Example for a change from `en` to `de`: a record with value `Yes` and `de` `Ja` gets `en`
    // `Yes` and value `Ja`. Without a German text, `de` and value both become `Yes`. The former
    // text must be put away first, because the next statement overwrites `value`. Records without
    // `_id` are not noted as changed, since they are stored whole with the form.
    const { form, work } = this;
    const former = this.baseLanguage();
    if (work.records.length) {
      work.rewrite((records) => {
        for (const record of records) {
          record[former] ||= record.value;
          record.value = (record[language] ||= record.value) as string;
          record.language = language;
          if (record._id) work.noteChanged(record);
        }
      });
    }
    // Follows the rewrite, because closing the form there reads its base language, and texts that
    // get a new record at that moment are still in the former one.
    form.baseLanguage = language;
    // Must be set before `chooseLanguages`, which drops the base language from its list. With `en`
    // as former base and `de`, `fr` as languages, choosing `de` passes `en`, `de`, `fr` and leaves
    // `en`, `fr`. A form without translations keeps an empty list.
    this.baseLanguage.set(language);
    // Its readers keep their texts, which are translations now.
    this.chooseLanguages(this.languages().length ? [former, ...this.languages()] : []);
    work.commit();
  }

  /**
   * Replaces the whole list, unlike `takeLanguages`, which adds to it. The form gets its own
   * array, so that changing one does not change the other. Texts in languages that are dropped
   * stay in their records.
   */
  chooseLanguages(languages: readonly string[]): void {
    const chosen = languages.filter((language) => language !== this.baseLanguage());
    this.languages.set(chosen);
    this.form.languages = [...chosen];
    this.work.changed();
    this.refresh();
  }

  async addLanguages(): Promise<void> {
    const chosen = await this.dialogs.askForLanguages(this.baseLanguage(), this.languages());
    // Passes just the new languages, so existing translations are not requested again. The new
    // ones join the form in `store`, after the texts were stored; if that fails, the form keeps
    // its former list.
    if (!chosen?.languages.length || !(await this.isWanted())) return;
    await this.run(this.records(), chosen.languages, true);
  }

  // Machine translation

  /** Starts to translate the form: asks for the languages if there are none yet. */
  async begin(): Promise<void> {
    if (!this.canBegin) return void this.dialog.toast({ message: 'LANGUAGESOFCOURSE', position: 'top', duration: 3000 });
    if (!this.languages().length) {
      const chosen = await this.dialogs.askForLanguages(this.baseLanguage(), [], !this.isTranslator);
      if (!chosen?.languages.length || !(await this.isWanted())) return;
      // The base language goes first, because `chooseLanguages` filters its list by it.
      if (chosen.baseLanguage !== this.baseLanguage()) this.chooseBase(chosen.baseLanguage);
      this.chooseLanguages(chosen.languages);
    } else if (!(await this.isWanted())) return;
    // The refresh inside `chooseLanguages` leaves the list empty if there are no records yet. This
    // one creates them, and `run` below needs them in `records`.
    this.refresh(true);
    this.work.changed();
    await this.run(this.records(), this.languages());
  }

  async translateNew(): Promise<void> {
    if (await this.isWanted()) await this.run(this.records(), this.languages());
  }

  /** Asks whether the user really wants machine translation: users who fill in the form will read it. */
  private async isWanted(): Promise<boolean> {
    // Other types, such as lessons, are translated without a question. An active mission gets the
    // header CAUTION and the message for active campaigns; a course has the same message whether
    // active or not.
    const { type, active } = this.form;
    if (type !== 'mission' && type !== 'course') return true;
    const kind = type === 'course' ? 'COURSE' : 'CAMPAIGN';
    const question = {
      header: active ? 'CAUTION' : 'BESTPRACTICES',
      message: kind === 'COURSE' ? 'TRANSLATECOURSELINK' : active ? 'TRANSLATEACTIVECAMPAIGNLINK' : 'TRANSLATECAMPAIGNLINK',
      cancelText: 'CANCEL',
      acceptText: `TRANSLATE${kind}`,
      cssClass: 'translate-warning',
    };
    return (await this.dialog.confirm(question)) === true;
  }

  private async run(records: readonly TranslationEntry[], languages: readonly string[], isAdding = false): Promise<void> {
    // A second call while one is running returns without doing anything. The flag is set before
    // the first `await`, so no other call can slip in between.
    if (this.isWorking()) return;
    this.isWorking.set(true);
    this.failed.set([]);
    const progressEvent = new EventEmitter<number>();
    const look = { message: 'TRANSLATINGTEXTS', position: 'top', duration: 0, showBackdrop: false, closable: false };
    const toast = await this.dialog.createToast({ ...look, progressEvent });
    try {
      const { changes, failed } = await this.translator.translateAll({
        records,
        languages,
        from: this.baseLanguage(),
        progress: (percent) => progressEvent.emit(percent),
      });
      // With `isAdding`, the known and new languages are stored together with the texts. Otherwise
      // `undefined` tells `store` to leave the languages of the form alone.
      const isKept = await this.write(changes, isAdding ? [...this.languages(), ...languages] : undefined);
      // If storing failed, `write` has already shown the error, and the list of failed texts stays
      // empty from the start of the run.
      if (isKept) this.failed.set(failed.map(({ value = '' }) => words(value)));
    } finally {
      await toast?.dismiss();
      this.isWorking.set(false);
    }
  }

  // Single texts

  async translateOne(record: TranslationEntry, language: string): Promise<void> {
    return this.utils.attempt(async () => {
      const text = await this.translator.translate(record.value ?? '', this.baseLanguage(), language);
      await this.write([{ record, texts: { [language]: text } }]);
    });
  }

  /** Lets the user edit one text in all languages. */
  async edit(record: TranslationEntry): Promise<void> {
    // The base language has to stay first: index 0 below makes its field required, and read-only
    // for translators. Its text comes from `record.value`, not from the member named by its code.
    const codes = [this.baseLanguage(), ...this.languages()];
    const data = Object.fromEntries(codes.map((code) => [code, code === codes[0] ? record.value : record[code]]));
    const format = hasMarkup(record.value) && { language: 'html' as const };
    const form = {
      data: { ...data },
      options: {
        title: 'TRANSLATION',
        height: 'medium' as const,
        noTenant: true,
        slides: [
          {
            title: 'TRANSLATION',
            items: codes.map((name, index) => ({
              name,
              title: this.translate.get(name.toUpperCase()),
              type: FormFieldType.textarea,
              ...format,
              required: index === 0,
              readonly: index === 0 && this.isTranslator,
            })),
          },
        ],
      },
    };
    const isSaved = await this.formThenSave.open(form, async (given: Texts) => {
      // Blank fields are skipped, so emptying a translation here does not delete it. `data` still
      // holds the texts from the moment of opening, as the dialog was given a copy.
      const texts = Object.fromEntries(
        codes.flatMap((code) => (given[code]?.trim() && given[code] !== data[code] ? [[code, given[code]]] : [])),
      );
      const changed = this.changedIn({ record, texts });
      // Calls `store` instead of `write`, so that a failure rejects this callback rather than
      // ending as a mere false.
      await this.store(changed);
      return changed.length > 0;
    });
    if (isSaved) this.tellSaved();
  }

  /** False if nothing has changed, or it could not be stored. */
  async save(change: TextChange): Promise<boolean> {
    const changed = this.changedIn(change);
    if (!changed.length || !(await this.write(changed))) return false;
    this.tellSaved();
    return true;
  }

  /**
   * Returns a list with one change or none, ready for `store`. A translation equal to the original
   * counts as known only if it is marked as copied. With value `OK` and an unmarked `de` `OK`,
   * entering `OK` for `de` is therefore a change, and `followed` then records that somebody chose
   * it.
   */
  private changedIn({ record, texts }: TextChange): TextChange[] {
    const base = this.baseLanguage();
    const isKnown = (code: string, text: string): boolean =>
      code === base ? text === record.value : text === record[code] && (text !== record.value || isCopied(record, code));
    const changed = Object.entries(texts).filter(([code, text]) => !isKnown(code, text));
    return changed.length ? [{ record, texts: Object.fromEntries(changed) }] : [];
  }

  private tellSaved(): void {
    void this.dialog.toast({
      message: 'TRANSLATIONUPDATESUCCESSFUL',
      icon: 'check',
      position: 'top',
      duration: 2000,
      closable: false,
    });
  }

  /** Asks for the texts of one question after the other, beginning with the given one. */
  async openDialog(name?: string): Promise<void> {
    this.refresh();
    // Without texts or languages there is nothing to show, so machine translation is offered
    // first. The second check ends the method if the user declined or nothing came of it.
    if (!this.records().length || !this.languages().length) {
      if (this.takesNewTexts) await this.begin();
      if (!this.records().length || !this.languages().length) return;
    }
    const { isTranslator, isLesson } = this;
    const fields = this.work.fields(new Set(this.records())).filter(({ translations }) => translations.length);
    if (!fields.length) return;
    // `findIndex` gives -1 for a missing or unknown name, and `Math.max` turns that into 0, the
    // first question. The dialog stores through `save` and `translateOne` while it is open; its
    // result just tells whether a language is to be added.
    const isAdding = await this.dialogs.translateFields({
      fields,
      isTranslator,
      isLesson,
      baseLanguage: this.baseLanguage(),
      translatedLanguages: this.languages(),
      index: Math.max(
        0,
        fields.findIndex((field) => field.name === name),
      ),
      save: (change) => this.save(change),
      translate: (record, language) => this.translateOne(record, language),
    });
    if (!isAdding) return;
    await this.addLanguages();
    // Opens the dialog again at the same question, with the languages as they are now, even if
    // adding was cancelled.
    await this.openDialog(name);
  }

  // All texts

  async exportTexts(type: 'xlsx' | 'csv'): Promise<void> {
    const title = translateStoredText(this.form.title ?? '') || 'texts';
    await writeSheets([textSheet(this.records(), [this.baseLanguage(), ...this.languages()], 'texts')], title, type);
  }

  async importTexts(): Promise<void> {
    const answer = await this.utils.showImportFileForm('translations', 'TRANSLATIONS');
    const file = answer?.data?.document;
    if (!file) return;
    try {
      // Translators may not change the original text, so its code is missing here. The sheet is
      // still read with all languages, and the texts outside `codes` are filtered out afterwards.
      // Changes left without texts are dropped in `store`.
      const codes = [...(this.isTranslator ? [] : [this.baseLanguage()]), ...this.languages()];
      const changes = changesOfSheet(await this.sheets.read(file), this.records(), [this.baseLanguage(), ...this.languages()]);
      const allowed = changes.map(({ record, texts }) => ({
        record,
        texts: Object.fromEntries(Object.entries(texts).filter(([code]) => codes.includes(code))),
      }));
      if (!(await this.write(allowed))) return;
      const message = this.translate.get('TEXTSIMPORTED', { smart_count: changes.length });
      void this.dialog.toast({ message, icon: 'check', position: 'top', duration: 3000, closable: false });
    } catch (error) {
      this.log.error('A sheet of texts was not taken in.', error);
      // The message of an error may be a key of the translated texts, which is then shown.
      // Anything else becomes the general message.
      const { message } = error as Error;
      await this.utils.showResultDialog('ERROR', this.translate.hasKey(message) ? message : 'MAPPINGNOTAVAILABLE', false);
    }
  }

  async removeAll(): Promise<void> {
    const question = {
      header: 'DELETE',
      message: 'DELETEALLTRANSLATIONCONFIRM',
      cancelText: 'CANCEL',
      acceptText: 'ZUVEXAOK',
      cssClass: 'danger',
    };
    if (!(await this.dialog.confirm(question))) return;
    // Clearing comes before `chooseLanguages`, because that ends with a refresh, which would list
    // records that are still there.
    this.work.clear();
    this.failed.set([]);
    this.chooseLanguages([]);
  }

  // Storing

  /** Stores changed texts, and the new languages of the form if given. If that fails, nothing changes and it returns false. */
  private async write(changes: readonly TextChange[], languages?: readonly string[]): Promise<boolean> {
    try {
      await this.store(changes, languages);
      return true;
    } catch (error) {
      await this.utils.showGenericError(error);
      return false;
    }
  }

  /**
   * Adds languages without removing known ones or repeating any. With base `en` and `de` known,
   * taking `en`, `de`, `fr` gives `de`, `fr`.
   */
  takeLanguages(languages: readonly string[]): void {
    const others = languages.filter((language) => language !== this.baseLanguage());
    this.languages.update((known) => [...new Set([...known, ...others])]);
    this.form.languages = [...this.languages()];
  }

  private async store(changes: readonly TextChange[], languages?: readonly string[]): Promise<void> {
    const { work } = this;
    const base = this.baseLanguage();
    // A translation that others have added must not be replaced by the original text.
    if (changes.some(({ texts }) => texts[base] !== undefined)) this.takeLanguages(await work.storeLanguages([]));
    // Computed after the languages of others were taken over, because `followed` overwrites the
    // texts of languages missing from the list.
    const full = changes
      .filter(({ texts }) => Object.keys(texts).length)
      .map(({ record, texts }) => this.followed(record, texts));
    const isRewritten = full.some(({ texts }) => 'value' in texts);
    const stored = full.filter(({ record }) => record._id);
    // The server comes first: if this or `storeLanguages` rejects, the records in memory still
    // have their former texts. Records without `_id` are left out here and reach the server with
    // the form.
    if (stored.length)
      await this.forms.patchAllLanguages(stored.map(({ record, texts, copied }) => ({ _id: record._id, ...texts, copied })));
    const added = languages && [...languages, ...(await work.storeLanguages(languages))];
    const take = (): void => full.forEach(({ record, texts, copied }) => Object.assign(record, texts, { copied }));
    // A new original text also stands in the form, so the records are changed inside `rewrite`,
    // which puts their texts back into the form afterwards. Translations do not appear there, so
    // plain assignment is enough.
    if (isRewritten) work.rewrite(take);
    else take();
    if (added) {
      this.takeLanguages(added);
      void this.dialog.toast({
        message: 'LANGUAGEADDEDSUCCESSFUL',
        icon: 'check',
        position: 'top',
        duration: 2000,
        closable: false,
      });
    }
    // Needed when the original text in the form has changed or some of the changed records are
    // new. Translations of stored records are already on the server.
    if (isRewritten || stored.length < full.length) work.commit();
    this.refresh();
    // Not awaited: the texts are stored by now, and `showEverywhere` catches its own errors, so a
    // failed sync does not make the change look unsaved.
    if (stored.length) void this.showEverywhere();
  }

  /** Languages into which the form is not translated get the original text. An equal text in another one was chosen by somebody. */
  private followed(record: TranslationEntry, texts: Texts): TextChange & { copied: string[] } {
    // Example with base `en`, form language `de` and a record that also has `fr`: changing `en` to
    // `Sure` sets `en`, `fr` and `value` to `Sure` and leaves `de` alone. Given texts are spread
    // after the filled ones, so they win.
    const base = this.baseLanguage();
    const text = texts[base];
    // Compares with the new original if there is one, else with the present one. With value `OK`,
    // a given `de` `OK` adds `en` and `de` to `copied`. Earlier entries stay, and the Set removes
    // duplicates.
    const same = Object.keys(texts).filter((code) => code !== base && texts[code] === (text ?? record.value));
    const copied = [...new Set([...((record['copied'] as string[] | undefined) ?? []), ...(same.length ? [base, ...same] : [])])];
    if (text === undefined) return { record, texts, copied };
    const others = languagesOf(record).filter((language) => language !== base && !this.languages().includes(language));
    const all = { ...Object.fromEntries(others.map((language) => [language, text])), ...texts, value: text };
    return { record, texts: all, copied };
  }

  private async showEverywhere(): Promise<void> {
    try {
      // An empty `ids` is passed on as null, not as an empty list.
      await this.utils.syncTranslations(true, null, false, this.work.ids.length ? [...this.work.ids] : null);
    } catch (error) {
      this.log.error('The client shows older texts.', error);
    }
  }
}
