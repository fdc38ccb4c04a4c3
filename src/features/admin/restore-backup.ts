/** Restores a whole collection: the user chooses a day, and then one of its backups. */
import { Injectable, inject } from '@angular/core';
import { type BackupItem, BackupService } from '@core/services/backup.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { FormFieldType } from '@helpers/field-types';
import { escapeMarkup } from '@helpers/markup';
import { ModelRegistry } from '@models';
import type { CustomModel } from '@models/custom-model.model';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from './ask-call-tell';
import { titleOfCollection } from './database-collections';

/**
 * Runs in a fixed order: choose a backup, confirm, restore, tell the result. Leaving the choice
 * early ends the whole run without a restore.
 */
@Injectable({ providedIn: 'root' })
export class RestoreBackup {
  private readonly accounts = inject(AuthenticationService);
  private readonly backups = inject(BackupService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly forms = inject(FormThenSave);
  private readonly act = inject(AskCallTell);

  /**
   * Needs both: the user is an administrator, and the model isn't registered as one without a
   * tenant.
   */
  isFor(collectionName: string): boolean {
    return this.accounts.isAdmin() && !ModelRegistry.hasNoTenant(collectionName);
  }

  /** Answers whether anything was restored. */
  async open(collectionName: string, dataset?: CustomModel): Promise<boolean> {
    const backup = await this.choose();
    if (!backup) return false;
    // The rows of all datasets lie in one collection.
    const collection = dataset ? 'custommodelinstances' : collectionName;
    // Taken from the collection that is really restored. For a dataset the question thus names the
    // shared collection, since more than the rows of this dataset is affected.
    const name = titleOfCollection(collection, (key) => this.translate.get(key));
    const question = {
      header: 'RESTOREBACKUP',
      message: 'RESTOREBACKUPCONFIRM',
      params: { name, company: backup.company, date: backup.badge },
      cssClass: 'danger',
    };
    const isDone = await this.act.askAndCall(question, () => this.backups.restore(backup._id, [collection]));
    if (isDone) await this.act.tellDone('RESTOREBACKUPDONE');
    return isDone;
  }

  /**
   * Two steps: a form asks for the day and loads its backups, then a grid offers them. Undefined
   * means that either step ended without a choice.
   */
  private async choose(): Promise<BackupItem | undefined> {
    const date = { name: 'date', title: 'BACKUPDAY', type: FormFieldType.date, required: true };
    const options = { title: 'RESTOREBACKUP', saveText: 'SHOWBACKUPS', noTenant: true, width: 480, formDefinition: [date] };
    // The form starts with the present day.
    const data = { date: new Date().toISOString() };
    const items = await this.forms.open({ data, options }, async (entered: { date: string }) => {
      const found = await firstValueFrom(this.backups.getAll(entered.date));
      // Thrown inside the callback of the form, so a day without backups doesn't lead on to an
      // empty grid.
      if (!found.length) throw new NotAcceptable(escapeMarkup(this.translate.get('NOBACKUPS')));
      return found;
    });
    // The form was left without a result, so there is nothing to choose from.
    if (!items) return undefined;
    const chosen = await this.utils.showEntityGrid({
      title: 'RESTOREBACKUP',
      items,
      isLocal: true,
      forceLocal: true,
      entityType: 'backups',
      displayType: 'card-list',
      closeOnSelection: true,
      forceSelect: true,
      hideSave: true,
      hideTags: true,
      hideAdvancedFilters: true,
    });
    // Without a selection there is no data, and open then answers false.
    return chosen?.data as BackupItem | undefined;
  }
}
