import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { CustomModelsService } from '@core/services/custom-models.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { openLink, safeAddress } from '@helpers/open-link';
import { translateKey } from '@helpers/texts';
import { ModelRegistry } from '@models';
import type { CustomAppPage } from '@models/custom-app.model';
import type { Tile } from '@models/tile.model';
import { MenusService } from '@shell/menus/menus.service';
import { UtilsService } from '@shell/utils/utils.service';
import { AppPages } from './app-pages';
import { type FlowNodes, findFirstFlowBlock, getNextFlowBlock } from './flow-graph';
import { FlowSteps, sourceOfRow } from './flow-steps';
import type { FlowValue } from './flow-values';
import { PageDialogs } from './page-dialogs';
import { TileLists } from './tile-lists';
import { type TilePage, isPlain, menuEntryOf, titleOf } from './tile-settings';

/** What happens when the user presses tiles and buttons of a custom app. */
@Injectable({ providedIn: 'root' })
export class TileFlows {
  private readonly utils = inject(UtilsService);
  private readonly datasets = inject(CustomModelsService);
  private readonly dialog = inject(DialogService);
  private readonly session = inject(SessionService);
  private readonly pages = inject(AppPages);
  private readonly pageDialogs = inject(PageDialogs);
  private readonly steps = inject(FlowSteps);
  private readonly lists = inject(TileLists);
  private readonly menus = inject(MenusService);
  /** The steps and buttons that are running: pressing them again does nothing. */
  private readonly running = new Set<unknown>();

  keepCustomApps(): Promise<void> {
    return this.pages.keepCustomApps();
  }

  /** After a start without a network the pages come from the device. */
  async restoreCustomApps(): Promise<void> {
    await this.pages.restore();
  }

  /** `item` is the user's menu entry for the page of the tile. The "More" page gives only the tile. */
  async onTileClicked(click: Tile | { tile: Tile; item?: TilePage }, isDevice = false): Promise<void> {
    const tile = 'tile' in click ? click.tile : click;
    const nodes = findFirstFlowBlock(tile.flow);
    const first = nodes && getNextFlowBlock(nodes, 1);
    // A drawing may have lost its steps again.
    if (first) return this.onTileFlowRun(nodes, first, undefined, isDevice);
    await this.once(tile, () => this.open(tile, isDevice, 'tile' in click ? click.item : undefined));
  }

  /** When the user presses a button in the header of the app. */
  async onPageWithFlowClicked(page: CustomAppPage, isDevice = false): Promise<void> {
    await this.once(page._id, async () => {
      const { flow, tiles } = (await this.wholePage(page)) ?? {};
      const nodes = findFirstFlowBlock(flow);
      const first = nodes && getNextFlowBlock(nodes, 1);
      if (first) await this.onTileFlowRun(nodes, first, undefined, isDevice);
      else if (tiles?.length) await this.pageDialogs.open({ ...page, tiles }, isDevice);
    });
  }

  /** After a reload the session only knows the names of the pages. */
  private async wholePage(page: CustomAppPage): Promise<CustomAppPage | undefined> {
    if (this.session.customAppInCreator) return page;
    await this.pages.restore();
    return this.pages.find(page._id);
  }

  /** Runs the steps, beginning with `first`. `input` is the row that the user has selected. */
  async onTileFlowRun(nodes: FlowNodes, first: string | undefined, input?: unknown, isDevice = false): Promise<void> {
    await this.once(nodes, async () => {
      try {
        await this.knowDatasets(nodes);
        await this.run(nodes, first, { input, source: sourceOfRow(input as EntityBase | undefined) }, isDevice);
      } catch (error) {
        await this.utils.showGenericError(error);
      }
    });
  }

  /** Before the user enters anything, the datasets in which it is saved have to be here. */
  private async knowDatasets(nodes: FlowNodes): Promise<void> {
    const names = Object.values(nodes).flatMap((node) => node?.data?.config?.customModel?.name ?? []);
    const unknown = names.filter((name) => !ModelRegistry.getModelByCollectionName(name));
    if (unknown.length) await this.utils.whileLoading(() => Promise.all(unknown.map((name) => this.datasets.readDataset(name))));
  }

  private async run(nodes: FlowNodes, first: string | undefined, start: FlowValue, isDevice: boolean): Promise<void> {
    let value = start;
    /** The steps since the user could last stop. Steps that come back without such a chance would never end. */
    const passed = new Set<string>();
    for (let id = first; id && !passed.has(id);) {
      const { type = '', config } = nodes[id]?.data ?? {};
      const step = this.steps.table[type];
      passed.add(id);
      const result = await step?.run({ id, config: config ?? {}, value, isDevice });
      if (step?.canBeLeft?.(config ?? {})) passed.clear();
      if (!result) {
        // The user has left this step, or it found nothing. The form before it opens again, as its answers are not saved yet.
        const former = value.form?.step;
        if (!former || former === id) return;
        id = former;
        continue;
      }
      ({ value } = result);
      id = result.backTo ?? getNextFlowBlock(nodes, id, result.output);
    }
  }

  private async once(key: unknown, work: () => Promise<unknown>): Promise<void> {
    if (this.running.has(key)) return;
    this.running.add(key);
    try {
      await work();
    } finally {
      this.running.delete(key);
    }
  }

  private async open(tile: Tile, isDevice: boolean, entry?: TilePage): Promise<void> {
    const { type, url, collectionName, entityId, text = '' } = tile;
    const title = titleOf(tile) ?? '';
    if (!isPlain(tile)) return;
    if (type === 'page' && this.session.customAppInCreator) {
      // An author who tries the app in the preview stays in it.
      await this.dialog.alert(title, 'PAGEOPENSINAPP', null, null, null, isDevice);
    } else if (type === 'page') {
      const item = entry ?? menuEntryOf(tile, this.menus.getPages());
      if (item) return this.utils.goTo$.emit({ path: item.name });
      await this.dialog.alert(title, 'PAGENOTAVAILABLE');
    } else if (type === 'url') {
      const address = safeAddress(url);
      if (address) openLink(address, '_blank');
    } else if (type === 'entity' && collectionName && entityId) {
      await this.utils.showEntityDetailById(collectionName, entityId);
    } else if (type === 'text') {
      await this.dialog.alert(title, text, null, null, null, isDevice);
    } else if (type === 'grid' || type === 'dataset') {
      const { list, onSelected: itemHandler } = this.lists.of(tile, isDevice);
      const whole = { ...list, isFramed: false, showSearch: true, heading: undefined };
      await this.utils.showEntityGrid({ ...whole, title: translateKey(title), hideSave: true, itemHandler });
    }
  }
}
