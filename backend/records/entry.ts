/** A record on its way in, and the rules of its collection. Rules change what will be stored, or refuse it. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';

export interface Entry {
  readonly database: Database;
  readonly caller: Caller;
  readonly collectionName: string;
  /** As it will be stored: all of it, also where only one field was sent. What is missing here and stands in `before` goes. */
  readonly record: EntityInput;
  /** As it is stored. */
  readonly before: EntityBase | undefined;
  /** As it was sent, with all that the sender has left as it was. */
  readonly input: EntityInput;
}

export type Rule = (entry: Entry) => void;

/** What one request changes. Its records are not in the database yet when each of them is looked at. */
export interface Batch {
  readonly database: Database;
  readonly records: readonly EntityInput[];
  /** Those that the collection did not have. */
  readonly added: readonly EntityInput[];
}

/** What a collection adds to the way in. The moments stand in the order in which they come. */
export interface Guard {
  /** The one that is there already, where people have only one of it and make it on two devices at once. */
  begun?: (database: Database, caller: Caller, input: EntityInput) => EntityBase | undefined;
  /** The id of a new one, where it follows from what the record belongs to. */
  idOf?: (database: Database, input: EntityInput) => string | undefined;
  /** The change joined with what others have done since its sender read the record. */
  merged?: (database: Database, caller: Caller, before: EntityBase, after: EntityInput) => EntityInput;
  /** What people leave as it is when they write the record themselves: procedures change it. */
  settled?: readonly Rule[];
  /** Whom it is for. Its readers follow from that. */
  addressed?: readonly Rule[];
  /** What it says, with all that was sent. */
  sent?: readonly Rule[];
  /** What is left when fields that the caller may not set are as they were. */
  kept?: readonly Rule[];
  /** What it says of people whose names are right by now. */
  named?: readonly Rule[];
  /** One that was archived or deleted comes back. */
  returned?: readonly Rule[];
  together?: (batch: Batch) => void;
  /** The ids of others in whose place the stored ones are from now on. */
  replaced?: (database: Database, saved: readonly EntityBase[]) => string[];
}
