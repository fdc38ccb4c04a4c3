/**
 * Texts of a record that was translated are stored in records of their own; the record itself holds tokens. This shows the
 * author's texts in a form, and saves what he changes to those records.
 */
import { Injectable, inject } from '@angular/core';
import { type TranslationEntry, languagesOf, translationFinder, translationKeyOf } from '@models/form-definition/translations';
import { FormCreatorService } from './form-creator.service';
import { TranslateService } from './translate.service';

export interface OpenTexts<Fields extends string> {
  /** The texts that the form shows in place of the tokens. */
  shown: Partial<Record<Fields, string>>;
  /** Puts the tokens back into the answers and saves the changed texts. */
  close(answers: Partial<Record<Fields, unknown>>): Promise<void>;
}

@Injectable({ providedIn: 'root' })
export class StoredTexts {
  private readonly forms = inject(FormCreatorService);
  private readonly translate = inject(TranslateService);

  async open<Fields extends string>(
    record: Partial<Record<Fields | '_id', unknown>>,
    fields: readonly Fields[],
  ): Promise<OpenTexts<Fields>> {
    const keys = fields.flatMap((field) => translationKeyOf(record[field]) ?? []);
    const found = keys.length ? (await this.forms.getAllTranslations('inq', 'key', keys)).data : [];
    const find = translationFinder(found);
    const known = fields.flatMap((field) => {
      const text = find(record[field]);
      return text?._id ? [{ field, text, token: record[field] }] : [];
    });
    // A mission repeats the title of its campaign. A change of it there concerns only this mission.
    const isOwn = ({ missionDescriptionRef: form }: TranslationEntry): boolean => !form || !record._id || form === record._id;
    return {
      shown: Object.fromEntries(known.map(({ field, text }) => [field, text.value])) as Partial<Record<Fields, string>>,
      close: async (answers) => {
        // A field that was emptied loses its token, too.
        const kept = known.filter(({ field, text }) => answers[field] && (answers[field] === text.value || isOwn(text)));
        const rewritten = kept.filter(({ field, text }) => answers[field] !== text.value);
        const mark = `${this.translate.get('ZUVEXACOPY')}: `;
        const changes = rewritten.map(({ field, text }) => rewrite(text, String(answers[field]), mark));
        if (changes.length) await this.forms.patchAllLanguages(changes);
        for (const { field, token } of kept) answers[field] = token;
        for (const [at, { text }] of rewritten.entries()) Object.assign(text, changes[at]);
        this.translate.addDynamicLanguage(this.translate.getCurrentLanguage(), rewritten.map(({ text }) => text)); // prettier-ignore
      },
    };
  }
}

/**
 * The new text of a changed entry. Languages with the same text as the original get the new one, and so do those in which the
 * title of a copy still says that it is one; real translations stay until somebody changes them.
 */
function rewrite(text: TranslationEntry, value: string, mark: string) {
  const isNewIn = (language: string): boolean => {
    const former = text[language];
    return !former || former === text.value || String(former).startsWith(mark);
  };
  const languages = languagesOf(text).filter(isNewIn);
  return { _id: text._id, value, ...Object.fromEntries(languages.map((language) => [language, value])) };
}
