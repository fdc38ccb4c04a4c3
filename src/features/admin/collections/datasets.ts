/*
 * Sets up the admin list of datasets and keeps the models known to the client in step with it. A
 * new dataset first gets its groups; on saving it gets a name, which is checked against the models
 * already registered. Once saved, it is registered for the client, and deleted ones are passed on
 * to be forgotten.
 */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { generateUniqueId } from '@helpers/ids';
import { escapeMarkup } from '@helpers/markup';
import { ModelRegistry } from '@models';
import type { CustomModel } from '@models/custom-model.model';
import { NotAcceptable } from '@shell/dialogs/form-then-save';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import { followDeleted } from '@shell/lists/deleted-records';
import { UtilsService } from '@shell/utils/utils.service';

type Dataset = CustomModel & EntityBase;

function settings(): AdminSettings {
  const broker = inject(BrokerService);
  const datasets = inject(CustomModelsService);
  const session = inject(SessionService);
  const translate = inject(TranslateService);
  const utils = inject(UtilsService);

  return {
    sorts: [{ colId: 'title', sort: 'asc' }],
    editsInFormOnly: true,
    deleteConfirm: 'DELETEDATASETCONFIRM',
    secondaryActions: [
      { text: 'DESIGN', icon: 'form', handler: (dataset: Dataset) => utils.showFormCreatorCustomModel(dataset) },
    ],
    // Fills in the groups only when there are none at all (null or undefined); an empty list that
    // was given stays empty.
    beforeCreateFn: (dataset: Partial<Dataset>) => ({ ...dataset, group: dataset.group ?? session.getCreationGroups() }),
    /** Refuses a name that exists, since the records of a dataset are addressed by it. The form then opens again as it was filled in. */
    beforeSaveFn: (entered: Dataset, source?: Partial<Dataset>) => {
      // An empty name is replaced as well as an absent one, so a dataset is not saved without a
      // name.
      const name = entered.name || generateUniqueId();
      // The check is left out when the source has an `_ect` or the entry is marked as extended. In
      // the other cases a name that the registry knows is refused, whether typed or generated.
      if (!source?._ect && !entered.isExtended && ModelRegistry.hasModel(name))
        throw new NotAcceptable(translate.get('CUSTOMMODELNAMEERROR', { name: escapeMarkup(name) }));
      // Puts the name back into the record, as a generated one exists only in this variable.
      return { ...entered, name };
    },
    // Awaited, so a failed registration reaches whoever called this hook.
    afterUpsertFn: async (saved: Dataset) => {
      await datasets.registerModelForClient(saved);
    },
    ...followDeleted<Dataset>('custommodels', broker, (gone) => datasets.forget(gone)),
  };
}

export const datasetsList: AdminList = {
  value: 'custommodels',
  title: 'DATASETS',
  icon: 'database',
  position: 230,
  createText: 'CREATENEWDATASET',
  settings,
};
