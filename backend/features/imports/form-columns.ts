/** What the form of a list says about the columns of a sheet: their titles on the screen, and how their cells are read. */
import { DICTIONARIES } from '@helpers/locales';
import { dictionaryOf, generatedFile } from '../../outbox/dictionary';
import type { Column } from './import-columns';

interface FormColumn {
  field: string;
  /** The key of its title. */
  title: string;
  type: string;
  /** The values that the form offers, each with the key of its words. */
  choices?: [value: string, title: string][];
}

/** Names the columns as the screen does, first in the given language, and adds those that only the form has. */
export function withFormColumns(
  columns: readonly Column[],
  { collectionName, clientDir, language }: { collectionName: string; clientDir: string; language: string },
): Column[] {
  const form = generatedFile<Record<string, FormColumn[]>>('sheets/columns.json', clientDir)[collectionName] ?? [];
  const dictionaries = DICTIONARIES.toSorted((a, b) => Number(b === language) - Number(a === language)).map((code) =>
    dictionaryOf(code, clientDir),
  );
  const wordsOf = (key: string): string[] => dictionaries.flatMap((texts) => texts[key] ?? []);
  const shown = form.map(({ field, title, type, choices }) => ({
    field,
    titles: wordsOf(title),
    formType: type,
    ...(choices && { choices: choices.map(([value, key]) => [value, ...wordsOf(key)]) }),
  }));
  const further = shown.filter(({ field }) => !columns.some((column) => column.field === field));
  return [
    ...columns.map((column) => ({ ...column, ...shown.find(({ field }) => field === column.field) })),
    ...further.map((column) => ({ ...column, name: column.field, type: '', required: false })),
  ];
}
