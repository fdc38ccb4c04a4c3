/** The state of a mission as tags and colours. */
import type { TagElement } from '../../widgets/render-tag';
import { asTyped } from '../../widgets/render-tag';
import { themeColorValue } from '@helpers/colors';
import { type DateInput, dateDifference, formatDate } from '@helpers/dates';
import { readSession } from '@helpers/host-bridge';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { dueTag } from './due-tag';
import { iconTag, stateTag } from './tag-parts';

/**
 * DateInput leaves out null, which stored records may hold, so the date fields below widen it.
 */
type MaybeDate = DateInput | null;

interface Scoring {
  title?: string;
  isActive?: boolean | null;
  isPercentage?: boolean | null;
  showInCard?: boolean | null;
}

interface WorkflowStep {
  _id?: string;
  title?: string;
  color?: string;
}

/**
 * Nearly every field may be missing or null, so the functions below test values before they use
 * them. Code that reads a new field has to do the same.
 */
export interface MissionState {
  _id?: string;
  type?: string | null;
  status?: string | null;
  /**
   * Has three meanings: true is accepted, false is turned down, and null or missing is not judged
   * yet. A plain truthiness test would mix up the last two.
   */
  validated?: boolean | null;
  finishedDate?: MaybeDate;
  validFrom?: MaybeDate;
  duedate?: MaybeDate;
  _ect?: MaybeDate;
  needsRebooking?: boolean | null;
  isAssigned?: boolean | null;
  creatorRef?: string | null;
  progress?: { value?: number | null } | null;
  hasWorkflow?: boolean | null;
  workflowState?: { stepId?: string | null } | null;
  workflowHistory?: { state?: string | null }[] | null;
  description?: {
    uniqueKeyPrefix?: string | null;
    workflow?: { steps?: WorkflowStep[] | null } | null;
    scoring?: Scoring[] | null;
  } | null;
  score?: { value?: number | null } | null;
  /**
   * Keyed by the title of a scoring as it is stored, before translation.
   */
  extraScores?: Record<string, { value?: number | null } | null> | null;
  uniqueKeySuffix?: string | number | null;
  republishCount?: number | null;
  autoRenew?: boolean | null;
  autoRenewOnBooking?: boolean | null;
  vip?: boolean | null;
  priority?: number | null;
}

/** Tags for the reference, priority, VIP, dates, state and workflow step, in this order. Cards of a board have none. */
export function getMissionStatusTags(
  mission: MissionState | null | undefined,
  withUniqueKey = false,
  withVipText = false,
): TagElement[] {
  // Leaves before any tag is made, so a board with vip and a priority of 2 still gives an empty
  // list.
  if (!mission || mission.type === 'kanban') return [];
  const uniqueKey = withUniqueKey && getMissionUniqueKey(mission);
  const { priority, vip, republishCount, autoRenew, autoRenewOnBooking } = mission;
  // Each condition leaves either a tag or a falsy value, and the filter at the end drops the falsy
  // ones. Number() makes a missing priority NaN and a null one 0, and neither is above 0. The
  // array order is the display order, so a new tag belongs at its place here.
  return [
    uniqueKey && { innerHTML: asTyped(uniqueKey), color: 'stable-to-stable-20', isSign: true },
    Number(priority) > 0 && { innerHTML: `P${priority}`, color: 'stable-to-stable-20', isSign: true },
    vip && { ...iconTag('star', 'energized-to-energized-20', withVipText ? translateKey('ZUVEXAVIP') : undefined), isSign: true },
    ...dateTags(mission),
    statusTag(mission),
    Number(republishCount) > 0 && !autoRenew && !autoRenewOnBooking && stateTag('REPUBLISHED', 'royal-to-royal-20'),
    getWorkflowStatusTag(mission),
  ].filter((tag): tag is TagElement => Boolean(tag));
}

/**
 * An archived mission shows no date, and a finished one shows at most its finishing date, even
 * when duedate is set. Otherwise the start comes before the due date, and either may be absent.
 */
function dateTags({ status, finishedDate, validFrom, _ect, duedate }: MissionState): TagElement[] {
  if (status === 'archived') return [];
  if (status === 'finished') return finishedDate ? [dateTag(finishedDate)] : [];
  // validFrom wins, and _ect stands in only when validFrom is missing.
  const start = validFrom || _ect;
  return [...(start ? [dateTag(start)] : []), ...(duedate ? [dueTag(duedate)] : [])];
}

const dateTag = (date: DateInput): TagElement => ({
  innerHTML: formatDate(date, 'L LT'),
  color: 'stable-light-to-light-10',
  isDate: true,
});

