/** The menu with the saved views of a list, which can be applied, changed and deleted, and with exports of the list as a file. */
import { nothing } from 'lit';
import { menuEntry } from '@helpers/actions';
import { isWebHost } from '@helpers/device';
import { readAuthentication, readSession } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import type { CustomView } from '../state/grid-types';
import type { ZuxGridComponent } from '../zux-grid';
import { renderTool, renderToolMenu } from './tool-button';

/** A view can be changed and deleted by the person who made it, and by administrators. */
const mayChange = ({ creatorRef }: CustomView): boolean =>
  creatorRef === readSession<{ userId?: string }>()?.userId ||
  readAuthentication<{ isAdmin?: () => boolean }>()?.isAdmin?.() === true;

/**
 * On the web the eye is a menu with the views in a submenu, and forceCustomViewIcon is enough to
 * show it. Elsewhere it is a button that opens a sheet with the views in one flat list, and it
 * needs a customViewsId.
 */
export function renderCustomViews(grid: ZuxGridComponent) {
  const { customViewsId, forceCustomViewIcon, customView } = grid;
  const tool = { icon: 'eye', label: 'CUSTOMVIEWS', isOn: !!customView };
  if (isWebHost(grid)) return customViewsId || forceCustomViewIcon ? renderToolMenu(tool, viewButtons(grid, true)) : nothing;
  // The entries are built when the button is pressed, so the sheet shows the state of the list at
  // that moment. The menu on the web gets its entries with each rendering.
  return customViewsId ? renderTool({ ...tool, action: () => openActionSheet(viewButtons(grid, false), '') }) : nothing;
}

/**
 * The order is fixed: the switch for the fields, the saved views, what can be done with the
 * current view, and saving a new one. Saving uses one event for two cases: with a view as its
 * detail it means that view, with null a new one. Separators depend on what comes before: if the
 * current view may be changed, the line stands above UPDATEVIEW, otherwise above RESETVIEW.
 */
export function viewButtons(grid: ZuxGridComponent, isGrouped: boolean): ContextMenuButton[] {
  const { customView, forceCustomViewIcon, hideUIFields, displayType } = grid;
  const views = (grid.customViews ?? []).map((view) => viewButton(grid, view));
  return [
    // Tables have columns for the answers, and the cards on phones have no room for them.
    ...(forceCustomViewIcon && isWebHost(grid) && displayType !== 'card-grid'
      ? [menuEntry(hideUIFields ? 'SHOWUIFIELDS' : 'HIDEUIFIELDS', 'action-plan', () => grid.toggleUIFields())]
      : []),
    ...(!isGrouped ? views : views.length ? [{ text: translateKey('MYVIEWS'), icon: 'list-view', subMenu: views }] : []),
    ...(customView
      ? [
          ...(mayChange(customView)
            ? [menuEntry('UPDATEVIEW', 'pull-to-refresh', () => grid.emit('customViewSaved', customView), { separator: true })]
            : []),
          menuEntry('RESETVIEW', 'cross', () => grid.emit('customViewReset', customView), { separator: !mayChange(customView) }),
        ]
      : []),
    menuEntry('SAVEASNEWVIEW', 'save', () => grid.emit('customViewSaved', null), { separator: !!customView || views.length > 0 }),
  ];
}

/**
 * The current view is recognised by its _id, so a copy that was loaded again is still marked.
 * Where the person may not change the view, false is spread, which adds no delete icon.
 */
function viewButton(grid: ZuxGridComponent, view: CustomView): ContextMenuButton {
  return {
    icon: view.public ? 'group' : 'user',
    text: view.name,
    description: view.description,
    textClass: view._id === grid.customView?._id ? 'app-color' : null,
    handler: () => grid.emit('customViewLoaded', view),
    ...(mayChange(view) && {
      actionableIcon: {
        icon: 'cross',
        iconColor: 'text-color',
        text: translateKey('DELETE'),
        handler: () => grid.emit('customViewRemoved', view),
      },
    }),
  };
}

export function renderExports(grid: ZuxGridComponent) {
  // Exports need a total above zero: an undefined, zero or negative one hides the button, as does
  // a host other than the web.
  if (!grid.showExport || !grid.total || grid.total < 0 || !isWebHost(grid)) return nothing;
  // The event carries just the format, such as 'xlsx'. Whoever listens has to produce the file.
  const button = (text: string, icon: string, format: string) => menuEntry(text, icon, () => grid.emit('exported', format));
  return renderToolMenu({ icon: 'export', label: 'EXPORT' }, [
    button('EXCEL', 'file-excel', 'xlsx'),
    button('CSV', 'file-csv', 'csv'),
  ]);
}
