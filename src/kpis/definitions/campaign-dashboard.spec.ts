/*
 * Checks which charts a campaign's dashboard gets, and how two weeks are compared. Small builders
 * make campaigns and fields with just the properties that a case needs. The first tab is compared
 * by the kinds of its charts, the later ones by how they are displayed.
 */
import { formatDate, subtractFromDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models/form-field';
import { type FormedCampaign, getDashboardAuto } from './campaign-dashboard';
import { comparedWeeks } from './company-charts';

const field = (type: string, more: object = {}) => ({ name: `${type}.value`, title: type, type, ...more }) as FormField;
const campaign = (more: object): FormedCampaign => ({ _id: 'c', title: 'Windows', type: 'mission', ...more });
/**
 * Shortens the kinds for the table below: `CampaignsMapKpi` becomes `Map`, and `MissionDatasKpi`
 * becomes `MissionDatas`. A dashboard without tabs gives an empty list.
 */
const overviewOf = (more: object): string[] =>
  (getDashboardAuto(campaign(more)).tabs[0]?.items ?? []).map(({ definition }) =>
    String(definition.kpiType).replace(/^Campaigns|Kpi$/g, ''),
  );

describe('the dashboard of a campaign', () => {
  it('begins with what fits its kind', () => {
    const judged = ['ValidationProgress', 'ConformityProgress'];
    const again = { recurrenceType: 'recurring', skipValidation: true };
    // Two scores, but the case expects a single `MissionDatas` chart, followed by the correlation.
    const scoring = [{ title: 'Other' }, { title: 'Main', isActive: true }];
    const cases: [object, string[]][] = [
      [{}, ['Progress', ...judged, 'TemporalProgress', 'Map']],
      [{ skipValidation: true }, ['Progress', 'TemporalProgress', 'Map']],
      [{ skipValidation: true, scoring: [{ minValue: 50 }] }, ['Progress', ...judged, 'TemporalProgress', 'Map']],
      [again, ['TemporalProgress', 'FreqencyPOS', 'Map']],
      [{ ...again, scoring }, ['TemporalProgress', 'FreqencyPOS', 'MissionDatas', 'CorrelationPOS', 'Map']],
      [{ autoRenew: true }, ['TemporalProgress', 'FreqencyPOS', 'TemporalLearningCurve', 'Map']],
      [{ type: 'poll' }, ['TemporalProgress']],
      [{ type: 'process', hasWorkflow: true }, ['WorkflowOpened', 'WorkflowClosed', 'WorkflowStatus']],
      [{ type: 'lesson' }, []],
    ];
    for (const [more, charts] of cases) expect(overviewOf(more)).toEqual(charts);
  });

  it('has a tab for each page with something to count', () => {
    const { text, photo, number, information, selectbuttons } = FormFieldType;
    const slides = [
      { title: 'Shop', items: [field(text), field(number), field(photo), field(selectbuttons)] },
      { title: 'Thanks', items: [field(information)] },
    ];
    const { tabs } = getDashboardAuto(campaign({ slides }));
    // The first tab is the overview, so it is skipped. "Thanks" has just an information text,
    // which has no answers to count.
    expect(tabs.map(({ title }) => title).slice(1)).toEqual(['Shop']);
    // Photos have no form values, so their `showAs` is compared instead.
    const charts = tabs[1].items!.map(({ definition }) => definition.kpiFormValues?.chartType ?? definition.showAs);
    expect(charts).toEqual(['wordcloud', 'areaspline', 'carousel', 'bar']);
    // Ids must differ across all tabs, the overview included.
    const ids = tabs.flatMap(({ items }) => items!.map(({ definition }) => definition._id));
    expect(new Set(ids).size).toBe(ids.length);
  });
});

it('compares this week with the one before, in whole per cent', () => {
  const day = (age: number): string => formatDate(subtractFromDate(new Date(), 'day', age), 'YYYY-MM-DD');
  // Ages 0 and 6 fall into this week: 6 + 6 = 12. Ages 7 and 13 make 4 + 4 = 8 for the week
  // before, and 14 is too old. From 8 to 12 is 50 per cent more.
  const rows = [0, 6, 7, 13, 14].map((age) => ({ _id: day(age), value: age < 7 ? 6 : 4 }));
  const sum = (some: readonly { value: number | null }[]): number => some.reduce((all, { value }) => all + (value ?? 0), 0);
  expect(comparedWeeks(rows, sum)).toEqual({ value: 12, delta: 50 });
  // Without rows for the week before, the change is 0, not a division by zero.
  expect(comparedWeeks(rows.slice(0, 2), sum)).toEqual({ value: 12, delta: 0 });
});
