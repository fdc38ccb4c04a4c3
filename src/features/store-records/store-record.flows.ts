/** Contacts and notes of stores: written, read, changed and listed from anywhere. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { EntityAction } from '@design-system/foundation/helpers/actions';
import { modalAnimationName } from '@design-system/foundation/helpers/modal-animation';
import type { FormDialogOptions } from '@shell/dialogs/form-dialog-options';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { type RecordKind, RecordKinds } from './record-kind';

const EVERY_STORE = 'all';

/** The list in which a record stands. */
export interface RecordList {
  update(record: EntityBase): unknown;
  remove(record: EntityBase): unknown;
  insert(record: EntityBase): unknown;
}

@Injectable({ providedIn: 'root' })
export class StoreRecordFlows {
  private readonly utils = inject(UtilsService);
  private readonly kinds = inject(RecordKinds);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly formThenSave = inject(FormThenSave);

  async showContactCreate(locationId?: string | null, host?: Element | null): Promise<EntityBase | null> {
    const saved = await this.create(this.kinds.contacts, locationId, host);
    if (saved) this.utils.contactCreated$.emit(saved);
    return saved;
  }

  async showNoteCreate(locationId?: string | null, host?: Element | null): Promise<EntityBase | null> {
    const saved = await this.create(this.kinds.notes, locationId, host);
    if (saved) this.utils.noteCreated$.emit(saved);
    return saved;
  }

  showContacts = (locationId?: string | null, isDevice?: boolean) => this.showAll(this.kinds.contacts, locationId, isDevice);
  showNotes = (locationId?: string | null, isDevice?: boolean) => this.showAll(this.kinds.notes, locationId, isDevice);

  /** To read; whoever may change it finds the pen there. */
  async show(kind: RecordKind, record: EntityBase, list?: RecordList, host?: Element | null): Promise<void> {
    const saved = await this.save(kind, record, host, { readonly: true, editable: kind.mayEdit?.(record) ?? true });
    if (saved) list?.update({ ...record, ...saved });
  }

  getActions(
    kind: RecordKind,
    list: () => RecordList | undefined,
    host?: () => Element | null | undefined,
  ): EntityAction<EntityBase>[] {
    const isVisible = (record: EntityBase): boolean => kind.mayEdit?.(record) ?? true;
    return [
      {
        ...{ actionType: 'edit', icon: 'pen', iconColor: 'light-to-dark', cssClass: 'bg-stable light-to-dark', isVisible },
        text: () => this.translate.get('ZUVEXAEDIT'),
        handler: (record) => this.edit(kind, record, list(), host?.()),
      },
      {
        ...{ actionType: 'delete', icon: 'delete', iconColor: 'light-to-dark', cssClass: 'bg-danger light-to-dark', isVisible },
        text: () => this.translate.get('DELETE'),
        handler: (record) => this.delete(kind, record, list()),
      },
    ];
  }

  private create(kind: RecordKind, locationId?: string | null, host?: Element | null): Promise<EntityBase | null> {
    const data = kind.getBeforeCreateFn(locationId)({});
    return this.save(kind, data, host);
  }

  private async edit(kind: RecordKind, record: EntityBase, list?: RecordList, host?: Element | null): Promise<void> {
    const saved = await this.save(kind, record, host);
    if (saved) list?.update({ ...record, ...saved });
  }

  private async delete({ collectionName }: RecordKind, record: EntityBase, list?: RecordList): Promise<void> {
    if (!(await this.dialog.confirm({ header: 'DELETE', message: 'DELETECONFIRM' }))) return;
    list?.remove(record);
    try {
      await firstValueFrom(this.broker.delete(collectionName, record._id));
    } catch (error) {
      list?.insert(record);
      await this.utils.showGenericError(error);
    }
  }

  private save(
    { collectionName, formTitle: title }: RecordKind,
    data: object,
    host?: Element | null,
    how: Pick<FormDialogOptions, 'readonly' | 'editable'> = {},
  ): Promise<EntityBase | null> {
    return this.formThenSave.saveRecord(collectionName, {
      data,
      options: { collectionName, title, ...how },
      ...(host && { host }),
    });
  }

  /** Of the given store or the user's own; whoever has none chooses between one and all. */
  private async showAll(kind: RecordKind, locationId?: string | null, isDevice?: boolean): Promise<unknown> {
    const store = locationId ?? this.session.user?.locationRef ?? (await this.chooseStores());
    if (!store) return undefined;
    const isEverywhere = store === EVERY_STORE;
    return this.utils.showEntityGrid({
      ...{ collectionName: kind.collectionName, title: kind.title, formReadonlyTitle: kind.formTitle, emptyState: kind.picture },
      ...{ filters: isEverywhere ? null : kind.getFilters(store), sorts: kind.getSorts(), showSearch: true, showFilters: true },
      advancedFiltersFields: kind.getAdvancedFiltersFields(isEverywhere),
      ...{ hideSave: true, itemHandler: (record: EntityBase) => void this.show(kind, record) },
      extraCreate: [{ text: kind.createText, handler: () => kind.create(store) }],
      closeIcon: this.coreConfig.isWeb() && !isDevice ? 'close' : 'left',
      enterAnimation: modalAnimationName('Enter', 'X', true),
      leaveAnimation: modalAnimationName('Leave', 'X', true),
    });
  }

  private async chooseStores(): Promise<string | undefined> {
    let chosen: Promise<string | undefined> | string | undefined;
    const entry = (text: string, choose: () => typeof chosen) => ({
      text: this.translate.get(text),
      handler: () => void (chosen = choose()),
    });
    await this.dialog.actionsheet({
      buttons: [entry('ALLSTORES', () => EVERY_STORE), entry('SELECTALOCATION', () => this.utils.getLocationRef())],
    });
    return chosen;
  }
}
