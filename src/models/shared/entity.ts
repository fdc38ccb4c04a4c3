import type { Acl, AnyRecord } from '@contract/wire';

/** The fields that all records have. Records are plain data: model classes only describe them, and are never constructed. */
export abstract class Entity implements AnyRecord {
  _id!: string;
  /** When the record was created. */
  _ect?: string | Date;
  /** When the record was last changed. */
  _lmt?: string | Date;
  _tenantRef?: string;
  _tenant?: { _id?: string; name?: string } | null;
  _acl?: Acl;
}

/** A file as records store it. */
export interface StoredFile {
  _downloadURL: string;
  _filename?: string;
}
