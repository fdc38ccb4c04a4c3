/** The courses and badges of a user, below his profile. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, effect, inject, input, output, signal } from '@angular/core';
import { type Achievements, AchievementsService } from '@core/services/learning/achievements.service';
import { LogService } from '@core/services/log.service';
import { SessionService } from '@core/session/session.service';
import '@grid/zux-user-detail';
import type { Course } from '@models/course.model';
import { UtilsService } from '../utils/utils.service';

@Component({
  selector: 'app-learner-strips',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-user-detail
      [courses]="hasCourses() ? reached()?.courses : null"
      [userBadges]="reached()?.badges"
      (courseSelected)="onCourse($event.detail)"
      (badgeSelected)="utils.showBadgeDetail($event.detail)"
      (seeAllCourses)="utils.showUserCourses(user(), isOwn())"
      (seeAllBadges)="onAllBadges()"
    />
  `,
  styles: ':host { display: block }',
})
export class LearnerStripsComponent {
  readonly user = input.required<{ _id: string; firstName?: string | null }>();
  /** The achievements, if the caller has them; otherwise they are read here. */
  readonly known = input<Achievements>();
  readonly hasCourses = input(true);
  /** Emitted when a course opens in place of the page. */
  readonly left = output<void>();

  protected readonly utils = inject(UtilsService);
  private readonly achievements = inject(AchievementsService);
  private readonly session = inject(SessionService);
  private readonly log = inject(LogService);
  private readonly read = signal<Achievements | undefined>(undefined);
  protected readonly reached = computed(() => this.known() ?? this.read());

  constructor() {
    effect(() => void (this.known() ?? this.readOf(this.user()._id)));
  }

  protected isOwn(): boolean {
    return this.user()._id === this.session.userId;
  }

  private async readOf(userId: string): Promise<void> {
    this.read.set(undefined);
    try {
      const reached = await this.achievements.getOf(userId);
      if (userId === this.user()._id) this.read.set(reached);
    } catch (error) {
      this.log.error('What somebody has learnt did not come.', error);
    }
  }

  /** Opens a course. For a colleague's course it opens the reader's own one, or the offer of the course. */
  onCourse(course?: Course): void {
    if (!course) return;
    this.left.emit();
    if (this.isOwn()) void this.utils.showCourseDetail({ course });
    else void this.utils.showPlan(course.planRef ?? '');
  }

  protected onAllBadges(): void {
    const badges = this.reached()?.badges ?? [];
    void this.utils.showUserBadges(badges, badges.length, false);
  }
}