/**
 * The Boolean check matters: without it, a mission with no creatorRef would equal a session with
 * no userId, as undefined === undefined is true.
 */
const isOwn = ({ creatorRef }: MissionState): boolean =>
  Boolean(creatorRef) && creatorRef === readSession<{ userId?: string }>()?.userId;

/**
 * Gives at most one tag, and the first match wins. Visits are answered before status is looked at,
 * so an archived visit with validated true says APPROVED and not PAUSEDMISSION. A finished
 * mission, or one whose status is not in the switch, goes on to the checks below it.
 */
function statusTag(mission: MissionState): TagElement | undefined {
  const { type, status, hasWorkflow } = mission;
  if (type === 'visit') return getMissionValidationTag(mission);
  switch (status) {
    case 'archived':
      return stateTag('PAUSEDMISSION', 'dark-to-light', 'dark');
    case 'scheduled':
      return stateTag('SCHEDULED', 'warning-to-warning-20', 'warning');
    case 'pending':
      return stateTag('PENDINGOFFLINE', 'energized-to-energized-20');
    case 'booked':
      if (mission.needsRebooking) return stateTag('ZUVEXAREVIEW', 'royal-to-royal-20', 'royal');
      // Both conditions are needed: an assigned mission that somebody else created shows BOOKED.
      if (mission.isAssigned && isOwn(mission)) return stateTag('ASSIGNED', 'warning-to-warning-20', 'info');
      return stateTag('BOOKED', 'info-to-info-20', 'info');
    case 'draft':
      return stateTag('DRAFT', 'dark-to-light-20');
  }
  // With a workflow, getWorkflowStatusTag tells how the mission ended, so a second verdict is held
  // back here.
  if (status === 'finished' && !hasWorkflow) return getMissionValidationTag(mission);
  if (type === 'service' && !hasWorkflow && mission._id?.startsWith('offline_') && isOwn(mission)) {
    return stateTag('PENDINGOFFLINE', 'energized-to-energized-20');
  }
  if (type === 'todo' && Number(mission.progress?.value) > 0) return stateTag('BOOKED', 'info-to-info-20', 'info');
  // The null test has to stay, because null <= 1 is true in JavaScript and a mission of unknown
  // age would be called new. Missions with a workflow are left out, as getWorkflowStatusTag has
  // its own tag for new ones.
  const age = dateDifference(new Date(), mission._ect, 'day');
  return !hasWorkflow && age !== null && age <= 1 ? stateTag('ZUVEXANEW', 'accent-to-accent-20', 'app-color') : undefined;
}

/**
 * Compares with true and false exactly, so null and undefined both end in the last line. Visits
 * get their own words for the same three outcomes.
 */
export function getMissionValidationTag({ type, validated }: MissionState): TagElement {
  const isVisit = type === 'visit';
  if (validated === true) return stateTag(isVisit ? 'APPROVED' : 'VALIDATED', 'success-to-success-20');
  if (validated === false) return stateTag(isVisit ? 'DECLINED' : 'REJECTED', 'danger-to-danger-20');
  return stateTag(isVisit ? 'SCHEDULED' : 'PENDINGVALIDATION', 'stable-to-stable-20', 'warning');
}

/** The step that a mission with a workflow has reached, or how it ended. */
export function getWorkflowStatusTag(mission: MissionState): TagElement | undefined {
  const { hasWorkflow, workflowState, workflowHistory, description, status } = mission;
  if (!hasWorkflow) return undefined;
  const steps = description?.workflow?.steps;
  // Needs both a current step and a list of steps; if either is missing, the status below decides.
  if (workflowState?.stepId && steps?.length) {
    const step = steps.find(({ _id }) => _id === workflowState.stepId);
    // A step id that the workflow no longer lists gives no tag at all, instead of falling through
    // to ZUVEXANEW.
    if (!step) return undefined;
    return {
      innerHTML: step._id === 'start' ? translateKey('SENTBACK') : asTyped(translateStoredText(step.title ?? '')),
      color: status === 'booked' ? 'info-to-info-20' : 'accent-to-accent-20',
      customColor: step.color,
    };
  }
  if (status !== 'finished') return stateTag('ZUVEXANEW', 'accent-to-accent-20', 'app-color');
  // Only the last entry of the history decides. A missing or empty history counts as FINISHED.
  return workflowHistory?.at(-1)?.state === 'rejected'
    ? stateTag('REJECTED', 'danger-to-danger-20')
    : stateTag('FINISHED', 'app-color-to-app-color-20');
}

