/**
 * The texts of a record that was translated stand in records of their own, and tokens in their places. A form shows what the
 * author has written, and what he rewrites goes back to where it stands.
 */
import { Injectable, inject } from '@angular/core';
import { type TranslationEntry, languagesOf, translationFinder, translationKeyOf } from '@models/form-definition/translations';
import { FormCreatorService } from './form-creator.service';
import { TranslateService } from './translate.service';

export interface OpenTexts<Fields extends string> {
  /** Instead of the tokens. */
  shown: Partial<Record<Fields, string>>;
  /** Puts the tokens back into the answers, and stores what was rewritten. */
  close(answers: Partial<Record<Fields, unknown>>): Promise<void>;
}

@Injectable({ providedIn: 'root' })
export class StoredTexts {
  private readonly forms = inject(FormCreatorService);
  private readonly translate = inject(TranslateService);

  async open<Fields extends string>(
    record: Partial<Record<Fields, unknown>>,
    fields: readonly Fields[],
  ): Promise<OpenTexts<Fields>> {
    const keys = fields.flatMap((field) => translationKeyOf(record[field]) ?? []);
    const found = keys.length ? (await this.forms.getAllTranslations('inq', 'key', keys)).data : [];
    const find = translationFinder(found);
    const known = fields.flatMap((field) => {
      const text = find(record[field]);
      return text?._id ? [{ field, text, token: record[field] }] : [];
    });
    return {
      shown: Object.fromEntries(known.map(({ field, text }) => [field, text.value])) as Partial<Record<Fields, string>>,
      close: async (answers) => {
        const rewritten = known.filter(({ field, text }) => answers[field] && answers[field] !== text.value);
        const changes = rewritten.map(({ field, text }) => rewrite(text, String(answers[field])));
        if (changes.length) await this.forms.patchAllLanguages(changes);
        // Emptied, it has no text any more.
        for (const { field, token } of known) if (answers[field]) answers[field] = token;
        for (const [at, { text }] of rewritten.entries()) Object.assign(text, changes[at]);
        this.translate.addDynamicLanguage(this.translate.getCurrentLanguage(), rewritten.map(({ text }) => text)); // prettier-ignore
      },
    };
  }
}

/** Languages that say what the author said follow him; translations stay until somebody translates them anew. */
const rewrite = (text: TranslationEntry, value: string) => ({
  _id: text._id,
  value,
  ...Object.fromEntries(languagesOf(text).flatMap((language) => (!text[language] || text[language] === text.value ? [[language, value]] : []))), // prettier-ignore
});
