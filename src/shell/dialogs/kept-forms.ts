/** Keeps the answers of a form that was open when the session ended, until the user opens the same form again. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { changedMembers, listChanges } from '@core/data/update-document';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { changedValues, isEmptyValue } from '@helpers/objects';
import type { FormData } from '@forms/engine/form-options';
import type { Location } from '@models/location.model';
import { firstValueFrom } from 'rxjs';
import { KeptWork } from '../pages/kept-work';
import type { FormDynamicDialogOptions } from './form-dialog-options';

export interface FormPlace {
  keep(answers: object): Promise<void>;
  /** The kept answers, if the user wants to continue with them. */
  resume(): Promise<object | undefined>;
  forget(): Promise<void>;
}

const KIND = 'forms/';
const isSecret = (name: string): boolean => /password/i.test(name);

@Injectable({ providedIn: 'root' })
export class KeptForms {
  private readonly kept = inject(KeptWork);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  /** Kept forms of which the user was told. A session that ends loads the page anew, so none are added later. */
  private readonly waiting: string[] = [];

  /** Tells the user at the start of forms that wait for him. Answers false when there are none. */
  async tellKeptForms(): Promise<boolean> {
    const names = await this.kept.names(KIND);
    for (const name of names) {
      const title = [this.translate.get(titleIn(name)), await this.storeIn(name)].filter(Boolean).join(', ');
      const message = [this.translate.get('KEPTFORMWAITS', { title })];
      const isWanted = await this.dialog.confirm({ header: 'NOTSAVED', message, acceptText: 'ZUVEXAOK', cancelText: 'DISCARD' });
      if (isWanted === false) await this.kept.at(name).forget();
      else this.waiting.push(name);
    }
    return names.length > 0;
  }

  /** What the store is called for which a new record was begun. */
  private async storeIn(name: string): Promise<string | undefined> {
    const id = /(?:locationRef|notableRef)=([^,/]+)/.exec(name)?.[1];
    if (!id) return undefined;
    const store = firstValueFrom(this.broker.getById<Location>('locations', id, ['_id', 'title'], []));
    return (await store.catch(() => null))?.title;
  }

  placeOf(form: FormDynamicDialogOptions): FormPlace {
    const { data, options = {} } = form;
    const before = (data ?? {}) as FormData;
    const { collectionName, title = '' } = options;
    const name = nameOf(typeof collectionName === 'string' ? collectionName : '', before, title);
    const place = this.kept.at<object>(name);
    const isWaiting = this.waiting.includes(name);
    return {
      keep: async (answers) => {
        // Keeps only changed fields and, for lists, only the added and removed entries. So changes by colleagues stay, and a new
        // record is created in the place where the user opens its form again.
        const entered = Object.entries(changedValues<FormData>({ ...answers }, before));
        const work = Object.fromEntries(entered.filter(([field]) => !isSecret(field)));
        if (!isEmptyValue(work)) await place.keep(listChanges(work, before));
      },
      resume: async () => {
        const kept = isWaiting ? await place.resume('NOTSAVED', title) : undefined;
        return kept && withLists(kept, before);
      },
      forget: async () => (isWaiting ? place.forget() : undefined),
    };
  }
}

/** The kept answers. In lists, the user's additions and removals are applied to the present entries. */
function withLists({ $addToSet = {}, $pullAll = {}, ...kept }: { $addToSet?: object; $pullAll?: object }, now: FormData): object {
  const lists = Object.keys({ ...$addToSet, ...$pullAll }).map((name) => [name, now[name] ?? []]);
  return { ...kept, ...changedMembers(Object.fromEntries(lists), { $addToSet, $pullAll }) };
}

/** What a new record is made for. It waits for the form that is opened there, and not for one elsewhere. */
const MADE_FOR = ['locationRef', 'notableRef', 'aisleRef', 'missionRef', 'planRef'];

function nameOf(collection: string, { _id, ...record }: FormData, title: string): string {
  const places = MADE_FOR.flatMap((name) => (typeof record[name] === 'string' ? `${name}=${record[name]}` : []));
  return KIND + [collection, typeof _id === 'string' ? _id : places.join(), title].join('/');
}
const titleIn = (name: string): string => name.slice(KIND.length).split('/').slice(2).join('/');
