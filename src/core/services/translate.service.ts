/** Every text that the client shows, in the user's language. Elements read the same texts by `translateKey`. */
import { Injectable, computed, inject, signal } from '@angular/core';
import { Persist } from '@core/platform/persist';
import { SessionService } from '@core/session/session.service';
import {
  AVAILABLE_LANGUAGES,
  type FormatLocale,
  LANGUAGES,
  dictionaryOf,
  languageOf,
  loadDateLocale,
  standardLanguageTag,
} from '@helpers/locales';
import { translateStoredText } from '@helpers/text';
import {
  type TextParams,
  type Texts,
  addTranslations,
  currentLanguageCode,
  hasText,
  setCurrentLanguage,
  setTranslations,
  translateKey,
} from '@helpers/texts';
import { followUi } from '@helpers/ui-state';
import { LogService } from './log.service';

/** A text of the tenant's own: its key, what was written, and under each language code the text in that language. */
export interface TenantTranslation {
  key: string;
  value?: string;
  [language: string]: unknown;
}

const CHOICE = 'language';

@Injectable({ providedIn: 'root' })
export class TranslateService {
  /** The languages offered at the login: the client has words in them. */
  static readonly availablesLanguage = AVAILABLE_LANGUAGES;
  readonly availablesLanguage = AVAILABLE_LANGUAGES;

  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  @Persist(CHOICE, false, undefined, true) private chosenLanguage!: string | null;
  private readonly textsVersion = signal(0);
  private wantedLanguage = '';
  /** Nobody is signed in, so only the texts of the login are loaded. */
  private isAtLogin = false;
  private rest?: Promise<void>;
  /** The texts that were requested last. The login asks for a user's language while he types, and again once it knows the language. */
  private latest?: { name: string; texts: Promise<Texts> };

  /**
   * Rises with each new text and every few minutes, as texts such as "today" change with the time. For code that only draws
   * texts.
   */
  readonly version = this.textsVersion.asReadonly();
  /** Changes once the texts of another language are there. For code that reads data or builds a form. */
  readonly language = computed(() => {
    this.textsVersion();
    return currentLanguageCode();
  });

  constructor() {
    followUi(['texts'], () => this.textsVersion.update((version) => version + 1));
    addEventListener('storage', ({ key }) => {
      if (key === CHOICE) void this.followOtherTab();
    });
  }

  /** Loads the texts of the first screen. Without them the client starts all the same and shows the keys. */
  async init(): Promise<void> {
    this.isAtLogin = !this.session.token;
    const language = this.chosenLanguage ?? this.session.user?.language ?? navigator.languages.find(isOffered) ?? 'en';
    try {
      await this.setLanguage(language, false);
      // A link may have let somebody in meanwhile: then all texts are on their way.
      await this.rest;
    } catch (error) {
      this.log.forceLog('The texts do not load.', error);
    }
  }

  /**
   * Loads all other texts, when the first screen had only those of the login. Whatever that screen opens waits for them. It
   * never fails.
   */
  loadRest(): Promise<void> {
    if (this.isAtLogin) {
      this.isAtLogin = false;
      this.rest = this.setLanguage(this.wantedLanguage, false)
        .catch(() => this.useSpareTexts())
        .catch((error: unknown) => {
          // The texts are loaded again when they are needed the next time.
          this.isAtLogin = true;
          this.log.error('Only the texts of the login are here.', error);
        });
    }
    return this.rest ?? Promise.resolve();
  }

  /** Loads the English texts as code, when the dictionary can't be loaded or read. */
  async useSpareTexts(): Promise<void> {
    const { default: texts } = await import('../../assets/i18n/en.json', { with: { type: 'json' } });
    setTranslations(texts);
  }

  /** The text of a key, in the language of this user alone; the key itself when it has no text. */
  get(key: string, params?: TextParams): string & { said: true } {
    return translateKey(key, params) as string & { said: true };
  }

  /** Translates a text that is a key or contains keys. Any other text is answered as it is. */
  polyglot(text: string, params?: TextParams): string {
    return hasText(text) ? translateKey(text, params) : translateStoredText(text, params);
  }

  hasKey(key: string): boolean {
    return hasText(key);
  }

  getCurrentLanguage(): string {
    return currentLanguageCode();
  }

  /** The language that the user has chosen, even while its texts can't be loaded. */
  getChosenLanguage(): string {
    return this.chosenLanguage ?? this.getCurrentLanguage();
  }

  /** Notes the language for the next start. `setLanguage` changes it at once. */
  rememberLanguage(language: string): void {
    this.chosenLanguage = clientCode(language);
  }

  /** The locale that writes numbers and dates in the current language. */
  getCurrentFormatLocale(): FormatLocale {
    return languageOf(currentLanguageCode()).format;
  }

  /**
   * Changes to one of the client's languages, or to the one nearest to a browser's language tag. The choice is remembered
   * for the next start, unless `remember` is false. When the texts can't be loaded, the language stays and the promise
   * fails.
   */
  async setLanguage(language: string, remember = true): Promise<void> {
    const code = clientCode(language);
    this.wantedLanguage = code;
    const isPart = this.isAtLogin;
    const [texts] = await Promise.all([this.loadDictionary(code, isPart), loadDateLocale(code)]);
    if (this.wantedLanguage !== code) return;
    if (remember) this.chosenLanguage = code;
    document.documentElement.lang = standardLanguageTag(dictionaryOf(code));
    setCurrentLanguage(code);
    // Skipped when the texts of the login come after the whole dictionary was asked for.
    if (isPart === this.isAtLogin) setTranslations(texts);
  }

  /** Adds the tenant's own texts, which replace the client's. */
  addDynamicLanguage(language: string, translations: TenantTranslation[]): void {
    const byKey = (member: string): Texts =>
      Object.fromEntries(
        translations.map((row) => [row.key, row[member]]).filter(([, text]) => typeof text === 'string' && text),
      ) as Texts;
    const written = byKey('value');
    addTranslations({ ...written, ...byKey(language) }, language, written);
  }

  private loadDictionary(code: string, isPart: boolean): Promise<Texts> {
    if (code === 'key') return Promise.resolve({});
    const name = `${dictionaryOf(code)}${isPart ? '-start' : ''}`;
    if (this.latest?.name === name) return this.latest.texts;
    const asked = { name, texts: fetchDictionary(name) };
    this.latest = asked;
    asked.texts.catch(() => this.latest === asked && (this.latest = undefined));
    return asked.texts;
  }

  /**
   * Takes over the language that the user has chosen in another tab. When its texts can't be loaded, this tab keeps its
   * language until the next start.
   */
  private async followOtherTab(): Promise<void> {
    if (this.chosenLanguage) await this.setLanguage(this.chosenLanguage, false).catch(() => undefined);
  }
}

async function fetchDictionary(name: string): Promise<Texts> {
  const response = await fetch(`./assets/i18n/${name}.json`);
  if (!response.ok) throw new Error(`HTTP error ${response.status}`);
  return (await response.json()) as Texts;
}

const isOffered = (tag: string): boolean => offeredCode(tag) !== undefined;

function offeredCode(tag: string): string | undefined {
  const primary = (name: string): string => name.split('-')[0].toLowerCase();
  return (
    AVAILABLE_LANGUAGES.find((code) => standardLanguageTag(code).toLowerCase() === tag.toLowerCase()) ??
    AVAILABLE_LANGUAGES.find((code) => primary(standardLanguageTag(code)) === primary(tag))
  );
}

function clientCode(language: string): string {
  return Object.hasOwn(LANGUAGES, language) ? language : (offeredCode(language) ?? 'en');
}