/** The scores that the campaign wants on its cards, the main one first. */
export function getScoreWords({ status, description, score, extraScores }: MissionState): string {
  // Any status but finished leaves the list empty, and the result is then an empty string.
  const scorings = status === 'finished' ? (description?.scoring ?? []) : [];
  // The first active scoring is the main one; if none is active, the first in the list takes its
  // place.
  const main = scorings.find(({ isActive }) => isActive) ?? scorings[0];
  // Compares the objects themselves, so the main scoring is not repeated even if it has
  // showInCard.
  const others = scorings.filter((scoring) => scoring !== main && scoring.showInCard);
  // The main score appears only in company: with no other scoring to show, the text stays empty.
  if (!others.length) return '';
  return [main, ...others]
    .flatMap((scoring) => {
      const { title = '', isPercentage } = scoring;
      // The main value lies in score, the others in extraScores under their title. With a score of
      // 86.4 and isPercentage, the scoring Quality becomes "Quality 86 %".
      const value = (scoring === main ? score : extraScores?.[title])?.value;
      // Tests the type and not the truthiness, so a score of 0 is shown while a missing one drops
      // out.
      if (typeof value !== 'number') return [];
      return `${translateStoredText(title)} ${Math.round(value)}${isPercentage ? ' %' : ''}`;
    })
    .join(' · ');
}

/** How many steps of its workflow a mission has behind it, in percent; the last step never counts. */
export function getWorkflowProgress(mission: MissionState | null | undefined): { value: number } {
  const stepId = mission?.hasWorkflow && mission.workflowState?.stepId;
  const steps = mission?.description?.workflow?.steps ?? [];
  const position = stepId ? steps.findIndex(({ _id }) => _id === stepId) : -1;
  // Position 0 is the first step and -1 an unknown or missing one; both give 0, which also avoids
  // dividing by an empty list. The third of four steps has position 2 and gives 2 / 4 * 100 = 50,
  // and the last gives 75.
  return { value: position > 0 ? (position / steps.length) * 100 : 0 };
}

/** The value of the colour in which maps and calendars show a mission. */
export function getMissionStatusColor(mission: MissionState): string | undefined {
  const name = statusColorName(mission);
  return name && themeColorValue(name);
}

/**
 * Follows the order of statusTag: visits first, then needsRebooking before the user's own assigned
 * missions. Statuses without a case, such as archived and scheduled, have no colour, and callers
 * must expect undefined.
 */
function statusColorName(mission: MissionState): string | undefined {
  const { type, status, validated } = mission;
  const judged = validated === true ? 'app-color' : validated === false ? 'danger' : 'stable';
  if (type === 'visit') return judged;
  switch (status) {
    case 'pending':
      return 'stable-light-to-light-10';
    case 'booked':
      if (mission.needsRebooking) return 'royal';
      return mission.isAssigned && isOwn(mission) ? 'warning' : 'info';
    case 'finished':
      return judged;
    case 'draft':
      return 'dark';
    default:
      return undefined;
  }
}

/** For any record that somebody validates. */
export function getValidationTag({ validated }: { validated?: boolean | null }): TagElement {
  if (validated === true) return stateTag('VALIDATED', 'success-to-success-20');
  if (validated === false) return stateTag('REJECTED', 'danger-to-danger-20');
  return stateTag('PENDING', 'stable-to-stable-20', 'warning');
}

/** The number by which people know a mission: the campaign's prefix and the mission's own suffix. */
export function getMissionUniqueKey(mission: Pick<MissionState, 'description' | 'uniqueKeySuffix'> | null | undefined): string {
  const prefix = mission?.description?.uniqueKeyPrefix;
  // Both parts are needed, or the key is empty; a numeric suffix of 0 counts as missing. The
  // prefix WIN and the suffix 7 give "WIN-7".
  return prefix && mission.uniqueKeySuffix ? `${prefix}-${mission.uniqueKeySuffix}` : '';
}

/** `text` is a text key. */
export function getFinishedValidationBadge({ status, validated }: MissionState) {
  // A mission without a value has not been validated or rejected yet.
  if (status !== 'finished' || typeof validated !== 'boolean') return null;
  const [icon, color, text] = validated ? ['check', 'app-color', 'APPROVED'] : ['rejected', 'danger', 'REJECTED'];
  return { icon, style: color, iconColor: color, text };
}

/**
 * The lower bounds belong to the better colour: 19 is danger, 20 and 79 are warning, and 80 is
 * success.
 */
export const getProgressColor = (progress: number): string => (progress < 20 ? 'danger' : progress < 80 ? 'warning' : 'success');
