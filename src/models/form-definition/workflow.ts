/** Reads the workflow of a form: who works on its steps, what these people see, and how far a mission has come. */
import type { FormDefinition, Workflow, WorkflowPermission, WorkflowStep } from './definition';

/** All steps, including those in the branches of parallel steps. */
export const workSteps = (workflow?: Workflow | null): WorkflowStep[] =>
  (workflow?.steps ?? []).flatMap((step) => [step, ...(step.steps ?? []).flat()]);

/** The groups and people who work on a form or receive it. */
export function workflowGroups(form: FormDefinition, course?: { group?: string[] } | null): string[] {
  const assigned = workSteps(form.workflow).flatMap(({ assignedToGroups = [], assignedToUsers = [] }) => [
    ...assignedToGroups,
    ...assignedToUsers.map(({ _id }) => _id),
  ]);
  return [...new Set([...assigned, ...(form.group ?? course?.group ?? [])].filter(Boolean))];
}

/** The fraction of the steps that a mission has completed. */
export function workflowProgress(mission: {
  hasWorkflow?: boolean;
  workflowState?: { stepId?: string } | null;
  description?: FormDefinition | null;
}): { value: number } {
  const steps = mission.description?.workflow?.steps;
  const stepId = mission.workflowState?.stepId;
  if (!mission.hasWorkflow || !stepId || !steps?.length) return { value: 0 };
  return { value: (steps.findIndex(({ _id }) => _id === stepId) / steps.length) * 100 };
}

/** The step that was clicked, in a branch or by itself. Parallel steps can't be selected, only the steps in them. */
export function selectWorkflowStep(
  event: CustomEvent<string>,
  steps: readonly WorkflowStep[],
  current: WorkflowStep | undefined,
  announce: (step: WorkflowStep | undefined) => void,
): WorkflowStep | undefined {
  event.stopPropagation();
  const candidates = steps.flatMap((step) => (step.type === 'parallel' ? (step.steps ?? []).flat() : [step]));
  const chosen = candidates.findLast(({ _id }) => _id === event.detail) ?? current;
  announce(chosen);
  return chosen;
}

/** What people can do with a field in a step, for the form creator. */
export interface WorkflowFieldState {
  title: 'EDITABLE' | 'READONLY' | 'HIDDEN';
  icon?: string;
}

const EDITABLE: WorkflowFieldState = { title: 'EDITABLE', icon: 'brush' };
const READONLY: WorkflowFieldState = { title: 'READONLY', icon: 'view' };
const HIDDEN: WorkflowFieldState = { title: 'HIDDEN', icon: 'hide' };
export const workflowFieldStates = [EDITABLE, READONLY, HIDDEN];

export function permissionToFieldState(
  permission: Omit<WorkflowPermission, 'name'> | null | undefined,
  fallback: WorkflowFieldState,
): WorkflowFieldState {
  if (permission?.editable) return EDITABLE;
  if (permission?.readonly) return READONLY;
  return permission?.hidden ? HIDDEN : fallback;
}

/** Removes a deleted field from all steps: from their permissions and conditions, and as the field whose answer names the people. */
export function removeFieldFromWorkflow(workflow: Workflow | null | undefined, name: string): void {
  for (const step of workSteps(workflow)) {
    step.fieldsPermission = step.fieldsPermission?.filter((permission) => permission.name !== name);
    for (const list of ['editableFields', 'readonlyFields', 'hiddenFields'] as const) {
      step[list] = step[list]?.filter((field) => field !== name);
    }
    step.conditions = step.conditions?.filter(({ field }) => ![field].flat().some((tested) => tested?.name === name));
    if (step.assignedToField === name) delete step.assignedToField;
  }
}
