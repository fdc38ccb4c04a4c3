/*
 * Times how long the pivot table takes to show its first row for 20,000 missions, with no groups
 * or with two. The rows and the table's configuration are made once, outside the measured time.
 * Each drawing clears the page, hands over fresh copies and then looks at the table frame by frame
 * until the row has text.
 */
import '@design-system/foundation/components/zux-app';
import { getMissionTable } from '@kpis/display/mission-table';
import '@kpis/elements/zux-pivot-table';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { MissionRow } from '@kpis/types/answers/mission-table';
import { html, nothing, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

/**
 * Multiplying before taking the remainder scatters the titles: rows 1 and 2 get aisles 7919 and
 * 5838. As 60 is a multiple of 12, each store lies in a single region, five to a region.
 */
const missions = Array.from({ length: 20_000 }, (_, at): MissionRow => ({
  _id: `m${at}`,
  title: `Price labels, aisle ${(at * 7919) % 10_000}`,
  locationTitle: `Store ${at % 60}`,
  tagGroup1: `Region ${at % 12}`,
  status: at % 4 ? 'finished' : 'available',
  score: (at * 31) % 101,
  validated: ['validated', 'rejected', 'tobevalidated'][at % 3],
  finishedDate: '2026-03-05T10:00:00.000Z',
}));
const config = getMissionTable(
  { kpiFormValues: { tagGroup1: { _id: 'r', title: 'Region', tags: ['x'] } } },
  { missions, questions: [], isCut: true },
);

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
const page = root.appendChild(document.createElement('zux-app')).appendChild(document.createElement('main'));
page.style.cssText = 'display:block;height:100vh';

/**
 * Selectors do not reach into shadow roots, so each one is entered in turn. A cell that is still
 * empty gives an empty text, which draw treats as not yet drawn.
 */
const firstRow = (): string | undefined =>
  page.firstElementChild?.shadowRoot
    ?.querySelector('zux-ag-grid')
    ?.shadowRoot?.querySelector('[row-index="0"] .cell.main')
    ?.textContent?.trim();

async function draw(groups: string[]): Promise<number> {
  // Takes the former table away first. Otherwise its first row would still be there and end the
  // waiting at once.
  render(nothing, page);
  await nextFrame();
  const definition: ChartDefinition = { kpiType: 'CampaignsPivotTableKpi' };
  // New objects each time, so that the table remembers nothing about its rows.
  const items = config.items.map((item) => ({ ...item }));
  const given = { ...config, items, groups: { ...config.groups, groups } };
  const start = performance.now();
  render(
    html`
      <zux-pivot-table .config=${given} .definition=${definition}></zux-pivot-table>
    `,
    page,
  );
  while (!firstRow()) await nextFrame();
  return performance.now() - start;
}

export const works: Works = {
  plain: () => draw([]),
  grouped: () => draw(['tagGroup1', 'locationTitle']),
};
