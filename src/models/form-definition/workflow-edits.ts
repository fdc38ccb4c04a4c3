/** Changes the steps of a workflow. All functions change the given workflow itself. */
import type { FormDefinition, Workflow, WorkflowPermission, WorkflowStep, WorkflowStepAction } from './definition';
import { workflowFieldStates } from './workflow';

const BRANCH_COLOR = '#276ef1';

/** Replaces the step with the same id. A new step is put behind `index`, or at the end. */
export function storeStep(form: FormDefinition, step: WorkflowStep, index?: number): void {
  const { steps } = (form.workflow ??= { steps: [] });
  if (step.type === 'substep') {
    for (const parallel of steps) {
      parallel.steps = parallel.steps?.map((branch) => {
        if (!branch.some(({ _id }) => _id === step._id)) return branch;
        const color = step.color || branch[0].color;
        return branch.map((each) => ({ ...(each._id === step._id ? step : each), color }));
      });
    }
    return;
  }
  const at = steps.findIndex(({ _id }) => _id === step._id);
  // The first step must be of the type "start".
  if (!steps.length) steps.push({ ...step, type: 'start' });
  else if (at === -1) steps.splice(index === undefined ? steps.length : index + 1, 0, step);
  else steps[at] = step;
  const audience = [...(step.assignedToGroups ?? []), ...(step.assignedToUsers ?? []).map(({ _id }) => _id)].filter(Boolean);
  // Without anybody who can start it, the form stays for the same groups as before.
  if (step.type === 'start' && audience.length) form.group = audience;
}

type ActionRow = [type?: string, text?: string];

/** The buttons of a step, as rows for the form that edits them. */
export const actionRowsOf = ({ actions = [] }: WorkflowStep): ActionRow[] => actions.map(({ type, text }) => [type, text]);

export const actionsOfRows = (rows?: readonly ActionRow[] | null): WorkflowStepAction[] => [
  ...new Map(
    (rows ?? []).flatMap(([type, text]) =>
      type ? [[type, { type: type as WorkflowStepAction['type'], ...(text && { text }) }]] : [],
    ),
  ).values(),
];

export function addBranch(parallel: WorkflowStep, substep: WorkflowStep): void {
  parallel.steps = [...(parallel.steps ?? []), [{ ...substep, type: 'substep', color: substep.color || BRANCH_COLOR }]];
}

/** Adds a step to a branch, behind the one with this number. It gets the colour of the branch. */
export function addSubstep(parallel: WorkflowStep, substep: WorkflowStep, branchIndex = 0, substepIndex = 0): void {
  const branches = parallel.steps?.length ? parallel.steps : [[]];
  const branch = branches[branchIndex];
  const color = substep.color || branch[0]?.color || BRANCH_COLOR;
  const steps = branch.toSpliced(substepIndex + 1, 0, { ...substep, type: 'substep' });
  parallel.steps = branches.with(
    branchIndex,
    steps.map((step) => ({ ...step, color })),
  );
}

/** Also removes jumps to the step, and its branch if that is empty then. */
export function removeStep(workflow: Workflow, { _id }: WorkflowStep): void {
  const isKept = (step: WorkflowStep): boolean => step._id !== _id && step.gotoStepId !== _id;
  workflow.steps = workflow.steps.filter(isKept).map((step) => ({
    ...step,
    ...(step.steps && { steps: step.steps.map((branch) => branch.filter(isKept)).filter(({ length }) => length) }),
  }));
}

/** Everybody fills in a form with a workflow only once, so the form can't renew itself any more. */
export function switchWorkflow(form: FormDefinition & { autoRenew?: boolean; recurrenceType?: string }): void {
  form.hasWorkflow = !form.hasWorkflow;
  if (!form.hasWorkflow) return;
  form.workflow ??= { steps: [] };
  if (!form.autoRenew && form.recurrenceType !== 'permanent') return;
  form.autoRenew = false;
  form.recurrenceType = 'oneoff';
}

type StateTitle = (typeof workflowFieldStates)[number]['title'];
const FLAGS: Record<string, 'editable' | 'readonly' | 'hidden'> = {
  EDITABLE: 'editable',
  READONLY: 'readonly',
  HIDDEN: 'hidden',
};
const NAMES = { editable: 'editableFields', readonly: 'readonlyFields', hidden: 'hiddenFields' } as const;
const GLOBAL = { editable: 'edit', readonly: 'readonly', hidden: 'hidden' } as const;

const replaced = (permissions: WorkflowPermission[] | undefined, entry: WorkflowPermission): WorkflowPermission[] => {
  const at = permissions?.findIndex(({ name }) => name === entry.name) ?? -1;
  return at === -1 ? [...(permissions ?? []), entry] : (permissions ?? []).with(at, entry);
};

export const permitAll = (step: WorkflowStep, state: StateTitle): void => void (step.globalPermission = GLOBAL[FLAGS[state]]);

export const permitPage = (step: WorkflowStep, name: string, state: StateTitle): void =>
  void (step.pagesPermission = replaced(step.pagesPermission, { name, [FLAGS[state]]: true }));

/** Updates both the permissions and the lists of names, which contain the same. */
export function permitField(step: WorkflowStep, name: string, state: StateTitle): void {
  const flag = FLAGS[state];
  step.fieldsPermission = replaced(step.fieldsPermission, { name, [flag]: true });
  for (const list of Object.values(NAMES)) step[list] = step[list]?.filter((each) => each !== name);
  step[NAMES[flag]] = [...(step[NAMES[flag]] ?? []), name];
}
