/** Reads and writes spreadsheets. The library for that loads when it is first used. */
import { Injectable } from '@angular/core';
import { once } from '@helpers/async';
import type { CodeEntry } from './code-document';
import { type Sheet, type SheetRow, readSheets, toCsv, writeSheets } from './spreadsheets';

@Injectable({ providedIn: 'root' })
export class XlsxService {
  /** Files that were read already, as the rows are often counted first and read afterwards. */
  private readonly known = new WeakMap<Blob, () => Promise<SheetRow[][]>>();

  /** The rows of the first sheet; also of a CSV file. */
  async read(file: Blob): Promise<SheetRow[]> {
    return (await this.readSheets(file))[0] ?? [];
  }

  readSheets(file: Blob): Promise<SheetRow[][]> {
    const reading = this.known.get(file) ?? once(() => readSheets(file));
    this.known.set(file, reading);
    return reading();
  }

  write(sheets: readonly Sheet[], name: string, type?: 'xlsx' | 'csv'): Promise<void> {
    return writeSheets(sheets, name, type);
  }

  /** Saves a document with a QR code for each entry. `missing` is printed at its end. */
  async printQRCodeDocx(entries: readonly CodeEntry[], options: { heading: string; missing?: string }): Promise<void> {
    const { saveCodeDocument } = await import('./code-document');
    await saveCodeDocument(entries, options.heading, options.missing);
  }

  JSONToCsv = toCsv;
}
