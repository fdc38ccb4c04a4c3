/** The forms in which authors of custom apps describe pages, tiles and steps. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { readFileAs } from '@helpers/files';
import { generateUniqueId, newObjectId } from '@helpers/ids';
import { isDeepEqual } from '@helpers/objects';
import type { BlockData } from '@design-system/widgets/flow/flow-edits';
import type { FormPage } from '@forms/engine/form-options';
import type { FormField } from '@models';
import type { CustomApp, CustomAppPage } from '@models/custom-app.model';
import { CustomActionConfig } from '@models/custom-action-config.model';
import type { CustomModel } from '@models/custom-model.model';
import { is } from '@models/filters';
import { Page } from '@models/page.model';
import { datasetFilterModelOf } from '@models/shared/form-hooks';
import { onTileLayoutChange } from '@models/shared/tile-form';
import { Tile } from '@models/tile.model';
import { MenusService } from '@shell/menus/menus.service';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import type { PageList } from './app-edits';
import { photoOf } from './tile-entry';

/** A page that a tile can open. */
interface Choice {
  _id?: string;
  name?: string;
  title: string;
  icon?: string;
}

const PANEL = 'quickview half-top shadow';
const TYPES: Partial<Record<PageList, string>> = { topPages: 'navbar', modalPages: 'modal' };

@Injectable({ providedIn: 'root' })
export class AppForms {
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly datasets = inject(CustomModelsService);
  private readonly broker = inject(BrokerService);
  private readonly menus = inject(MenusService);

  /** Returns nothing if the author cancels the form, as all these methods do. */
  async editPage(list: PageList, page?: CustomAppPage): Promise<CustomAppPage | undefined> {
    const asked = this.ask(Page, page ?? { type: TYPES[list] }, page?.text || 'ADDNEWPAGE');
    const answer = (await asked) as Partial<CustomAppPage> | undefined;
    if (!answer) return undefined;
    // Tabs without a name are left out, and each name stands once, because tiles refer to tabs by name.
    const tabs = answer.tabs && [...new Set(answer.tabs.filter(Boolean))];
    return { ...page, ...answer, tabs, _id: page?._id ?? newObjectId() };
  }

  async editTile(app: CustomApp, tile: Partial<Tile>, isNew = false): Promise<Tile | undefined> {
    const change = (fields: Map<string, FormField>, pages: FormPage[]): void => {
      Object.assign(fields.get('page') ?? {}, { values: this.pagesOf(app), isLocal: true });
      this.offerDatasets(fields.get('customModel'), app);
      onTileLayoutChange(tile.layout, tile, {} as FormField, pages, { forceFieldUpdate: () => undefined });
    };
    const start = { ...tile, photo: photoOf(tile) };
    const answer = (await this.ask(Tile, start, isNew ? 'ADDNEWTILE' : tile.title || 'TILE', change)) as
      (Omit<Tile, 'photo'> & { photo?: string | File }) | undefined;
    if (!answer) return undefined;
    // The preview shows the picture at once. It is uploaded when the app is saved.
    const photo = answer.photo instanceof Blob ? await readFileAs(answer.photo) : answer.photo;
    // The form does not contain the tile's tab, its steps and its chart: they stay.
    const { _id = newObjectId(), tab, flow, chartDefinition } = tile;
    return { ...answer, photo, _id, tab, flow, chartDefinition };
  }

  /** Asks for the settings of a step. */
  async editBlock(app: CustomApp, { type, title, config }: BlockData): Promise<object | undefined> {
    const start = { ...config, type } as { customModel?: { name?: string }; query?: unknown };
    const change = (fields: Map<string, FormField>): void => {
      Object.assign(fields.get('formRef') ?? {}, { filters: [[is('customAppRef', 'eq', app._id)]] });
      const values = (app.modalPages ?? []).map(({ _id, text = '', icon }) => ({ _id, title: this.translate.get(text), icon }));
      Object.assign(fields.get('pageRef') ?? {}, { values, isLocal: true });
      this.offerDatasets(fields.get('customModel'), app);
      const { name } = start.customModel ?? {};
      if (name) Object.assign(fields.get('query') ?? {}, { model: datasetFilterModelOf(name) });
    };
    const answer = (await this.ask(CustomActionConfig, start, title ?? type.toUpperCase(), change)) as typeof start | undefined;
    if (!answer) return undefined;
    // If the author has chosen another dataset but kept the conditions, they are deleted: they ask for fields of the former dataset.
    const isOther = answer.customModel?.name !== start.customModel?.name;
    if (isOther && isDeepEqual(answer.query, start.query)) delete answer.query;
    return { ...answer, type };
  }

  /** Shows a form. A dataset that the author creates in it is registered at once, because the steps need its fields. */
  private async ask(
    model: typeof Page | typeof Tile | typeof CustomActionConfig,
    data: object,
    title: string,
    change?: (fields: Map<string, FormField>, pages: FormPage[]) => void,
  ): Promise<object | undefined> {
    const slidesTransform = (pages: FormPage[]): FormPage[] => {
      const own = pages.map((page) => ({ ...page, items: page.items.map((field) => ({ ...field })) }));
      change?.(new Map(own.flatMap(({ items }) => items.map((field) => [field.name, field as FormField]))), own);
      return own;
    };
    const answer = await this.utils.showFormDynamic({
      data,
      modalCssClass: PANEL,
      topLeftIcon: null,
      options: { collectionName: model, title, slidesTransform, showSaveAsFooter: true, noTenant: true },
    });
    const entered = answer?.data as { customModel?: CustomModel } | undefined;
    if (entered?.customModel) await this.register(entered.customModel);
    return entered;
  }

  private async register({ _id }: CustomModel): Promise<void> {
    if (this.datasets.getAll().some((dataset) => dataset._id === _id)) return;
    const dataset = await firstValueFrom(this.broker.getById<CustomModel>('custommodels', _id, ['*']));
    if (dataset) await this.datasets.registerModelForClient(dataset);
  }

  private offerDatasets(field: FormField | undefined, { _id: customAppRef }: CustomApp): void {
    const group = this.session.getCreationGroups();
    const createWith = {
      customAppRef,
      group,
      allowInventory: true,
      type: 'dataset',
      /** A new one for each dataset: the author may create several while the form is open. */
      get name() {
        return generateUniqueId();
      },
    };
    Object.assign(field ?? {}, {
      filters: this.datasets.getInventoryFilters(customAppRef),
      hiddenFields: ['allowInventory', 'customAppRef'],
      createWith,
    });
  }

  /** The pages that a tile can open: those of the app first, then those of the client. */
  private pagesOf(app: CustomApp): Choice[] {
    const own = (app.pages ?? []).map(({ _id, text = '', icon }) => ({
      name: `custompage/${_id}`,
      title: this.translate.get(text),
      icon,
    }));
    const known = this.menus.getPagesForAll().filter(({ name }) => !name.startsWith('custompage/'));
    return [...own, ...known.map(({ name, text, icon }) => ({ name, title: text, icon }))];
  }
}
