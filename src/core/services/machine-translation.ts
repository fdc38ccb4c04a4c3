/** Texts in other languages, made by the translation service that the backend asks. */
import type { Injector } from '@angular/core';
import { RequestService } from '@core/data/request.service';
import { AVAILABLE_LANGUAGES } from '@helpers/locales';
import { type Observable, firstValueFrom, forkJoin, map, of } from 'rxjs';

export interface TranslatedText {
  language: string;
  value: string;
}

/** The translation service's codes for languages for which the client uses others. */
const PROVIDER_CODES: Partial<Record<string, string>> = {
  us: 'en',
  ca: 'en',
  zhs: 'zh-CN',
  zht: 'zh-TW',
  zhk: 'zh-TW',
  ua: 'uk',
  kr: 'ko',
  cz: 'cs',
  gr: 'el',
  br: 'pt',
};

export class MachineTranslation {
  static get(text: string, source: string, target: string, rq: Pick<RequestService, 'post'>): Observable<string> {
    const [sourceLang, targetLang] = [source, target].map(MachineTranslation.fixLanguage);
    if (sourceLang === targetLang) return of(text);
    const body = { query: text, sourceLang, targetLang };
    return rq
      .post<string | null>({ url: 'businesslogic/translate', partialUrl: true, body })
      .pipe(map((answer) => MachineTranslation.decodeHtmlEntity(typeof answer === 'string' && answer ? answer : text)));
  }

  /** Translates a text into all languages. When one of them fails, all fail. */
  static getAll(
    text: string,
    source: string,
    rq: Pick<RequestService, 'post'>,
    languages: readonly string[] = AVAILABLE_LANGUAGES,
  ): Observable<TranslatedText[]> {
    const targets = languages.filter((language) => language !== source);
    if (!targets.length) return of([]);
    return forkJoin(
      targets.map((language) =>
        MachineTranslation.get(text, source, language, rq).pipe(map((value) => ({ language, value: value || text }))),
      ),
    );
  }

  static fixLanguage = (code: string): string => PROVIDER_CODES[code] ?? code;

  /** Replaces codes such as "&#39;", with which the service writes some characters. The result is plain text, not markup. */
  static decodeHtmlEntity = (text: string): string =>
    text.replace(/&#(\d+);/g, (reference, code) => {
      const point = Number(code);
      return point <= 0x10ffff ? String.fromCodePoint(point) : reference;
    });
}

/** A text of the tenant: `value` in the `language` it was written in, and a member for each language. */
export interface TranslationRecord {
  language?: string;
  value?: string;
  [language: string]: unknown;
}

/** Translates a tenant's text into the languages that it lacks. Existing translations stay. */
export async function autoTranslateRecord(record: TranslationRecord, _ignored: unknown, injector: Injector): Promise<void> {
  const source = record.language;
  const text = source && ((record[source] || record.value) as string | undefined);
  if (!source || !text) return;
  record[source] ||= text;
  const missing = AVAILABLE_LANGUAGES.filter((language) => !record[language]);
  const rq = injector.get(RequestService);
  const translated = await firstValueFrom(MachineTranslation.getAll(text, source, rq, missing));
  // Scripts without capital letters look the same in both cases.
  const isCapitals = text === text.toUpperCase() && text !== text.toLowerCase();
  for (const { language, value } of translated) record[language] ||= isCapitals ? value.toUpperCase() : value;
}
