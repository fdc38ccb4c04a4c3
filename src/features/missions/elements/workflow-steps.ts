/** What the strip of a process says of each step. */
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { WorkflowStep } from '@models/form-definition/definition';

export interface WorkflowHistoryEntry {
  stepId?: string;
  stepTitle?: string;
  state?: 'completed' | 'sentback' | 'reassigned' | 'rejected' | 'booked';
  user?: AvatarUser | null;
  date?: Date | string;
  comments?: string;
}

export interface WorkflowState {
  stepId?: string;
  /** Of the branches of a parallel step. */
  states?: ({ stepId?: string } | null)[];
}

export interface ShownStep {
  step: WorkflowStep;
  isActive: boolean;
  /** Oldest first. */
  histories: WorkflowHistoryEntry[];
  parts: ShownStep[];
}

const JUMPS = ['goto', 'endif'];

export function shownSteps(
  steps: readonly WorkflowStep[] | null | undefined,
  history: readonly WorkflowHistoryEntry[] | null | undefined,
  state: WorkflowState | null | undefined,
  isFinished: boolean,
): ShownStep[] {
  const current = isFinished ? undefined : (state?.stepId ?? steps?.[0]?._id);
  const describe = (step: WorkflowStep, isActive: boolean): ShownStep => ({
    ...{ step, isActive, histories: (history ?? []).filter(({ stepId }) => stepId === step._id) },
    parts: (step.steps ?? []).flatMap((branch, at) =>
      branch.map((part) => describe(part, isActive && part._id === (state?.states?.[at]?.stepId ?? branch[0]._id))),
    ),
  });
  return (steps ?? []).filter(({ type }) => !JUMPS.includes(type ?? '')).map((step) => describe(step, step._id === current));
}
