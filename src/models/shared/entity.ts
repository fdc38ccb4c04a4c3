import type { Acl, AnyRecord } from '@contract/wire';

/** What every record carries. Records are plain data: the model classes only describe them and are never constructed. */
export abstract class Entity implements AnyRecord {
  _id!: string;
  /** When it was created. */
  _ect?: string | Date;
  /** When it was changed last. */
  _lmt?: string | Date;
  _tenantRef?: string;
  _tenant?: { _id?: string; name?: string } | null;
  _acl?: Acl;
}

/** A file as records hold it. */
export interface StoredFile {
  _downloadURL: string;
  _filename?: string;
}
