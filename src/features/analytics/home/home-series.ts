/** Turns the backend's figures into what the widgets of the home page show. */
import type {
  ActiveUsers,
  CollaborativeLearning,
  EmployeeEngagement,
  Engagement,
  HomePeriod,
  OperationExcellence,
} from '@contract/home.procedures';
import type { EntityBase } from '@contract/wire';
import type { HomeChartWidgetData } from '@design-system/figures/zux-home-chart-widget';
import type { ChartDefinition, KpiDataRow } from '@kpis/kpi-type';
import { type Filters, is } from '@models/filters';

/** Lessons, boards and short polls in posts are stored with the campaigns. */
export const ONLY_CAMPAIGNS: Filters = [[is('type', 'nin', ['lesson', 'kanban']), is('isFeed', 'neq', true)]];

/**
 * All views return this one shape, so the page can treat every series alike. `data` feeds the
 * widget's figures, while `look` says how the chart draws `rows`.
 */
export interface SeriesView {
  data: HomeChartWidgetData;
  look: ChartDefinition;
  rows: KpiDataRow[];
  /** The records below the widget. */
  list: EntityBase[];
}

/**
 * Looked up with the exact spelling of the key, so `ROLEADMIN` has a colour here and `roleadmin`
 * has none.
 */
const COLOURS: Record<string, string> = {
  mission: 'royal',
  lessons: 'royal',
  comments: 'royal',
  service: 'dark-to-light',
  visit: 'energized',
  questions: 'energized',
  poll: 'warning',
  battles: 'warning',
  todo: 'accent',
  answers: 'accent',
  feeds: 'accent',
  pollfeed: 'success',
  ROLEMANAGER: 'app-color',
  ROLEADMIN: 'app-color',
  ROLESTORE: 'app-color',
  ZUVEXAUSER: 'app-color',
  likes: 'danger',
};
/**
 * The keys must be in lower case, because `getIcon` lowers the key before it looks here. An entry
 * with a capital letter would never be found.
 */
const ICONS: Record<string, string> = {
  mission: 'mission',
  service: 'request',
  visit: 'visit',
  poll: 'poll',
  todo: 'action-plan',
  process: 'action-plan',
  pollfeed: 'feed',
  feeds: 'feed',
  roleadmin: 'security',
  admin: 'security',
  rolemanager: 'group',
  manager: 'group',
  store: 'store',
  rolestore: 'store',
  'field team': 'automotive-car',
  user: 'user',
  zuvexauser: 'user',
  active: 'user',
  likes: 'heart',
  comments: 'comment',
  lessons: 'todo-quelm',
  battles: 'instant-play',
  questions: 'questions',
  answers: 'questions',
};

/**
 * Kinds without an entry get a neutral fallback: `process` has an icon of its own but the colour
 * `stable`.
 */
export const getColorClass = (key: string): string => COLOURS[key] ?? 'stable';
/**
 * `ROLESTORE` becomes `rolestore` and gives `store`. An unknown key is returned unchanged and then
 * serves as the icon's name itself.
 */
export const getIcon = (key: string): string => ICONS[key.toLowerCase()] ?? key;

/**
 * The chart needs a CSS value instead of a class name: `mission` becomes `var(--royal)`.
 */
const colourOf = (key: string): string => `var(--${getColorClass(key)})`;
/**
 * `key` chooses icon and colour, `text` is what the widget gets as `_id`. They differ where the
 * text has a key of its own, as with `likes` and `ZUVEXALIKES`.
 */
const part = (key: string, count: number, text = key) => ({
  _id: text,
  count,
  icon: getIcon(key),
  iconColor: getColorClass(key),
});
/**
 * Adds up every property, so the object may hold nothing but counts. An empty object gives 0
 * thanks to the start value.
 */
const sumOf = (counts: Record<string, number>): number => Object.values(counts).reduce((sum, count) => sum + count, 0);

/** A chart whose columns stand on top of each other, one for each kind. */
const stacked = (title: string, period: HomePeriod): ChartDefinition => ({
  title,
  type: 'column',
  groupByDate: true,
  stacked: 'normal',
  showLegend: true,
  showValues: false,
  customDateGrouping: period === '30days' ? 'day' : 'month',
});

/**
 * Differs from the other views: there is one value for each bucket, without kinds. The overrides
 * therefore come after the spread of `stacked`, where they win, and turn the columns into a single
 * area without a legend. `totalDiffPreviousPeriod` carries `totalUserCount` here, and `list` stays
 * empty.
 */
export function activeUsersView(answer: ActiveUsers, period: HomePeriod): SeriesView {
  const { totalActiveUserCurrentPeriod = 0, totalActiveUserDiffPercent, totalUserCount = 0 } = answer;
  return {
    data: {
      totalCurrentPeriod: totalActiveUserCurrentPeriod,
      totalDiffPercent: totalActiveUserDiffPercent,
      sort: period,
      totalDiffPreviousPeriod: totalUserCount,
      dataCurrentPeriod: (answer.rolesCurrentPeriod ?? []).map(({ _id, count }) => part(_id, count)),
    },
    look: { ...stacked('ACTIVEUSERS', period), type: 'areaspline', stacked: null, showLegend: false },
    rows: (answer.activeUserByBucket ?? []).map(({ startDate, userCount }) => ({ _id: startDate, value: userCount })),
    list: [],
  };
}

