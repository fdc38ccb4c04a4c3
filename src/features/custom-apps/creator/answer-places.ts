/** Gives datasets a field for each question whose answers are saved in them: otherwise nobody would see these answers. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { isDisplayOnlyField } from '@design-system/foundation/helpers/conditions/field-kinds';
import { getSlideFields } from '@design-system/foundation/helpers/conditions/field-value';
import type { FormField } from '@models';
import type { CustomApp } from '@models/custom-app.model';
import type { CustomModel } from '@models/custom-model.model';
import { is } from '@models/filters';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';
import { type FlowNodes, formsSavedIn } from '../flow-graph';
import { counterpartOf } from '../flow-values';
import { allPagesOf } from './app-edits';

export type AppForm = MissionDescription & {
  customAppRef?: string;
  /** The dataset that gets the answers. */
  datasetfields?: { selectedDescription?: Partial<CustomModel> };
};

@Injectable({ providedIn: 'root' })
export class AnswerPlaces {
  private readonly broker = inject(BrokerService);
  private readonly datasets = inject(CustomModelsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);

  /** Checks all forms of the app: its author may have changed a form, or the steps that save the answers. */
  async complete(app: CustomApp): Promise<void> {
    const filters = [[is('type', 'eq', 'customform'), is('customAppRef', 'eq', app._id)]];
    const read = { collectionName: 'customforms', filters, fields: ['_id', 'slides', 'datasetfields'], limit: -1 };
    const forms = await firstValueFrom(this.broker.getAll<AppForm>({ ...read, noCount: true }));
    const flows = allPagesOf(app).flatMap(({ flow, tiles = [] }) => [flow, ...tiles.map((tile) => tile.flow)]);
    const saved = flows.flatMap((flow) => partsOf(flow).flatMap(formsSavedIn));
    const asked = new Map<string, FormField[]>();
    for (const { _id, slides, datasetfields } of forms) {
      const own = datasetfields?.selectedDescription?._id;
      const places = saved.filter(({ formRef }) => formRef === _id).map(({ datasetId }) => datasetId);
      const questions = getSlideFields<FormField>(slides).filter((field) => !isDisplayOnlyField(field));
      for (const id of new Set([...places, ...(own ? [own] : [])])) asked.set(id, [...(asked.get(id) ?? []), ...questions]);
    }
    for (const [id, questions] of asked) await this.makeRoom(id, questions);
  }

  private async makeRoom(datasetId: string, questions: readonly FormField[]): Promise<void> {
    const dataset = await firstValueFrom(this.broker.getById<CustomModel>('custommodels', datasetId, ['*']));
    if (!dataset) return;
    const { slides = [], fields } = dataset as { slides?: { title?: string; items: FormField[] }[]; fields?: FormField[] };
    const pages = slides?.length ? slides : [{ title: this.translate.get('GENERAL'), items: fields ?? [] }];
    const known = getSlideFields<FormField>(pages);
    const added: FormField[] = [];
    for (const question of questions) {
      // Not required, because the rows that exist already have no answer.
      if (!counterpartOf(question, [...known, ...added])) added.push({ ...question, required: false });
    }
    if (!added.length) return;
    const completed = pages.map((page, at) => (at === pages.length - 1 ? { ...page, items: [...page.items, ...added] } : page));
    const changes = { slides: completed, ...(fields && { fields: null }) };
    await firstValueFrom(this.broker.patch('custommodels', { _id: datasetId, ...changes }));
    await this.datasets.registerModelForClient({ ...dataset, ...changes } as CustomModel);
    const titles = added.map(({ title, name }) => this.translate.get(title ?? name)).join(', ');
    const message = this.translate.get('DATASETGOTFIELDS', { title: this.translate.get(dataset.title ?? ''), fields: titles });
    void this.dialog.createToast({ message, icon: 'database', showCloseButton: false });
  }
}

const partsOf = (flow: unknown): FlowNodes[] =>
  Object.values((flow as { drawflow?: Record<string, { data?: FlowNodes } | null> } | null)?.drawflow ?? {}).map(
    (part) => part?.data ?? {},
  );
