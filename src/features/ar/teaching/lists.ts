/**
 * Lists of the products that the phone's camera recognises, for administrators. What they save is also sent to the service that learns it.
 */
import { type EventEmitter, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { ProgressToast } from '@core/ui/progress-toast';
import { DialogService } from '@core/ui/dialog.service';
import { TranslateService } from '@core/services/translate.service';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { followDeleted } from '@shell/lists/deleted-records';
import { type Experience, type Model, WikitudeService } from './wikitude.service';

type Grid = () => AppGridComponent;
/** The record as the form has it. */
type Entered = Model & { product?: EntityBase | null; document?: EntityBase | null };

/** Each record is changed separately, since the service learns each of them. */
const COMMON = { editsInFormOnly: true, allowEditAll: false };

/** Runs work of the service with a progress bar, and tells the user when it fails. The answer is shown in the list. */
function learning(grid: Grid) {
  const dialog = inject(DialogService);
  const toast = inject(ProgressToast);
  const translate = inject(TranslateService);
  const tell = async (error: unknown): Promise<void> => {
    const message = (error as { error?: { message?: string } }).error?.message ?? 'ARSERVICEAWAY';
    await dialog.alert('ERROR', [translate.get(message)], 'rejected', 'danger');
  };
  return {
    tell,
    async follow(work: (progress: EventEmitter<number>) => Promise<Experience | Model | undefined>): Promise<void> {
      try {
        const changed = await toast.during({ message: 'BUILDINGARMODEL' }, work);
        if (changed?._id) grid()?.insert(changed);
      } catch (error) {
        await tell(error);
      }
    },
  };
}

/** Does the work for each record, one after the other. Only the first failure is shown, and the others are still tried. */
function eachBy<Data>(work: (record: Data) => Promise<unknown>, tell: (error: unknown) => Promise<void>) {
  return async (records: readonly Data[]): Promise<void> => {
    const failures: unknown[] = [];
    for (const record of records) await work(record).catch((error: unknown) => failures.push(error));
    if (failures.length) await tell(failures[0]);
  };
}

const productSets: AdminList = {
  value: 'arexperience',
  title: 'PRODUCTSETS',
  icon: 'shipment-smartphone-arrive',
  position: 250,
  createText: 'NEWPRODUCTSET',
  settings(grid): AdminSettings {
    const wikitude = inject(WikitudeService);
    const { tell, follow } = learning(grid);
    return {
      ...COMMON,
      secondaryActions: [
        {
          text: 'GENERATEPRODUCTSET',
          icon: 'refresh',
          handler: (experience: Experience) => follow((progress) => wikitude.generate(experience, progress)),
        },
      ],
      afterUpsertFn: (saved: Experience) => wikitude.updateExperience(saved).catch(tell),
      ...followDeleted<Experience>(
        'arexperience',
        inject(BrokerService),
        eachBy((set) => wikitude.deleteExperience(set), tell),
      ),
    };
  },
};

const productsToLearn: AdminList = {
  value: 'armodel',
  title: 'PRODUCTSTOLEARN',
  icon: 'product',
  position: 260,
  createText: 'NEWPRODUCTTOLEARN',
  settings(grid): AdminSettings {
    const wikitude = inject(WikitudeService);
    const { tell, follow } = learning(grid);
    return {
      ...COMMON,
      hiddenFields: ['info'],
      // The form has whole records; the product stores only their ids.
      beforeSaveFn: ({ experience, product, document, ...entered }: Entered) => ({
        ...entered,
        experienceRef: experience?._id,
        productRef: product?._id,
        documentRef: document?._id ?? null,
      }),
      afterUpsertFn: (saved: Model, _isCreate: boolean, { entered, source }: { entered: Entered; source?: Model }) => {
        const { experience, product, document } = entered;
        const model = { ...saved, experience, product, document };
        // The form closes at once. A progress bar over the page shows how far the learning is.
        void follow(async (progress) => {
          const hasMoved = source?.targetId && source.experienceRef !== saved.experienceRef;
          if (hasMoved) await wikitude.deleteModel(source);
          return wikitude.updateModel(hasMoved ? { ...model, targetId: null } : model, progress);
        });
        return model;
      },
      ...followDeleted<Model>(
        'armodel',
        inject(BrokerService),
        eachBy((model) => wikitude.deleteModel(model), tell),
      ),
    };
  },
};

export const adminLists: readonly AdminList[] = [productSets, productsToLearn];
