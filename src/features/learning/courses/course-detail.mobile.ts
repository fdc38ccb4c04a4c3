/*
 * Adds the phone behaviour to the shared course page: scroll and pull events drive the header and
 * picture signals, and a toggle stores or removes an offline copy. On init the device cache is
 * asked for the course, which sets the offline flag; afterwards the toggle keeps that flag in
 * step. Each fetch of the course data also starts a background update of an existing copy. The
 * toggle confirms first, then hands over to a removing or a downloading step, and handles their
 * failures in one place.
 */
import type { PullEvent } from '@shell/pages/base.page';
import { CUSTOM_ELEMENTS_SCHEMA, Component, EventEmitter, type OnInit, signal, viewChild } from '@angular/core';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { ScrollDetail } from '@design-system/foundation/components/scroll-detail';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import '@design-system/learning/zux-course-summary';
import '@design-system/widgets/info/zux-podium';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/lists/zux-ion-refresher-content';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import type { Course } from '@models/course.model';
import type { Plan } from '@models/plan.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import '@design-system/foundation/components/zux-icon-button';
import type { CourseKeeper } from '../lessons/course-keeper';
import { CourseDetailPageBase } from './course-detail.base';
import { CourseQuestionsComponent } from './course-questions.component';

/** From this scroll position on, the header is opaque. */
const HEAD_COVERS = 240;
/**
 * Growth of the picture per unit of pull: a pull value of 0.5 gives a scale of 1 + 0.4 * 0.5 =
 * 1.2.
 */
const ZOOM = 0.4;

