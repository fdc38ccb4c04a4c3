/** The page on which head office creates, edits, copies and archives incentives. */
import { Component, inject } from '@angular/core';
import { IncentivesService } from '@core/services/incentives/incentives.service';
import type { EntityAction } from '@helpers/actions';
import { IncentiveStatus } from '@helpers/incentive-types';
import { is } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { Incentive } from '@models/incentive.model';
import { incentiveGridColumns } from '@models/shared/incentive-columns';
import type { BulkAction } from '@shell/pages/live-list.component';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { type IncentiveList, incentiveLists } from './incentive-lists';
import { IncentiveUtilsService, isArchived } from './incentive-utils.service';

/**
 * The flags come after the spread and so win over those of the shared columns. The array is built
 * once when the module loads, and the tabs share it.
 */
const COLUMNS = incentiveGridColumns().map((column) => ({ ...column, visible: true, sortable: false, filterable: false, isWorkedOut: true })) as FormField[]; // prettier-ignore
const HIDDEN_COLUMNS = ['description', 'tags', 'products', 'participants', 'targets', 'partType'];

/**
 * `getLists` describes the tabs and `tab` gives each the same grid settings and actions. Row and
 * bulk actions judge an incentive by the same `mayKeep` and hand the work to
 * `IncentiveUtilsService`, so this class mainly decides who sees which action where.
 */
