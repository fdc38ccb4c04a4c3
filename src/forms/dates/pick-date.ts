/** Asks for a date, a time or a range of days, with the device's own picker if there is one, else in a panel. */
import { startOfUnit, subtractFromDate } from '@helpers/dates';
import { normalizeInputValue } from '@design-system/foundation/fields/form-input-helpers';
import type { DateInput } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { computeContextMenuPosition, dismissTopModal, presentModal } from '@design-system/foundation/overlays/presenters';
import { askDevice, hasDevicePicker } from './device-picker';
import './zux-date-panel';
import type { DateType, PickedDate, ZuxDatePanel } from './zux-date-panel';

export interface DateQuestion {
  type: DateType;
  /** The present value in the form in which it is stored; for a range an array of both days. */
  value?: unknown;
  /** The date at which the picker opens when there is no value. */
  start?: Date;
  isRange?: boolean;
  isSchedule?: boolean;
  minDate?: DateInput | null;
  maxDate?: DateInput | null;
  /** The step between two times, in minutes. */
  step?: number;
  /** Whether dates are stored as moments in UTC, and not as local days and times. */
  useISOString?: boolean;
}

const MODES = { date: 'date', 'datetime-local': 'datetime', time: 'time' } as const;

/**
 * Opens the picker beside `anchor`, and resolves when it has closed. `picked` gets every choice, in the form in which it is
 * stored.
 */
export async function pickDate(anchor: HTMLElement, question: DateQuestion, picked: (value: unknown) => void): Promise<void> {
  const { type, useISOString = true } = question;
  if (hasDevicePicker() && !question.isRange) {
    const date = await askDevice({
      ...question,
      mode: MODES[type],
      date: question.value ?? question.start,
      minuteInterval: question.step,
      ...(question.isSchedule && { minDate: subtractFromDate(new Date(), 'day', 1), offersNow: false }),
    });
    // The device answers a day with the present time. Days are stored as they begin, so that readers elsewhere find the same day.
    if (date) picked(normalizeInputValue(type === 'date' ? startOfUnit(date, 'day') : date, type, useISOString));
    return;
  }
  const panel = Object.assign(document.createElement('zux-date-panel') as ZuxDatePanel, question);
  panel.addEventListener('datePicked', (event) => picked(stored((event as CustomEvent<PickedDate>).detail, type, useISOString)));
  panel.addEventListener('closePicker', () => void dismissTopModal(undefined, panel));
  const isWeb = isWebHost(anchor);
  const motion = isWeb ? 'fade' : 'slideY';
  const seconds = isWeb ? 0.15 : undefined;
  // prettier-ignore
  await presentModal(
    panel, isWeb ? placeBeside(anchor, panel) : sheetOf(panel), isWeb ? 'context-menu' : null, `${motion}EnterAnimation`,
    `${motion}LeaveAnimation`, !isWeb, false, null, undefined, false, false, seconds, seconds, false,
    () => void panel.setFocus(),
  );
}

/** The form in which a picked date is stored. Times are in that form already; the days of a range are stored without a time. */
function stored(picked: PickedDate, type: DateType, useISOString: boolean): unknown {
  if (typeof picked === 'string') return picked;
  if (Array.isArray(picked)) return picked.map((day) => normalizeInputValue(day, 'date'));
  return normalizeInputValue(picked, type, useISOString);
}

/** The width and heights of the panel, in rem. */
const WIDTH = 19;
const HEIGHTS: Record<DateType, number> = { date: 24, 'datetime-local': 34, time: 11 };
const pixels = (rem: number): number => rem * parseFloat(getComputedStyle(document.documentElement).fontSize);

/** The least distance to the edges of the window, in pixels. */
const GAP = 8;

/**
 * Places the panel above or below the field. Where there is too little room, it covers the field, so that the whole panel is
 * visible.
 */
function placeBeside(anchor: HTMLElement, panel: ZuxDatePanel): object {
  const { left, top, placement } = computeContextMenuPosition(anchor, 'below', panel, pixels(WIDTH));
  const [x] = panel.style.transform.match(/-?\d+%/) ?? ['0%'];
  // As a percentage of the panel's height, which is not known yet.
  const y = placement === 'above' ? `max(-100%, ${GAP - top}px)` : `min(0%, calc(100vh - 100% - ${top + GAP}px))`;
  const size = { width: `${WIDTH}rem`, maxHeight: `calc(100vh - ${2 * GAP}px)` };
  Object.assign(panel.style, { left: `${left}px`, top: `${top}px`, transform: `translate(${x}, ${y})`, ...size });
  return {};
}

/** On phones the panel is a sheet that comes up from below and is as high as its content. */
function sheetOf({ type, isSchedule, isRange }: ZuxDatePanel): object {
  const height = HEIGHTS[isSchedule ? 'datetime-local' : type] + (isRange ? 4 : 0);
  return { half: true, coeffHalf: Math.min(0.9, pixels(height) / window.innerHeight) };
}
