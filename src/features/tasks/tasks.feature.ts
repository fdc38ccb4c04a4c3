import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = {
  ...flowsOf(
    () => import('./memo.flows').then((m) => m.MemoFlows),
    ...(['showMemoCreate', 'afterMemoCreate', 'showMemoEdit', 'showMemoList', 'showMemoListEdit', 'showMemoListDelete'] as const),
  ),
  ...flowsOf(
    () => import('./todo.flows').then((m) => m.TodoFlows),
    ...(['showTodoMobileCreate', 'showTodoImportTasks', 'cleanUpTask'] as const),
  ),
};

/** What people write down for each other. */
export const tasksFeature: Feature = {
  flows,
  homeWidgets: [
    {
      ...{ name: 'MYTASKS', icon: 'todo', position: 30, web: true, mobile: true, permissions: ['canViewMemo'] },
      load: () => import('./home/memos-grid.component').then((m) => m.MemosGridComponent),
      tab: {
        ...{ title: 'MYTASKS', value: 'memo', position: 20, createText: 'NEWTASK' },
        isShown: (rights) => rights.getPermissions().canViewMemo,
      },
    },
  ],
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
