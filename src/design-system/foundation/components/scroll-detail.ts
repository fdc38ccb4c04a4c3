/** What a scroll area reports of a gesture. The same object is used for all events: copy what you want to keep. */
export interface ScrollDetail {
  positions: unknown[];
  type: 'scroll';
  event?: Event;
  data?: unknown;
  isScrolling: boolean;
  scrollTop: number;
  scrollLeft: number;
  startX: number;
  startY: number;
  startTimeStamp: number;
  currentX: number;
  currentY: number;
  /** In pixels per millisecond. */
  velocityX: number;
  velocityY: number;
  deltaX: number;
  deltaY: number;
  timeStamp: number;
}

/** How many pixels a gesture has to go down before the tab bar hides, and up before it comes back. */
const HIDE_AFTER = 75;
const SHOW_AFTER = -5;

export const createScrollDetail = (): ScrollDetail => ({
  positions: [],
  type: 'scroll',
  isScrolling: true,
  scrollTop: 0,
  scrollLeft: 0,
  startX: 0,
  startY: 0,
  startTimeStamp: 0,
  currentX: 0,
  currentY: 0,
  velocityX: 0,
  velocityY: 0,
  deltaX: 0,
  deltaY: 0,
  timeStamp: 0,
});

export function updateScrollDetail(detail: ScrollDetail, left: number, top: number, now: number, isStart: boolean): void {
  const { currentX, currentY, timeStamp } = detail;
  if (isStart) {
    Object.assign(detail, { startTimeStamp: now, startX: left, startY: top, velocityX: 0, velocityY: 0 });
  }
  detail.timeStamp = now;
  detail.currentX = detail.scrollLeft = left;
  detail.currentY = detail.scrollTop = top;
  detail.deltaX = left - detail.startX;
  detail.deltaY = top - detail.startY;
  const elapsed = now - timeStamp;
  if (elapsed > 0 && elapsed < 100) {
    detail.velocityX = ((left - currentX) / elapsed) * 0.7 + detail.velocityX * 0.3;
    detail.velocityY = ((top - currentY) / elapsed) * 0.7 + detail.velocityY * 0.3;
  }
}

/** Whether a movement hides the tab bar (true) or shows it (false); undefined when it stays as it is. */
export function tabbarChange(deltaY: number, lastDeltaY: number, isAtEnd: boolean): boolean | undefined {
  if (isAtEnd) return false;
  if (lastDeltaY <= HIDE_AFTER && deltaY > HIDE_AFTER) return true;
  const turnsUp = lastDeltaY >= SHOW_AFTER && deltaY < SHOW_AFTER;
  return turnsUp || (lastDeltaY > deltaY && deltaY < 0) ? false : undefined;
}
