/** A course as learners will see it, in the picture of a device. Its lessons open there, too. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import type { LessonDescription } from '@core/services/learning/lesson-descriptions.service';
import { type CourseLessonEntry, entriesOf } from '@core/services/learning/lesson-entries';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import '@design-system/learning/zux-course-summary';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import '@forms/creator/zux-form-creator-live-preview';
import type { Plan } from '@models/plan.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import '@design-system/foundation/components/zux-icon-button';
import { from } from 'rxjs';
import { courseSectionsHeader } from '../courses/course-detail.base';

@Component({
  selector: 'app-course-detail-live-preview-page',
  host: { class: 'page single-column' },
  imports: [AppGridComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-ion-content>
      <zux-course-summary [plan]="plan()" [forceMobile]="true" />
      <zux-tabs [tabs]="tabs()" />
      @if (lessons().length) {
        <app-grid [settings]="settings()" (selected)="$event && lessonSelected.emit($event)" />
      }
    </zux-ion-content>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--page);
    }
    zux-ion-content {
      flex: 1;
      min-height: 0;
    }
    zux-tabs {
      display: block;
      padding-inline: var(--spacing-16);
    }
    app-grid {
      display: block;
      padding: var(--spacing-16);
    }
  `,
})
export class AppCourseDetailLivePreviewPageComponent extends BasePage {
  /**
   * Both inputs are required, and `settings` reads them, so the entries are built anew when either
   * of them changes.
   */
  readonly plan = input.required<Plan>();
  readonly lessons = input.required<readonly LessonDescription[]>();
  /**
   * The template only passes on a selection that has an entry. The page around it decides what
   * opens.
   */
  readonly lessonSelected = output<CourseLessonEntry>();
  /**
   * The grid works on these entries alone, with toolbar and total hidden. The headers of the
   * sections come from the same function that the detail page of a course uses.
   */
  protected readonly settings = computed<GridSettings>(() => ({
    items: entriesOf(this.plan(), this.lessons()),
    isLocal: true,
    entityType: 'lessons',
    displayType: 'card-list',
    headerFn: courseSectionsHeader,
    hideToolbar: true,
    hideTotal: true,
    emptyState: 'lessons',
    emptyStateTextPosition: 'top',
    extraClass: 'course-live-preview',
  }));

  override ngOnInit(): void {
    super.ngOnInit();
    // There is only this one tab, and nothing listens to it. It stands there for the look. The
    // lessons below do not depend on it.
    this.tabs.set([{ title: this.translate.get('LESSONS'), value: 'lessons' }]);
  }
}

/**
 * Shows either the course or one of its lessons in the same slot of the device. `lesson` decides
 * which, and while `isLoaded` is false neither is there. As the course is removed while a lesson
 * is open, it is built anew on going back.
 */
@Component({
  selector: 'plan-preview-page',
  imports: [AppCourseDetailLivePreviewPageComponent, AppFormDynamicComponent, StoredTextPipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-form-creator-live-preview
      [logo]="logo()"
      [missionDescriptionTitle]="plan.title | storedText"
      [showDevices]="true"
      [closable]="true"
      (closeClicked)="closeModal()"
      (deviceChanged)="isLoaded.set($event.detail.loaded)"
    >
      @if (isLoaded() && lesson(); as played) {
        <div slot="livePreview" class="lesson">
          <zux-header>
            <zux-navbar [centerTitle]="false">
              <zux-icon-button slot="start" icon="left" text="GOBACK" (click)="lesson.set(undefined)" />
              {{ played.title | storedText }}
            </zux-navbar>
          </zux-header>
          <app-form-dynamic
            [slides]="played.description.slides ?? []"
            formType="form-creator-preview-lesson"
            [lessonType]="played.description.lessonType"
            [forceMobile]="true"
            [showSave]="true"
            [animated]="true"
            formInputSize="medium"
            loaderClass="absolute"
          />
        </div>
      } @else if (isLoaded()) {
        <app-course-detail-live-preview-page
          slot="livePreview"
          [plan]="plan"
          [lessons]="lessons"
          (lessonSelected)="lesson.set($event)"
        />
      }
    </zux-form-creator-live-preview>
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
    }
    .lesson {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--surface);
    }
    app-form-dynamic {
      position: relative;
      flex: 1;
      min-height: 0;
    }
  `,
})
export class PlanPreviewPageComponent extends BasePage {
  // Inputs
  plan!: Plan;
  /**
   * Plain fields and not signal inputs: `onPreview` in the editor hands both over as the data of
   * the modal. The lessons arrive without the columns and notes of its list.
   */
  lessons: readonly LessonDescription[] = [];

  /**
   * Undefined until the logo has arrived, and the preview is shown without waiting for it.
   * `toSignal` needs an injection context, which the initializer of a field provides.
   */
  protected readonly logo = toSignal(from(this.utils.getAppLogo()));
  /**
   * Starts as true, so the course is visible before the first `deviceChanged`. When that event
   * reports false, the content is removed, and with true it is created anew. An open lesson is
   * then shown again from its beginning, because `lesson` keeps its value.
   */
  protected readonly isLoaded = signal(true);
  /**
   * Undefined means that the course itself is shown. Selecting a lesson sets it, and the button in
   * the bar above the lesson clears it.
   */
  protected readonly lesson = signal<CourseLessonEntry | undefined>(undefined);
}
