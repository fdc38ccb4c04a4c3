/** The dashboard of a campaign as one long page: an overview, then the pages of its form with a chart for each question. */
import type { DateRangeValue } from '@helpers/date-filters';
import { labelled } from '@helpers/format';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { type FormedCampaign, getDashboardAuto } from '@kpis/definitions/campaign-dashboard';
import { during } from '@kpis/definitions/during';
import type { Dashboard, DashboardItem } from '@models/dashboard.model';

/** The time that all charts of the page cover. */
export type Period = Partial<DateRangeValue>;
/** A heading to which the reader can jump. */
export interface PageHeading {
  _id: string;
  title: string;
}

const WHOLE_WIDTH = 3;

export function campaignMode(
  campaign: FormedCampaign,
  period?: Period | null,
): { dashboard: Dashboard; headings: PageHeading[] } {
  const { tabs, ...named } = getDashboardAuto(campaign);
  const headings = tabs.slice(1).map(({ title = '' }, at) => ({
    _id: `page_${at + 1}`,
    title: labelled(`${translateKey('PAGE')} ${at + 1}`, translateStoredText(translateKey(title))),
  }));
  const items = tabs.flatMap((tab, at): DashboardItem[] => [
    ...(at ? [{ definition: { ...headings[at - 1], type: 'header' } }] : []),
    ...(tab.items ?? []).map((item, place, all) => {
      const isAlone = place === all.length - 1 && all.length % 2 === 1;
      return { ...item, definition: during(item.definition, period), ...(isAlone && { size: WHOLE_WIDTH }) };
    }),
  ]);
  return { dashboard: { ...named, tabs: [{ title: named.title, items }] } as Dashboard, headings };
}
