/** Finds the question or the score that a chart is about. */
import type { Scoring } from '@models/form-definition/definition';
import { withPrimary } from '@models/form-definition/scorings';
import type { FormField } from '@models/form-field';
import type { ChartDefinition, KpiFormValues } from '../../kpi-type';

/** What was chosen in the form: a question of a campaign, or one of its scores. */
export interface Asked {
  campaign?: { _id: string; type?: string };
  field?: FormField;
  score?: { title?: string; isActive?: boolean };
}

export interface Chosen {
  selectedDescription?: { _id: string; title?: string; type?: string; scoring?: Scoring[] } | null;
  fields?: FormField | FormField[] | null;
  scores?: Asked['score'] | Asked['score'][];
}

export function askedIn(values: KpiFormValues): Asked {
  const [answers, scores] = [values['missionfields'], values['missionscores']] as (Chosen | undefined)[];
  const [field, chosen] = [firstFieldOf(answers), [scores?.scores].flat()[0]];
  // The main score may not be marked as such in the form, so `withPrimary` does it.
  const score = withPrimary(scores?.selectedDescription?.scoring).find(({ title }) => title === chosen?.title) ?? chosen;
  return { campaign: (score ? scores : answers)?.selectedDescription ?? undefined, field, score };
}

/** The dataset that a chart counts. */
export const datasetOf = ({ kpiFormValues }: ChartDefinition): string | undefined =>
  (kpiFormValues?.['datasetfields'] as Chosen | undefined)?.selectedDescription?._id;

export const firstFieldOf = (chosen?: Chosen): FormField | undefined => [chosen?.fields ?? []].flat()[0];

/** The answers in lessons are stored separately from those in missions. */
export const isOfLesson = ({ campaign, score }: Asked): boolean => campaign?.type === 'lesson' && !score;

/** The path to an answer in the record with all answers of a mission. */
export const answerPath = (name: string): string => `${name.replace(/\.value$/, '')}.value`;
