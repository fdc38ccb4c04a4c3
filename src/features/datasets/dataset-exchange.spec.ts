/*
 * Exercises the round trip of dataset fields through a workbook with stubs in place of the
 * services. The page holds an old copy of the dataset, while the broker returns a newer one with a
 * second field. The export must write both fields, and the import of a workbook that has only the
 * first must ask before the other is dropped. The two calls share the stubs.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { LogService } from '@core/services/log.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { DialogService } from '@core/ui/dialog.service';
import type { CustomModel } from '@models/custom-model.model';
import { OutcomeFlows } from '@shell/utils/outcome.flows';
import { UtilsService } from '@shell/utils/utils.service';
import { of } from 'rxjs';
import { DatasetExchange } from './dataset-exchange.service';

it('keeps a field that somebody else has added since the page was opened', async () => {
  const [state, worth] = ['State', 'Worth'].map((title) => ({ name: title.toLowerCase(), title, type: 'text' }));
  const known = { _id: 'set', slides: [{ title: 'General', items: [state] }] } as unknown as CustomModel;
  const now = { ...known, slides: [{ title: 'General', items: [state, worth] }] };
  // The update stub returns the changes it gets, and confirm agrees at once, so the import runs
  // through to the update.
  const [write, update, confirm] = [vi.fn(), vi.fn(async (changes: CustomModel) => changes), vi.fn(async () => true)];
  const file = new File([], 'fields.xlsx');
  // Only the state field has a row here, which makes Worth the field that the import would remove.
  const rows = [['id'], ['state', 'General', '', 'In what state?', '', 'text']];
  // Echoes the key followed by the names, so the expected message can be read off: FIELDSNOTINFILE
  // plus Worth.
  const get = (key: string, { names = '' } = {}) => key + names;
  const services: [unknown, object][] = [
    [BrokerService, { getById: () => of(now) }],
    [CustomModelsService, { update }],
    [XlsxService, { write, readSheets: async () => [rows] }],
    [
      UtilsService,
      { whileLoading: (act: () => unknown) => act(), showImportFileForm: async () => ({ data: { document: file } }) },
    ],
    [DialogService, { confirm }],
    [TranslateService, { get }],
    ...[OutcomeFlows, LogService, PromiseService].map((service): [unknown, object] => [service, {}]),
  ];
  TestBed.configureTestingModule({ providers: services.map(([provide, useValue]) => ({ provide, useValue })) });
  const exchange = TestBed.inject(DatasetExchange);
  await exchange.exportFields(known);
  // The indices stand for the first call, its first argument and the first sheet in it.
  expect(write.mock.calls[0][0][0].data).toMatchObject([{ id: 'state' }, { id: 'worth' }]);
  // This workbook is older than the second field: whoever imports it is told that the field goes.
  await exchange.importFields(known);
  expect(confirm).toHaveBeenCalledWith(expect.objectContaining({ message: ['FIELDSNOTINFILEWorth REPLACEFIELDSCONFIRM'] }));
  expect(update).toHaveBeenCalled();
});
