/** Saves a form: uploads its new media first, then stores its new texts, then the form. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LogService } from '@core/services/log.service';
import { deepCopy } from '@helpers/objects';
import { onlyOnce, sendMedia } from '@helpers/send-media';
import type { CreatorDraft } from '@forms/creator/creator-draft';
import type { FormDefinition } from '@models/form-definition/definition';
import { pageStorageForm } from '@models/form-definition/normal-form';
import { extractTranslationKeys } from '@models/form-definition/texts';
import { FORM_TEXTS, type TranslationEntry, languagesOf } from '@models/form-definition/translations';
import { scoringStorageForm, withFormerScores } from '@models/form-definition/scorings';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { type FormTexts, fillOtherLanguages, withoutTranslations } from './translations/form-texts';

/** What the form creator can change. The rest of a campaign may have been changed elsewhere since it was opened. */
// prettier-ignore
const EDITED = [
  'slides', 'scoring', 'workflow', 'hasWorkflow', 'group', ...FORM_TEXTS, 'baseLanguage', 'language', 'languages', 'autoRenew',
  'recurrenceType',
];
const EDITED_DATASET = ['type', 'fields'];

@Injectable({ providedIn: 'root' })
export class DefinitionStore {
  private readonly broker = inject(BrokerService);
  private readonly forms = inject(FormCreatorService);
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);

  /** `before` is the form as its author has read it, or has sent it last. Returns what he has sent, and the form as it is stored now. */
  async save(
    collectionName: string,
    draft: CreatorDraft,
    before: FormDefinition,
    texts: FormTexts,
  ): Promise<{ sent: FormDefinition; stored: FormDefinition & EntityBase }> {
    await this.sendMedia(draft.slides);
    // The texts of a new form can only be stored once it is there.
    const known = before._id ? before : await this.forms.saveMissionDescription(collectionName, storageForm(draft));
    const _id = (draft.form._id = String(known._id));
    const form = storageForm(draft);
    if (texts.records.length) await this.saveTexts(form, texts);
    if (draft.mayHaveAnswers) form.scoring = withFormerScores(form.scoring, before.scoring);
    const members = [...EDITED, ...(form.type === 'dataset' ? EDITED_DATASET : [])] as (keyof FormDefinition)[];
    const edited = Object.fromEntries(members.map((name) => [name, form[name]]));
    const stored = await firstValueFrom(this.broker.change<FormDefinition>(collectionName, edited, { ...known, _id }));
    await this.dropTranslations(texts);
    return { sent: form, stored: { ...form, ...stored } };
  }

  /** The records of the texts that a form says by keys, and of others that are its own. */
  async findTexts(form: FormDefinition): Promise<TranslationEntry[]> {
    const read = async (...how: [operator: string, field: string, value: unknown]) =>
      (await this.forms.getAllTranslations(...how)).data;
    const own = form._id ? await read('eq', 'missionDescriptionRef', form._id) : [];
    const known = new Set(own.map(({ key }) => key));
    const others = extractTranslationKeys(form).flatMap(({ key }) => (known.has(key) ? [] : [key]));
    return [...own, ...(others.length ? await read('inq', 'key', others) : [])];
  }

  /**
   * Deletes the translations of texts that the form no longer shows. The texts stay in their own language, because missions, photos and
   * answers still refer to them. If that fails, it does no harm and is tried again with the next save.
   */
  async dropTranslations(texts: FormTexts): Promise<void> {
    if (!texts.removed.length) return;
    try {
      await this.forms.patchAllLanguages(texts.removed.map(withoutTranslations));
      texts.removed = [];
    } catch (error) {
      this.log.error('Texts that no form shows keep their translations.', error);
    }
  }

  /** Uploads the new files of pages or fields. */
  sendMedia(holder: object): Promise<void> {
    return sendMedia(
      holder,
      // Subtitles keep the names of their files, which say the language.
      onlyOnce((medium, isSubtitle) =>
        isSubtitle && medium instanceof File ? this.utils.createSubtitleFiles(medium) : this.broker.uploadData(medium),
      ),
    );
  }

  /** Replaces the texts of the form by tokens, and stores the texts with their translations. */
  async saveTexts(form: FormDefinition, texts: FormTexts): Promise<void> {
    const { _id: missionDescriptionRef, group } = form;
    const used = texts.close(form);
    const added = used.filter(({ _id }) => !_id);
    const changed = used.filter((record) => record._id && (texts.changed.has(record) || !record.missionDescriptionRef));
    for (const record of [...added, ...changed]) Object.assign(record, { missionDescriptionRef, group });
    added.forEach(fillOtherLanguages);
    if (changed.length) await this.forms.patchAllLanguages(changed.map(ownPart));
    texts.changed.clear();
    if (!added.length) return;
    const stored = new Map((await this.forms.saveAllTranslations(added)).map(({ key, _id }) => [key, _id]));
    for (const record of added) record._id = stored.get(record.key);
  }
}

/** A text in its own language. Translators may have written the others since it was read. */
const ownPart = (record: TranslationEntry): Partial<TranslationEntry> => {
  const others = languagesOf(record).filter((language) => language !== record.language);
  return Object.fromEntries(Object.entries(record).filter(([name]) => name !== '_lmt' && !others.includes(name)));
};

/** The form in the shape in which it is stored, but with texts instead of tokens. */
export const storageForm = ({ form, slides, scoring, asStored = (pages) => pages }: CreatorDraft): FormDefinition => ({
  ...deepCopy({ ...form, slides: [], scoring: [] }),
  slides: asStored(pageStorageForm(slides)),
  scoring: scoringStorageForm(scoring),
});
