import { Injectable, inject } from '@angular/core';
import type { PrintColumn, PrintProgress, PrintRequest } from '@contract/export.procedures';
import { ProceduresService } from '@core/data/procedures.service';
import { RequestService } from '@core/data/request.service';
import { ProgressToast } from '@core/ui/progress-toast';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import { translateStoredText } from '@design-system/foundation/helpers/text';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { isBooleanField, isMediaField } from '@design-system/foundation/helpers/conditions/field-kinds';
import { type FormField, ModelRegistry } from '@models';

const MIME = { xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', csv: 'text/csv' };
const TYPES: Partial<Record<string, PrintColumn['type']>> = {
  [FormFieldType.date]: 'date',
  [FormFieldType.datetime]: 'datetime',
  [FormFieldType.number]: 'number',
};

/** Lists as spreadsheets, which the backend writes. */
@Injectable({ providedIn: 'root' })
export class PrintService {
  private readonly procedures = inject(ProceduresService);
  private readonly toast = inject(ProgressToast);
  private readonly rq = inject(RequestService);

  /** Resolves when the file is there. */
  async printToSpreadsheet(request: Omit<PrintRequest, 'channel' | 'timezone'>): Promise<void> {
    const channel = `print${generateUniqueId()}`;
    const timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
    const { url = '' } = await this.toast.follow<PrintProgress>(
      { message: 'EXPORT', channel, isLast: (news) => !!news.url },
      () => this.procedures.call('printToSpreadsheet', { ...request, channel, timezone }),
    );
    await this.rq.downloadFile(`${request.filename ?? request.collectionName}.${request.type}`, MIME[request.type], url);
  }
}

/** A column for each field that has something to read, with the words for its stored values. */
export function printColumns(collectionName: string, campaignFields?: FormField[] | null, suffix = ''): PrintColumn[] {
  const own = ModelRegistry.getModelByCollectionName(collectionName)?.formFields ?? [];
  const answers = (campaignFields ?? []).map((field) => ({ ...field, name: `${field.name}${suffix}` }));
  return [...own, ...answers]
    .filter((field) => field.forceExport || (!field.suppressExport && !isMediaField(field) && !field.name.startsWith('_acl')))
    .sort((a, b) => placeOf(a) - placeOf(b))
    .map((field) => ({
      title: translateStoredText(translateKey(field.title ?? field.name.toUpperCase())),
      path: field.name,
      type: TYPES[field.type ?? ''] ?? 'text',
      texts: wordsOf(field),
    }));
}

/** What every record carries comes last. */
const placeOf = ({ exportOrder, name }: FormField): number => (name.startsWith('_') ? 2000 : (exportOrder ?? 1000));

function wordsOf(field: FormField): Record<string, string> | undefined {
  if (isBooleanField(field)) return { true: translateKey('ZUVEXAYES'), false: translateKey('ZUVEXANO') };
  const choices = (field.values ?? []).map((choice) => {
    const { _id, value, title } = typeof choice === 'object' ? choice : { _id: choice, value: choice, title: String(choice) };
    const text = String(title ?? value ?? _id);
    return [String(_id ?? value), field.translate ? translateKey(text.toUpperCase()) : translateStoredText(text)] as const;
  });
  return choices.length ? Object.fromEntries(choices) : undefined;
}
