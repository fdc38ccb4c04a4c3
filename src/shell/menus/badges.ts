/** Tells which pages have something new. */
import type { InAppBadges } from '@core/session/in-app-badges';

/** Pages whose badges have another name. */
const BADGE_OF_PAGE: Partial<Record<string, string>> = { chats: '_communicate' };
export const badgeOf = (page: string): string => BADGE_OF_PAGE[page] ?? page;

/** Whether there is something new on a page, or on the part of it that `subPage` names. */
export function hasNotifications(badges: InAppBadges, page: string, subPage?: string): boolean {
  const waiting = badges[badgeOf(page)];
  if (typeof waiting !== 'object') return waiting > 0;
  return (subPage ? [waiting[subPage]] : Object.values(waiting)).some((count) => count > 0);
}

/** The number on the app's icon: everything new together. */
export function countNotifications(badges: InAppBadges): number {
  const counts = Object.values(badges).flatMap((waiting) => (typeof waiting === 'object' ? Object.values(waiting) : waiting));
  return counts.reduce((sum, count) => sum + count, 0);
}
