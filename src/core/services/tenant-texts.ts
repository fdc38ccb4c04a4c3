/**
 * The texts that a tenant has written and translated, by the keys that stand for them in records. What the client does not know is
 * asked for here, and nowhere else; what has come stays on the device.
 */
import { Injectable, inject } from '@angular/core';
import { KeptAnswers } from '@core/data/offline/kept-answers';
import { ProceduresService } from '@core/data/procedures.service';
import { inTime } from '@core/platform/in-time';
import { SessionService } from '@core/session/session.service';
import {
  type Texts,
  addTranslations,
  addedIn,
  currentLanguageCode,
  followMissingTexts,
  hasText,
  keysIn,
} from '@design-system/foundation/helpers/texts';
import { firstValueFrom } from 'rxjs';
import { LogService } from './log.service';
import { NetworkService } from './network.service';
import { type TenantTranslation, TranslateService } from './translate.service';

/** Nobody is kept from his work for the sake of some words. In milliseconds. */
const LONGEST_WAIT = 5000;

@Injectable({ providedIn: 'root' })
export class TenantTexts {
  private readonly procedures = inject(ProceduresService);
  private readonly kept = inject(KeptAnswers);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  /** By language and key. Each is asked for once. */
  private readonly asked = new Map<string, Promise<void>>();
  /** Most texts come together, when somebody begins. */
  coming: Promise<unknown> = Promise.resolve();

  constructor() {
    followMissingTexts((keys) => void this.fetch(keys));
  }

  /** Resolves when the texts of all keys within something are here, as far as they can be had soon; it never fails. */
  know(...holders: unknown[]): Promise<void> {
    return inTime(this.fetch(holders.flatMap(keysIn)), LONGEST_WAIT).catch(() => undefined);
  }

  add(rows: TenantTranslation[]): void {
    const language = currentLanguageCode();
    this.translate.addDynamicLanguage(language, rows);
    void this.kept.keeper(nameOf(language))(addedIn(language));
  }

  /** What was here when there was a network. */
  async restore(): Promise<void> {
    const language = currentLanguageCode();
    const [texts, written] = (await this.kept.read<[Texts, Texts]>(nameOf(language))) ?? [{}, {}];
    const [known] = addedIn(language);
    addTranslations({ ...texts, ...known }, language, written);
  }

  private async fetch(keys: readonly string[]): Promise<void> {
    if (!keys.some((key) => !hasText(key))) return;
    await this.coming.catch(() => undefined);
    if (this.network.isOffline()) return;
    const unknown = [...new Set(keys)].filter((key) => !hasText(key));
    const nameIn = (key: string): string => `${this.session.userId}/${currentLanguageCode()}/${key}`;
    const news = unknown.filter((key) => !this.asked.has(nameIn(key)));
    const answer = news.length ? this.ask(news) : undefined;
    for (const key of news) this.asked.set(nameIn(key), answer as Promise<void>);
    await Promise.all(unknown.map((key) => this.asked.get(nameIn(key))));
  }

  private async ask(keys: string[]): Promise<void> {
    try {
      this.add(await firstValueFrom(this.procedures.call('getTexts', { keys })));
    } catch (error) {
      // The next who meets them asks again.
      for (const name of this.asked.keys()) if (keys.some((key) => name.endsWith(`/${key}`))) this.asked.delete(name);
      this.log.error('Some texts do not come.', error);
    }
  }
}

const nameOf = (language: string): string => `texts.${language}`;
