import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { type FieldRequest, FieldDataService } from '@forms/app/field-data.service';
import { type FormField, ModelRegistry } from '@models';
import { FormThenSave } from '../dialogs/form-then-save';

/** What is to be created for a field that picks from its kind. */
export interface NewChoice {
  collectionName?: string;
  customModel?: { name?: string } | null;
}

/** Answers the fields of forms that no page has opened, such as cells of lists. */
@Injectable({ providedIn: 'root' })
export class FieldFlows {
  private readonly fieldData = inject(FieldDataService);
  private readonly formThenSave = inject(FormThenSave);

  fetchFieldData(request: FieldRequest): Promise<void> {
    return this.fieldData.fetch(request);
  }

  computeField(request: { field: FormField }): Promise<unknown> {
    return this.fieldData.lookUp(request);
  }

  /** Nothing when the user leaves the form. */
  async createForField({ collectionName, customModel }: NewChoice): Promise<{ data: EntityBase } | undefined> {
    const name = ModelRegistry.getModelByCollectionName(collectionName ?? customModel?.name)?.collectionName;
    if (!name) return undefined;
    const options = { collectionName: name, title: 'NEWITEM', height: 'medium' } as const;
    const data = await this.formThenSave.saveRecord(name, { options });
    return data ? { data } : undefined;
  }
}
