import { takes } from './takes';

/** What outside services do for the client: they count how people use it, and offer a help centre. */

/** Something that a user did. */
export interface UsageEvent {
  name: string;
  /** When it happened, as ISO text. */
  at: string;
  properties: Record<string, unknown>;
}

/** How many people each value of the report stands for. */
export interface UsageReport {
  series: Record<string, Record<string, { value: number }>>;
}

export const usageProcedures = {
  /** Answers how many events were stored. */
  trackEvents: takes({ events: 'records' }).with<{ events: UsageEvent[] }>().answers<number>(),
  /** Answers the address at which the help centre signs the caller in; `return_to` is the page of the help centre that opens then. */
  getZendeskUrlFromParams: takes({ return_to: 'text?' }).answers<string>(),
  getMixpanelData: takes({ projectId: 'text', reportId: 'text' }).answers<UsageReport>(),
};
