/** Opens the dialog that asks for languages, or for the texts of one question after the other. */
import { Injectable } from '@angular/core';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import '@forms/creator/translation/zux-form-creator-translate-dialog';
import type {
  ChangedTranslation,
  ChosenLanguages,
  TranslatedField,
  TranslationWish,
} from '@forms/creator/translation/zux-form-creator-translate-dialog';
import type { TranslationEntry } from '@models/form-definition/translations';

/**
 * What `translateFields` takes. `save` and `translate` are called back while the dialog is open,
 * and the other members are copied onto the element as properties.
 */
interface FieldTranslation {
  fields: readonly TranslatedField[];
  index: number;
  isTranslator: boolean;
  isLesson: boolean;
  baseLanguage: string;
  translatedLanguages: readonly string[];
  save(change: { record: TranslationEntry; texts: Record<string, string> }): Promise<unknown>;
  translate(record: TranslationEntry, language: string): Promise<unknown>;
}

/**
 * Each member is optional, because a dismissed dialog may bring no data, and `present` then
 * answers an empty object.
 */
interface DialogResult extends Partial<ChosenLanguages> {
  addNewLanguage?: boolean;
}

@Injectable({ providedIn: 'root' })
export class TranslationDialogs {
  /** Returns nothing if the user chooses no language. With `isInitial` he also chooses the language of the original. */
  async askForLanguages(baseLanguage: string, known: readonly string[], isInitial = false): Promise<ChosenLanguages | undefined> {
    // The base falls back to the one passed in, so a dialog that answers only `languages` leaves
    // the language of the original as it was.
    const { languages, baseLanguage: chosen = baseLanguage } = await this.present({
      mode: isInitial ? 'createInitial' : 'create',
      baseLanguage,
      translatedLanguages: known,
      allLanguages: TEXT_LANGUAGES,
    });
    return languages && { languages, baseLanguage: chosen };
  }

  /** Returns true if the user wants to add a language first. */
  async translateFields({ save, translate, ...properties }: FieldTranslation): Promise<boolean> {
    const { addNewLanguage = false } = await this.present(properties, (dialog) => {
      dialog.addEventListener('translationUpdated', ({ detail }: CustomEventInit<ChangedTranslation>) => {
        // The promise is put on the event's own detail while the event is still being dispatched,
        // so the sender can wait for the saving as soon as dispatch returns.
        if (detail) detail.saving = save({ record: detail.updatedTranslation, texts: detail.texts });
      });
      dialog.addEventListener('translateValue', async ({ detail }: CustomEventInit<TranslationWish>) => {
        if (detail) await translate(detail.translation, detail.targetLanguage);
        // Comes after the awaited translation, because an earlier redraw could not show the new
        // text.
        await dialog.forceUpdateTranslations();
      });
    });
    return addNewLanguage;
  }

  private async present(
    properties: object,
    follow?: (dialog: HTMLElementTagNameMap['zux-form-creator-translate-dialog']) => void,
  ): Promise<DialogResult> {
    const dialog = Object.assign(document.createElement('zux-form-creator-translate-dialog'), properties);
    // Listeners are attached before the dialog is shown, so that none of its events is missed.
    follow?.(dialog);
    // `translateFields` passes no mode, so in that case the size depends on the mode that the
    // element starts with.
    const size = dialog.mode === 'edit' ? { width: 896, height: 'medium' } : { width: 576, height: 'small' };
    // prettier-ignore
    const outcome = await presentModal<DialogResult | null>(
      dialog, size, 'visible-overflow responsive', 'fadeEnterAnimation', 'fadeLeaveAnimation', true,
    );
    return outcome?.data ?? {};
  }
}
