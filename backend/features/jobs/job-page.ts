/** The page that shows administrators, in a frame, the jobs on which the backend works. */
import type { ImportRowError, LongRunningJob } from '@contract/wire';
import { escapeMarkup } from '@helpers/escape-markup';
import type { JobKind } from '../../backend';

/**
 * One job as the page shows it: `by` is the text for the third column, and `reason` is there just
 * for jobs that broke.
 */
interface JobRow {
  job: LongRunningJob;
  kind: JobKind;
  since: Date;
  by: string;
  reason?: string;
}

const KINDS: Record<JobKind, string> = {
  import: 'JOBIMPORT',
  export: 'JOBEXPORT',
  copyTenant: 'CLONINGTENANT',
  shiftDates: 'SHIFTTENANTDATES',
  clearTenant: 'CLEARTENANT',
};
const HEADS = ['JOB', 'JOBSTARTED', 'JOBBY', 'JOBSTATE'];

/** `say` translates a key for the reader. */
export function jobPage(rows: readonly JobRow[], say: (key: string) => string, language: string, isDark: boolean): string {
  const cells = rows.map((row) => [say(KINDS[row.kind]), row.since.toLocaleString(language), row.by, stateOf(row, say)]);
  const table = [rowOf('th', HEADS.map(say)), ...cells.map((row) => rowOf('td', row))];
  return `<!doctype html>
<meta charset="utf-8"><meta name="color-scheme" content="${isDark ? 'dark' : 'light'}"><title>${escapeMarkup(say('JOBS'))}</title>
<style>
  body { margin: 0; padding: 24px; font: 14px/1.4 Lato, system-ui, sans-serif }
  table { width: 100%; border-collapse: collapse }
  th, td { padding: 12px 8px; border-bottom: 1px solid #8884; text-align: start; vertical-align: top; font-variant-numeric: tabular-nums }
</style>
${rows.length ? `<table>${table.join('')}</table>` : `<p>${escapeMarkup(say('NOJOBS'))}</p>`}`;
}

/**
 * Progress decides first, since a job gets its output before its progress becomes 1. A job at 0.5
 * reads "50 %", and its errors are not looked at.
 */
function stateOf({ job: { progress, data }, reason }: JobRow, say: (key: string) => string): string {
  if (progress < 1) return `${Math.round(progress * 100)} %`;
  const errors = (data?.output?.errors ?? []) as (Partial<ImportRowError> & { details?: { key?: string } })[];
  // A reason wins over the key in the first error, so administrators read what broke even where
  // the output says no more than SERVERERROR. An entry without `details` is a refused row and does
  // not make the whole job a failure.
  if (reason ?? errors[0]?.details) return `${say('JOBFAILED')}: ${reason ?? say(errors[0]?.details?.key ?? '')}`;
  // Three refused rows still count as done, with the number 3 behind the state.
  return errors.length ? `${say('JOBDONE')} · ${say('JOBREFUSED')}: ${errors.length}` : say('JOBDONE');
}

/**
 * Texts are escaped here, so callers pass them raw; escaping them earlier would show the marks
 * twice over.
 */
const rowOf = (cell: 'th' | 'td', texts: readonly string[]): string =>
  `<tr>${texts.map((text) => `<${cell}>${escapeMarkup(text)}</${cell}>`).join('')}</tr>`;
