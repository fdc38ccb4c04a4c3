/** Keeps unsaved work on the device when the session ends. Nobody but its author can read it. */
import { Injectable, inject } from '@angular/core';
import { decryptValue, encryptValue } from '@core/platform/encrypted-value';
import { KeyValueStore } from '@core/platform/key-value-store';
import { tellOnlyInMemory } from '@core/platform/page-memory';
import { ConfigService } from '@core/services/config.service';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';

/** The place for one piece of work of the present user. */
export interface WorkPlace<Work> {
  keep(work: Work): Promise<void>;
  find(): Promise<Work | undefined>;
  /** Asks the user whether he wants to continue with the work, and answers it if he does. */
  resume(header: string, title?: string): Promise<Work | undefined>;
  /** Deletes the work. When the user has closed the question without an answer, it stays, and he is asked again later. */
  forget(): Promise<void>;
}

@Injectable({ providedIn: 'root' })
export class KeptWork {
  private readonly session = inject(SessionService);
  private readonly config = inject(ConfigService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly store = new KeyValueStore('kept-work');

  /** The place for a piece of work. `name` begins with its kind, such as "apps/". */
  at<Work>(name: string): WorkPlace<Work> {
    const { store } = this;
    const key = this.author + name;
    let isUndecided = false;
    const find = async (): Promise<Work | undefined> => {
      const kept = await store.get<string>(key);
      return kept ? ((await decryptValue(kept)) as Work) : undefined;
    };
    const forget = async (): Promise<void> => {
      if (!isUndecided) await store.remove(key).catch((error: unknown) => this.log.error('Kept work stays.', error));
    };
    return {
      find,
      forget,
      keep: async (work) => {
        if (!(await store.keep(key, await encryptValue(work)))) tellOnlyInMemory();
      },
      resume: async (header, title) => {
        const work = await find().catch((error: unknown) => this.log.error('Kept work cannot be read.', error));
        if (!work) return undefined;
        const isWanted = await this.isWanted(header, title);
        isUndecided = isWanted === null;
        if (isWanted) return work;
        await forget();
        return undefined;
      },
    };
  }

  async names(kind: string): Promise<string[]> {
    const { author } = this;
    const keys = await this.store.keys();
    return keys.filter((key) => key.startsWith(author + kind)).map((key) => key.slice(author.length));
  }

  /** Asks whether the user wants to continue with kept work; null when he closes the question. */
  async isWanted(header: string, title = ''): Promise<boolean | null> {
    const message = [this.translate.get('KEPTWORKFOUND', { title: this.translate.get(title) })];
    return this.dialog.confirm({ header, message, cssClass: 'saves' });
  }

  private get author(): string {
    return `${this.session.tenant?._id ?? ''}/${this.config.ownerOfWork}/`;
  }
}