/** `nameOf` translates a key. */
export function operationalExcellenceView(
  answer: OperationExcellence,
  period: HomePeriod,
  nameOf: (key: string) => string,
): SeriesView {
  // Each row stands for one type in one bucket. The type `mission` gets the translated title of
  // `MISSION`, the colour `var(--royal)` and the kind `mission`. The kind stays untranslated,
  // because the page uses it to find the records behind a column.
  return {
    data: {
      totalCurrentPeriod: answer.totalMissionsCurrentPeriod ?? 0,
      totalDiffPercent: answer.totalMissionsDiffPercent,
      totalDiffPreviousPeriod: answer.totalMissionsPreviousPeriod ?? 0,
      sort: period,
      dataCurrentPeriod: (answer.missionTypesCurrentPeriod ?? []).map(({ type, count }) => part(type, count)),
    },
    look: stacked('OPERATIONALEXCELLENCE', period),
    rows: (answer.missionTypeCountByBucket ?? []).map(({ startDate, type, count }) => ({
      _id: { date: startDate, title: nameOf(type.toUpperCase()) },
      value: count,
      color: colourOf(type),
      kind: type,
    })),
    list: answer.lastModifiedCampaigns ?? [],
  };
}

/** A series whose buckets hold a count for each of some kinds: [key, the name of its count, the key of its text]. */
function countedView<Counts extends Record<string, number>>(
  kinds: [key: string, count: keyof Counts & string, text: string][],
  answer: {
    current: Counts;
    previous: Counts;
    change?: number;
    /**
     * Each bucket holds the same counts as `current`, with its date in `_id`.
     */
    buckets: (Counts & { _id: Date | string })[];
    list: EntityBase[];
  },
  look: ChartDefinition,
  period: HomePeriod,
  nameOf: (key: string) => string,
  stackedKinds = kinds,
): SeriesView {
  // The defaults step in for undefined only. `current` and `previous` get their fallback where
  // they are used, so an answer without them gives totals of 0.
  const { current, previous, change, buckets = [], list = [] } = answer;
  // The totals add every count in the answer, even one that no entry of `kinds` names. The parts
  // follow the order of `kinds` and the rows that of `stackedKinds`. Each bucket yields one row
  // for each kind: 12 monthly buckets with 4 kinds make 48 rows.
  return {
    data: {
      totalCurrentPeriod: sumOf(current ?? {}),
      totalDiffPreviousPeriod: sumOf(previous ?? {}),
      totalDiffPercent: change,
      dataCurrentPeriod: kinds.map(([key, count, text]) => part(key, current?.[count] ?? 0, text)),
      sort: period,
    },
    look,
    rows: buckets.flatMap((bucket) =>
      stackedKinds.map(([key, count, text]) => ({
        _id: { date: bucket._id, title: nameOf(text) },
        value: bucket[count],
        color: colourOf(key),
        kind: key,
      })),
    ),
    list,
  };
}

export function collaborativeLearningView(
  answer: CollaborativeLearning,
  period: HomePeriod,
  nameOf: (key: string) => string,
): SeriesView {
  // The first element of each entry has to match a key of `BEHIND` on the page, since it becomes
  // the kind of the column. The second names the count in the answer, the third the text to
  // translate.
  return countedView(
    [
      ['battles', 'battlesCount', 'BATTLES'],
      ['lessons', 'lessonsCount', 'LESSONS'],
      ['questions', 'questionsCount', 'QUESTIONS'],
      ['answers', 'answersCount', 'ANSWERS'],
    ],
    {
      current: answer.collaborativeLearningCurrentPeriod,
      previous: answer.collaborativeLearningPreviousPeriod,
      change: answer.totalCollaborativeLearningDiffPercent,
      buckets: answer.collaborativeLearningByBucket,
      list: answer.recentCourses,
    },
    stacked('COLLABORATIVELEARNING', period),
    period,
    nameOf,
  );
}

/**
 * Without this type the constants below would be inferred as plain arrays of strings, which
 * `countedView` doesn't accept.
 */
type EngagementKind = [key: string, count: keyof Engagement, text: string];

export function employeeEngagementView(
  answer: EmployeeEngagement,
  period: HomePeriod,
  nameOf: (key: string) => string,
): SeriesView {
  // The three kinds are constants because they are needed twice, in different orders.
  const comments: EngagementKind = ['comments', 'commentCount', 'COMMENTS'];
  const likes: EngagementKind = ['likes', 'likeCount', 'ZUVEXALIKES'];
  const feeds: EngagementKind = ['feeds', 'feedCount', 'FEEDS'];
  // The widget lists comments, likes and feeds, while the chart gets comments, feeds and likes
  // through the last argument. Both lists should hold the same kinds, or the chart and the figures
  // beside it would show different things.
  return countedView(
    [comments, likes, feeds],
    {
      current: answer.engagementCountCurrentPeriod,
      previous: answer.engagementCountPreviousPeriod,
      change: answer.engagementCountDiffPercent,
      buckets: answer.engagementCountByBucket,
      list: answer.topUsersWithNames,
    },
    stacked('EMPLOYEEENGAGEMENT', period),
    period,
    nameOf,
    [comments, feeds, likes],
  );
}
