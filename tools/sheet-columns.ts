/**
 * Writes what the forms of lists say about the columns of a sheet: `src/assets/sheets/columns.json`. The models run in the
 * client alone, and the backend imports sheets whose columns are called as on the screen.
 */
import { build } from 'esbuild';
import type { COLLECTION_RULES } from '../src/contract/collections';
import { FormFieldType as T } from '../src/helpers/field-types';
import type { FormField } from '../src/models/form-field';
import type { ModelRegistry } from '../src/models/model-registry';
import { writeIfChanged } from './files.mjs';

/** How the cells of a field are read. Other fields cannot be written into a cell. */
const READ_AS: Partial<Record<string, string>> = {
  ...Object.fromEntries([T.text, T.textarea, T.email, T.tel, T.inttel, T.url, T.barcode, T.color].map((type) => [type, 'text'])),
  ...Object.fromEntries([T.number, T.numberpicker, T.starrating].map((type) => [type, 'number'])),
  ...Object.fromEntries([T.toggle, T.date, T.datetime].map((type) => [type, type])),
  [T.address]: 'text',
  [T.emailreport]: 'list',
};
const kindOf = ({ type, multiple, isSimpleArray }: FormField): string | undefined =>
  type === T.autocomplete ? (multiple ? 'list' : 'text') : isSimpleArray ? 'list' : READ_AS[type ?? ''];

const { outputFiles } = await build({
  stdin: {
    contents: `export { ModelRegistry } from '@models'; export { COLLECTION_RULES } from '@contract/collections';`,
    resolveDir: '.',
  },
  bundle: true,
  write: false,
  format: 'esm',
  tsconfig: 'tsconfig.json',
  logLevel: 'error',
});
// Models read the address at which the client runs.
Object.assign(globalThis, { location: new URL('http://localhost/') });
const code = (await import(`data:text/javascript,${encodeURIComponent(outputFiles[0]!.text)}`)) as {
  ModelRegistry: typeof ModelRegistry;
  COLLECTION_RULES: typeof COLLECTION_RULES;
};

const columnsOf = (collectionName: string) =>
  (code.ModelRegistry.getModelByCollectionName(collectionName)?.formFields ?? []).flatMap((field) => {
    const { name, filterName = name, title, visible, values } = field;
    const type = kindOf(field);
    if (!type || visible === false || /^_|\./.test(filterName)) return [];
    const choices = (values as (string | { _id: string; title: string })[] | undefined)?.map((value) =>
      typeof value === 'string' ? [value, value.toUpperCase()] : [value._id, value.title],
    );
    return { field: filterName, title, type, ...(choices?.length && { choices }) };
  });

const imported = [...code.COLLECTION_RULES].flatMap(([name, rules]) => (rules.import ? name : []));
writeIfChanged(
  'src/assets/sheets/columns.json',
  JSON.stringify(Object.fromEntries(imported.map((name) => [name, columnsOf(name)]))),
);
