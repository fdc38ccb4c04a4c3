/**
 * Texts that the tenant has written and translated. Records hold only their keys. This service asks the backend for texts
 * that the client lacks, and keeps them on the device.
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
  forgetTranslations,
  hasText,
  keysIn,
} from '@helpers/texts';
import { firstValueFrom } from 'rxjs';
import { LogService } from './log.service';
import { NetworkService } from './network.service';
import { type TenantTranslation, TranslateService } from './translate.service';

type Kept = [texts: Texts, written: Texts, complete?: [upTo: string, owner: string]];

/** Milliseconds after which pages go on without the texts. */
const LONGEST_WAIT = 5000;

@Injectable({ providedIn: 'root' })
export class TenantTexts {
  private readonly procedures = inject(ProceduresService);
  private readonly kept = inject(KeptAnswers);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  /** Requests by user, language and key, so that each text is asked for once. */
  private readonly asked = new Map<string, Promise<void>>();
  /** The request that fetches most texts at the start. Single texts are asked for only after it. */
  coming: Promise<unknown> = Promise.resolve();
  /** For each language: all texts that were changed until `upTo` are here, as far as the user `owner` may read them. */
  private readonly complete = new Map<string, [upTo: string, owner: string]>();

  constructor() {
    followMissingTexts((keys) => void this.fetch(keys));
  }

  /** Resolves when the texts for all keys in these records are here, or after a few seconds without them. It never fails. */
  know(...holders: unknown[]): Promise<void> {
    return inTime(this.fetch(holders.flatMap(keysIn)), LONGEST_WAIT).catch(() => undefined);
  }

  /**
   * Adds texts. With `upTo`, all texts that were changed until then are here now. If the company has deleted its own word for
   * something, the client's word returns.
   */
  add(rows: TenantTranslation[], upTo?: string): void {
    const language = currentLanguageCode();
    if (upTo !== undefined) {
      this.complete.set(language, [upTo, this.owner]);
      forgetTranslations(new Set(rows.map(({ key }) => key)));
    }
    this.translate.addDynamicLanguage(language, rows);
    void this.kept.keeper(nameOf(language))([...addedIn(language), this.complete.get(language)] satisfies Kept);
  }

  /**
   * Loads the texts that were kept on the device. Answers the time until which they are complete for this user; undefined when
   * they are not.
   */
  async restore(): Promise<string | undefined> {
    const language = currentLanguageCode();
    const [texts, written, complete] = (await this.kept.read<Kept>(nameOf(language))) ?? [{}, {}];
    const [known] = addedIn(language);
    addTranslations({ ...texts, ...known }, language, written);
    if (complete?.[1] !== this.owner) return undefined;
    this.complete.set(language, complete);
    return complete[0];
  }

  private get owner(): string {
    return `${this.session.tenant?._id}/${this.session.userId}`;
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
      // The texts are asked for again when they are needed the next time.
      for (const name of this.asked.keys()) if (keys.some((key) => name.endsWith(`/${key}`))) this.asked.delete(name);
      this.log.error('Some texts do not come.', error);
    }
  }
}

const nameOf = (language: string): string => `texts.${language}`;
