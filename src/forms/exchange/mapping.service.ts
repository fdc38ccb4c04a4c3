/** Uploads spreadsheets with records to the backend, which imports them in a job of its own, and tells which rows were refused. */
import { Injectable, inject } from '@angular/core';
import { COLLECTION_RULES, pluralCollectionName } from '@contract/collections';
import type { ImportColumn } from '@contract/routes';
import { type SheetRow, isFilled } from '@contract/sheet-rows';
import type { EntityBase, ImportRowError, LongRunningJob } from '@contract/wire';
import type { ProgressEmitter } from '@core/data/broker-options';
import { LongRunningJobs } from '@core/data/long-running-jobs';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { XlsxService } from '@core/services/xlsx.service';
import { TranslateService } from '@core/services/translate.service';
import { GooglemapsService } from '@core/services/outside/googlemaps.service';
import { PromiseService } from '@core/services/promise.service';
import { BrokerService } from '@core/data/broker.service';
import { compactList } from '@helpers/objects';
import type { Location } from '@models/location.model';
import { type Observable, defer, filter, firstValueFrom } from 'rxjs';
import { type StoreRow, convertTranslations, readStoreRows } from './record-sheets';
import { withTimeZone } from './time-zone';
import { oneOf } from '@models/filters';

export interface UploadRequest {
  mapping: { document?: File | null };
  /** With `doNotSuffixUrl`, the whole address after that of the public API. */
  collectionName: string;
  progress?: ProgressEmitter | null;
  doNotSuffixUrl?: boolean;
}

/** The state of a course package that is being imported. */
export interface PackageStatus {
  status?: string;
  progress?: number;
  message?: string;
  importResult?: { course?: EntityBase };
}

type LocationType = EntityBase & { name: string };

/** How many addresses are looked up at the same time. */
const AT_ONCE = 8;
/** Milliseconds between two questions about an import, and how many may fail in a row. */
const PAUSE = 500;
const MOST_FAILURES = 240;

const publicNameOf = (collectionName: string): string => {
  const name = pluralCollectionName(collectionName);
  return COLLECTION_RULES.get(name)?.publicName ?? name;
};

@Injectable({ providedIn: 'root' })
export class MappingService {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly jobs = inject(LongRunningJobs);
  private readonly xlsx = inject(XlsxService);
  private readonly broker = inject(BrokerService);
  private readonly places = inject(GooglemapsService);
  private readonly promise = inject(PromiseService);
  private readonly translate = inject(TranslateService);

  /**
   * Uploads a sheet. Answers the address of a list with the refused rows, or the refused rows themselves; undefined when no
   * import was started.
   */
  async upload({
    mapping,
    collectionName,
    progress,
    doNotSuffixUrl,
  }: UploadRequest): Promise<string | ImportRowError[] | undefined> {
    const { document } = mapping;
    if (!document) return undefined;
    const address = doNotSuffixUrl ? collectionName : `${publicNameOf(collectionName)}/import`;
    const url = this.config.publicApiUrl + withTimeZone(address);
    const job = await firstValueFrom(this.rq.postFile<LongRunningJob>(url, document));
    if (!job || !job._id) return undefined;
    const output = await this.jobs.finish(job, progress);
    return output?.error?.download_url ?? ((output?.errors ?? []) as ImportRowError[]);
  }

  /** The number of filled rows, without the header. */
  async getTotal({ document }: UploadRequest['mapping']): Promise<number> {
    return document ? (await this.xlsx.read(document)).slice(1).filter(isFilled).length : 0;
  }

  convertTranslations = convertTranslations;

