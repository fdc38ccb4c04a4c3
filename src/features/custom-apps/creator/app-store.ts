/** Saves a custom app: uploads its new pictures first, then stores what has changed. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { changedValues, isDeepEqual } from '@helpers/objects';
import { onlyOnce, sendMedia } from '@helpers/send-media';
import type { CustomApp } from '@models/custom-app.model';
import type { CustomModel } from '@models/custom-model.model';
import { is } from '@models/filters';
import type { MissionDescription } from '@models/mission-description.model';
import { toggleArchiveCollectionName } from '@models/registry/collection-names';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { PAGE_LISTS, allPagesOf, copyOfApp } from './app-edits';

/** Thrown when pictures could not be uploaded, with the titles of their tiles. */
export class NotSent extends Error {
  constructor(
    readonly titles: string[],
    readonly reason: unknown,
  ) {
    super('Not all pictures are sent');
  }
}

@Injectable({ providedIn: 'root' })
export class AppStore {
  private readonly broker = inject(BrokerService);
  private readonly datasets = inject(CustomModelsService);
  private readonly authentication = inject(AuthenticationService);
  private readonly utils = inject(UtilsService);

  /** Uploads the pictures and puts their addresses into the app. Pictures that were uploaded by an earlier try are not uploaded again. */
  async sendPictures(app: CustomApp): Promise<void> {
    const send = onlyOnce((medium) => this.broker.uploadData(medium));
    const { title = '', ...own } = app;
    for (const list of PAGE_LISTS) delete own[list];
    const parts: { title?: string; holder: object }[] = [
      { title, holder: own },
      ...allPagesOf(app).flatMap(({ tiles = [] }) => tiles.map((tile) => ({ title: tile.title || tile.type, holder: tile }))),
    ];
    const sent = await Promise.allSettled(parts.map(({ holder }) => sendMedia(holder, send)));
    Object.assign(app, own);
    const failed = sent.flatMap((outcome, at) => (outcome.status === 'rejected' ? [{ ...outcome, ...parts[at] }] : []));
    if (failed.length) throw new NotSent([...new Set(failed.map((part) => part.title ?? ''))], failed[0].reason);
  }

  /**
   * The app as it is stored now; null when it was deleted. Its date does not tell whether it has changed, as the backend silently puts
   * renamed choices of datasets into it.
   */
  readStored({ _id }: CustomApp): Promise<CustomApp | null> {
    return firstValueFrom(this.broker.getById<CustomApp>('customapps', _id, ['*']));
  }

  /** Returns the app as it is stored now. Without `before` the app is new. */
  async save(app: CustomApp, before?: CustomApp): Promise<CustomApp> {
    const names = Object.keys({ ...before, ...app }) as (keyof CustomApp)[];
    const changes = before ? changedValues(app, before, names) : app;
    const saving = before
      ? this.broker.patch<EntityBase>('customapps', { ...(changes as object), _id: app._id })
      : this.broker.upsert<EntityBase>('customapps', app as EntityBase, null, false, true);
    const stored = { ...app, ...((await firstValueFrom(saving)) as Partial<CustomApp>) };
    // Lists of pages that have not changed stay the same objects, so that they are not drawn again.
    for (const list of PAGE_LISTS) if (isDeepEqual(stored[list], app[list])) stored[list] = app[list];
    return stored;
  }

  /** Copies a template with its forms and datasets. These are stored at once, because the author may try steps that need them. */
  async copy(template: CustomApp): Promise<CustomApp> {
    const ofTemplate = <Part>(collectionName: string): Promise<Part[]> => {
      const filters = [[is('customAppRef', 'eq', template._id)]];
      return firstValueFrom(
        this.broker.getAll<Part>({ collectionName, filters, fields: ['*'], include: [], limit: -1, noCount: true }),
      );
    };
    const [forms, datasets] = await Promise.all([
      ofTemplate<MissionDescription>('customforms'),
      ofTemplate<CustomModel>('custommodels'),
    ]);
    const copy = copyOfApp({ app: template, forms, datasets });
    try {
      for (const dataset of copy.datasets) {
        await firstValueFrom(this.broker.upsert('custommodels', dataset, null, false, true));
        await this.datasets.registerModelForClient(dataset);
      }
      for (const form of copy.forms) await firstValueFrom(this.broker.upsert('customforms', form, null, false, true));
    } catch (error) {
      await this.discard(copy.app).catch(() => undefined);
      throw error;
    }
    return copy.app;
  }

  /**
   * Deletes the forms and datasets of an app that was never saved: nobody would find them. The backend knows whether it was: its answer
   * may have been lost.
   */
  async discard({ _id: customAppRef }: CustomApp): Promise<void> {
    const places = ['customapps', toggleArchiveCollectionName('customapps')];
    const found = places.map((name) => firstValueFrom(this.broker.getById(name, customAppRef, ['_id'])));
    if ((await Promise.all(found)).some(Boolean)) return;
    const deletions = ['customforms', 'custommodels'].map((name) => this.broker.deleteAll(name, { where: { customAppRef } }));
    await Promise.all(deletions.map((deletion) => firstValueFrom(deletion)));
  }

  /** Makes the client use the saved app: its menus, colours and steps. */
  async announce(): Promise<void> {
    await firstValueFrom(this.authentication.getCurrentSession());
    this.utils.customAppChanged$.emit();
  }
}
