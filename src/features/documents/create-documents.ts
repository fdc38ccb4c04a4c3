/** Creates folders, files and wiki articles. Files that could not be uploaded are offered again; the others are stored. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BoxService } from '@core/data/box.service';
import { BrokerService } from '@core/data/broker.service';
import { LogService } from '@core/services/log.service';
import { newObjectId } from '@helpers/ids';
import { mediaKindOf } from '@helpers/file-types';
import type { FileInterface } from '@models/file.model';
import type { Folder } from '@models/folder.model';
import { FormThenSave, type NewId, PartlySaved } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/** What the forms return. */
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

  /** Asks for a new folder and returns it. The files that the user has added to it are stored afterwards. */
  async createFolder(parent: Parent | undefined, isWeb: boolean): Promise<EntityBase | null> {
    const data = { fftype: 'folder', ...(parent && { parent: parent._id, ...sharedOf(parent) }) };
    const options = { collectionName: 'Folder', title: 'CREATEFOLDER', height: isWeb ? 'medium' : 'large' } as const;
    let left: FileForm | undefined;
    let idsOfFolder: NewId | undefined;
    const folder = await this.formThenSave.open({ data, options }, async (answer: FolderForm, _, newId) => {
      const _id = (idsOfFolder = newId)();
      const { _downloadURLs: files = [], hideMobile, ...entered } = answer;
      const saved = await firstValueFrom(this.broker.upsert('folders', { ...entered, _id }, undefined, false, true));
      const { tags, group, _tenant, _tenantRef } = { ...entered, ...saved } as Record<string, unknown>;
      const common = { folder: _id, tags, group, _tenant, _tenantRef, hideMobile } as FileForm;
      left = (await this.saveFiles(common, files, newId)).left;
      return { ...entered, ...saved, _id } as EntityBase;
    });
    if (left) await this.askForFiles(left, idsOfFolder);
    return folder;
  }

  /** Asks for new files and returns them. */
  async createFiles(parent: Parent | undefined): Promise<EntityBase[]> {
    return this.askForFiles({ ...(parent && { folder: parent._id, ...sharedOf(parent) }) });
  }

  /** Asks for a new article of the wiki, and creates the document that opens it. */
  async createArticle(parent: Parent | undefined): Promise<EntityBase | null> {
    const _id = newObjectId();
    const place = { ...(parent && { folder: parent._id, _tenant: parent._tenant }), mimeType: 'wiki', origin: 'document' };
    let document: EntityBase | null = null;
    await this.utils.showWikiUpsert(null, async ({ _id: wikiRef, title: _filename, group }) => {
      const file = { ...place, _id, _filename, group, wikiRef };
      document = await firstValueFrom(this.broker.upsert('files', file, undefined, false, true));
    });
    return document;
  }

  /** `data` may contain files that could not be uploaded before. `ids` gives their ids, as they may be stored although no answer came. */
  private async askForFiles(data: FileForm, ids?: NewId): Promise<EntityBase[]> {
    const options = { collectionName: 'FileInterface', title: 'CREATEFILE', height: 'medium' } as const;
    const stored: EntityBase[] = [];
    const form = { data: { fftype: 'file', ...data }, options: { ...options, isUnsaved: Boolean(data._downloadURLs) } };
    await this.formThenSave.open(form, async ({ _downloadURLs: files = [], ...common }: FileForm, _, newId) => {
      const { saved, left, reason } = await this.saveFiles(common, files, ids ?? newId);
      stored.push(...saved);
      if (left) throw new PartlySaved(left, reason);
      return true;
    });
    return stored;
  }

  /** Prepares a file that browsers cannot show for the service that can. If that fails, users can still download the file. */
  private async offerView({ _id, _downloadURL }: EntityBase): Promise<void> {
    if (mediaKindOf(_downloadURL as string) !== 'document') return;
    try {
      const boxId = await firstValueFrom(this.box.upload(_downloadURL as string));
      if (boxId) await firstValueFrom(this.broker.patch('files', { _id, boxId }));
    } catch (error) {
      this.log.error('A document is not shown by the viewing service', error);
    }
  }

  /** Uploads one file after the other, in their order. */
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
