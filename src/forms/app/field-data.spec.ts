/*
 * Runs `FieldDataService` and `answerCustomData` against stubs for the broker and for the reader
 * of datasets. The first test inspects the query that reaches the broker; the other two make reads
 * fail and check whether the failure is passed on or overcome by further tries. The forms and
 * fields have just a few members, and `as never` gets these partial objects past the type check.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { DataHelperService } from '@core/data/data-helper.service';
import { NoConnection } from '@core/data/failures';
import { CustomModelsService } from '@core/services/custom-models.service';
import { SessionService } from '@core/session/session.service';
import { notifyUi } from '@helpers/ui-state';
import { of, throwError } from 'rxjs';
import { answerCustomData } from './custom-data';
import { FieldDataService } from './field-data.service';

const filter = (fieldfiltername: string, value: string) => ({ fieldfiltername, type: 'autocomplete', values: [value] });

it('A picker offers what meets the filters of its question and those that somebody has chosen in its list', async () => {
  const getAll = vi.fn(() => of({ data: [], count: 0 }));
  TestBed.configureTestingModule({
    providers: [
      { provide: BrokerService, useValue: { getAll } },
      { provide: DataHelperService, useValue: { mergeAdvancedFilters: () => [], mergeAdvancedSorts: () => [] } },
      ...[SessionService, CustomModelsService].map((provide) => ({ provide, useValue: {} })),
    ],
  });
  const form = {
    slides: [],
    currentData: {},
    answers: { valueOf: () => null },
    getFieldByCode: () => ({ updateValues: vi.fn() }),
  };
  const datasetFilters = { advancedFilters: [[filter('region', 'north')]] };
  const field = { name: 'stores', type: 'autocomplete', collectionName: 'locations', datasetFilters };
  // The question has one group of filters and the list has two, so 1 × 2 = 2 groups are expected.
  // The condition `north` must be repeated in both: a group without it would also let in stores of
  // other regions.
  const sortsAndFilters = { advancedFilters: [[filter('typeRef', 'flagship')], [filter('typeRef', 'corner')]] };
  await TestBed.inject(FieldDataService).fetchFieldData({ field, form, sortsAndFilters } as never);
  const [{ queryBuilderFilters }] = getAll.mock.lastCall as unknown as [
    { queryBuilderFilters: { field: string; value: unknown }[][] },
  ];
  // `flat` accepts a value with or without a list around it, so the test depends on how the
  // conditions are paired and ordered, not on how the value is wrapped.
  expect(queryBuilderFilters.map((group) => group.map(({ value }) => [value].flat()[0]))).toEqual([
    ['north', 'flagship'],
    ['north', 'corner'],
  ]);
});

it('An answer is not looked up as empty where the device only lacks the records', async () => {
  // With `orNone` the broker answers an empty list, without it the failure. The lookup can
  // therefore only reject if it does not settle for the empty list.
  const getAll = ({ orNone }: { orNone?: boolean }) => (orNone ? of([]) : throwError(() => new NoConnection('missiondatas')));
  TestBed.configureTestingModule({
    providers: [
      { provide: BrokerService, useValue: { getAll } },
      ...[DataHelperService, SessionService, CustomModelsService].map((provide) => ({ provide, useValue: {} })),
    ],
  });
  const computationRemoteField = { selectedDescription: { _id: 'audit' }, fields: [{ name: 'stock' }] };
  await expect(TestBed.inject(FieldDataService).lookUp({ field: { computationRemoteField } } as never)).rejects.toThrow();
});

it('A table whose dataset cannot be had in a dead spot, or for a moment, comes by itself', async () => {
  const dataset = { _id: 'stock' };
  // The first read fails for want of a connection, the second with a server error, and from the
  // third on the dataset comes.
  const readDataset = vi
    .fn()
    .mockRejectedValueOnce(new NoConnection('custommodels'))
    .mockRejectedValueOnce({ status: 500 })
    .mockResolvedValue(dataset);
  const setFieldCustomData = vi.fn();
  const form = { getFieldByCode: () => undefined, setFieldCustomData };
  const field = { name: 'broken', type: 'table', collectionName: 'stock' };
  void answerCustomData({ field, form } as never, { readDataset });
  // `waitFor` repeats the whole callback until the expectation holds, so the notice is sent anew
  // with each try.
  await vi.waitFor(() => {
    notifyUi('offline');
    expect(setFieldCustomData.mock.calls).toEqual([[field, dataset]]);
  });
});
