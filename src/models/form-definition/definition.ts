/**
 * A form as head office designs it and stores fill it in: pages of fields, what shows them, what answers score, and the
 * steps of its workflow. Campaigns, templates, datasets, boards and lessons all hold one.
 */
import type { FormCondition, FormField } from '../form-field';
import type { User } from '../user.model';

export type { FormCondition, FormField };

/** The members of a record that make it a form. */
export interface FormDefinition {
  _id?: string;
  title?: string;
  text?: string;
  /** What the sender of a request reads, and the notice that a campaign is published with. */
  successtext?: string;
  notifyBody?: string;
  /** "mission", "lesson", "dataset", "kanban" … */
  type?: string;
  slides?: FormSlide[];
  scoring?: Scoring[];
  hasWorkflow?: boolean;
  workflow?: Workflow | null;
  /** The language of its texts, unless it is "all" or `baseLanguage` says another. */
  language?: string;
  baseLanguage?: string;
  /** The languages that it is translated into. */
  languages?: string[];
  group?: string[];
}

/** A page of a form, shown by the same rules as a field. */
export interface FormSlide extends Pick<FormField, 'condition' | 'visible' | 'forceHidden' | 'hideMobile'> {
  _id?: string;
  title?: string;
  description?: string;
  /** Meant for the requester. */
  service?: boolean;
  items: FormField[];
  /** How a page that was made of a tab is told apart and drawn. */
  value?: string;
  icon?: string;
  order?: number;
}

/** Turns answers into points. The scores themselves are members too; `scoring.ts` reads and writes them. */
export interface Scoring {
  /** Unique within the form, without dots. */
  title?: string;
  description?: string;
  /** The primary scoring. */
  isActive?: boolean;
  isPercentage?: boolean;
  showInCard?: boolean;
  isLive?: boolean;
  initialValue?: number;
  /** What validates a mission. */
  minValue?: number;
  selectedFields?: ScoredField[];
  /** The highest score that can be reached; null when nobody can tell. */
  total?: number | null;
  percentageBasis?: number;
  /** The form creator shows this one. */
  isSelected?: boolean;
  [scoreKey: string]: unknown;
}

export type ScoredField = Pick<FormField, 'name' | 'type' | 'max' | 'multiple' | 'useButtons' | 'values'>;

export interface Workflow {
  steps: WorkflowStep[];
}

export type WorkflowStepType = 'start' | 'simple' | 'parallel' | 'goto' | 'endif' | 'substep';

export interface WorkflowStep {
  _id: string;
  title?: string;
  type?: WorkflowStepType;
  /** The branches of a parallel step. */
  steps?: WorkflowStep[][];
  /** All steps of a branch have its colour. */
  color?: string;
  gotoStepId?: string;
  conditions?: FormCondition[];

  // Who takes it
  roles?: string[];
  assignedToUsers?: (Partial<User> & { _id: string })[];
  assignedToGroups?: string[];
  assignedToField?: string;
  assignedToManager?: boolean;
  assignedToCreator?: boolean;

  // What they see and may change: a field's own entry, else that of its page, else the global one
  globalPermission?: 'edit' | 'readonly' | 'hidden';
  /** `name` is the `_id` of the page. */
  pagesPermission?: WorkflowPermission[];
  fieldsPermission?: WorkflowPermission[];
  /** The same as `fieldsPermission`, as lists of names. */
  editableFields?: string[];
  readonlyFields?: string[];
  hiddenFields?: string[];

  actions?: WorkflowStepAction[];
}

/** One of the three is true. */
export interface WorkflowPermission {
  name: string;
  editable?: boolean;
  readonly?: boolean;
  hidden?: boolean;
}

export interface WorkflowStepAction {
  type: 'submit' | 'sendback' | 'reassign' | 'reject';
  text?: string;
}
