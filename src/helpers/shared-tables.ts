/** Small tables that the form creator, lists and charts share. */

/** The icons of a block that can be folded: closed, open. */
export const collapseArrowIcons = ['arrow-down', 'arrow-up'] as const;

/** The categories of fields that only show something: no condition can refer to them. */
export const mediaFieldCategories = ['information', 'multimedia'] as const;

export interface ConditionBlockKind {
  conditionType: 'conditions' | 'restrictions' | 'action';
  mode: 'new' | 'new-selection';
  type?: 'field' | 'tags' | 'groups';
  /** The text key of the tooltip. */
  key?: string;
  isAction?: boolean;
  actionType?: 'block' | 'page';
}

/** The kinds of conditions that the form creator offers, in its order. */
export const conditionTooltipTable: readonly ConditionBlockKind[] = [
  { conditionType: 'conditions', mode: 'new', type: 'field', key: 'FIELDTOOLTIP' },
  { conditionType: 'restrictions', mode: 'new', type: 'tags', key: 'TAGTOOLTIP' },
  { conditionType: 'restrictions', mode: 'new', type: 'groups', key: 'GROUPTOOLTIP' },
  { conditionType: 'action', mode: 'new', isAction: true, actionType: 'block' },
  { conditionType: 'action', mode: 'new', isAction: true, actionType: 'page' },
];

export enum WorkflowFormTab {
  workflow = 'workflow',
  form = 'form',
}

export enum KanbanMode {
  none = 'none',
  kanban = 'kanban',
}

export enum InteractionMode {
  swipe = 'swipe',
  hover = 'hover',
}

/** Width to height. */
export enum MediaAspectRatio {
  landscape = 1.3,
  portrait = 0.75,
}

// prettier-ignore
export const chartTypeList = [
  'line', 'spline', 'area', 'areaspline', 'column', 'bar', 'radar', 'pie', 'doughnut', 'treemap', 'scatter', 'heatmap', 'wordcloud',
] as const;
