/** The lists in which learners find courses, for pages and dialogs. */
import type { CourseStatistics } from '@core/services/learning/course-statistics';
import { CATALOGUE_FIELDS, NEWEST_FIRST, catalogueFilters, courseFilters } from '@core/services/learning/plan-filters';
import type { FormField } from '@models';
import type { Course } from '@models/course.model';
import type { GridSettings } from '@shell/lists/grid-inputs';

/** All courses are loaded at once, because their tabs and their order depend on progress, which is only known afterwards. */
const ALL = 1000;

export const courseTitles = ({ isSelfAssigned }: Course): string => (isSelfAssigned ? 'MYCOURSES' : 'ASSIGNEDCOURSES');

const ROWS = {
  displayType: 'card-course-row',
  extraClass: 'show-bookmark',
  emptyState: 'courses',
  hideTotal: true,
  mapTransformAsync: true,
  isOnlineOnly: true,
} satisfies GridSettings;

/** `tab` is "ongoing" or "completed". */
export const ownCourses = (
  statistics: CourseStatistics,
  userId: string,
  tab: string,
  headerFn: (course: Course) => string,
): GridSettings => ({
  ...ROWS,
  collectionName: 'courses',
  entityType: 'courses',
  displayTypes: ['card-course', 'card-course-row'],
  forceHideSearch: true,
  hideToolbar: true,
  pageSize: ALL,
  filters: courseFilters(userId),
  mapTransform: statistics.getCourseTransformAsync(tab, true),
  headerFn,
  emptyStateDescription: tab === 'completed' ? 'NOCOURSEDONE' : 'EMPTY_TEXT_COURSES_YET',
});

/** The courses that learners can choose, of one category or of all. */
export const offeredPlans = (statistics: CourseStatistics, categoryId?: string): GridSettings => ({
  ...ROWS,
  collectionName: 'plans',
  entityType: 'plans',
  showSearch: true,
  pageSize: ALL,
  filters: catalogueFilters(categoryId),
  sorts: NEWEST_FIRST,
  advancedFiltersFields: CATALOGUE_FIELDS as FormField[],
  mapTransform: statistics.getPlanTransformAsync(true, false, false, undefined, undefined, true),
  emptyStateDescription: 'EMPTY_TEXT_COURSES_YET',
});
