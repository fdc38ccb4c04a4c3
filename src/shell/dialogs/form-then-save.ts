/**
 * Asks for something in a form and saves it. When that fails, the form opens again with the answers, so that nobody has to
 * type them twice.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { isCutOff, reasonOf, statusOf } from '@core/data/failures';
import { LogService } from '@core/services/log.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { newObjectId } from '@helpers/ids';
import { escapeMarkup } from '@helpers/markup';
import { deepCopy } from '@helpers/objects';
import type { FormData } from '@forms/engine/form-options';
import { type Observable, firstValueFrom, isObservable } from 'rxjs';
import { failureText } from '../account/failure-text';
import { serverErrorOf, textOf } from '../utils/outcome.flows';
import { UtilsService } from '../utils/utils.service';
import type { FormDynamicDialogOptions } from './form-dialog-options';
import { type FormPlace, KeptForms } from './kept-forms';

/** Thrown when only some of several records were saved. The form opens again with the answers that are `left`. */
export class PartlySaved extends Error {
  constructor(
    readonly left: object,
    readonly reason: unknown,
  ) {
    super('Some of it is not saved');
  }
}

/** Thrown when the answers can't be saved as they are. The message is shown to the user: the key of a text, or markup. */
export class NotAcceptable extends Error {}

/**
 * Gives the id of a new record. It stays the same while the form is open, so that a second try after a lost answer creates
 * no second record. When several records are created, `what` tells them apart.
 */
export type NewId = (what?: string) => string;

/** Answers null when nothing is saved, as the user has said "No" to a question: then the form opens again. */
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

  /**
   * Creates a record, or changes the given one. `keepDraft` is called with a draft that the user wants to keep, and without
   * one when the form opens.
   */
  saveRecord(
    collectionName: string,
    form: FormDynamicDialogOptions,
    keepDraft?: (draft?: FormData) => unknown,
  ): Promise<EntityBase | null> {
    const before = form.data as Partial<EntityBase> | null | undefined;
    keepDraft?.();
    const save: Save<FormData, EntityBase> = (data, _, newId) =>
      before?._id
        ? this.broker.change(collectionName, data, before as EntityBase)
        : this.broker.upsert(collectionName, { ...data, _id: newId() }, undefined, false, true);
    return this.open(form, save, (draft) => keepDraft?.(draft));
  }

  /**
   * Opens a form and answers what `save` returns; null when the form was left, or a draft was given to `keepDraft`. Without
   * that, `save` also gets drafts, with the role "draft".
   */
  async open<Saved, Data extends object = FormData>(
    form: FormDynamicDialogOptions,
    save: Save<Data, Saved>,
    keepDraft?: (draft: Data) => unknown,
  ): Promise<Saved | null> {
    const place = this.keptForms.placeOf(form);
    /** The answers that are being saved at the moment. */
    let entered: object | undefined;
    const keep = async (): Promise<void> => (entered ? place.keep(entered) : undefined);
    this.beforeReload.add(keep);
    try {
      return await this.askUntilSaved(form, save, place, (data) => (entered = data), keepDraft);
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
    keepDraft?: (draft: Data) => unknown,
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
      if (answer.role === 'draft' && keepDraft) {
        keepDraft(data);
        return null;
      }
      onItsWay(data);
      try {
        const saved = await this.utils.whileLoading(async () => {
          // Saved as a copy, since saving changes the record that it gets.
          const saving = save(deepCopy(data), answer.role, newId);
          return isObservable(saving) ? firstValueFrom(saving) : saving;
        });
        if (saved !== null) return saved;
        asked = again(data);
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

  /** Asks for a new name and saves it. When that fails, it asks again. */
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

  /** Explains a failure, as markup. */
  private explain(failure: unknown): string {
    const reason = reasonOf(failure);
    if (reason instanceof NotAcceptable) return reason.message;
    if (reason instanceof DOMException && reason.name === 'QuotaExceededError') return 'NOTSAVEDFULL';
    if (isCutOff(reason)) return 'NOTSAVEDOFFLINE';
    // A colleague has deleted it meanwhile, so another try won't help.
    if ([404, 410].includes(statusOf(reason) ?? 0)) return 'RECORDISGONE';
    if (!(reason instanceof HttpErrorResponse)) return 'NOTSAVEDTEXT';
    const { status } = reason;
    // What others have done meanwhile, and why the backend itself has failed, may have a text of its own.
    const named = status === 409 || status >= 500 ? textOf(serverErrorOf(reason), this.translate) : undefined;
    if (named) return escapeMarkup(named);
    // The backend's message helps when the answers are wrong.
    return status < 500 ? failureText(reason, this.translate, 'NOTSAVEDTEXT') : 'NOTSAVEDTEXT';
  }
}
