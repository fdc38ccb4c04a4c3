/*
 * Registers boards with the shell: their flows, the page with its route, the way to open a board
 * by its id, and a tile for the home page on mobile. Flows, page and tile are imported by
 * functions, so their code loads on demand.
 */
import { type Feature, isOnline } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./board.flows').then((m) => m.BoardFlows),
  'showKanban', 'showBoardCreate', 'renameBoard', 'inviteToBoard',
);

export const boardsFeature: Feature = {
  flows,
  pages: [{ path: 'kanban', loadComponent: () => import('./kanban.page').then((m) => m.AppKanbanPageComponent) }],
  recordOpeners: { kanban: { openById: (utils, _id) => utils.showKanban({ _id }) } },
  homeWidgets: [
    {
      name: 'PROJECTS',
      icon: 'kanban',
      position: 75,
      web: false,
      mobile: true,
      permissions: ['canViewProject'],
      isPossible: isOnline,
      load: () => import('./home/kanbans-grid.component').then((m) => m.KanbansGridComponent),
    },
  ],
};

/**
 * Adds these flows to the shared type.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
