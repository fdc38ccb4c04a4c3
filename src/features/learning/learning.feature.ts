import { runtime } from '@core/platform/runtime';
import type { CourseRatingRequest } from './course.flows';
import { type Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

const flows = flowsOf(
  () => import('./course.flows').then((m) => m.CourseFlows),
  ...(['showCourseDetail', 'showPlan', 'showCourseById', 'showPlanById', 'showCourseCategoryDetail'] as const),
  ...(['selfAssignPlanAndOrShowCourse', 'rateCourse', 'showUserBadges', 'showBadgeDetail'] as const),
);

const keeping = {
  ...flowsOf(() => import('./lessons/waiting-lessons').then((m) => m.WaitingLessons), 'countWaitingLessons'),
  ...flowsOf(() => import('./lessons/course-keeper').then((m) => m.CourseKeeper), 'sendWaitingLessons'),
};

type Opener = NonNullable<Feature['recordOpeners']>[string];
interface WithId {
  _id: string;
}
const course: Opener = {
  open: (utils, { _id }: WithId) => utils.showCourseById(_id),
  openById: (utils, id) => utils.showCourseById(id),
};
const plan: Opener = {
  open: (utils, { _id }: WithId) => utils.showPlanById(_id),
  openById: (utils, id) => utils.showPlanById(id),
};
/** On the phone they open over the list. */
const onDesktop = [() => runtime.layout !== 'mobile'];
const catalogue = () => import('./courses/course-category.page').then((m) => m.CourseCategoryDetailPageComponent);

/** Courses of lessons: what somebody has to learn, and what can be chosen. */
export const learningFeature: Feature = {
  flows: { ...flows, ...keeping },
  frame: {
    unsentWork: {
      position: 2,
      message: 'SYNCINGCOURSES',
      isForUser: () => true,
      count: (utils) => utils.countWaitingLessons(),
      send: (utils, progress) => utils.sendWaitingLessons(progress),
    },
  },
  pages: [
    {
      path: 'courses',
      loadComponent: () => import('./courses/trainings.page').then((m) => m.TrainingsPageComponent),
    },
    {
      path: 'course',
      canMatch: onDesktop,
      loadComponent: () => import('./courses/course.page').then((m) => m.CoursePageComponent),
    },
    { path: 'catalog', canMatch: onDesktop, loadComponent: catalogue },
    { path: 'coursecategory', canMatch: onDesktop, loadComponent: catalogue },
  ],
  recordOpeners: {
    ...{ courses: course, plans: plan },
    // From links that somebody sent: who follows them takes the course.
    course: { openById: (utils, id) => utils.selfAssignPlanAndOrShowCourse('course', id) },
    plan: { openById: (utils, id) => utils.selfAssignPlanAndOrShowCourse('plan', id) },
  },
  hostRequests: { 'rate-course': (utils, request: CourseRatingRequest) => utils.rateCourse(request) },
  homeWidgets: [
    {
      ...{ name: 'COURSES', icon: 'courses', position: 76, web: true, mobile: true, permissions: ['hasQuelm'] },
      load: () => import('./home/courses-grid.component').then((m) => m.CoursesGridComponent),
    },
  ],
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows>, FlowsIn<typeof keeping> {}
}
