/** The texts of a form as a spreadsheet, which a translator fills in and sends back. */
import type { Sheet, SheetRow } from '@core/services/spreadsheets';
import { translateKey } from '@helpers/texts';
import type { TranslationEntry } from '@models/form-definition/translations';

const MEMBERS: [member: string, title: string][] = [
  ['order', 'ORDER'],
  ['_id', 'ZUVEXAID'],
  ['location', 'TRANSLATIONLOCATION'],
  ['type', 'TRANSLATIONTYPE'],
  ['value', 'TRANSLATIONVALUE'],
  ['key', 'ZUVEXAKEY'],
];

/** The columns in their order. It also serves to read sheets whose headings are in an unknown language. */
const columnsOf = (languages: readonly string[]): [member: string, title: string][] => [
  ...MEMBERS.map(([member, key]): [string, string] => [member, translateKey(key)]),
  ...languages.map((code): [string, string] => [code, translateKey(code.toUpperCase())]),
];

/** The first of `languages` is the one in which the form was written. */
export function textSheet(records: readonly TranslationEntry[], languages: readonly string[], title: string): Sheet {
  const columns = columnsOf(languages);
  const data = records.map((record) => Object.fromEntries(columns.map(([member, name]) => [name, record[member]])));
  return { title, columns: columns.map(([, name]) => ({ name })), data };
}

interface ChangedText {
  record: TranslationEntry;
  /** The texts that differ, by the codes of their languages. */
  texts: Record<string, string>;
}

/** The texts that differ between the sheet and the records. Unknown rows and empty cells are ignored. */
export function changesOfSheet(
  [heads = [], ...rows]: readonly SheetRow[],
  records: readonly TranslationEntry[],
  languages: readonly string[],
): ChangedText[] {
  const columns = columnsOf(languages);
  const titles = heads.map((head) => String(head ?? '').trim());
  const known = new Map(
    columns.flatMap(
      ([member, title]) =>
        [
          [title, member],
          [member, member],
        ] as [string, string][],
    ),
  );
  const members = titles.map(
    (title, index) => known.get(title) ?? (titles.includes(columns[index]?.[1] ?? '') ? '' : columns[index]?.[0]),
  );
  const cellOf = (row: SheetRow, member: string): string => String(row[members.indexOf(member)] ?? '').trim();
  const byId = new Map(records.flatMap((record) => (record._id ? [[record._id.toLowerCase(), record]] : [])));
  // Texts that are not stored yet only have a key.
  const byKey = new Map(records.map((record) => [record.key, record]));
  return rows.flatMap((row) => {
    const record = byId.get(cellOf(row, '_id').toLowerCase()) ?? byKey.get(cellOf(row, 'key'));
    if (!record) return [];
    const texts = Object.fromEntries(
      languages.flatMap((language) => {
        const text = withoutGuard(row[members.indexOf(language)]);
        return text && text !== record[language] ? [[language, text]] : [];
      }),
    );
    return Object.keys(texts).length ? [{ record, texts }] : [];
  });
}

/** In CSV files a quote stands before cells that spreadsheet programs would take for formulas. */
const withoutGuard = (cell: SheetRow[number]): string => String(cell ?? '').replace(/^'(?=[=@+\-\t\r])/, '');
