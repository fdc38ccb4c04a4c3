/** Spreadsheets read from files and saved as such. The library behind them loads with the first one. */
import { Injectable } from '@angular/core';
import type { CodeEntry } from './code-document';
import { type Sheet, type SheetRow, readSheets, toCsv, writeSheets } from './spreadsheets';

@Injectable({ providedIn: 'root' })
export class XlsxService {
  /** Who counts the rows of a file first reads it once. */
  private readonly known = new WeakMap<Blob, Promise<SheetRow[][]>>();

  /** The rows of the first sheet; also of a CSV file. */
  async read(file: Blob): Promise<SheetRow[]> {
    return (await this.readSheets(file))[0] ?? [];
  }

  readSheets(file: Blob): Promise<SheetRow[][]> {
    const reading = this.known.get(file) ?? readSheets(file);
    this.known.set(file, reading);
    return reading;
  }

  write(sheets: readonly Sheet[], name: string, type?: 'xlsx' | 'csv'): Promise<void> {
    return writeSheets(sheets, name, type);
  }

  /** A document with a code for each entry; `missing` stands at its end. */
  async printQRCodeDocx(entries: readonly CodeEntry[], options: { heading: string; missing?: string }): Promise<void> {
    const { saveCodeDocument } = await import('./code-document');
    await saveCodeDocument(entries, options.heading, options.missing);
  }

  JSONToCsv = toCsv;
}
