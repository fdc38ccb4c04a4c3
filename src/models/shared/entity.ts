import type { Acl, EntityBase } from '@contract/wire';

/** What every record carries. Records are plain data: the model classes only describe them and are never constructed. */
export abstract class Entity implements EntityBase {
  _id!: string;
  /** When it was created. */
  _ect?: string | Date;
  /** When it was changed last. */
  _lmt?: string | Date;
  _tenantRef?: string;
  _acl?: Acl;
  [attribute: string]: unknown;
}

/** A file as records hold it. */
export interface StoredFile {
  _downloadURL: string;
  _filename?: string;
}
