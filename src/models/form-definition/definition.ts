/**
 * A form as head office designs it and stores fill it in: pages of fields, conditions, scores for answers, and the steps
 * of its workflow. Campaigns, templates, datasets, boards and lessons all contain one.
 */
import type { FormCondition, FormField } from '../form-field';
import type { User } from '../user.model';

export type { FormCondition, FormField };

/** The fields that make a record a form. */
export interface FormDefinition {
  _id?: string;
  title?: string;
  text?: string;
  /** `successtext` is shown to people who have sent a request; `notifyBody` is the notice with which a campaign is published. */
  successtext?: string;
  notifyBody?: string;
  /** "mission", "lesson", "dataset", "kanban" … */
  type?: string;
  slides?: FormSlide[];
  scoring?: Scoring[];
  hasWorkflow?: boolean;
  workflow?: Workflow | null;
  /** When it was last saved. */
  _lmt?: string | Date;
  /** The language of the form's texts, unless it is "all" or `baseLanguage` names another one. */
  language?: string;
  baseLanguage?: string;
  /** The languages into which the form is translated. */
  languages?: string[];
  group?: string[];
}

/** A page of a form. It is shown or hidden by the same rules as a field. */
export interface FormSlide extends Pick<FormField, 'condition' | 'visible' | 'forceHidden' | 'hideMobile'> {
  _id?: string;
  title?: string;
  description?: string;
  /** The page is for the person who has sent the request. */
  service?: boolean;
  items: FormField[];
  /** For a page that was made from a tab: how the tab is recognised and drawn. */
  value?: string;
  icon?: string;
  order?: number;
}

/** Gives points for answers. The scores themselves are further fields of this record, which `scoring.ts` reads and writes. */
export interface Scoring {
  /** Must be unique within the form, and contain no dots. */
  title?: string;
  description?: string;
  /** Marks the main scoring. */
  isActive?: boolean;
  isPercentage?: boolean;
  showInCard?: boolean;
  isLive?: boolean;
  initialValue?: number;
  /** From this score on, a mission counts as validated. */
  minValue?: number;
  selectedFields?: ScoredField[];
  /** The highest possible score; null when it can't be calculated. */
  total?: number | null;
  percentageBasis?: number;
  /** The scoring that the form creator shows at the moment. */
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
  /** For a parallel step: its branches. */
  steps?: WorkflowStep[][];
  /** The colour; all steps of a branch have the same one. */
  color?: string;
  gotoStepId?: string;
  conditions?: FormCondition[];

  // Who can work on the step
  roles?: string[];
  assignedToUsers?: (Partial<User> & { _id: string })[];
  assignedToGroups?: string[];
  assignedToField?: string;
  assignedToManager?: boolean;
  assignedToCreator?: boolean;

  // What these people can see and change. An entry for the field counts first, then one for its page, then the global one
  globalPermission?: 'edit' | 'readonly' | 'hidden';
  /** `name` is the page's `_id`. */
  pagesPermission?: WorkflowPermission[];
  fieldsPermission?: WorkflowPermission[];
  /** The same as `fieldsPermission`, as lists of field names. */
  editableFields?: string[];
  readonlyFields?: string[];
  hiddenFields?: string[];

  actions?: WorkflowStepAction[];
}

/** Exactly one of the three is true. */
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
