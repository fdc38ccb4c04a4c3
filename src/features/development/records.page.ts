/*
 * Shows up to twenty records of one collection and opens a form to create or change them. A change
 * of the address sets the collection, then empties the list and the draft and loads again; a
 * successful save triggers the same load. Loading and editing both read the collection signal, so
 * it has to be set before either runs.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject, signal } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import '@design-system/foundation/components/zux-button';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import type { FormData } from '@forms/engine/form-options';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { BasePage } from '@shell/pages/base.page';

/** For development: shows the latest records of a collection and lets them be created and changed in their form. */
@Component({
  selector: 'app-records-page',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar class="main" [centerTitle]="false">
        {{ collection() }}
        <zux-button slot="end" color="app-color" (click)="edit()">New</zux-button>
      </zux-navbar>
    </zux-header>
    <zux-ion-content class="page-body">
      @for (record of records(); track record._id) {
        <p>
          <button (click)="edit(record)">{{ titleOf(record) }}</button>
          @if (collection() === 'missiondescriptions') {
            <button (click)="utils.onManagePermissions(record)">Share</button>
          }
        </p>
      }
    </zux-ion-content>
  `,
})
export class RecordsPageComponent extends BasePage {
  protected readonly records = signal<EntityBase[]>([]);
  protected readonly collection = signal('');
  private readonly formThenSave = inject(FormThenSave);
  /**
   * The last draft the form handed over for a new record. It fills the next empty form, and is
   * dropped with the collection it was written for.
   */
  private draft?: FormData;

  override ngOnInit(): void {
    super.ngOnInit();
    this.followAddress(['collection'], ({ collection = '' }) => {
      this.collection.set(collection);
      // Emptied before loading, so that the rows of the former collection do not stand under the
      // new name while the answer is awaited.
      this.records.set([]);
      this.draft = undefined;
      this.load();
    });
  }

  /**
   * Missing or empty parts drop out before joining: firstName 'A' and lastName 'B' give 'A B', and
   * a record with none of the three shows its _id.
   */
  protected titleOf({ _id, title, firstName, lastName }: EntityBase): string {
    return [title, firstName, lastName].filter(Boolean).join(' ') || _id;
  }

  protected async edit(record?: EntityBase): Promise<void> {
    const collectionName = this.collection();
    const options = { collectionName, title: record ? 'Edit contact' : 'NEWITEM', width: 840, allowDraft: !record };
    // Changing an existing record passes no callback, so it cannot overwrite the draft of a new
    // one.
    const keepDraft = record ? undefined : (draft?: FormData) => (this.draft = draft);
    const form = { data: record ?? this.draft, options };
    if (await this.formThenSave.saveRecord(collectionName, form, keepDraft)) this.load();
  }

  private load(): void {
    const collectionName = this.collection();
    // An answer counts only if its collection is still the current one. A slow reply for 'a' that
    // arrives after the switch to 'b' is ignored.
    this.broker
      .getAll({ collectionName, limit: 20, noCount: true })
      .subscribe((records) => collectionName === this.collection() && this.records.set(records));
  }
}
