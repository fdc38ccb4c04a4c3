/** The entries in the menu of a card. */
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { translateKey } from '@helpers/texts';
import { getChartTypes } from '../kpi-catalogue';
import type { ChartDefinition } from '../kpi-type';

/**
 * The menu depends on this state alone, so it has to be built again when the state changes.
 */
export interface CardState {
  definition: ChartDefinition;
  /** How the data is shown, such as "chart", "grid" or "map". */
  type: string;
  isEditMode: boolean;
  isInDashboard: boolean;
  isWeb: boolean;
}

export interface CardActions {
  raise(event: string, detail?: unknown): void;
  save(format: 'CSV' | 'XLSX' | 'PNG'): void;
}

/**
 * Builds the entries in groups. A condition that does not hold leaves its group empty, and empty
 * groups are removed before the separators are set, so no line stands without entries. Handlers
 * only call `act` once an entry is chosen.
 */
export function kpiActions({ definition, type, isEditMode, isInDashboard, isWeb }: CardState, act: CardActions): ButtonConfig[] {
  const entry = (text: string, icon: string, event: string) => menuEntry(text, icon, () => act.raise(event));
  const save = (text: string, icon: string, format: Parameters<CardActions['save']>[0]) =>
    menuEntry(text, icon, () => act.save(format));
  const isChart = type === 'chart';
  // Without a `kpiType`, a card offers neither its information nor editing, but in edit mode it
  // can still be duplicated and deleted.
  const hasForm = Boolean(definition.kpiType);
  // A grid on the web, outside a dashboard and not in edit mode, gets three entries: refresh, then
  // CSV with a line before it, then Excel.
  const groups: ButtonConfig[][] = [
    [entry('REFRESH', 'refresh', 'kpiRefresh')],
    isInDashboard && hasForm ? [entry('KPIVIEWINFO', 'info', 'kpiViewInfo')] : [],
    isEditMode && isChart ? [entry('COLOR', 'theme', 'kpiUpdateColors'), ...chartTypes(definition, act)] : [],
    isEditMode
      ? [
          ...(hasForm ? [entry('ZUVEXAEDIT', 'pen', 'kpiEdit')] : []),
          {
            text: translateKey('DUPLICATE'),
            icon: 'duplicate',
            subMenu: [
              entry('COPYTOSAMETAB', 'duplicate', 'kpiDuplicate'),
              entry('COPYTOANOTHERTAB', 'duplicate', 'kpiCopyToAnotherTab'),
            ],
          },
          { ...entry('DELETE', 'delete', 'kpiDelete'), actionType: 'delete' },
        ]
      : [],
    isWeb
      ? [
          ...(isChart || type === 'grid' ? [save('EXPORTCSV', 'file-csv', 'CSV')] : []),
          ...(type === 'grid' ? [save('EXPORTEXCEL', 'file-excel', 'XLSX')] : []),
          ...(isChart ? [save('EXPORTPNG', 'image', 'PNG')] : []),
        ]
      : [],
  ];
  // Lines separate the groups.
  return groups
    .filter(({ length }) => length)
    .flatMap(([first, ...others], index) => [{ ...first, separator: index > 0 }, ...others]);
}

/**
 * The result is spread into the group of the colour entry, so an empty list simply adds nothing.
 * With fewer than two types there is no choice to offer.
 */
function chartTypes({ kpiType, type }: ChartDefinition, act: CardActions): ButtonConfig[] {
  const types = getChartTypes(kpiType);
  if (types.length < 2) return [];
  const subMenu = types.map((name) => ({
    text: translateKey(name.toUpperCase()),
    textClass: name === type ? 'app-color' : null,
    // The event carries the plain name of the type. Its form in capitals serves only as the key of
    // the translation.
    handler: () => act.raise('kpiChartChangeType', name),
  }));
  return [{ text: translateKey('GRAPHCHARTTYPE'), icon: 'chart', subMenu }];
}
