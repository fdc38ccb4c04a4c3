/*
 * Requests a spreadsheet or CSV file from the backend and downloads it once its address is known.
 * Both ways of exporting send a request, show progress in a toast while they wait, and end in one
 * shared step that names and fetches the file. They differ in the waiting: one listens to news on
 * a channel, the other follows a long-running job. Apart from this, a table's columns are
 * described in the contract's form, with a map from stored values to displayed texts.
 */
import { Injectable, inject } from '@angular/core';
import type { PrintColumn, PrintProgress, PrintRequest } from '@contract/export.procedures';
import type { EntityQuery, LongRunningJob } from '@contract/wire';
import { LongRunningJobs } from '@core/data/long-running-jobs';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import { ProgressToast } from '@core/ui/progress-toast';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { readSession } from '@design-system/foundation/helpers/host-bridge';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { isBooleanField, isMediaField } from '@design-system/foundation/helpers/conditions/field-kinds';
import { setAtPath } from '@design-system/foundation/helpers/objects';
import type { ColumnOptions, TableColumn } from '@grid/table/columns';
import { ModelRegistry } from '@models';
import { firstValueFrom } from 'rxjs';

type FileType = PrintRequest['type'];

export interface MappingRequest {
  collectionName: string;
  /** Below the public addresses; else that of the collection. */
  exportUrl?: string;
  /**
   * Only `where`, `order` and `subQuery` are sent; anything else in the query is dropped.
   */
  query: Partial<EntityQuery>;
  type: FileType;
  /**
   * Given without extension, as `type` is appended: `staff` with `csv` becomes `staff.csv`.
   */
  filename?: string;
}

const MIME = { xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', csv: 'text/csv' };
/**
 * Field types that are missing here are exported as text.
 */
const TYPES: Partial<Record<string, PrintColumn['type']>> = {
  [FormFieldType.date]: 'date',
  [FormFieldType.datetime]: 'datetime',
  [FormFieldType.number]: 'number',
};

/** Finished missions wait for somebody to decide. */
const undecided = () => ({ path: 'status', value: 'finished', text: translateKey('TOBEVALIDATED') });

/** Lists as spreadsheets, which the backend writes. */
@Injectable({ providedIn: 'root' })
export class PrintService {
  private readonly procedures = inject(ProceduresService);
  private readonly toast = inject(ProgressToast);
  private readonly rq = inject(RequestService);
  private readonly jobs = inject(LongRunningJobs);
  private readonly config = inject(ConfigService);

  /** For people, in the words of the screen. Resolves when the file is there. */
  async printToSpreadsheet(request: Omit<PrintRequest, 'channel' | 'timezone'>): Promise<void> {
    // Toast and request must carry the same channel name, and a new one for each call keeps
    // simultaneous exports apart.
    const channel = `print${generateUniqueId()}`;
    const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
    // News without a `url` only reports progress; the first that has one ends the waiting.
    const { url } = await this.toast.follow<PrintProgress>({ message: 'EXPORT', channel, isLast: (news) => !!news.url }, () =>
      this.procedures.call('printToSpreadsheet', { ...request, channel, timezone }),
    );
    await this.save(request, url);
  }

  /** For an import: what is stored, under the names of the fields. Resolves when the file is there. */
  async printToMapping({ query: { where, order, subQuery }, ...request }: MappingRequest): Promise<void> {
    const { collectionName, type } = request;
    // The parts are joined without a separator, so any slash between them has to come from the
    // base address or from `exportUrl`.
    const url = `${this.config.publicApiUrl}${request.exportUrl ?? `${ModelRegistry.getPublicCollectionName(collectionName)}/export`}`;
    const body = { query: { where, order }, subQuery, type };
    // The answer to the post only describes the job; `finish` waits for its output and passes
    // progress to the toast.
    const output = await this.toast.during({ message: 'EXPORT' }, async (progress) =>
      this.jobs.finish(await firstValueFrom(this.rq.post<LongRunningJob>({ url, body })), progress),
    );
    await this.save(request, (output?.data as { url?: string } | undefined)?.url);
  }

  private async save({ filename, collectionName, type }: Pick<PrintRequest, 'filename' | 'collectionName' | 'type'>, url = '') {
    await this.rq.downloadFile(`${filename ?? collectionName}.${type}`, MIME[type], url);
  }
}

/** The columns of the table that have something to read, hidden ones too, with the words for their stored values. */
export async function printColumns(collectionName: string, options: ColumnOptions): Promise<PrintColumn[]> {
  const { createColumnDefs } = await import('@grid/table/columns');
  // `forceExport` wins over both `suppressExport` and the exclusion of media fields.
  return createColumnDefs(ModelRegistry.getModelByCollectionName(collectionName)?.formFields ?? [], options)
    .filter(({ field }) => field.forceExport || (!field.suppressExport && !isMediaField(field)))
    .map((column) => ({
      ...{ title: column.title, path: column.id, texts: wordsOf(column) },
      type: TYPES[column.field.type ?? ''] ?? 'text',
      ...(column.field.columnDefinition?.cellRenderer === 'missionValidationRenderer' && { unset: undecided() }),
    }));
}

/** What the table says for each value that it knows, and where there is none. */
function wordsOf({ id, field, textOf }: TableColumn): Record<string, string> | undefined {
  const { allGroups, allRoles } = readSession<Record<'allGroups' | 'allRoles', { _id: string }[] | undefined>>() ?? {};
  const { cellRenderer } = field.columnDefinition ?? {};
  // For groups and roles the choices come from the session, for other fields from the field
  // itself. Without a session those two have no choices.
  const named = cellRenderer === 'groupRenderer' ? allGroups : cellRenderer === 'aclRoleRenderer' ? allRoles : field.values;
  const choices = (named ?? []).map((choice) => {
    if (typeof choice !== 'object') return choice;
    return choice._id ?? ('value' in choice ? choice.value : undefined);
  });
  // Booleans are added because they need no listed choices, and the empty string asks for the text
  // of a missing value.
  const words = [...(isBooleanField(field) ? [true, false] : []), ...choices, ''].map((value) => {
    // `textOf` reads from a whole record, so each value is put into a temporary one at the
    // column's path: `a.b` with `true` gives `{ a: { b: true } }`.
    const record = {};
    setAtPath(record, id, value);
    return [String(value), textOf(record)];
  });
  // Values without a text are left out. If `open` reads "Open" and the empty value has no text,
  // the result is `{ open: 'Open' }`; if nothing remains, it is undefined instead of an empty
  // object.
  const known = words.filter(([, text]) => text);
  return known.length ? Object.fromEntries(known) : undefined;
}
