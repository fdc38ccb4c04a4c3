/** A form that was open when the session ended: its answers wait on the device until the same form is opened again. */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { escapeMarkup } from '@design-system/foundation/helpers/markup';
import { changedValues, isEmptyValue } from '@design-system/foundation/helpers/objects';
import type { FormData } from '@forms/engine/form-options';
import { KeptWork } from '../pages/kept-work';
import type { FormDynamicDialogOptions } from './form-dialog-options';

export interface FormPlace {
  keep(answers: object): Promise<void>;
  /** What was entered, when somebody goes on with it. */
  resume(): Promise<object | undefined>;
  forget(): Promise<void>;
}

const KIND = 'forms/';
const isSecret = (name: string): boolean => /password/i.test(name);

@Injectable({ providedIn: 'root' })
export class KeptForms {
  private readonly kept = inject(KeptWork);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  /** Of which somebody has been told. Each end of a session loads the page anew, so that none are added meanwhile. */
  private readonly waiting: string[] = [];

  /** After a start. False when nothing waits. */
  async tellKeptForms(): Promise<boolean> {
    const names = await this.kept.names(KIND);
    for (const name of names) {
      const title = escapeMarkup(this.translate.get(titleIn(name)));
      const message = this.translate.get('KEPTFORMWAITS', { title });
      await this.dialog.whenFree();
      const isWanted = await this.dialog.confirm({ header: 'NOTSAVED', message, acceptText: 'ZUVEXAOK', cancelText: 'DISCARD' });
      if (isWanted === false) await this.kept.at(name).forget();
      else this.waiting.push(name);
    }
    return names.length > 0;
  }

  placeOf(form: FormDynamicDialogOptions): FormPlace {
    const { data, options = {} } = form;
    const before = (data ?? {}) as FormData;
    const { collectionName, title = '' } = options;
    const name = nameOf(typeof collectionName === 'string' ? collectionName : '', before['_id'], title);
    const place = this.kept.at<object>(name);
    const isWaiting = this.waiting.includes(name);
    return {
      keep: async (answers) => {
        // What colleagues change in the record until then stays, and a new one belongs to where it is begun the next time.
        const entered = Object.entries(changedValues<FormData>({ ...answers }, before));
        const work = Object.fromEntries(entered.filter(([field]) => !isSecret(field)));
        if (!isEmptyValue(work)) await place.keep(work);
      },
      resume: async () => (isWaiting ? place.resume('NOTSAVED', title) : undefined),
      forget: async () => (isWaiting ? place.forget() : undefined),
    };
  }
}

const nameOf = (collection: string, id: unknown, title: string): string =>
  KIND + [collection, typeof id === 'string' ? id : '', title].join('/');
const titleIn = (name: string): string => name.slice(KIND.length).split('/').slice(2).join('/');
