import type { EntityBase } from '@contract/wire';
import type { FieldPlan, FormField } from './form-fields';

export interface CampaignPlan {
  /** "{season}" becomes the season of the day. */
  title: string;
  text: string;
  icon: string;
  colour: string;
  /** A mission in each store unless it says something else. */
  type?: 'mission' | 'poll' | 'service';
  /** First and last day, counted from today. */
  days: [from: number, until: number];
  /** The part of the stores that is done with it. */
  progress: number;
  recurring?: boolean;
  /** Titles of the pages with their fields. */
  pages: Record<string, FieldPlan[]>;
}

export interface Campaign {
  number: number;
  plan: CampaignPlan;
  record: EntityBase;
  fields: FormField[];
}
