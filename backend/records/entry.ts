/** A record on its way in, and the rules of its collection. Rules change what will be stored, or refuse it. */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';

export interface Entry {
  readonly database: Database;
  readonly caller: Caller;
  readonly collectionName: string;
  /** As it will be stored. */
  readonly record: EntityInput;
  /** As it is stored. */
  readonly before: EntityBase | undefined;
  /** As it was sent. */
  readonly input: EntityInput;
}

export type Rule = (entry: Entry) => void;

export interface Guard {
  /** Whom it is for. Its readers follow from that. */
  addressed?: readonly Rule[];
  /** What it says, with all that was sent. */
  sent?: readonly Rule[];
  /** What is left when fields that the caller may not set are as they were. */
  kept?: readonly Rule[];
  /** What it says of people whose names are right by now. */
  named?: readonly Rule[];
}
