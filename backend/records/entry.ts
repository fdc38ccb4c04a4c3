/** A record on its way into the database, and the rules of its collection. A rule changes what will be stored, or refuses it. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';

export interface Entry {
  readonly database: Database;
  readonly caller: Caller;
  readonly collectionName: string;
  /** The whole record as it will be stored, even when only one field was sent. A field that stands in `before` and not here is removed. */
  readonly record: EntityInput;
  /** The record as it is stored now. */
  readonly before: EntityBase | undefined;
  /** The record as it was sent, with everything that its sender has not changed. */
  readonly input: EntityInput;
}

export type Rule = (entry: Entry) => void;

/** All records that one request changes. All of them are checked before any is stored. */
export interface Batch {
  readonly database: Database;
  readonly records: readonly EntityInput[];
  /** The records that are new in the collection. */
  readonly added: readonly EntityInput[];
}

/** The rules of a collection, in the order in which they are asked. */
export interface Guard {
  /** The record that exists already, for those of which everybody has only one: people may begin it on two devices at once. */
  begun?: (database: Database, caller: Caller, input: EntityInput) => EntityBase | undefined;
  /** The id of a new record, where that follows from what the record belongs to. */
  idOf?: (database: Database, input: EntityInput) => string | undefined;
  /** The change joined with what others have changed since its sender read the record. */
  merged?: (database: Database, caller: Caller, before: EntityBase, after: EntityInput) => EntityInput;
  /** Fields that stay as they are when people write the record themselves, since procedures change them. */
  settled?: readonly Rule[];
  /** For whom the record is. Its readers follow from that. */
  addressed?: readonly Rule[];
  /** Rules for the record as it was sent. */
  sent?: readonly Rule[];
  /** Rules for the record after fields that the caller may not set have got their former values back. */
  kept?: readonly Rule[];
  /** Rules for the record after the names of people in it have been corrected. */
  named?: readonly Rule[];
  /** For records that come back from the archive or after they were deleted. */
  returned?: readonly Rule[];
  together?: (batch: Batch) => void;
  /** The ids of other records that the stored ones replace. */
  replaced?: (database: Database, saved: readonly EntityBase[]) => string[];
}
