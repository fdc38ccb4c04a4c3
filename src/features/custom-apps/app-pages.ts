/** The custom app of the tenant on this device: the pages that the user may see, and the forms that its steps open. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { keyValueStore } from '@core/platform/key-value-store';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { SessionResolver } from '@core/session/session.resolver';
import { SessionService } from '@core/session/session.service';
import { isForRole } from '@helpers/own-apps';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import { oneOf } from '@models/filters';
import type { FormDefinition } from '@models/form-definition/definition';
import { firstValueFrom } from 'rxjs';

const KEPT_APPS = 'customapps';
const KEPT_FORMS = 'customapps.forms';

interface KeptApps {
  owner: string;
  apps: EntityBase[];
}

@Injectable({ providedIn: 'root' })
export class AppPages {
  private readonly session = inject(SessionService);
  private readonly resolver = inject(SessionResolver);
  private readonly network = inject(NetworkService);
  private readonly broker = inject(BrokerService);
  private readonly log = inject(LogService);

  /** Keeps the custom apps on the device for the next start, which may be offline. */
  async keepCustomApps(): Promise<void> {
    const { session, owner } = this;
    if (!session.hasWholeApps || this.network.isOffline()) return;
    await keyValueStore.set(KEPT_APPS, { owner, apps: session.customApps } satisfies KeptApps);
    const named = JSON.stringify(session.customApps).matchAll(/"formRef":"([^"]+)"/g);
    const ids = [...new Set(Array.from(named, ([, id]) => id))];
    if (ids.length) await firstValueFrom(this.broker.getAll(this.formsWith(ids)));
  }

  /** Loads the pages of the custom apps: after a reload the session only has their names. False if neither device nor backend has them. */
  async restore(): Promise<boolean> {
    const { session, owner } = this;
    if (session.hasWholeApps) return true;
    const kept = await keyValueStore.get<KeptApps>(KEPT_APPS).catch((error: unknown) => {
      this.log.error('The kept app does not come.', error);
      return null;
    });
    // Meanwhile the session may have got the apps, or another user may have signed in.
    if (!session.hasWholeApps && kept?.owner === owner && this.owner === owner) session.customApps = kept.apps;
    if (!session.hasWholeApps) await firstValueFrom(this.resolver.resolve());
    return session.hasWholeApps;
  }

  /** A page that is for other roles is not found. */
  find(id: string): CustomAppPage | undefined {
    const pages = (this.session.customApps as CustomApp[]).flatMap(({ pages: own = [], topPages = [], modalPages = [] }) => [
      ...own,
      ...topPages,
      ...modalPages,
    ]);
    return pages.findLast((page) => page._id === id && this.isForUser(page));
  }

  /** The pages that steps open over the current one, also those of an app that its author is just trying in the creator. */
  findModal(id: string): CustomAppPage | undefined {
    const { customAppInCreator: built, customApp } = this.session;
    const app = (built ?? customApp) as CustomApp | undefined;
    // The author of an app also sees pages that are for other roles.
    return app?.modalPages?.find((page) => page._id === id && (built || this.isForUser(page)));
  }

  async formOf(id: string): Promise<FormDefinition | undefined> {
    if (!this.network.isOffline()) {
      return ((await firstValueFrom(this.broker.getById('customforms', id))) as FormDefinition | null) ?? undefined;
    }
    const forms = await firstValueFrom(this.broker.getAll<FormDefinition>(this.formsWith([id])));
    return forms.find(({ _id }) => _id === id);
  }

  private formsWith(ids: string[]) {
    const filters = [[oneOf('_id', ids)]];
    return {
      collectionName: 'customforms',
      filters,
      limit: -1,
      cacheId: KEPT_FORMS,
      noCount: true,
      noOffline: true,
      orNone: true,
    } as const;
  }

  private isForUser(page: CustomAppPage): boolean {
    return isForRole(page, this.session.user?.['aclRoleRef']);
  }

  private get owner(): string {
    return `${this.session.tenant?._id}/${this.session.userId}`;
  }
}
