import type { FormDefinition, FormSlide } from '@models/form-definition/definition';
import type { EntityBase } from '@contract/wire';
import type { FieldPlan, FormField } from './form-fields';

export interface CampaignPlan {
  /** "{season}" becomes the season of the day. */
  title: string;
  text: string;
  icon: string;
  colour: string;
  /** A mission in each store unless it says something else. */
  type?: 'mission' | 'poll' | 'service' | 'lesson' | 'process';
  language?: string;
  /** First and last day, counted from today. */
  days: [from: number, until: number];
  /** The part of the stores that is done with it. */
  progress: number;
  /** Only so many stores take part. */
  stores?: number;
  recurring?: boolean;
  /** Titles of the pages with their fields. */
  pages: Record<string, FieldPlan[]>;
  /** What shows a page, by its title. */
  conditions?: Record<string, FormSlide['condition']>;
  /** What else makes the form: scorings, a workflow … */
  form?: FormDefinition & Record<string, unknown>;
}

export interface Campaign {
  number: number;
  plan: CampaignPlan;
  record: EntityBase;
  /** Its fields, page after page. */
  pages: FormField[][];
}
