/*
 * Checks that `startLesson` ignores a second call while the first still looks for kept answers.
 * The dialog and the store of kept work are replaced, so no real page opens.
 */
import { TestBed } from '@angular/core/testing';
import { provideHttpClient } from '@angular/common/http';
import { provideRouter } from '@angular/router';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import { DialogService } from '@core/ui/dialog.service';
import { KeptWork } from '@shell/pages/kept-work';
import { LearningUtilsService } from './learning-utils.service';

it('A double click on "Start" opens a lesson once', async () => {
  const modal = vi.fn().mockResolvedValue(null);
  const place = { resume: async () => undefined, forget: async () => undefined };
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideRouter([]),
      { provide: KeptWork, useValue: { at: () => place } },
      { provide: DialogService, useValue: { modal, whenFree: async () => undefined } },
    ],
  });
  const learning = TestBed.inject(LearningUtilsService);
  const lesson = { _id: 'till', description: { title: 'Till' } } as CourseLessonEntry;
  // Both calls begin before either has finished. The first sets `isStarting` before its first
  // `await`, so the second returns at once.
  await Promise.all([learning.startLesson(lesson), learning.startLesson(lesson)]);
  expect(modal).toHaveBeenCalledOnce();
});
