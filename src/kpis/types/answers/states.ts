/** Missions by the states that the form names. */
import type { KpiFormValues } from '../../kpi-type';

/** "available" stands for those without a state. */
const AVAILABLE = 'available';

const statesOf = (values: KpiFormValues): string[] => (values['status'] as string[] | null | undefined) ?? [];

export function inStates(values: KpiFormValues): object {
  const states = statesOf(values);
  return states.length ? { status: { $in: states.map((state) => (state === AVAILABLE ? null : state)) } } : {};
}

/** What nobody has finished has no other date than that of its making. */
export const dateFieldOf = (values: KpiFormValues): '_ect' | 'finishedDate' =>
  values.useCreationDate || statesOf(values).includes(AVAILABLE) ? '_ect' : 'finishedDate';
