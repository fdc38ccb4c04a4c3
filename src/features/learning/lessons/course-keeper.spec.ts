/*
 * Checks against a fake backend that CourseKeeper.update refreshes a course only where the device
 * already holds a copy. The first update finds none and must leave none. Then an outdated copy is
 * planted, and the second update must replace its 0 points with the backend's 20.
 */
import { TestBed } from '@angular/core/testing';
import { CacheService } from '@core/data/offline/cache.service';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { CoursesService } from '@core/services/learning/courses.service';
import { CourseKeeper } from './course-keeper';

it('A kept course is brought up to date with what was learnt with a network, unless it is kept no longer', async () => {
  const course = { _id: 'course', planRef: 'plan', plan: { _id: 'plan' }, earnedPoints: 20 };
  // Empty answers for the other collections that the keeper reads.
  const lists = ['courses', 'missiondescriptions', 'lessons', 'lessondatas', 'translations'].map((name) => [`GET ${name}`, []]);
  const backend = new FakeBackend().start({
    ...Object.fromEntries(lists),
    'GET courses/course': course,
    'GET courses': [course],
  });
  const [keeper, courses] = [TestBed.inject(CourseKeeper), TestBed.inject(CoursesService)];
  await keeper.update('course');
  expect(await courses.getCourseFromCache('course')).toBeUndefined();
  await TestBed.inject(CacheService).updateDatabaseCollection('courses', [{ ...course, earnedPoints: 0 }]);
  await keeper.update('course');
  expect(await courses.getCourseFromCache('course')).toMatchObject({ earnedPoints: 20 });
  backend.stop();
});
