/*
 * Reads and writes forms, reusable form fields and translations through the broker, and hands the
 * results out as promises. Forms live in the collection that the caller names, while fields and
 * translations have fixed ones. The service keeps no state: a caller remembers when it last saved
 * a form and passes that time back to learn whether the stored one is newer. Reads of several
 * records share `list`, and the checks on a single form share `lastChange`.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { PagedResult } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { isDateAfter } from '@helpers/dates';
import type { CustomFormField } from '@models/custom-form-field.model';
import type { FormDefinition } from '@models/form-definition/definition';
import type { TranslationEntry } from '@models/form-definition/translations';
import { toggleArchiveCollectionName } from '@models/registry/collection-names';
import type { Translation } from '@models/translation.model';
import { firstValueFrom } from 'rxjs';

type LastChange = EntityBase['_lmt'];
/**
 * What was sent, together with the fields that stored records have, such as `_id` and `_lmt`.
 */
type Stored<T> = Promise<T & EntityBase>;

/** Stores forms, the translations of their texts, and the fields that authors keep for other forms. */
@Injectable({ providedIn: 'root' })
export class FormCreatorService {
  private readonly broker = inject(BrokerService);

  /** Whether somebody else has stored the form since `lastSaved`. One that was deleted or archived says so when it is saved. */
  async hasMissionBeenModified(collectionName: string, id: string, lastSaved: LastChange): Promise<boolean> {
    // Only a strictly later time counts: with 13:00:00 as `lastSaved`, a stored 13:00:00 gives
    // false and 13:00:01 gives true. A form that is gone has no time, which gives false too.
    return isDateAfter(await this.updateSaveLMT(collectionName, id), lastSaved);
  }

  /** Whether the form was deleted. One in the archive can still be saved. */
  async isDeleted(collectionName: string, id: string): Promise<boolean> {
    // A form sits in either the normal collection or its archive, so both are searched, whichever
    // name the caller passes.
    const names = [collectionName, toggleArchiveCollectionName(collectionName)];
    // The test is on the records and not on their `_lmt`, so a form without a time still counts as
    // present. Both lookups run at once, and if either fails, the whole check fails instead of
    // reporting a deletion.
    return !(await Promise.all(names.map((name) => this.lastChange(name, id)))).some(Boolean);
  }

  /** When the form was last saved; undefined when it was deleted. */
  async updateSaveLMT(collectionName: string, id: string): Promise<LastChange> {
    return (await this.lastChange(collectionName, id))?._lmt;
  }

  /**
   * Fetches just the id and the time of last change, which spares loading a whole form for a
   * check.
   */
  private async lastChange(collectionName: string, id: string): Promise<EntityBase | undefined> {
    const filters = [[{ field: '_id', operator: { _id: 'eq' }, value: id }]];
    const records = this.broker.getAll<EntityBase>({ collectionName, filters, fields: ['_id', '_lmt'], limit: 1, noCount: true });
    // With `noCount` the answer is a plain list, not a page with `data`. An empty list gives
    // undefined, on which `isDeleted` relies.
    return (await firstValueFrom(records))[0];
  }

  saveMissionDescription<Form extends FormDefinition>(collectionName: string, form: Form): Stored<Form> {
    return firstValueFrom(this.broker.upsert(collectionName, form, null, false, true));
  }

  patchMissionDescription(collectionName: string, id: string, changes: Partial<FormDefinition>): Stored<FormDefinition> {
    // `changes` is spread last, so an `_id` in it would take the place of `id`.
    return firstValueFrom(this.broker.patch(collectionName, { _id: id, ...changes }));
  }

  /** Adds languages to a form. Without new ones it only reads the present ones. */
  async addLanguages(collectionName: string, _id: string, languages: readonly string[]): Promise<FormDefinition & EntityBase> {
    // `$addToSet` with `$each` skips languages that the form already has: adding en and fr to a
    // form with en leaves en and fr. It also keeps languages that somebody else has added
    // meanwhile.
    const added = { _id, $addToSet: { languages: { $each: languages } } };
    const change = languages.length
      ? this.broker.patch<object>(collectionName, added)
      : this.broker.getById<FormDefinition & EntityBase>(collectionName, _id, ['languages', '_lmt']);
    // When the answer is null, the caller gets an object with just `_id`, so `languages` may be
    // absent despite the type.
    return ((await firstValueFrom<object | null>(change)) ?? { _id }) as FormDefinition & EntityBase;
  }

  // Fields that authors keep for other forms

  getAllCustomFormFields(groups: string[]): Promise<PagedResult<CustomFormField>> {
    return this.list('customFormFields', 'inq', 'group', groups, 'key', 'title');
  }

  saveCustomFormField(field: Partial<CustomFormField>): Stored<Partial<CustomFormField>> {
    return firstValueFrom(this.broker.save('customFormFields', field));
  }

  upsertSelectedCustomFormFields(fields: Partial<CustomFormField>[]): Promise<Partial<CustomFormField>[]> {
    return firstValueFrom(this.broker.upsertAll('customFormFields', fields));
  }

  deleteAllSelectedCustomFormFields(ids: string[]): Promise<{ count: number } | undefined> {
    return this.deleteAll('customFormFields', ids);
  }

  // Translations

  /** For instance the texts whose `missionDescriptionRef` "eq" the id of a form, or whose `key` is "inq" a list. */
  getAllTranslations(operator: string, field: string, value: unknown): Promise<PagedResult<Translation>> {
    // The operator comes first here and in `list`, ahead of the field. Both are strings, so the
    // compiler does not notice a swap.
    return this.list('translations', operator, field, value, 'key');
  }

  getTranslation(operator: string, value: unknown): Promise<PagedResult<Translation>> {
    return this.getAllTranslations(operator, '_id', value);
  }

  saveTranslation(translation: TranslationEntry): Stored<TranslationEntry> {
    return firstValueFrom(this.broker.save('translations', translation));
  }

  saveAllTranslations(translations: TranslationEntry[]): Promise<TranslationEntry[]> {
    // Sent in portions of 100: 250 translations take three requests, of 100, 100 and 50. A failure
    // partway can therefore leave earlier portions stored.
    return this.broker.saveMultiple('translations', translations, 100);
  }

  upsertSelectedTranslations(translations: TranslationEntry[]): Promise<TranslationEntry[]> {
    return firstValueFrom(this.broker.upsertAll('translations', translations));
  }

  patchLanguage(id: string, changes: Partial<Translation>): Stored<Partial<Translation>> {
    return firstValueFrom(this.broker.patch('translations', { _id: id, ...changes }));
  }

  patchAllLanguages(translations: Partial<Translation>[]): Promise<Partial<Translation>[]> {
    return firstValueFrom(this.broker.patchAll('translations', translations));
  }

  private list<T>(
    collectionName: string,
    operator: string,
    field: string,
    value: unknown,
    ...sorts: string[]
  ): Promise<PagedResult<T>> {
    const filters = [[{ field, operator: { _id: operator }, value }]];
    // The order of the arguments is kept, so 'key', 'title' asks for `key` first and `title`
    // second.
    const ascending = sorts.map((colId) => ({ colId, sort: 'asc' }));
    return firstValueFrom(this.broker.getAll<T>({ collectionName, filters, sorts: ascending, limit: -1 }));
  }

  private async deleteAll(collectionName: string, ids: string[]): Promise<{ count: number } | undefined> {
    // No ids means no request, and the caller gets undefined, not a count of 0.
    if (!ids.length) return undefined;
    return firstValueFrom(this.broker.deleteAll(collectionName, { where: { _id: { inq: ids } } }));
  }
}
