/** New folders and files. What could not be sent is offered again, alone; the rest is stored. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BoxService } from '@core/data/box.service';
import { BrokerService } from '@core/data/broker.service';
import { LogService } from '@core/services/log.service';
import { mediaKindOf } from '@design-system/foundation/helpers/file-types';
import type { FileInterface } from '@models/file.model';
import type { Folder } from '@models/folder.model';
import { FormThenSave, type NewId, PartlySaved } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/** As the form answers it. */
type FolderForm = Omit<Partial<Folder>, '_downloadURLs'> & { _downloadURLs?: File[]; hideMobile?: boolean };
type FileForm = Omit<Partial<FileInterface>, '_downloadURLs'> & { _downloadURLs?: File[] };
/** The folder in which something is created. */
type Parent = Pick<Folder, '_id' | 'group'> & { _tenant?: unknown };

const sharedOf = ({ group, _tenant }: Partial<Parent>) => ({ ...(group && { group }), ...(_tenant ? { _tenant } : {}) });

@Injectable({ providedIn: 'root' })
export class CreateDocuments {
  private readonly broker = inject(BrokerService);
  private readonly utils = inject(UtilsService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly box = inject(BoxService);
  private readonly log = inject(LogService);

  /** Answers the folder; its files come after it. */
  async createFolder(parent: Parent | undefined, isWeb: boolean): Promise<EntityBase | null> {
    const data = { fftype: 'folder', ...(parent && { parent: parent._id, ...sharedOf(parent) }) };
    const options = { collectionName: 'Folder', title: 'CREATEFOLDER', height: isWeb ? 'medium' : 'large' } as const;
    let left: FileForm | undefined;
    const folder = await this.formThenSave.open({ data, options }, async (answer: FolderForm, _, newId) => {
      const _id = newId();
      const { _downloadURLs: files = [], hideMobile, ...entered } = answer;
      const saved = await firstValueFrom(this.broker.upsert('folders', { ...entered, _id }, undefined, false, true));
      const { tags, group, _tenant, _tenantRef } = { ...entered, ...saved } as Record<string, unknown>;
      const common = { folder: _id, tags, group, _tenant, _tenantRef, hideMobile } as FileForm;
      left = (await this.saveFiles(common, files, newId)).left;
      return { ...entered, ...saved, _id } as EntityBase;
    });
    if (left) await this.askForFiles(left);
    return folder;
  }

  /** Answers the files. */
  async createFiles(parent: Parent | undefined): Promise<EntityBase[]> {
    return this.askForFiles({ ...(parent && { folder: parent._id, ...sharedOf(parent) }) });
  }

  /** A new article of the wiki, and the document that leads to it. */
  async createArticle(parent: Parent | undefined): Promise<EntityBase | null> {
    const article = await this.utils.showWikiUpsert();
    if (!article) return null;
    const { _id: wikiRef, title: _filename, group } = article;
    const file = { _filename, group, ...(parent && { folder: parent._id, _tenant: parent._tenant }), mimeType: 'wiki', wikiRef };
    return firstValueFrom(this.broker.save('files', { ...file, origin: 'document' })) as Promise<EntityBase>;
  }

  /** `data` may hold files that could not be sent before. */
  private async askForFiles(data: FileForm): Promise<EntityBase[]> {
    const options = { collectionName: 'FileInterface', title: 'CREATEFILE', height: 'medium' } as const;
    const stored: EntityBase[] = [];
    const form = { data: { fftype: 'file', ...data }, options: { ...options, isUnsaved: Boolean(data._downloadURLs) } };
    await this.formThenSave.open(form, async ({ _downloadURLs: files = [], ...common }: FileForm, _, newId) => {
      const { saved, left, reason } = await this.saveFiles(common, files, newId);
      stored.push(...saved);
      if (left) throw new PartlySaved(left, reason);
      return true;
    });
    return stored;
  }

  /** The viewing service shows what browsers cannot. Without it a file can still be saved. */
  private async offerView({ _id, _downloadURL }: EntityBase): Promise<void> {
    if (mediaKindOf(_downloadURL as string) !== 'document') return;
    try {
      const boxId = await firstValueFrom(this.box.upload(_downloadURL as string));
      if (boxId) await firstValueFrom(this.broker.patch('files', { _id, boxId }));
    } catch (error) {
      this.log.error('A document is not shown by the viewing service', error);
    }
  }

  /** One after the other, in their order. */
  private async saveFiles(common: FileForm, files: File[], newId: NewId) {
    const saved: EntityBase[] = [];
    const failed: File[] = [];
    let reason: unknown;
    for (const file of files) {
      const { name: _filename, size, type: mimeType } = file;
      const _id = newId([_filename, size, file.lastModified].join('/'));
      const record = { ...common, _id, _downloadURL: file, _filename, size, mimeType, origin: 'document' };
      try {
        const stored = { ...record, ...(await firstValueFrom(this.broker.upsert('files', record, undefined, false, true))) };
        saved.push(stored);
        await this.offerView(stored);
      } catch (error) {
        failed.push(file);
        reason = error;
      }
    }
    return { saved, reason, left: failed.length ? { ...common, _downloadURLs: failed } : undefined };
  }
}
