/** Views of the outside service that draws figures. */
export interface ViewProcedures {
  /** The address of a view, such as "Requests/Overview?campaign_id=1". It shows what the caller may see, for five minutes: on a page, or as a PDF. */
  getTableauUrl: { params: { path: string; device: 'desktop' | 'phone'; asPdf?: boolean }; data: string };
  /** The address of a page with the backend's long work, good for five minutes. */
  getJobDashboardUrl: { params: Record<string, never>; data: string };
}
