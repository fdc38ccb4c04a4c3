import { Injectable, inject } from '@angular/core';
import type { EntityQuery, LongRunningJob } from '@contract/wire';
import { LongRunningJobs } from '@core/data/long-running-jobs';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { ProgressToast } from '@core/ui/progress-toast';
import { withTimeZone } from '@forms/exchange/time-zone';
import type { TableColumn } from '@grid/table/columns';
import { ModelRegistry } from '@models';
import { firstValueFrom } from 'rxjs';
import type { Row } from './grid-inputs';
import type { ChosenRecords } from './list-choice';

export type FileType = 'xlsx' | 'csv';

export interface MappingRequest {
  collectionName: string;
  /** The address for the export, below the public ones; by default that of the collection. */
  exportUrl?: string;
  query: Partial<EntityQuery>;
  type: FileType;
  filename?: string;
}

export interface PrintRequest extends Pick<MappingRequest, 'type' | 'filename' | 'collectionName'> {
  columns: readonly TableColumn[];
  chosen: ChosenRecords;
  /** The records that the list has read, in its order. All others follow in the order in which they are read. */
  shown: readonly Row[];
}

const MIME = { xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', csv: 'text/csv' };

/** Lists as spreadsheets. */
@Injectable({ providedIn: 'root' })
export class PrintService {
  private readonly toast = inject(ProgressToast);
  private readonly rq = inject(RequestService);
  private readonly jobs = inject(LongRunningJobs);
  private readonly config = inject(ConfigService);

  /** Saves a spreadsheet for people, with texts and order as on the screen. Resolves when the file is saved. */
  async printToSpreadsheet({ columns, chosen, shown, collectionName, type, filename }: PrintRequest): Promise<void> {
    const records = await this.toast.during({ message: 'EXPORT' }, async (progress) => {
      const total = await chosen.count();
      const read: Row[] = [];
      // A table shows more fields of a record than a list reads.
      for await (const page of chosen.pages(['*'])) {
        read.push(...page);
        progress.emit((read.length / total) * 100);
      }
      return read;
    });
    const places = new Map(shown.map((row, place) => [row._id, place]));
    const placeOf = ({ _id }: Row): number => places.get(_id) ?? shown.length;
    const [{ sheetOf }, { writeSheets }] = await Promise.all([
      import('@grid/table/sheet'),
      import('@core/services/spreadsheets'),
    ]);
    const sheet = sheetOf(
      columns,
      records.sort((a, b) => placeOf(a) - placeOf(b)),
    );
    await writeSheets([sheet], filename ?? collectionName, type);
  }

  /** Saves a spreadsheet for an import: the stored data, under the names of the fields. Resolves when the file is saved. */
  async printToMapping({ query: { where, order, subQuery }, ...request }: MappingRequest): Promise<void> {
    const { collectionName, type } = request;
    const address = request.exportUrl ?? `${ModelRegistry.getPublicCollectionName(collectionName)}/export`;
    const url = this.config.publicApiUrl + withTimeZone(address);
    const body = { query: { where, order }, subQuery, type };
    const output = await this.toast.during({ message: 'EXPORT' }, async (progress) =>
      this.jobs.finish(await firstValueFrom(this.rq.post<LongRunningJob>({ url, body })), progress),
    );
    const file = output?.data as { url?: string } | undefined;
    await this.rq.downloadFile(`${request.filename ?? collectionName}.${type}`, MIME[type], file?.url ?? '');
  }
}
