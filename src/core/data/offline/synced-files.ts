/** Decides which pictures, documents and videos are on the device: those that its records and forms show. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { keyValueStore } from '@core/platform/key-value-store';
import { runtime } from '@core/platform/runtime';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { getFileExtension, mediaKindOf } from '@helpers/file-types';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { oneOf } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { localFilePaths, pathsOf, valueAt } from '../entity-files';
import { isLocalFile } from '../local-file';
import { CacheService } from './cache.service';
import { DOCUMENTS } from './document-rows';
import { type Article, type Form, articleIdsIn, filesOfArticle, filesOfForms } from './form-files';
import { LocalRecords, WHOLE_LISTS } from './local-records';
import { READ } from './needed-first';
import { isRefused, statusOf } from '../failures';

/** Marks forms, and missions, that were put on the device before the user has begun them. */
export const AHEAD = 'isKeptAhead';
/** The list of answers that the backend has, and with which people go on without a network. */
export const SUPPLIED_ANSWERS = 'answers of the backend';
const DAY = 86_400_000;
/** Of what the user has read, the files of the latest ones stay on the device, up to this size in bytes. */
const [MOST_READ, LARGEST] = [30, 20_000_000];

interface StoredFile {
  _id?: string;
  _downloadURL?: string | null;
  _filename?: string | null;
  size?: number | null;
  origin?: string;
}
/** What people open to read: a document, or an article of the wiki. */
type Readable = StoredFile & Article & { document?: StoredFile | null };

@Injectable({ providedIn: 'root' })
export class SyncedFiles {
  private readonly cache = inject(CacheService);
  private readonly records = inject(LocalRecords);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private last: Promise<boolean> = Promise.resolve(true);
  /** The next run, which has not begun yet. All who ask before it begins wait for the same one. */
  private next?: Promise<boolean>;
  /** Addresses of files that the media host does not have. */
  private readonly gone = new Set<string>();

  /**
   * Deletes the files that nothing shows any more, fetches the missing ones, and answers whether all are on the device now.
   * What has not come when the app closes comes later.
   */
  keep(): Promise<boolean> {
    this.next ??= this.last = this.last
      .then(() => {
        this.next = undefined;
        return this.run();
      })
      .catch(() => false);
    return this.next;
  }

  /** Keeps a document or an article as the user has it before him, with its files. */
  async noteRead(collectionName: 'files' | 'questions', record: object): Promise<void> {
    const { _id, _filename: name, document, origin } = record as Readable;
    if (this.network.isOffline() || !_id) return;
    // The computer of an office keeps nothing, unless its user has asked for everything.
    if (runtime.layout === 'web' && !(await this.records.read(WHOLE_LISTS)).length) return;
    // Only documents of the company stand in lists. Other files are found by what they are attached to.
    if (origin === 'document') await this.cache.upsertInDatabaseCollection(DOCUMENTS, { ...record, name, fftype: 'file' }, true);
    else await this.cache.upsertInDatabaseCollection(collectionName, record, true);
    if (document?._id) await this.cache.upsertInDatabaseCollection('files', document, true);
    await this.cache.upsertInDatabaseCollection(READ, { _id });
    const read = (await this.records.read(READ)).map(({ entity }) => entity._id);
    await this.cache.dropCopies(READ, read.slice(0, -MOST_READ));
    void this.keep();
  }

  private async run(): Promise<boolean> {
    const checkSession = this.records.sessionCheck();
    const goOn = (): void => {
      checkSession();
      if (this.network.isOffline()) throw new Error('The network is gone');
    };
    // The keys are read before the records. So a file that is fetched in between is not in the list, and is not deleted.
    const keys = await keyValueStore.keys();
    const [shown, later] = await this.shown();
    const names = new Map([...shown].map((url) => [url, this.cache.keptName(url)]));
    checkSession();
    // If the database did not answer, this may delete too much. Those files are fetched again.
    if (!this.network.isOffline()) await this.cache.dropFetched(keys, new Set(names.values()));
    await this.dropSent(keys);
    const kept = new Set(await keyValueStore.keys());
    const isHere = (name: string): boolean => kept.has(name) && kept.has(this.cache.noteOf(name));
    const missing = [...names].flatMap(([url, name]) => (later.has(url) || this.gone.has(url) || isHere(name) ? [] : url));
    if (!missing.length) return true;
    goOn();
    this.log.log('Caching images and videos');
    const failures = [...(await this.cache.cacheFilesForOffline(missing, goOn))];
    const refused = failures.filter(([, failure]) => isGone(failure));
    for (const [url] of refused) this.gone.add(url);
    return refused.length === failures.length;
  }

