/** The app that the tenant has built, on the device: its pages for whoever is in, and the forms of its steps. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { keyValueStore } from '@core/platform/key-value-store';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { SessionResolver } from '@core/session/session.resolver';
import { SessionService } from '@core/session/session.service';
import { isForRole } from '@design-system/foundation/helpers/own-apps';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import { is } from '@models/filters';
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

  /** For the next start, which may be without a network. */
  async keepCustomApps(): Promise<void> {
    const { session, owner } = this;
    if (!session.hasWholeApps || this.network.isOffline()) return;
    await keyValueStore.set(KEPT_APPS, { owner, apps: session.customApps } satisfies KeptApps);
    const named = JSON.stringify(session.customApps).matchAll(/"formRef":"([^"]+)"/g);
    const ids = [...new Set(Array.from(named, ([, id]) => id))];
    if (ids.length) await firstValueFrom(this.broker.getAll(this.formsWith(ids)));
  }

  /** After a reload the session knows the names of the pages only. False where nothing brings the rest. */
  async restore(): Promise<boolean> {
    const { session, owner } = this;
    if (session.hasWholeApps) return true;
    const kept = await keyValueStore.get<KeptApps>(KEPT_APPS).catch((error: unknown) => {
      this.log.error('The kept app does not come.', error);
      return null;
    });
    // The session may have come meanwhile, or somebody else.
    if (!session.hasWholeApps && kept?.owner === owner && this.owner === owner) session.customApps = kept.apps;
    if (!session.hasWholeApps) await firstValueFrom(this.resolver.resolve());
    return session.hasWholeApps;
  }

  /** One that is for other roles does not exist. */
  find(id: string): CustomAppPage | undefined {
    const pages = (this.session.customApps as CustomApp[]).flatMap(({ pages: own = [], topPages = [], modalPages = [] }) => [
      ...own,
      ...topPages,
      ...modalPages,
    ]);
    return pages.findLast((page) => page._id === id && this.isForUser(page));
  }

  /** Steps open these, also in the app that is being built. */
  findModal(id: string): CustomAppPage | undefined {
    const { customAppInCreator: built, customApp } = this.session;
    const app = (built ?? customApp) as CustomApp | undefined;
    // Whoever builds it tries what is for others, too.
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
    const filters = [[is('_id', 'inq', ids)]];
    return { collectionName: 'customforms', filters, limit: -1, cacheId: KEPT_FORMS, noCount: true, noOffline: true } as const;
  }

  private isForUser(page: CustomAppPage): boolean {
    return isForRole(page, this.session.user?.['aclRoleRef']);
  }

  private get owner(): string {
    return `${this.session.tenant?._id}/${this.session.userId}`;
  }
}
