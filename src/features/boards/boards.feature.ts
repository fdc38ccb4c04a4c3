import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(() => import('./board.flows').then((m) => m.BoardFlows), 'showKanban');

export const boardsFeature: Feature = {
  flows,
  pages: [{ path: 'kanban', loadComponent: () => import('./kanban.page').then((m) => m.AppKanbanPageComponent) }],
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
