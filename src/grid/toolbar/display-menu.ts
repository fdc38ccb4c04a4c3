/** The menu in which people choose how a list is shown: the type of cards, and their size. */
import { nothing } from 'lit';
import { canBeShown } from '@helpers/card-types';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { hasFieldFor } from '../modes/field-choosers';
import type { GridProperties } from '../state/grid-properties';
import type { ZuxGridComponent } from '../zux-grid';
import { renderTool, renderToolMenu } from './tool-button';

/**
 * Builds the toolbar controls that switch a list between card types and card sizes. The offered
 * types are worked out from the grid on each call, and the same list decides both whether a switch
 * appears and what it holds. No choice is stored here: the handlers call showAs or resizeMedia on
 * the grid, and the coloured entry is read back from the grid's properties.
 */
const ICONS: Record<string, string> = {
  'card-grid': 'table',
  'card-feed': 'feed',
  'card-cell': 'grid-view',
  'card-media': 'image',
  'card-map': 'map',
  kanban: 'kanban',
  calendar: 'calendar',
};
/** Conditions for offering a view: a calendar needs dates, and a board needs columns. */
const OFFERED: Record<string, ((grid: GridProperties) => boolean) | undefined> = {
  'card-grid': isWebHost,
  calendar: (grid) => hasFieldFor(grid, 'calendarDateField'),
  kanban: (grid) => !!(grid.kanbanColumns?.length || grid.workflow) || hasFieldFor(grid, 'kanbanColumnField'),
};
/**
 * A type without an entry in OFFERED gives undefined and so counts as offered, while a condition
 * that returns false stays false, because ?? replaces only null and undefined.
 */
const offeredTypes = (grid: GridProperties): string[] =>
  (grid.displayTypes ?? []).filter((type) => canBeShown(type) && (OFFERED[type]?.(grid) ?? true));

export const hasDisplaySwitch = (grid: GridProperties): boolean => offeredTypes(grid).length > 1;

export function renderDisplayMode(grid: ZuxGridComponent) {
  const isWeb = isWebHost(grid);
  // This test comes before the one for a switch, so a web grid showing card-media gets the size
  // menu even if it offers just one type.
  if (isWeb && grid.displayType === 'card-media') return renderMediaSizes(grid);
  if (!hasDisplaySwitch(grid)) return nothing;
  const types = offeredTypes(grid);
  if (!isWeb) {
    // The remainder wraps round: with two types and the second one current, (1 + 1) % 2 gives 0,
    // the first. A current type that isn't offered has index -1 and also leads to the first. The
    // check above guarantees at least two types, so the divisor is never 0.
    const next = types[(types.indexOf(grid.displayType) + 1) % types.length] ?? grid.cardType;
    return renderTool({ icon: iconOf(next), label: 'CHANGEDISPLAYMODE', action: () => grid.showAs(next) });
  }
  return renderToolMenu(
    { icon: 'settings', label: 'CHANGEDISPLAYMODE' },
    types.map((type) => ({
      icon: iconOf(type),
      iconColor: type === grid.displayType ? 'app-color' : 'stable',
      text: translateKey(type.toUpperCase()),
      handler: () => grid.showAs(type),
    })),
  );
}

/** Lets people choose whether the cards of a board show answers. */
export function renderCardSizes(grid: ZuxGridComponent) {
  const hasAnswers = grid.campaignFields?.some(({ showInCard }) => showInCard);
  if (grid.displayType !== 'kanban' || !hasAnswers) return nothing;
  const isLarge = grid.displaySize === 'large';
  const size = (text: string, displaySize: string, isOn: boolean) => ({
    text: translateKey(text),
    icon: displaySize === 'large' ? 'image' : 'grid-view',
    iconColor: isOn ? 'app-color' : 'stable',
    // Passes the current useCellOverlay along, so that choosing a size here leaves that setting as
    // it is.
    handler: () => grid.resizeMedia({ displaySize, useCellOverlay: grid.useCellOverlay }),
  });
  return renderToolMenu({ icon: 'grid-view', label: 'CHANGEDISPLAYSIZE' }, [
    size('SMALLCARDS', 'medium', !isLarge),
    size('LARGECARDS', 'large', isLarge),
  ]);
}

const iconOf = (type: string): string => ICONS[type] ?? 'list-view';

function renderMediaSizes(grid: ZuxGridComponent) {
  const sizes = [
    { text: 'SMALLWITHOUTINFO', displaySize: 'medium', useCellOverlay: true },
    { text: 'SMALLWITHINFO', displaySize: 'medium', useCellOverlay: false },
    { text: 'LARGEWITHOUTINFO', displaySize: 'large', useCellOverlay: true },
    { text: 'LARGEWITHINFO', displaySize: 'large', useCellOverlay: false },
  ];
  return renderToolMenu(
    { icon: 'grid-view', label: 'CHANGEDISPLAYMODE' },
    sizes.map(({ text, ...look }) => {
      // Both values must match, and the four pairs differ, so at most one entry is coloured. The
      // comparison is strict: an undefined useCellOverlay matches none.
      const isOn = grid.finalDisplaySize === look.displaySize && grid.useCellOverlay === look.useCellOverlay;
      return {
        icon: look.displaySize === 'large' ? 'image' : 'grid-view',
        iconColor: isOn ? 'app-color' : 'stable',
        text: translateKey(text),
        handler: () => grid.resizeMedia(look),
      };
    }),
  );
}
