/** The base of both cards for courses: points, lessons, the last day, progress, and whether the user should rate the course. */
import { type PropertyValues, html, nothing } from 'lit';
import { property, state } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { courseAvailableFromDate, lessonAvailableUntil } from '@helpers/availability';
import { type DateInput, isDateAfter, isDateBefore, relativeTimeFromNow } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { readSession } from '@helpers/host-bridge';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { legible } from '../../foundation/theme/color-value';
import { css } from '../../foundation/theme/css';
import { hasElement } from '../../element-registry';
import { showCourseRatingDialog } from '../../learning/course-rating';
import '../../widgets/overlays/zux-progress-bar';
import '../../widgets/zux-img';
import '../../widgets/zux-tag';
import { pictureOf } from '../entries/record-parts';
import { ZuxCard } from '../zux-card';
import { dueTag } from '../tags/due-tag';

/**
 * What a course has in common with everyone who takes it. An offered plan is passed to the card as
 * a record of this shape, without a `plan` of its own.
 */
export interface PlanRecord {
  _id?: string;
  title?: string | null;
  description?: string | null;
  background?: unknown;
  /**
   * Points are shown only when this is above zero; null and a missing value count as zero.
   */
  availablePoints?: number | null;
  /**
   * Only the length matters here: it is the number of lessons.
   */
  missiondescriptionsRef?: string[] | null;
  isActive?: boolean;
  isRatingEnabled?: boolean;
  isSelfAssigned?: boolean;
  archived?: boolean;
  timeConstraintMode?: string | null;
}

/** A course of a learner, or a plan that is offered. */
export interface CourseRecord extends Omit<PlanRecord, 'missiondescriptionsRef'> {
  /**
   * Compared with the user id of the session to decide whether the user may rate the course.
   */
  ownerRef?: string;
  /**
   * When missing or null, the entry itself is read as the plan.
   */
  plan?: PlanRecord | null;
  isLocked?: boolean;
  /** Set for people who manage courses: they can open locked ones, too. */
  forceUnlocked?: boolean;
  /**
   * The start from which the opening and the last day are worked out. It is ignored once the
   * course is finished.
   */
  assignmentDate?: DateInput | null;
  finishedLessonsCount?: number;
  /**
   * May be a fraction; it is rounded for display, so 29.5 becomes 30.
   */
  earnedPoints?: number;
  finished?: boolean;
  /**
   * Null, a missing value and 0 all count as not yet rated.
   */
  rating?: number | null;
  isSavedOffline?: boolean;
  isGridCell?: boolean;
}

/**
 * The plural starts at two: 1 gives the text for `LESSON`, 2 the one for `LESSONS`.
 * `renderLessons` calls this only for counts above zero.
 */
export const lessonsText = (count: number): string => `${count} ${translateKey(count > 1 ? 'LESSONS' : 'LESSON')}`;

/**
 * Title and description are each cut after one line. `all: unset` also takes the browser's focus
 * ring from the rating button, which is why `.rate:focus-visible` draws its own.
 */
export const courseCardStyles = css`
  :host {
    display: block;
    min-width: 0;
  }
  .picture {
    display: grid;
    place-items: center;
    position: relative;
    flex: none;
    border-radius: var(--border-radius-08);
    background: var(--sunken);
    overflow: hidden;
  }
  .picture zux-img {
    width: 100%;
    height: 100%;
  }
  .lock {
    position: absolute;
    inset: 0;
    display: grid;
    place-items: center;
  }
  .content {
    display: flex;
    flex: 1;
    flex-direction: column;
    gap: var(--spacing-04);
    min-width: 0;
  }
  .title {
    color: var(--ink);
    font-size: var(--font-size-16);
    font-weight: var(--font-weight-700);
    line-height: 1.3;
  }
  .title,
  .description {
    display: -webkit-box;
    overflow: hidden;
    overflow-wrap: anywhere;
    -webkit-box-orient: vertical;
    -webkit-line-clamp: 1;
  }
  .description {
    color: var(--ink-soft);
    font-size: var(--font-size-14);
    line-height: 1.4;
  }
  .facts {
    display: flex;
    flex-wrap: wrap;
    align-items: center;
    gap: var(--spacing-04) var(--spacing-12-deprecated);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    font-variant-numeric: tabular-nums;
  }
  .fact {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    white-space: nowrap;
  }
  .date {
    margin-inline-start: auto;
    color: ${legible('var(--app-color)')};
  }
  .date.late {
    color: var(--danger-ink);
    font-weight: var(--font-weight-700);
  }
  .marks {
    display: inline-flex;
    gap: var(--spacing-04);
    margin-inline-start: auto;
  }
  .rate {
    all: unset;
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    align-self: start;
    min-height: 2.5rem;
    color: ${legible('var(--app-color)')};
    font-size: var(--font-size-14);
    font-weight: var(--font-weight-700);
    cursor: pointer;
  }
  .rate:focus-visible {
    outline: 2px solid var(--accent);
  }
`;

