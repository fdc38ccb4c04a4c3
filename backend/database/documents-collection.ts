/** Files and folders in one list, as the documents page shows them. What is changed or deleted there changes the records themselves. */
import type { EntityBase } from '@contract/wire';
import type { EntityInput, WriteOrigin } from '../backend';
import { invalid } from '../http/errors';
import { type Found, present, type Search, type StoredCollection, type Store } from './collection';
import { KeptCollection } from './kept-collection';

export const DOCUMENTS = 'filesFolders';

/**
 * Reads are answered from the two collections passed in, whose records become rows with an fftype.
 * Writes take the opposite way: they are sorted by id and handed to the collection that holds the
 * record.
 */
export class DocumentsCollection extends KeptCollection {
  /**
   * One row for each record object, so that repeated reads give the same object. A record changed
   * in place would keep its old row; a new object gets a new one.
   */
  private readonly rows = new WeakMap<EntityBase, EntityBase>();

  constructor(
    store: Store,
    private readonly folders: StoredCollection,
    private readonly files: StoredCollection,
  ) {
    super(DOCUMENTS, true, store, undefined);
  }

  override get(id: string): EntityBase | undefined {
    const [folder, file] = [this.folders.get(id), this.files.get(id)];
    if (folder) return this.rowOf(folder, 'folder');
    return file && isDocument(file) ? this.rowOf(file, 'file') : undefined;
  }

  /**
   * The rest parameter tells all() from all(undefined): the first searches without a tenantId, the
   * second with the text 'undefined'.
   */
  override all(...ofCompany: [tenantId?: string]): EntityBase[] {
    return this.candidates({ tenantId: ofCompany.length ? String(ofCompany[0]) : undefined });
  }

  protected override candidates(search: Search): EntityBase[] {
    return [...present(this.search(search))].map(([record]) => record);
  }

  /**
   * All folders come before the first file. An undefined from either search is passed on, and a
   * file of another origin becomes undefined too.
   */
  override *search(search: Search): Generator<Found | undefined, void> {
    for (const found of this.folders.search(search)) yield found && [this.rowOf(found[0], 'folder'), Infinity, found[2]];
    const where = { and: [search.where ?? {}, DOCUMENT] };
    for (const found of this.files.search({ ...search, where }))
      yield found && isDocument(found[0]) ? [this.rowOf(found[0], 'file'), Infinity, found[2]] : undefined;
  }

  override async put(inputs: EntityInput[], by?: WriteOrigin): Promise<EntityBase[]> {
    const [folders, files]: [EntityInput[], EntityInput[]] = [[], []];
    // The fftype belongs to the row and is not stored. All inputs are sorted before the first
    // write, so one unknown id throws while nothing has been written yet.
    for (const { fftype: _type, ...input } of inputs) {
      const id = String(input._id);
      if (this.folders.get(id)) folders.push(input);
      else if (this.files.get(id)) files.push(withoutName(input));
      else throw invalid('New files and folders are made in their own collections');
    }
    await this.folders.put(folders, by);
    await this.files.put(files, by);
    // Read again after both writes, so the caller gets rows in the order of the inputs.
    return inputs.flatMap(({ _id }) => this.get(String(_id)) ?? []);
  }

  /**
   * Every id goes to both collections. The answer holds what they return, folders first, and not
   * rows with an fftype.
   */
  override async delete(ids: string[], by?: WriteOrigin): Promise<EntityBase[]> {
    return [...(await this.folders.delete(ids, by)), ...(await this.files.delete(ids, by))];
  }

  override remember(): void {
    throw invalid('Files and folders are archived in their own collections');
  }

  private rowOf(record: EntityBase, fftype: 'file' | 'folder'): EntityBase {
    const known = this.rows.get(record);
    if (known) return known;
    // Frozen because all readers share the same row. For a file the name is set after the spread
    // and thus replaces a name in the record.
    const row = Object.freeze({ ...record, fftype, ...(fftype === 'file' && { name: record['_filename'] }) });
    this.rows.set(record, row);
    return row;
  }
}

/** Pictures of posts and forms are files too, but nobody looks for them among the documents. */
const DOCUMENT = { origin: 'document' };
const isDocument = ({ origin }: EntityBase): boolean => origin === DOCUMENT.origin;

/**
 * The name in a file's row is made from _filename. Without this step, a row that is sent back
 * whole would store it as a field of the file.
 */
const withoutName = ({ name: _name, ...file }: EntityInput): EntityInput => file;
