/** Rows of stores, and of visits there. */
import { type DateInput, formatDate, formatPeriod } from '@helpers/dates';
import { formatDistanceKm, formatNumber, unitOfChange } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { type TagElement, asTyped } from '../../widgets/render-tag';
import type { CardEntry, CardUser, LocationKpiValue } from '../card-entry';
import { getMissionValidationTag, type MissionState } from '../tags/mission-tags';
import { type MaybeText, fallbackText, pictureOf, textOf } from './record-parts';

interface Store {
  title?: MaybeText;
  address?: MaybeText;
  imageData?: MaybeText;
  type?: { name?: MaybeText } | null;
  /**
   * Passed on only if it is an array; its items are not checked.
   */
  kpiData?: unknown;
  /** The figure by which the list of stores is sorted. */
  figure?: LocationKpiValue | null;
  /** Who has visited the store. */
  users?: unknown;
  vip?: boolean | null;
  distance?: unknown;
  /** When the user was last in the store. */
  lastVisit?: DateInput | null;
  /** How many missions the user can do in the store. */
  availableMissions?: number | null;
}

/**
 * Tags come in a fixed order: the figure, the missions to do, then the type of store. Each is left
 * out when empty, and a count of 0 missions gives no tag.
 */
export function storeEntry(store: Store): CardEntry {
  const type = textOf(store.type?.name);
  const { lastVisit, availableMissions: total } = store;
  return {
    heading: fallbackText(store),
    place: textOf(store.address),
    imgSrc: pictureOf(store.imageData),
    icon: 'store',
    avatarFrame: 'square',
    subheadings: lastVisit ? [translateKey('VISITEDON', { date: formatDate(lastVisit, 'L') })] : undefined,
    usersInline: Array.isArray(store.users) ? (store.users as CardUser[]) : undefined,
    tagElements: [
      ...(store.figure ? figureTags(store.figure) : []),
      ...(total ? [{ innerHTML: translateKey('MISSIONSTODO', { total }), color: 'app-color' }] : []),
      ...(type ? [{ innerHTML: asTyped(type), color: 'stable-to-stable-20' }] : []),
    ],
    kpiData: Array.isArray(store.kpiData) ? (store.kpiData as LocationKpiValue[]) : undefined,
    vip: Boolean(store.vip),
    distance: formatDistanceKm(store.distance),
  };
}

/** One tag with the figure's value and its change. */
function figureTags({ category, value, variation, extraSymbol = '' }: LocationKpiValue): TagElement[] {
  // A value of 0 still gets its tag; only a missing value, or one that is not a number, gives
  // none.
  if (typeof value !== 'number') return [];
  // The amount has no sign, because the sign is put before it on the next line. Trimming removes
  // the space left by an empty unit.
  const amount = `${formatNumber(Math.abs(variation ?? 0))} ${unitOfChange(category)}`.trim();
  // A variation of 0 counts as no change: no brackets and the neutral colour. With a value of 120,
  // a variation of -5 and the unit '%', the tag reads '120 (−5 %)' in 'danger'.
  const change = variation ? ` (${variation > 0 ? '+' : '−'}${amount})` : '';
  const color = !variation ? 'stable-to-stable-20' : variation > 0 ? 'success' : 'danger';
  // The value is trimmed before the change is added, so that an empty symbol does not leave two
  // spaces in front of the bracket.
  return [{ innerHTML: asTyped(`${formatNumber(value)} ${extraSymbol}`.trim() + change), color }];
}

type Visit = MissionState & { location?: Store | null; finishedDate?: DateInput | null; endTime?: DateInput | null };

/**
 * A visit is named after its store, and falls back to its own title or name. The validation tag
 * needs a real boolean: false is a verdict and is shown, while null or undefined means there is
 * none yet.
 */
export const visitEntry = (visit: Visit): CardEntry => ({
  heading: textOf(visit.location?.title) || fallbackText(visit),
  imgSrc: pictureOf(visit.location?.imageData),
  icon: 'store',
  avatarFrame: 'square',
  tagElements: [
    ...(visit.finishedDate ? [{ innerHTML: formatPeriod(visit.finishedDate, visit.endTime), isDate: true }] : []),
    ...(typeof visit.validated === 'boolean' ? [getMissionValidationTag(visit)] : []),
  ],
});