/**
 * Supplies the parts of a course card but no `render` of its own, so a subclass arranges them.
 * Apart from the picture, each part returns `nothing` when it has nothing to show and can be
 * placed without a check. The getters read `entry` afresh each time, so they stay right when a
 * card is given another record.
 */
export abstract class CourseCard extends ZuxCard<CourseRecord> {
  /**
   * Within this class it only holds back the bookmark in `renderMarks`.
   */
  @property({ type: Boolean }) hideLessonsCount = false;
  @property({ type: Boolean }) profileSummary = false;
  /** Whether the dialog for ratings exists. */
  @state() private canRate = false;

  /**
   * Stops a click on a locked card at the host, before listeners on its ancestors hear it. The
   * lock is checked at the time of the click, so a card that gets a new entry needs no new
   * listener.
   */
  private readonly holdClick = (event: Event): void => {
    if (this.isLocked) event.stopPropagation();
  };

  override connectedCallback(): void {
    super.connectedCallback();
    // The browser ignores a second registration of the same function, so connecting the card again
    // adds no duplicate. This depends on `holdClick` being one fixed function per card.
    this.addEventListener('click', this.holdClick);
  }

  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    // The question is asked only when a rating is due. A positive answer changes the state and
    // redraws the card with the button; a negative one changes nothing, so the next update asks
    // again.
    if (this.waitsForRating && !this.canRate) void hasElement('zux-rating').then((isThere) => (this.canRate = isThere));
  }

  protected get plan(): PlanRecord {
    // A learner's course carries its plan, while an offered plan is the entry itself. The empty
    // object lets the other getters work before any entry is set.
    return this.entry?.plan ?? this.entry ?? {};
  }

  protected get isLocked(): boolean {
    // `forceUnlocked` overrides the lock everywhere at once, because the picture and the click
    // handler both go through this getter.
    return this.entry?.isLocked === true && !this.entry.forceUnlocked;
  }

  protected get lessonsCount(): number {
    return this.plan.missiondescriptionsRef?.length ?? 0;
  }

  private get finishedCount(): number {
    return this.entry?.finishedLessonsCount ?? 0;
  }

  protected get isFinished(): boolean {
    // Either the flag or the count is enough. Without the check for lessons, a course with none
    // would count as finished, since 0 >= 0.
    return this.entry?.finished === true || (this.lessonsCount > 0 && this.finishedCount >= this.lessonsCount);
  }

  /** Only the learner himself rates his course. */
  private get waitsForRating(): boolean {
    const isOwn = this.entry?.ownerRef === readSession<{ userId?: string }>()?.userId;
    // The plan must allow ratings explicitly: a missing `isRatingEnabled` counts as no.
    return isOwn && this.isFinished && this.plan.isRatingEnabled === true && !this.entry?.rating;
  }

  /**
   * While this is true, points, lessons and description are left out.
   */
  protected hasSelectedContent = (): boolean => this.has('selected-content');

  private get pointsText(): string {
    const available = this.plan.availablePoints ?? 0;
    // An empty text makes `renderPoints` leave out the star as well.
    if (!(available > 0) || this.hasSelectedContent()) return '';
    // With 80 points available, 29.5 earned gives '30/80'. With no lesson finished and nothing
    // earned, it is just '80'. Once a lesson is finished, '0/80' is possible.
    const earned = Math.round(this.entry?.earnedPoints ?? 0);
    // A quiz brings points even when it was not passed.
    return this.finishedCount >= 1 || earned > 0 ? `${earned}/${available}` : String(available);
  }

  protected renderPicture() {
    // Without a picture, an open course shows the courses icon. A locked one shows only the lock,
    // which would otherwise lie on top of that icon.
    const picture = pictureOf(this.plan.background);
    const isInstant = this.entry?.isGridCell ?? false;
    return html`
      <div class="picture">
        ${
          picture
            ? html`
                <zux-img type="background" .src=${picture} ?disabled=${this.isLocked} ?instant=${isInstant}></zux-img>
              `
            : this.isLocked
              ? nothing
              : html`
                  <zux-icon name="courses" size="large" color="stable"></zux-icon>
                `
        }
        ${
          this.isLocked
            ? html`
                <span class="lock" role="img" aria-label=${translateKey('LOCKED')}>
                  <zux-tag icon="lock" iconOnlyColor="light-to-dark" color="stable" size="small"></zux-tag>
                </span>
              `
            : nothing
        }
      </div>
    `;
  }

  protected renderTitle() {
    const title = translateStoredText(this.plan.title ?? '');
    return title
      ? html`
          <div class="title" dir="auto">${title}</div>
        `
      : nothing;
  }

  protected renderDescription() {
    const description = translateStoredText(this.plan.description ?? '');
    // The text is translated before the check, so a description that comes out empty leaves no
    // empty element behind.
    return description && !this.has('autocomplete-selection-mode') && !this.hasSelectedContent()
      ? html`
          <div class="description" dir="auto">${description}</div>
        `
      : nothing;
  }

  protected renderPoints() {
    const { pointsText } = this;
    return pointsText
      ? html`
          <span class="fact points">
            <zux-icon name="star" size="small" color="energized"></zux-icon>
            ${pointsText}
          </span>
        `
      : nothing;
  }

  protected renderLessons() {
    return this.lessonsCount > 0 && !this.hasSelectedContent()
      ? html`
          <span class="fact lessons">
            <zux-icon name="todo-quelm" size="small" color="stable"></zux-icon>
            ${lessonsText(this.lessonsCount)}
          </span>
        `
      : nothing;
  }

  /** The date on which the course opens, or until which it can be taken. */
  protected renderDate() {
    // A finished course drops its start date, so a limit counted from the assignment no longer
    // applies and the course is not shown as late.
    const start = this.isFinished ? null : this.entry?.assignmentDate;
    // With `availableAfter` 4 and an assignment one day ago, the course opens in three days.
    const opening = courseAvailableFromDate(this.plan, start);
    const isAhead = isDateAfter(opening, new Date());
    // The opening comes first while it lies ahead; after that the last day counts. With 7 days
    // available from an assignment two days ago, five days remain.
    const date = isAhead ? opening : lessonAvailableUntil(this.plan, start);
    if (!date) return nothing;
    // An opening date is never late, so only a last day that has passed turns the text and the
    // icon to the danger colour.
    const isLate = !isAhead && isDateBefore(date, new Date());
    const when = relativeTimeFromNow(date);
    const text = isAhead ? `${translateKey('COURSEOPENS')} ${when}` : isLate ? dueTag(date).innerHTML : when;
    return html`
      <span class="fact date ${isLate ? 'late' : ''}" title=${isAhead ? nothing : translateKey('DUEDATE')}>
        <zux-icon name="alarm" size="small" color=${isLate ? 'danger' : 'app-color'}></zux-icon>
        ${text}
      </span>
    `;
  }

  protected renderMarks() {
    // Here this means that the learner chose the course, noted on either the course or its plan.
    // It says nothing about whose course it is, unlike the variable of the same name in
    // `waitsForRating`.
    const isOwn = Boolean(this.entry?.isSelfAssigned || this.plan.isSelfAssigned);
    const mark = (isThere: boolean, icon: string, key: string) =>
      isThere
        ? html`
            <span role="img" aria-label=${translateKey(key)}>
              <zux-icon name=${icon} size="small" color="app-color"></zux-icon>
            </span>
          `
        : nothing;
    const isBookmarked = isOwn && !this.hideLessonsCount && this.has('show-bookmark');
    const isKept = this.entry?.isSavedOffline === true;
    // The wrapper is drawn if at least one mark applies, and each mark then decides for itself
    // whether it appears.
    return isBookmarked || isKept
      ? html`
          <span class="marks">${mark(isBookmarked, 'bookmark', 'COURSECHOSEN')} ${mark(isKept, 'offline', 'COURSEKEPT')}</span>
        `
      : nothing;
  }

  /** Shown only while the course is under way; a plan has no progress. */
  protected renderProgress() {
    // Reads `entry.plan` directly instead of the `plan` getter, whose fallback would give an
    // offered plan a total of lessons, too.
    const total = this.entry?.plan?.missiondescriptionsRef?.length ?? 0;
    // 3 of 8 lessons give 37.5. A total of zero is caught first to avoid dividing by it; 0 and
    // anything from 100 up draw no bar.
    const progress = total ? (100 * this.finishedCount) / total : 0;
    return progress > 0 && progress < 100
      ? html`
          <zux-progress-bar
            .progressValue=${progress}
            .percentProgressColorScheme=${false}
            .animated=${false}
            hideProgressValue
          ></zux-progress-bar>
        `
      : nothing;
  }

  protected renderRating() {
    const rate = (event: Event): void => {
      // Keeps the click on the button from also counting as a click on the card.
      event.stopPropagation();
      void showCourseRatingDialog(this.entry?._id ?? '');
    };
    // Both are needed: the rating has to be due, and the element for the dialog has to be
    // available.
    return this.waitsForRating && this.canRate
      ? html`
          <button class="rate" @click=${rate}>
            ${translateKey('RATEYOURCOURSE')}
            <zux-icon name="right-circle" size="small" color="app-color"></zux-icon>
          </button>
        `
      : nothing;
  }

  protected get isWeb(): boolean {
    return isWebHost(this);
  }
}