  /**
   * Deletes photos that were taken here and sent, one day later: until then an open page or a kept answer may still show the
   * local file.
   */
  dropSent(keys: readonly string[], before = Date.now() - DAY): Promise<void> {
    return this.cache.dropSent(before, keys, async () => {
      const kept = await this.records.readAll();
      return new Set(kept.flatMap(({ entity }) => localFilePaths(entity).map((path) => valueAt(entity, path))));
    });
  }

  /**
   * All files that are shown, and the videos among them that are not fetched yet: those of missions that nobody has begun,
   * until the user has accepted that data are downloaded.
   */
  private async shown(): Promise<[shown: Set<string>, later: Set<string>]> {
    const read = async (name: string): Promise<(EntityBase & Form)[]> => (await this.records.read(name)).map((row) => row.entity);
    const [forms, missions, given, supplied, plans, whole, lastRead] = await Promise.all(
      ['missiondescriptions', 'missions', 'missiondatas', SUPPLIED_ANSWERS, 'plans', WHOLE_LISTS, READ].map(read),
    );
    const idsRead = lastRead.map(({ _id }) => _id);
    const articles = await this.copiesOf('questions', [...idsRead, ...articleIdsIn(forms)]);
    const isNeeded = (form: Form & EntityBase): boolean =>
      !form[AHEAD] || missions.some((mission) => mission['descriptionRef'] === form._id && (whole.length || !mission[AHEAD]));
    const needed = forms.filter(isNeeded);
    const shown = new Set([...plans.flatMap(({ background }) => addressesOf(background)), ...filesOfForms(needed, articles)]);
    const ahead = new Set([...filesOfForms(forms, articles), ...[...given, ...supplied].flatMap(filesIn)]);
    // What a colleague has booked only concerns whoever has made it or shares it, and these are many.
    const concernsUser = ({ ownerRef, creatorRef, sharedWithUsersRef }: EntityBase): boolean =>
      !ownerRef || [ownerRef, creatorRef, sharedWithUsersRef].flat().includes(this.session.userId);
    for (const mission of missions.filter(concernsUser)) {
      const list = mission[AHEAD] && !whole.length ? ahead : shown;
      for (const url of filesOfMission(mission)) list.add(url);
    }
    for (const { name, addToCache = [] } of this.coreConfig.getSyncedCollections()) {
      if (!addToCache.length) continue;
      for (const record of await read(name)) {
        for (const url of addToCache.flatMap((field) => addressesOf(valueAt(record, field)))) shown.add(url);
      }
    }
    for (const record of [...(await this.copiesOf('files', idsRead)), ...articles.filter(({ _id }) => idsRead.includes(_id))])
      for (const url of filesOfRead(record)) shown.add(url);
    const later = [...ahead].filter((url) => !shown.has(url) && mediaKindOf(url) === 'video');
    return [new Set([...shown, ...ahead]), new Set(later)];
  }

  /** These records as people see them here, with the files that they name. */
  private copiesOf(collectionName: string, ids: string[]): Promise<Readable[]> {
    const asked = { collectionName, filters: [[oneOf('_id', ids)]], limit: -1, noCount: true };
    return ids.length ? (firstValueFrom(this.cache.getAllOffline(asked)) as Promise<Readable[]>) : Promise.resolve([]);
  }
}

/**
 * Whether the host has no such file for this user; any other failure may be gone at the next try. On a device the status
 * comes as `data.httpStatus`.
 */
export function isGone(failure: unknown): boolean {
  return isRefused({ status: statusOf(failure) ?? (failure as { data?: { httpStatus?: number } }).data?.httpStatus });
}

/** Phones keep the PDFs that people open in another place. Of a film in an article, nobody knows the size. */
function filesOfRead({ _downloadURL, size, document, ...article }: Readable): string[] {
  const isSmall = (file?: { size?: number | null } | null): boolean => (file?.size ?? 0) <= LARGEST;
  if (_downloadURL)
    return isSmall({ size }) && !(runtime.native && getFileExtension(_downloadURL) === 'pdf') ? [_downloadURL] : [];
  const files = filesOfArticle({ ...article, document: isSmall(document) ? document : null });
  return files.filter((url) => mediaKindOf(url) !== 'video');
}

/** What the tasks of a to-do show, and what was sent with a request. */
const filesOfMission = ({ todo, serviceData }: EntityBase): string[] => filesIn({ todo, serviceData });

function filesIn(shown: object): string[] {
  return pathsOf(shown, isCloudinaryUrl).flatMap((path) => (valueAt(shown, path) as string | undefined) ?? []);
}

/** A field holds an address, the record of a file, or a list of either. */
const addressesOf = (value: unknown): string[] =>
  [value].flat().flatMap((file) => {
    const address: unknown = (file as { _downloadURL?: unknown } | null)?._downloadURL ?? file;
    return typeof address === 'string' && address && !isLocalFile(address) ? [address] : [];
  });
