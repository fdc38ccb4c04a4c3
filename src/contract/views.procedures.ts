/** Analyses of the outside service that draws figures, and the page of the backend's jobs. */
export interface ViewProcedures {
  /**
   * Answers the address of an analysis, such as "Requests/Overview?campaign_id=1". For five minutes the address shows what
   * the caller may see, as a page or as a PDF.
   */
  getTableauUrl: { params: { path: string; device: 'desktop' | 'phone'; asPdf?: boolean }; data: string };
  /** Answers the address of the page that shows the backend's long-running jobs; the address is valid for five minutes. */
  getJobDashboardUrl: { params: Record<string, never>; data: string };
}