/** The page of a course on the phone, with its picture behind the header. */
@Component({
  selector: 'course-detail-page',
  host: { class: 'page' },
  imports: [AppGridComponent, CourseQuestionsComponent, StoredTextPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './course-detail.mobile.html',
  styleUrls: ['../../../shell/pages/over-picture.css', './course-detail.mobile.css'],
})
export class CourseDetailMobileComponent extends CourseDetailPageBase implements OnInit {
  readonly questions = viewChild(CourseQuestionsComponent);
  protected readonly isCovering = signal(false);
  protected readonly pictureScale = signal(1);
  protected readonly isSavedOffline = signal(false);
  /**
   * Guards against a second toggle while a dialog, download or removal is still pending. It is a
   * plain field, so changing it does not redraw anything.
   */
  private isToggling = false;

  protected onContentScroll({ detail }: CustomEvent<ScrollDetail>): void {
    // The comparison is strict: 240 still gives false, 241 gives true.
    this.isCovering.set(detail.scrollTop > HEAD_COVERS);
  }

  protected onPull({ detail }: CustomEvent<number>): void {
    this.pictureScale.set(1 + ZOOM * detail);
  }

  protected async onRefresh({ target }: PullEvent): Promise<void> {
    await this.onPullToRefresh({ refresh: () => this.fetchCourseStatsAndLessons() }, target);
    // The scale goes back to 1 only once the refresh has been awaited, so the picture does not
    // stay enlarged.
    this.pictureScale.set(1);
  }

  override ngOnInit(): void {
    super.ngOnInit();
    const { _id } = this.course() ?? {};
    // The lookup is not awaited, so the flag is false until the cache answers. Without an id there
    // is no lookup and it stays false.
    if (_id) void this.courses.getCourseFromCache(_id).then((kept) => this.isSavedOffline.set(Boolean(kept)));
  }

  /** Whenever the page reads the course, its copy on the device follows: after each lesson, too. */
  override fetchCourseStatsAndLessons(...options: Parameters<CourseDetailPageBase['fetchCourseStatsAndLessons']>): Promise<void> {
    // Deliberately not awaited: a failing update is only logged and neither delays nor breaks the
    // fetch below. Without the catch it would be an unhandled rejection.
    this.updateCopy().catch((error: unknown) => this.log.error('The copy of a course is behind.', error));
    return super.fetchCourseStatsAndLessons(...options);
  }

  private async updateCopy(): Promise<void> {
    const { _id = '' } = this.course() ?? {};
    // Only a course that already has a copy is updated, so merely opening a page never starts a
    // first download. Being offline ends the method before the cache is read.
    if (this.network.isOffline() || !(await this.courses.getCourseFromCache(_id))) return;
    // Loaded on demand; the import at the top is type-only and vanishes at build time. The
    // injector needs this runtime class as its token.
    const { CourseKeeper } = await import('../lessons/course-keeper');
    await this.injector.get(CourseKeeper).update(_id);
  }

  /** Keeps the course on the device for offline use, or removes it. */
  protected async onToggleOfflineSync(): Promise<void> {
    // Both values are read once, before the dialog, so the question asked and the action taken
    // match even if the signals change meanwhile.
    const [course, isKept] = [this.course(), this.isSavedOffline()];
    if (!course || this.isToggling) return;
    this.isToggling = true;
    try {
      const message = isKept ? 'CONFIRMUNSYNCCOURSEOFFLINE' : 'CONFIRMSYNCCOURSEOFFLINE';
      // Declining returns from inside the try, so the finally block still releases the guard.
      if (!(await this.dialog.confirm({ header: 'OFFLINE', message }))) return;
      const { CourseKeeper } = await import('../lessons/course-keeper');
      const keeper = this.injector.get(CourseKeeper);
      await (isKept ? this.drop(keeper, course) : this.keep(keeper, course));
      // Also reached after a cancelled download, because that step then resolves normally.
      this.utils.coursesUpdated$.emit(true);
    } catch (error) {
      this.log.error('A course is not kept.', error);
      await this.dialog.alert('ERROR', 'COURSENOTKEPT', 'rejected', 'danger');
    } finally {
      this.isToggling = false;
    }
  }

  private async drop(keeper: CourseKeeper, course: Course): Promise<void> {
    const look = { position: 'top', duration: 0, showBackdrop: true, closable: false };
    const toast = await this.dialog.createToast({ ...look, message: 'REMOVINGOFFLINECOURSE' });
    // The message goes away whether removal succeeds or fails. A failure still reaches the caller,
    // so the flag below stays true.
    await keeper.remove(course).finally(() => toast.dismiss());
    this.isSavedOffline.set(false);
  }

  /** Closing the message with the progress stops the download. */
  private async keep(keeper: CourseKeeper, course: Course): Promise<void> {
    const [progressEvent, stop] = [new EventEmitter<number>(), new AbortController()];
    const look = { position: 'top', showBackdrop: true, closable: true, closeButtonText: 'CANCEL', progressEvent };
    const toast = await this.dialog.createToast({ ...look, message: 'DOWNLOADINGCOURSE' });
    let isDone = false;
    // Runs for every dismissal, including the ones made below. They set isDone first, so only a
    // dismissal before the end aborts the download.
    void toast.onDidDismiss(() => isDone || stop.abort());
    try {
      const missing = await keeper.keep(course, progressEvent, stop.signal);
      this.isSavedOffline.set(true);
      isDone = true;
      await toast.dismiss();
      // Missing files do not undo the download: the course counts as kept and the learner is
      // merely told.
      if (missing.length) void this.dialog.toast({ message: 'COURSEFILESMISSING', position: 'top', closeButtonText: 'ZUVEXAOK' });
    } catch (error) {
      isDone = true;
      await toast.dismiss();
      // After a cancellation the rejection is expected and swallowed, leaving the offline flag
      // unchanged. Other errors go on to the toggle, which logs them and shows the alert.
      if (!stop.signal.aborted) throw error;
    }
  }

  protected override openEnrolled(course: Course): Promise<unknown> {
    return this.utils.showCourseDetail({ course, host: this.modalHost() });
  }

  protected override openLeft(_plan: Plan): void {}
}
