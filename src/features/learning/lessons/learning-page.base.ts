/** The base of the pages for a lesson. On the desktop they are shown beside the course, and close when another lesson opens. */
import { Directive, type OnInit, input } from '@angular/core';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import { BasePage } from '@shell/pages/base.page';
import type { LearningUtilsService } from '../learning-utils.service';

@Directive()
export abstract class LearningPageBase extends BasePage implements OnInit {
  readonly lesson = input<CourseLessonEntry>();
  readonly modalHost = input<Element | null>();
  /** Whether the learner would lose answers if the page closed now. */
  readonly isPlaying: boolean = false;

  /** The service that has opened the page. */
  learningUtils!: LearningUtilsService;
  protected readonly isWeb = this.coreConfig.isWeb();

  override ngOnInit(): void {
    super.ngOnInit();
    this.learningUtils.open(this);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.learningUtils.closed(this);
  }

  async onClose(data?: unknown): Promise<void> {
    await this.closeModal(data);
  }
}
