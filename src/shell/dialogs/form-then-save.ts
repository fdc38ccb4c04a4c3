/** Asks in a form for what is then saved. When that fails the form opens again, so that nobody has to type anything twice. */
import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { isCutOff } from '@core/data/no-connection';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { newObjectId } from '@design-system/foundation/helpers/ids';
import { changedValues, deepCopy, isEmptyValue } from '@design-system/foundation/helpers/objects';
import type { FormData } from '@forms/engine/form-options';
import { fixCollectionName, isGroupLike } from '@models/registry/collection-names';
import { type Observable, firstValueFrom, isObservable } from 'rxjs';
import { failureText } from '../account/failure-text';
import { UtilsService } from '../utils/utils.service';
import type { FormDynamicDialogOptions } from './form-dialog-options';
import { type FormPlace, KeptForms } from './kept-forms';

/** Of several records some were saved: the form opens again with the answers that are left. */
export class PartlySaved extends Error {
  constructor(
    readonly left: object,
    readonly reason: unknown,
  ) {
    super('Some of it is not saved');
  }
}

/** What was entered cannot be saved like this. The message is shown as it is: a key, or markup. */
export class NotAcceptable extends Error {}

/**
 * The id of a new record, the same one for as long as the form is asked for: sent again, because an answer was lost, it is still
 * one record. Several are told apart by a word of their own.
 */
export type NewId = (what?: string) => string;

type Save<Data, Saved> = (data: Data, role: string | undefined, newId: NewId) => Promise<Saved> | Observable<Saved>;

@Injectable({ providedIn: 'root' })
export class FormThenSave {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly broker = inject(BrokerService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly keptForms = inject(KeptForms);
  private readonly beforeReload = inject(AuthenticationService).beforeReload;

  /** Creates a record, or changes the one given. `keepDraft` gets what is to wait, and nothing as soon as the form is open. */
  saveRecord(
    collectionName: string,
    form: FormDynamicDialogOptions,
    keepDraft?: (draft?: FormData) => unknown,
  ): Promise<EntityBase | null> {
    const before = form.data as Partial<EntityBase> | null | undefined;
    keepDraft?.();
    return this.open(form, async (data, role, newId) => {
      if (role === 'draft') {
        keepDraft?.(data);
        return null;
      }
      return before?._id
        ? this.saveChanges(collectionName, data, before as EntityBase)
        : firstValueFrom(this.broker.upsert(collectionName, { ...data, _id: newId() }, undefined, false, true));
    });
  }

  /** Sends what differs from `before` and nothing else: what others have changed meanwhile stays. Answers the whole record. */
  async saveChanges(collectionName: string, entered: object, before: EntityBase): Promise<EntityBase> {
    const changes = changedValues<Record<string, unknown>>({ ...entered }, { ...before });
    delete changes['_id'];
    if (isEmptyValue(changes)) return before;
    const sent = { ...changes, _id: before._id };
    // As a whole, a group would be made anew.
    const isGroup = isGroupLike(fixCollectionName(collectionName));
    const saved = await firstValueFrom(
      isGroup ? this.broker.patch(collectionName, sent) : this.broker.upsert(collectionName, sent),
    );
    // What belongs to it, such as the store of a person, comes without being asked for only here.
    const shown = Object.entries(changes).filter(([name]) => !name.includes('.'));
    return { ...before, ...Object.fromEntries(shown), ...saved };
  }

  /** Answers what `save` does; null when the form was left. `save` also gets drafts, with their role. */
  async open<Saved, Data extends object = FormData>(
    form: FormDynamicDialogOptions,
    save: Save<Data, Saved>,
  ): Promise<Saved | null> {
    const place = this.keptForms.placeOf(form);
    /** On its way, and not saved yet. */
    let entered: object | undefined;
    const keep = async (): Promise<void> => (entered ? place.keep(entered) : undefined);
    this.beforeReload.add(keep);
    try {
      return await this.askUntilSaved(form, save, place, (data) => (entered = data));
    } finally {
      this.beforeReload.delete(keep);
      await place.forget();
    }
  }

  private async askUntilSaved<Saved, Data extends object>(
    form: FormDynamicDialogOptions,
    save: Save<Data, Saved>,
    place: FormPlace,
    onItsWay: (data?: object) => unknown,
  ): Promise<Saved | null> {
    const options = { ...form.options, keepUnsaved: place.keep };
    const again = (data: object): FormDynamicDialogOptions => ({ ...form, data, options: { ...options, isUnsaved: true } });
    const kept = await place.resume();
    let asked = kept ? again({ ...form.data, ...kept }) : { ...form, options };
    const ids = new Map<string, string>();
    const newId: NewId = (what = '') => {
      const id = ids.get(what) ?? newObjectId();
      ids.set(what, id);
      return id;
    };
    for (;;) {
      onItsWay();
      const answer = await this.utils.showFormDynamic(asked);
      if (!answer?.data) return null;
      const data = answer.data as Data;
      onItsWay(data);
      try {
        return await this.utils.whileLoading(async () => {
          // Saving makes other things of a record than people have entered.
          const saving = save(deepCopy(data), answer.role, newId);
          return isObservable(saving) ? firstValueFrom(saving) : saving;
        });
      } catch (error) {
        const isPartly = error instanceof PartlySaved;
        const reason: unknown = isPartly ? error.reason : error;
        const left = isPartly ? error.left : data;
        onItsWay(left);
        await this.tellNotSaved(reason);
        asked = again(left);
      }
    }
  }

  /** The same for a name alone. */
  async rename<Saved>(
    [header, message, known]: Parameters<DialogService['rename']>,
    save: (name: string) => Promise<Saved>,
  ): Promise<Saved | null> {
    let name = known;
    for (;;) {
      name = (await this.dialog.rename(header, message, name))?.trim();
      if (!name) return null;
      const chosen = name;
      try {
        return await this.utils.whileLoading(() => save(chosen));
      } catch (error) {
        await this.tellNotSaved(error);
      }
    }
  }

  async tellNotSaved(reason: unknown, isDevice?: boolean): Promise<void> {
    this.log.error('The answers of a form are not saved.', reason);
    await this.dialog.alert('NOTSAVED', this.explain(reason), 'rejected', 'danger', null, isDevice);
  }

  /** Markup. */
  private explain(reason: unknown): string {
    if (reason instanceof NotAcceptable) return reason.message;
    if (reason instanceof DOMException && reason.name === 'QuotaExceededError') return 'NOTSAVEDFULL';
    if (isCutOff(reason)) return 'NOTSAVEDOFFLINE';
    if (!(reason instanceof HttpErrorResponse)) return 'NOTSAVEDTEXT';
    // What the backend says about a mistake helps; what it says about itself does not.
    return reason.status < 500 ? failureText(reason, this.translate, 'NOTSAVEDTEXT') : 'NOTSAVEDTEXT';
  }
}
