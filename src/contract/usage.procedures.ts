/** What services outside the house do for the client: they count its use, and help people with it. */

/** What somebody did. */
export interface UsageEvent {
  name: string;
  /** When it happened, as ISO text. */
  at: string;
  properties: Record<string, unknown>;
}

/** How many people stand for each value that the report is about. */
export interface UsageReport {
  series: Record<string, Record<string, { value: number }>>;
}

export interface UsageProcedures {
  /** Answers how many were kept. */
  trackEvents: { params: { events: UsageEvent[] }; data: number };
  /** Where the help centre signs the caller in; `return_to` is the page there that was asked for. */
  getZendeskUrlFromParams: { params: { return_to?: string }; data: string };
  getMixpanelData: { params: { projectId: string; reportId: string }; data: UsageReport };
}
