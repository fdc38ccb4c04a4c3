import type { FormDefinition, FormSlide } from '@models/form-definition/definition';
import type { EntityBase } from '@contract/wire';
import type { FieldPlan, FormField } from './form-fields';

export interface CampaignPlan {
  /** "{season}" becomes the current season. */
  title: string;
  text: string;
  icon: string;
  colour: string;
  /** "mission", one for each store, is usual. */
  type?: 'mission' | 'poll' | 'service' | 'lesson' | 'process';
  language?: string;
  /** First and last day, counted from today. */
  days: [from: number, until: number];
  /** The share of the stores that have finished it. */
  progress: number;
  /** Set when only so many stores take part. */
  stores?: number;
  recurring?: boolean;
  /** The questions of each page, by its title. */
  pages: Record<string, FieldPlan[]>;
  /** The conditions under which pages are shown, by their titles. */
  conditions?: Record<string, FormSlide['condition']>;
  /** Further settings of the form: scorings, a process … */
  form?: FormDefinition & Record<string, unknown>;
}

export interface Campaign {
  number: number;
  plan: CampaignPlan;
  record: EntityBase;
  /** The questions, page after page. */
  pages: FormField[][];
}