  /**
   * Answers the stores of a sheet with their positions, in the order of the rows. Stores that were not found on the map have
   * the status "error".
   */
  convertLocations(rows: readonly SheetRow[], progress?: ProgressEmitter | null): Observable<Partial<Location>[]> {
    return defer(async () => {
      progress?.emit(0);
      const stores = readStoreRows(rows);
      const types = await this.readTypes(compactList(stores.map(({ typeName }) => typeName)));
      let done = 0;
      const place = async ({ store, typeName, search }: StoreRow): Promise<Partial<Location>> => {
        // The import knows more ways to write a type.
        const type = typeName ? (types.get(typeName) ?? { _id: '', name: typeName }) : undefined;
        const found = search && (await this.findPlace(search));
        // Only report whole percentages, as each step is drawn.
        const [before, now] = [done, ++done].map((count) => Math.floor((count / stores.length) * 100));
        if (now !== before) progress?.emit(now);
        return { ...store, ...(type && { type, typeRef: type._id }), ...found };
      };
      const placed: Partial<Location>[] = [];
      // Each worker takes the next store as soon as it has finished one, so none waits for the slowest.
      const rest = stores.entries();
      const placeRest = async (): Promise<void> => {
        for (const [at, store] of rest) placed[at] = await place(store);
      };
      await Promise.all(Array.from({ length: AT_ONCE }, placeRest));
      return placed;
    }).pipe(filter((stores) => stores.length > 0));
  }

  /** Imports a course package that was made with another program. */
  async uploadScormCloud(
    { document }: UploadRequest['mapping'],
    progress?: ProgressEmitter | null,
  ): Promise<PackageStatus | undefined> {
    if (!document) return undefined;
    const url = `${this.config.scormUrl}/courses/`;
    try {
      const onSent = (percentage: number) => progress?.emit(percentage / 2);
      const job = await firstValueFrom(this.rq.postFile<{ jobId?: string }>(`${url}import`, document, {}, 'POST', onSent));
      const id = job && job.jobId;
      return id ? await this.whenImported(`${url}import_status/${encodeURIComponent(id)}`, progress) : undefined;
    } catch (error) {
      // A refused file is answered with JSON as a text.
      const message = (typeof error === 'string' ? /"message":"(\w+)"/.exec(error)?.[1] : (error as Error).message) ?? '';
      const reason = this.translate.hasKey(message) ? message : 'PACKAGENOTREAD';
      throw Object.assign(new Error(reason, { cause: error }), { error: this.translate.get(reason) });
    }
  }

  /** Fills the second half of the progress bar. */
  private async whenImported(url: string, progress?: ProgressEmitter | null): Promise<PackageStatus> {
    for (let guess = 0, failures = 0; failures < MOST_FAILURES; failures++) {
      await this.promise.wait(PAUSE);
      const state = await firstValueFrom(this.rq.get<PackageStatus>({ url })).catch(() => undefined);
      if (!state) continue;
      failures = 0;
      guess = Math.min(45, guess + 5);
      progress?.emit(50 + (state.progress ? state.progress * 50 : guess));
      if (state.status === 'COMPLETE') return state;
      // A server that was started anew does not know the import.
      if (!state.status || state.status === 'ERROR') throw new Error(state.message);
    }
    throw new Error('The server does not tell how the import goes on.');
  }

  /** The names and types of the columns that a sheet should have. */
  getValidation(collectionName: string, id?: string): Observable<ImportColumn[]> {
    const one = id ? `${encodeURIComponent(id)}/` : '';
    return this.rq.get<ImportColumn[]>({ url: `${this.config.publicApiUrl}${publicNameOf(collectionName)}/${one}validations` });
  }

  private async readTypes(names: readonly string[]): Promise<Map<string, LocationType>> {
    if (!names.length) return new Map();
    const filters = [[oneOf('name', [...new Set(names)])]];
    const types = this.broker.getAll<LocationType>({ collectionName: 'locationtypes', filters, limit: -1, noCount: true });
    return new Map((await firstValueFrom(types)).map((type) => [type.name, type]));
  }

  /** Looks an address up on the map. The status is "error" when it was not found. */
  async findPlace(search: { address: string; search: string }): Promise<Partial<Location> & { status: string }> {
    const language = this.translate.getCurrentLanguage();
    const found = await firstValueFrom(this.places.resolveAddressLocation({ ...search, language })).catch(() => undefined);
    return found ? { _geoloc: [found.coords.lng, found.coords.lat], status: found.source } : { status: 'error' };
  }
}
