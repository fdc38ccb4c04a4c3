/** Fields that authors have stored to use them again. */
import { Injectable, computed, inject, signal } from '@angular/core';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { FormPage } from '@forms/engine/form-options';
import type { CustomFormField } from '@models/custom-form-field.model';
import type { FormField } from '@models/form-definition/definition';
import { UtilsService } from '@shell/utils/utils.service';
import { DefinitionStore } from '../definition-store';
import { changeField } from '../field-settings';
import { OpenForm } from '../open-form';
import { FieldSection } from './field-section';

/**
 * Keeps the list of stored templates in a signal and changes it along with the server. Saving,
 * editing and deleting pass through one store method: it runs the request, sets the new list when
 * that succeeds and tells the user how it went. The list for authors is derived from this one, so
 * it follows both the templates and the refused field types. load has to run before there is
 * anything to offer, edit or delete.
 */
@Injectable()
export class TemplateSection {
  private readonly form = inject(OpenForm);
  private readonly forms = inject(FormCreatorService);
  private readonly definitions = inject(DefinitionStore);
  private readonly session = inject(SessionService);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly fields = inject(FieldSection);
  readonly all = signal<CustomFormField[]>([]);
  /** A form with a refused field could not be saved. */
  readonly offered = computed(() => {
    const refused = this.fields.refused();
    // One refused field hides the whole template. A template without fields stays, since some() is
    // false for an empty list.
    return this.all().filter(({ fields = [] }) => !fields.some(({ type }) => refused.has(type)));
  });

  async load(): Promise<void> {
    this.all.set((await this.forms.getAllCustomFormFields(this.groups)).data);
  }

  private get groups(): string[] {
    // Without a user or read groups the list is empty, not undefined.
    return (this.session.user?._acl?.groups?.r ?? []) as string[];
  }

  async onSave({ detail }: Event & { detail?: { cleanedFields: FormField[] } }): Promise<void> {
    const fields = detail?.cleanedFields ?? [];
    const template = await this.ask({ fields, title: this.translate.get('TEMPLATE'), group: this.groups });
    if (!template) return;
    const isStored = await this.store('CUSTOMFIELDSAVED', async (templates) => {
      // Awaited first: if sending the media fails, the template is not saved.
      await this.definitions.sendMedia(fields);
      // The fields come last, so those of the selection win over what the dialog returned for its
      // read-only list.
      return [...templates, (await this.forms.saveCustomFormField({ ...template, fields })) as CustomFormField];
    });
    // The selection ends only after a success. After a failure it remains, and the user can try
    // again without picking the fields anew.
    if (isStored) this.form.creator()?.selecting.end();
  }

  async onEdit({ detail: id }: Event & { detail?: string }): Promise<void> {
    // An id that is not in the list gives undefined, and neither the dialog nor a request follows.
    const known = this.all().find(({ _id }) => _id === id);
    const template = known && (await this.ask(known));
    if (!template) return;
    await this.store('CUSTOMFIELDUPDATED', async (templates) => {
      // The dialog's values go over the known template, but its fields are put back: this dialog
      // changes the description of a template, not its content.
      const changed = { ...known, ...template, fields: known.fields };
      await this.forms.upsertSelectedCustomFormFields([changed]);
      // Replaces the template at its place, so the order of the list stays.
      return templates.map((each) => (each._id === id ? changed : each));
    });
  }

  async onDelete({ detail: id = '' }: Event & { detail?: string }): Promise<void> {
    if (!(await this.dialog.confirm({ header: 'CONFIRM', message: 'CONFIRMCUSTOMFIELDDELETEION', cssClass: 'danger' }))) return;
    await this.store('CUSTOMFIELDDELETED', async (templates) => {
      await this.forms.deleteAllSelectedCustomFormFields([id]);
      return templates.filter(({ _id }) => _id !== id);
    });
  }

  private async ask(data: Partial<CustomFormField>): Promise<CustomFormField | undefined> {
    const answer = await this.utils.showFormDynamic({
      data,
      options: {
        collectionName: 'CustomFormField',
        title: 'CREATECUSTOMFIELD',
        saveText: 'ZUVEXASAVE',
        height: 'medium',
        // The fields are shown for information only, which is why the list is made read-only and
        // filled from the given data.
        slidesTransform: (pages: FormPage[]) => changeField(pages, 'fields', () => ({ readonly: true, values: data.fields })),
      },
      topLeftIcon: 'close',
    });
    return (answer?.data as CustomFormField | null | undefined) ?? undefined;
  }

  /**
   * The work gets the present list and must return a new one. That list is set only once the work
   * has resolved, so a failed request leaves the old one. Errors from the work are logged and
   * reported here; callers just get false.
   */
  private async store(message: string, work: (templates: CustomFormField[]) => Promise<CustomFormField[]>): Promise<boolean> {
    try {
      this.all.set(await work(this.all()));
      void this.dialog.toast({ message, icon: 'check', position: 'top', duration: 2000, closable: false });
      return true;
    } catch (error) {
      this.log.error('A template of fields is not stored.', error);
      void this.form.tellSaved(false, 'TEMPLATE');
      return false;
    }
  }
}
