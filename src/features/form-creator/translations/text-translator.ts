/** Translates the texts of a form by machine. */
import { Injectable, inject } from '@angular/core';
import { RequestService } from '@core/data/request.service';
import { MachineTranslation } from '@core/services/machine-translation';
import { type TranslationEntry, translationTextFilter } from '@models/form-definition/translations';
import { firstValueFrom } from 'rxjs';

const AT_ONCE = 8;

export interface TranslationRun {
  records: readonly TranslationEntry[];
  from: string;
  languages: readonly string[];
  /** From 0 to 100. */
  progress?(percent: number): void;
}

export interface TranslationResult {
  /** The new translations. The records themselves are not changed. */
  changes: { record: TranslationEntry; texts: Record<string, string> }[];
  /** Texts that still lack a language. */
  failed: TranslationEntry[];
}

/** Whether somebody has chosen the original text for this language, as for names. Otherwise an equal text still has to be translated. */
export const isCopied = ({ copied }: TranslationEntry, language: string): boolean =>
  Array.isArray(copied) && copied.includes(language);

const isMissing = (record: TranslationEntry, language: string): boolean =>
  !record[language] || (record[language] === record.value && !isCopied(record, language));

@Injectable({ providedIn: 'root' })
export class TextTranslator {
  private readonly requests = inject(RequestService);

  async translate(text: string, from: string, to: string): Promise<string> {
    const answer = await firstValueFrom(MachineTranslation.get(translationTextFilter(text), from, to, this.requests));
    return translationTextFilter(answer, false);
  }

  /** Translates texts into the languages that they lack. Existing translations stay. */
  async translateAll({ records, from, languages, progress }: TranslationRun): Promise<TranslationResult> {
    const jobs = records.flatMap((record) =>
      languages.filter((language) => isMissing(record, language)).map((language) => ({ record, language })),
    );
    const translated = new Map<TranslationEntry, Record<string, string>>();
    const failed = new Set<TranslationEntry>();
    const waiting = jobs.values();
    let done = 0;
    const work = async (): Promise<void> => {
      for (const { record, language } of waiting) {
        try {
          const text = await this.translate(record.value ?? '', from, language);
          translated.set(record, { ...translated.get(record), [language]: text });
        } catch {
          failed.add(record);
        }
        progress?.((++done / jobs.length) * 100);
      }
    };
    await Promise.all(Array.from({ length: AT_ONCE }, work));
    return { changes: [...translated].map(([record, texts]) => ({ record, texts })), failed: [...failed] };
  }
}
