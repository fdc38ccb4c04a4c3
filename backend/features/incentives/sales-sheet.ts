/** Sales lines as a sheet that head office corrects and takes in again. */
import type { EntityBase } from '@contract/wire';
import { titleOfRecord } from '@helpers/text';
import type { Database } from '../../backend';
import { findNamed } from '../../rights/places';

type Row = [name: string, type?: string, required?: boolean];

/** The columns that an import reads. Names of people and products stand beside their ids, for reading only. */
export const SALES_COLUMNS: readonly Row[] = [
  ['_id'],
  ['incentiveRef', 'text', true],
  ['participantRef', 'text', true],
  ['productRef', 'text', true],
  ['startDate', 'datetime-local', true],
  ['endDate', 'end', true],
  ['value', 'number', true],
  ['count', 'number'],
  ['weight', 'number'],
  ['price', 'number'],
];

/** The columns with the names. */
export const SALES_NAMES = ['participant', 'product'];

export const SALES_SHEET = SALES_COLUMNS.flatMap(([name]) => [
  { name },
  ...SALES_NAMES.filter((named) => name === `${named}Ref`).map((named) => ({ name: named })),
]);

export function salesRow(database: Database): (line: EntityBase) => EntityBase {
  const nameOf = (id: string, collectionNames: string[]): string => {
    const [record] = collectionNames.flatMap((name) => findNamed(database, name, id) ?? []);
    return String((record && titleOfRecord(record)) ?? '');
  };
  return (line) => {
    const [participantRef, productRef] = [String(line['participantRef']), String(line['productRef'])];
    return {
      ...line,
      participant: nameOf(participantRef, ['user', 'groups']),
      product: nameOf(productRef, ['products']),
    };
  };
}
