/** Selects missions by the states that were chosen in the form. */
import type { KpiFormValues } from '../../kpi-type';

/** Missions without a state are called "available" in the form. */
const AVAILABLE = 'available';

const statesOf = (values: KpiFormValues): string[] => (values['status'] as string[] | null | undefined) ?? [];

export function inStates(values: KpiFormValues): object {
  const states = statesOf(values);
  return states.length ? { status: { $in: states.map((state) => (state === AVAILABLE ? null : state)) } } : {};
}

/** The date by which missions are selected. Unfinished ones only have that of their creation. */
export const dateFieldOf = (values: KpiFormValues): '_ect' | 'finishedDate' =>
  values.useCreationDate || statesOf(values).includes(AVAILABLE) ? '_ect' : 'finishedDate';
