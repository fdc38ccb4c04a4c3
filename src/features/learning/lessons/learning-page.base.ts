/** What the pages around a lesson share. On the desktop they stand beside their course, and give way to another lesson. */
import { Directive, type OnInit, input } from '@angular/core';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import { BasePage } from '@shell/pages/base.page';
import type { LearningUtilsService } from '../learning-utils.service';

@Directive()
export abstract class LearningPageBase extends BasePage implements OnInit {
  readonly lesson = input<CourseLessonEntry>();
  readonly modalHost = input<Element | null>();
  /** Answers would be lost with the page. */
  readonly isPlaying: boolean = false;

  /** Which opened the page. */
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

  /** This page, whatever stands on it. */
  async onClose(data?: unknown): Promise<void> {
    await this.closeModal(data, undefined, this.modalElement?.overlayId);
  }
}
