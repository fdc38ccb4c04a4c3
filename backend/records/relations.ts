import { type Relation, relationIn } from '@contract/relations';
import type { EntityBase } from '@contract/wire';
import { reader } from '../query/paths';

/** What a relation of a record leads to. Its name may come from outside, so the path is checked. */
export const relationOf = (record: EntityBase, relation: string): Relation | undefined =>
  relationIn(record, relation, (path) => reader(path)(record));
