import { takes } from './takes';

/** Analyses of the outside service that draws figures, and the page of the backend's jobs. */
export const viewProcedures = {
  /**
   * Answers the address of an analysis, such as "Requests/Overview?campaign_id=1". For five minutes the address shows what
   * the caller may see, as a page or as a PDF.
   */
  getTableauUrl: takes({ path: 'text', device: 'text', asPdf: 'flag?' })
    .with<{ device: 'desktop' | 'phone' }>()
    .answers<string>(),
  /** Answers the address of the page that shows the backend's long-running jobs; the address is valid for five minutes. */
  getJobDashboardUrl: takes({}).answers<string>(),
};
