/** Opens inventories: datasets of the tenant in which each user has his own entries. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { SessionService } from '@core/session/session.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { CustomModel } from '@models/custom-model.model';
import { customModelDisplayTypes } from '@models/form-definition/display-types';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';

/**
 * `showInventory` lets the user pick a dataset and hands it to `showInventoryGrid`, which can also
 * be called directly. Both steps open a grid through `utils`.
 */
@Injectable({ providedIn: 'root' })
export class InventoryFlows {
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly datasets = inject(CustomModelsService);
  /**
   * Fixed when the service is created, so it is not asked again for each grid.
   */
  private readonly isWeb = inject(CoreConfigService).isWeb();

  /** The settings for the list of all inventories. */
  getSettings(): GridSettings {
    // Used by the inventory page as well as by the picker below, so a change shows in both. On the
    // web the spread of false adds nothing, which leaves the empty list without a button to scan.
    return {
      collectionName: 'custommodels',
      emptyState: 'inventory',
      emptyStateDescription: this.isWeb ? 'NOINVENTORIES' : 'SCANTOBEGIN',
      ...(!this.isWeb && {
        emptyStateActions: [{ text: 'SCANPRODUCT', icon: 'scan', handler: () => this.utils.showBarcodeScanner() }],
      }),
      displayType: 'card-image',
      filters: this.datasets.getInventoryFilters(),
      sorts: this.datasets.getInventorySorts(),
      showSearch: true,
      showFilters: false,
    };
  }

  /**
   * If the user closes the list without a choice, the result is undefined and no second grid
   * opens.
   */
  async showInventory(isDevice?: boolean): Promise<unknown> {
    const picked = await this.utils.showEntityGrid({
      ...this.getSettings(),
      title: 'INVENTORY',
      saveText: 'CONTINUE',
      hideSave: true,
      closeOnSelection: true,
      closeIcon: this.isWeb && !isDevice ? 'close' : 'left',
      ...modalAnimations('X', true),
    });
    // The data may be one dataset or an array. Wrapping and flattening treats both alike: `[a]`
    // and `[[a, b]]` give `a`, and a cancelled grid gives undefined.
    const dataset = [picked?.data].flat()[0] as CustomModel | undefined;
    // Undefined, unlike null, lets `cssClass` fall back to its default, on which `includes` can be
    // called.
    return dataset && this.showInventoryGrid(dataset, undefined, isDevice);
  }

  /** Shows what the user has entered in an inventory. */
  async showInventoryGrid(dataset: CustomModel, cssClass = '', isDevice?: boolean): Promise<unknown> {
    // Awaited first, because the grid below uses the name of the dataset as its collection.
    await this.datasets.registerListed(dataset);
    const { _id, name, title, appearance } = dataset;
    const isQuickview = cssClass.includes('quickview');
    // For the id 42 the export path is `custom-model-instances/export?custom_model_id=42`. The
    // import differs in one word.
    const endpoint = (way: 'import' | 'export'): string => `custom-model-instances/${way}?custom_model_id=${_id}`;
    // The filter on the creator limits the grid to the user's own entries. Display types are set
    // just for a dataset with an appearance; otherwise the key is absent and the grid decides.
    return this.utils.showEntityGrid({
      collectionName: name,
      title,
      formReadonlyTitle: title,
      emptyState: 'inventory',
      cssClass,
      showSearch: true,
      showFilters: true,
      editable: true,
      hideSave: true,
      hideTags: true,
      keepValueFields: ['location'],
      filters: [[{ field: '_acl.creator', operator: { _id: 'eq' }, value: this.session.userId }]],
      ...(appearance && { displayTypes: customModelDisplayTypes(this.isWeb ? 'web' : 'mobile', dataset) }),
      showImportAndExport: true,
      exportUrl: endpoint('export'),
      importUrl: endpoint('import'),
      closeIcon: this.isWeb && !isDevice ? 'close' : 'left',
      ...modalAnimations('X', true, isQuickview),
    });
  }
}
