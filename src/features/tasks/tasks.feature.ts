/*
 * Tells the shell what tasks offer: dialogs that can be called by name, ways to open a task
 * record, and a home widget with its tab. The flow classes and the widget are behind dynamic
 * imports, so their code is only fetched when it is asked for.
 */
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./memo.flows').then((m) => m.MemoFlows),
    'showMemoCreate', 'afterMemoCreate', 'showMemoEdit', 'showMemoList', 'showMemoListEdit', 'showMemoListDelete', 'showMemoById',
  ),
  ...flowsOf(() => import('./todo.flows').then((m) => m.TodoFlows), 'showTodoMobileCreate', 'showTodoImportTasks', 'cleanUpTask'),
};

/** A task opens together with its list. */
const opener: NonNullable<Feature['recordOpeners']>[string] = {
  // A record without tags has no list to show, so nothing is opened.
  open: (utils, { tags }: { tags?: string[] }, host) => (tags?.length ? utils.showMemoList(tags, 'Y', host) : undefined),
  openById: (utils, id, _, host) => utils.showMemoById(id, host),
};

/** Tasks that users write for themselves and for each other. */
export const tasksFeature: Feature = {
  flows,
  recordOpeners: { memo: opener, memos: opener },
  homeWidgets: [
    {
      name: 'MYTASKS',
      icon: 'todo',
      position: 30,
      web: true,
      mobile: true,
      permissions: ['canViewMemo'],
      load: () => import('./home/memos-grid.component').then((m) => m.MemosGridComponent),
      tab: {
        title: 'MYTASKS',
        value: 'memo',
        position: 20,
        createText: 'NEWTASK',
        isShown: (rights) => rights.getPermissions().canViewMemo,
      },
    },
  ],
};

/**
 * Merges the flows into the shared interface, which gives calls such as `utils.showMemoList` their
 * types.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
