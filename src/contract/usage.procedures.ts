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

export interface UsageProcedures {
  /** Answers how many events were stored. */
  trackEvents: { params: { events: UsageEvent[] }; data: number };
  /** Answers the address at which the help centre signs the caller in; `return_to` is the page of the help centre that opens then. */
  getZendeskUrlFromParams: { params: { return_to?: string }; data: string };
  getMixpanelData: { params: { projectId: string; reportId: string }; data: UsageReport };
}
