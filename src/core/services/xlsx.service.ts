/** Spreadsheets read from files and saved as such. The library behind them loads with the first one. */
import { Injectable } from '@angular/core';
import { type Sheet, type SheetRow, readSheets, writeSheets } from './spreadsheets';

@Injectable({ providedIn: 'root' })
export class XlsxService {
  /** The rows of the first sheet; also of a CSV file. */
  async read(file: Blob): Promise<SheetRow[]> {
    return (await readSheets(file))[0] ?? [];
  }

  readSheets(file: Blob): Promise<SheetRow[][]> {
    return readSheets(file);
  }

  write(sheets: readonly Sheet[], name: string): Promise<void> {
    return writeSheets(sheets, name);
  }
}
