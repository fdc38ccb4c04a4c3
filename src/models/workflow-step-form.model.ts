import { FormFieldType } from '@helpers/field-types';
import { Field, Model } from './decorators';
import type { WorkflowStepType } from './form-definition/definition';
import type { FormCondition } from './form-field';
import { groupPicker, roleTypePicker, userPicker } from './shared/pickers';
import type { User } from './user.model';

const { text, color, toggle, autocomplete, formconditions, multiinput } = FormFieldType;
/** Jumps and ends have no work that somebody could do. */
const isWork = 'type !="goto" and type !="endif"';
const actions = [
  { _id: 'submit', title: 'SUBMIT' },
  { _id: 'sendback', title: 'SENDBACK' },
  { _id: 'reassign', title: 'REASSIGN' },
  { _id: 'reject', title: 'UNVALIDATED' },
];
/** Of parallel steps, each branch names its own people. */
const assignees = { section: 'ASSIGNEES', condition: `${isWork} and type !="parallel"` } as const;

/** The settings of a workflow step: who works on it, and under which conditions. */
@Model({ className: 'WorkflowStepForm' })
export class WorkflowStepForm {
  @Field({ type: text, required: true, condition: isWork })
  title?: string;

  /** The colour belongs to the whole branch. */
  @Field({ type: color, condition: `type == "substep" or isNullOrEmpty(getAttributeValue("type")) == 1` })
  color?: string;

  /** The steps to choose from are set when the form is opened. */
  @Field({
    type: autocomplete,
    values: [],
    isLocal: true,
    idOnly: true,
    required: true,
    condition: 'type == "goto"',
  })
  gotoStepId?: string;

  @Field({ ...groupPicker, ...assignees, clearable: true })
  assignedToGroups?: string[];

  @Field({ ...userPicker, ...assignees, multiple: true, clearable: true })
  assignedToUsers?: User[];

  /** The field whose answer names the people for this step. */
  @Field({
    type: autocomplete,
    entityType: 'formfield',
    idOnly: true,
    idAttributeName: 'name',
    clearable: true,
    ...assignees,
  })
  assignedToField?: string;

  @Field({ type: toggle, ...assignees, helpBeneath: 'ASSIGNEDTOMANAGERHELP' })
  assignedToManager?: boolean;

  @Field({ type: toggle, ...assignees })
  assignedToCreator?: boolean;

  @Field({ ...roleTypePicker, ...assignees, multiple: true, clearable: true })
  roles?: string[];

  @Field({ type: formconditions, condition: 'type !="start"' })
  conditions?: FormCondition[];

  /** Each row contains an action and the text of its button. Without any rows, all actions are offered. */
  @Field({
    type: multiinput,
    title: 'STEPACTIONS',
    description: 'ALLSTEPACTIONS',
    columns: [
      {
        label: 'STEPACTION',
        linkedRow: true,
        inputComponentTag: 'zux-form-autocomplete',
        inputComponentProps: { useTranslate: true, values: actions, idOnly: true, isLocal: true },
      },
      { linkedRow: true, label: 'STEPACTIONTEXT' },
    ],
    condition: 'type == "start" or type == "simple"',
  })
  actions?: [type?: string, text?: string][];

  _id?: string;
  type?: WorkflowStepType;
}
