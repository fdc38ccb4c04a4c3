/*
 * Checks what reaches the dataset service when one field is edited in its own form. The helper
 * `change` builds a dataset, lets a fake dialog answer at once, and returns the fields from the
 * recorded update. The flow reads the dataset twice, once as the argument and once from the broker
 * when it saves, and the tests let the two differ to play a colleague's edit.
 */
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { FormCreatorService } from '@core/services/form-creator.service';
import { LogService } from '@core/services/log.service';
import { FormFieldType } from '@helpers/field-types';
import type { CustomModel } from '@models/custom-model.model';
import type { FormCondition, FormField } from '@models/form-definition/definition';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { of } from 'rxjs';
import { DatasetFieldFlows } from './dataset-field.flows';

/**
 * Changes the field "state" of a dataset in its own form, and answers the fields as they are stored. `byOthers` are the fields that colleagues
 * have stored meanwhile.
 */
async function change(items: object[], answer: (field: FormField) => object, byOthers = items): Promise<FormField[]> {
  // The flow opens with `dataset`, but reads `now` from the broker when it saves. Unless
  // `byOthers` is given, both hold the same items.
  const dataset = { _id: 'set', name: 'set', type: 'dataset', baseLanguage: 'en', slides: [{ items }] } as unknown as CustomModel;
  const now = { ...dataset, slides: [{ items: byOthers }] };
  // Answers with what it was given, and records it, which is how the result is read below.
  const stored = vi.fn(async (changes: CustomModel) => changes);
  TestBed.configureTestingModule({
    providers: [
      { provide: BrokerService, useValue: { getById: () => of(now) } },
      { provide: CustomModelsService, useValue: { getAll: () => [], update: stored } },
      { provide: FormCreatorService, useValue: { getAllTranslations: async () => ({ data: [] }) } },
      {
        provide: FormThenSave,
        useValue: {
          // Saves at once with all settings of the field plus the changed ones, as a form that is
          // submitted whole. What `answer` leaves out therefore counts as unchanged.
          open: ({ data }: { data: FormField }, save: (field: object) => unknown) => save({ ...data, ...answer(data) }),
        },
      },
      ...[UtilsService, LogService].map((provide) => ({ provide, useValue: {} })),
    ],
  });
  // The name is what finds the field among the items. Its settings come from the dataset, not from
  // this argument.
  await TestBed.inject(DatasetFieldFlows).showCustomModelField(dataset, { name: 'state', title: 'State' } as FormField);
  // Fails if the flow has stopped before saving, for instance because no item is called "state":
  // then there is no recorded call.
  return stored.mock.calls[0][0].slides!.flatMap((page) => page.items as FormField[]);
}

it('keeps conditions on a choice that is renamed while another one is removed', async () => {
  const type = FormFieldType.select;
  const condition = [{ _id: 'c', type: 'field', operator: 'equals', field: { name: 'state', type }, values: ['New'] }];
  const items = [
    { name: 'state', title: 'State', type, values: ['New', 'Worn', 'Broken'] },
    { name: 'since', title: 'Since', type: FormFieldType.date, condition },
  ];
  // "New" becomes "As new", and slice(1, 2) keeps "Worn" and drops "Broken". Three choices become
  // two in one step, so the number of choices alone does not tell which one was renamed.
  const [state, since] = await change(items, ({ values }) => ({ values: ['As new', ...(values ?? []).slice(1, 2)] }));
  expect([state.values, state.opValues]).toEqual([['As new', 'Worn'], [['As new', 'Worn']]]);
  expect((since.condition as FormCondition[])[0].values).toEqual(['As new']);
});

it('keeps the settings of a field that somebody else has changed while its form was open', async () => {
  const state = { name: 'state', title: 'State', type: FormFieldType.text, required: true };
  const byOthers = [
    { ...state, title: 'In what state?' },
    { name: 'worth', title: 'Worth', type: FormFieldType.number },
  ];
  // The form was opened with the title "State" and sends it back unchanged, so the colleague's
  // title has to survive. `required` goes from true to undefined, which is a change and has to be
  // stored as an emptied setting.
  const fields = await change([state], () => ({ required: undefined, help: 'As it is now' }), byOthers);
  expect(fields.map(({ title }) => title)).toEqual(['In what state?', 'Worth']);
  expect(fields[0]).toMatchObject({ required: undefined, help: 'As it is now' });
});
