/** What somebody had not saved when the session ended waits on the device, and nobody else can read it. */
import { Injectable, inject } from '@angular/core';
import { decryptValue, encryptValue } from '@core/platform/encrypted-value';
import { KeyValueStore } from '@core/platform/key-value-store';
import { SessionService } from '@core/session/session.service';
import type { CustomApp } from '@models/custom-app.model';

export interface AppDraft {
  app: CustomApp;
  /** As the backend had it; nothing for a new one. */
  stored?: CustomApp;
}

@Injectable({ providedIn: 'root' })
export class AppDrafts {
  private readonly session = inject(SessionService);
  private readonly store = new KeyValueStore('app-drafts');

  /** Whoever is in now. */
  get author(): string {
    return `${this.session.tenant?._id ?? ''}/${this.session.userId ?? ''}/`;
  }

  async keep(author: string, draft: AppDraft): Promise<void> {
    await this.store.set(author + draft.app._id, await encryptValue(draft));
  }

  /** One of them: the others are asked about later. */
  async next(): Promise<AppDraft | undefined> {
    const key = (await this.store.keys()).findLast((name) => name.startsWith(this.author));
    return key ? ((await decryptValue((await this.store.get<string>(key)) ?? '')) as AppDraft) : undefined;
  }

  forget({ app }: AppDraft): Promise<void> {
    return this.store.remove(this.author + app._id);
  }
}
