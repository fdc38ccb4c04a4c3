/** What the strip with the steps of a workflow shows. */
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { WorkflowStep } from '@models/form-definition/definition';
import { type WorkflowState, openParts } from '@models/form-definition/workflow-place';

export type { WorkflowState };

export interface WorkflowHistoryEntry {
  stepId?: string;
  stepTitle?: string;
  state?: 'completed' | 'sentback' | 'reassigned' | 'rejected' | 'booked';
  user?: AvatarUser | null;
  date?: Date | string;
  comments?: string | null;
  /** What was done in each branch, if the step is a parallel one. */
  history?: WorkflowHistoryEntry[][];
}

export interface ShownStep {
  step: WorkflowStep;
  isActive: boolean;
  /** The oldest first. */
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
  const of = (entries: readonly WorkflowHistoryEntry[] | null | undefined, step: WorkflowStep) =>
    (entries ?? []).filter(({ stepId }) => stepId === step._id);
  const describe = (step: WorkflowStep): ShownStep => {
    const isActive = step._id === current;
    // A parallel step ends with two entries. The first one contains its branches, so the second one is left out.
    const entries = of(history, step).filter((entry, at, all) => entry.history ?? !all[at - 1]?.history);
    const branches = (isActive ? state?.history : entries.at(-1)?.history) as WorkflowHistoryEntry[][] | undefined;
    const open = isActive ? openParts(step, state) : [];
    const parts = (step.steps ?? []).flat().map((part) => {
      const histories = of(branches?.flat(), part);
      return { step: part, isActive: open.includes(part), histories, parts: [] };
    });
    return { step, isActive, histories: entries, parts };
  };
  return (steps ?? []).filter(({ type }) => !JUMPS.includes(type ?? '')).map(describe);
}
