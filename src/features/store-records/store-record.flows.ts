/** Creates and lists contacts and notes of stores, from any page. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { EntityAction } from '@helpers/actions';
import { modalAnimations } from '@helpers/modal-animation';
import { openLink } from '@helpers/open-link';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';
import { type RecordKind, RecordKinds } from './record-kind';

/**
 * Stands for every store where otherwise a location reference is returned, so it must differ from
 * all real references.
 */
const EVERY_STORE = 'all';

/** Only on phones, where users mostly open a contact to call somebody. */
const call: EntityAction<EntityBase> = {
  text: 'ZUVEXACALL',
  icon: 'phonecall',
  showInFormFooter: true,
  // Hides the action for contacts without a number, for which the link would read tel:undefined.
  isVisible: ({ telephone }) => Boolean(telephone),
  handler: ({ telephone }) => openLink(`tel:${String(telephone)}`, '_system'),
};

/**
 * The public methods each pick a kind and leave the work to create or showAll, which know no
 * difference between contacts and notes. Their names are listed as strings in
 * store-records.feature.ts, so a renamed method must be renamed there as well.
 */
@Injectable({ providedIn: 'root' })
export class StoreRecordFlows {
  private readonly utils = inject(UtilsService);
  private readonly kinds = inject(RecordKinds);
  private readonly session = inject(SessionService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly formThenSave = inject(FormThenSave);

  async showContactCreate(locationId?: string | null, host?: Element | null): Promise<EntityBase | null> {
    const saved = await this.create(this.kinds.contacts, locationId, host);
    // Announced only when a record was really saved; a null result goes back to the caller without
    // an event.
    if (saved) this.utils.contactCreated$.emit(saved);
    return saved;
  }

  async showNoteCreate(locationId?: string | null, host?: Element | null): Promise<EntityBase | null> {
    const saved = await this.create(this.kinds.notes, locationId, host);
    if (saved) this.utils.noteCreated$.emit(saved);
    return saved;
  }

  /**
   * isDevice affects nothing but the icon that closes the list.
   */
  showContacts = (locationId?: string | null, isDevice?: boolean) => this.showAll(this.kinds.contacts, locationId, isDevice);
  showNotes = (locationId?: string | null, isDevice?: boolean) => this.showAll(this.kinds.notes, locationId, isDevice);

  /** The settings of their lists. A record first opens to be read, and can be edited there. */
  getSettings({ collectionName, formTitle: formReadonlyTitle, mayEdit, ...kind }: RecordKind): GridSettings {
    // Deleting follows the same rule as editing. If the kind has no mayEdit this is undefined, and
    // spreading it below adds no keys at all, so the grid does not receive a rule that is present
    // but empty.
    const rights = mayEdit && { allowEditFn: mayEdit, allowDeleteFn: mayEdit };
    const secondaryActions = collectionName === 'contacts' && !this.coreConfig.isWeb() ? [call] : undefined;
    return {
      collectionName,
      formReadonlyTitle,
      emptyState: kind.picture,
      emptyStateDescription: kind.emptyText,
      ...(secondaryActions && { secondaryActions }),
      ...rights,
    };
  }

  private create(kind: RecordKind, locationId?: string | null, host?: Element | null): Promise<EntityBase | null> {
    const { collectionName, formTitle: title } = kind;
    // The inner call returns the preparing function, which then runs on an empty object. What it
    // fills in, such as the values that depend on the store, is what the form starts with.
    const data = kind.getBeforeCreateFn(locationId)({});
    // The host key is left out entirely when there is no host, instead of being passed as null.
    return this.formThenSave.saveRecord(collectionName, { data, options: { collectionName, title }, ...(host && { host }) });
  }

  /** Shows the records of the given store or the user's own one. Users without a store choose one store or all. */
  private async showAll(kind: RecordKind, locationId?: string | null, isDevice?: boolean): Promise<unknown> {
    // A given store wins over the user's own one, and only if both are missing is the user asked.
    // Contacts opened without an argument by a user of store 12 thus show store 12 at once.
    const store = locationId ?? this.session.user?.locationRef ?? (await this.chooseStores());
    // The user closed the choice without picking anything, so no list opens.
    if (!store) return undefined;
    // For every store the filters become null, and the advanced filters are requested for several
    // stores.
    const isEverywhere = store === EVERY_STORE;
    return this.utils.showEntityGrid({
      ...this.getSettings(kind),
      title: kind.title,
      editable: true,
      filters: isEverywhere ? null : kind.getFilters(store),
      sorts: kind.getSorts(),
      showSearch: true,
      showFilters: true,
      advancedFiltersFields: kind.getAdvancedFiltersFields(isEverywhere),
      hideSave: true,
      extraCreate: [{ text: kind.createText, handler: () => kind.create(store) }],
      closeIcon: this.coreConfig.isWeb() && !isDevice ? 'close' : 'left',
      ...modalAnimations('X', true),
    });
  }

  private async chooseStores(): Promise<string | undefined> {
    // Filled by the handler of the pressed button while the action sheet is awaited, and still
    // undefined if no button was pressed. It may hold a promise, because picking a single store
    // takes another step.
    let chosen: Promise<string | undefined> | string | undefined;
    const entry = (text: string, choose: () => typeof chosen) => ({
      text: this.translate.get(text),
      // The handler only stores the result and returns nothing, so the action sheet is not handed
      // the promise of the store selection.
      handler: () => void (chosen = choose()),
    });
    // The result is read after this wait, so the handler must have run by the time the action
    // sheet's promise resolves.
    await this.dialog.actionsheet({
      heading: 'LOCATIONPLURAL',
      buttons: [entry('ALLSTORES', () => EVERY_STORE), entry('SELECTALOCATION', () => this.utils.getLocationRef())],
    });
    // An async function waits for a returned promise, so the caller receives the store itself,
    // whichever button was pressed.
    return chosen;
  }
}