@Component({
  selector: 'incentives-manager-page',
  host: { class: 'page single-column' },
  imports: [LIST_IMPORTS],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class IncentivesManagerPageComponent extends TabbedListPage {
  protected readonly title = 'INCENTIVESLABEL';
  private readonly incentives = inject(IncentivesService);
  private readonly incentiveUtils = inject(IncentiveUtilsService);
  /**
   * Read once when the page is created. Roles that change later do not reach this instance.
   */
  private readonly isManager = this.authentication.hasRoles(['admin', 'clientadmin']);
  /**
   * Stays undefined for users who may not create incentives.
   */
  protected override readonly create = this.permissions.canCreateIncentives
    ? { text: 'NEWINCENTIVE', handler: () => this.actOnce(() => this.incentiveUtils.showIncentiveEdition()) }
    : undefined;

  /**
   * The tab with all incentives comes first, then the lists shared with the phone page, then the
   * archive. The titles of the first and the last are also compared in `bulkActions`, so a renamed
   * title must change there too.
   */
  protected getLists(): ListTab[] {
    const all = { title: 'ZUVEXAALL', settings: { aggregateOptions: this.incentives.getAggregateOptions() } };
    const { archived } = IncentiveStatus;
    const away = {
      title: 'ARCHIVEDCHALLENGES',
      settings: { filters: [[is('status', 'eq', archived)]], sorts: this.incentives.dateSorts(false, false) },
    };
    return [all, ...incentiveLists(this.incentives), away].map((list) => this.tab(list));
  }

  /**
   * The settings of the list are spread first, so the fixed ones below win if both set the same
   * name. The title also yields the tab's value: 'ARCHIVEDCHALLENGES' becomes
   * 'archivedchallenges'.
   */
  private tab({ title, settings }: IncentiveList): ListTab {
    return {
      title,
      value: title.toLowerCase(),
      list: {
        settings: {
          ...settings,
          collectionName: 'incentives',
          mainColumnHeader: 'INCENTIVESLABEL',
          emptyState: 'incentives',
          displayType: 'card-grid',
          displayTypes: ['card-grid', 'card-list'],
          editable: false,
          showSearch: true,
          showFilters: true,
          multiple: true,
          keepSelection: true,
          showGlobalActions: true,
          advancedFiltersFields: COLUMNS,
          hiddenFields: HIDDEN_COLUMNS,
          mapTransform: this.incentives.getTransformIncentives(),
        },
        // Built when the grid asks for them, whereas the bulk actions are computed once with the
        // tab.
        rowActions: () => this.rowActions(),
        bulkActions: this.bulkActions(title),
        // With `multiple` on, the grid may also report an array. That is a selection for bulk
        // actions and must not open a detail, so just a single incentive with an id does.
        onSelected: (chosen: Incentive | Incentive[]) =>
          !Array.isArray(chosen) && chosen._id && this.utils.showIncentiveDetail(chosen),
      },
    };
  }

  private rowActions(): EntityAction<Incentive>[] {
    // Builds one entry of the row menu. Without a third argument the action is visible on every
    // row.
    const action = (
      [text, icon]: [string, string],
      handler: (incentive: Incentive) => Promise<unknown>,
      isVisible: (incentive: Incentive) => boolean = () => true,
    ): EntityAction<Incentive> => ({
      icon,
      text: () => this.translate.get(text),
      forceInMoreMenu: () => true,
      isVisible,
      // The key joins action and id, such as 'ARCHIVE' + '7' = 'ARCHIVE7', so the same action on
      // another row or another action on this row has a key of its own.
      handler: (incentive: Incentive) => this.actOnce(() => handler(incentive), text + incentive._id),
    });
    const mayKeep = (incentive: Incentive) => this.mayKeep(incentive);
    const { incentiveUtils: utils } = this;
    // Archive and unarchive exclude each other through `isArchived`, so a row offers at most one
    // of them. Duplicating depends on the right to create and not on who keeps the incentive.
    return [
      action(['ZUVEXAEDIT', 'pen'], (incentive) => utils.showIncentiveEdition(incentive), mayKeep),
      action(
        ['DUPLICATE', 'duplicate'],
        (incentive) => utils.duplicateIncentives([incentive]),
        () => this.permissions.canCreateIncentives,
      ),
      action(
        ['ARCHIVE', 'archive'],
        (incentive) => utils.archiveOrUnarchiveIncentives([incentive], true),
        (incentive) => mayKeep(incentive) && !isArchived(incentive),
      ),
      action(
        ['UNARCHIVE', 'unarchive'],
        (incentive) => utils.archiveOrUnarchiveIncentives([incentive], false),
        (incentive) => mayKeep(incentive) && isArchived(incentive),
      ),
    ];
  }

  private mayKeep(incentive: Incentive): boolean {
    return this.incentiveUtils.isKeeper(incentive, this.isManager);
  }

  /**
   * Without the right to create there are no bulk actions at all, even for incentives that the
   * user could archive from their row.
   */
  private bulkActions(tab: string): BulkAction[] {
    if (!this.permissions.canCreateIncentives) return [];
    const action = (
      text: string,
      icon: string,
      work: (incentives: Incentive[]) => Promise<boolean>,
      isAllowed = (_: Incentive) => true,
    ): BulkAction => ({
      text,
      icon,
      // Resolves to an empty array if the work succeeded, and to null if it was refused or
      // returned false.
      work: async (chosen) => {
        const incentives: Incentive[] = await chosen.records(['*']);
        // A single incentive that is not allowed stops the whole action before anything is
        // changed. `every` is true for an empty selection, which therefore goes on to `work`.
        if (!incentives.every(isAllowed)) {
          await this.dialog.alert(text, 'NOTALLOWEDFORALLINCENTIVES', 'warning', 'energized');
          return null;
        }
        return (await work(incentives)) ? [] : null;
      },
    });
    const { incentiveUtils: utils } = this;
    const mayKeep = (incentive: Incentive) => this.mayKeep(incentive);
    // Keeps just the incentives whose state would change. If three are chosen and one is archived
    // already, `move(true)` passes on two and `move(false)` passes on one.
    const move = (isArchiving: boolean) => (incentives: Incentive[]) =>
      utils.archiveOrUnarchiveIncentives(
        incentives.filter((incentive) => isArchived(incentive) !== isArchiving),
        isArchiving,
      );
    // The tab with all incentives mixes both states and so offers both directions. The archive
    // offers no archiving, and the other tabs offer no unarchiving.
    return [
      action('DUPLICATE', 'duplicate', (incentives) => utils.duplicateIncentives(incentives)),
      ...(tab === 'ARCHIVEDCHALLENGES' ? [] : [action('ARCHIVE', 'archive', move(true), mayKeep)]),
      ...(tab === 'ARCHIVEDCHALLENGES' || tab === 'ZUVEXAALL' ? [action('UNARCHIVE', 'unarchive', move(false), mayKeep)] : []),
    ];
  }
}
