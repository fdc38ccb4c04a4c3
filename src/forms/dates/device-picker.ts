/** Asks for a date or time with the device's own picker. */
import { nativeBridge } from '@core/platform/native-bridge';
import { is24HourClock } from '@helpers/clock';
import { themeColorValue } from '@helpers/colors';
import { type DateInput, isDateValue, parseDate } from '@helpers/dates';
import { isAndroidDevice } from '@helpers/device';
import { standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, translateKey } from '@helpers/texts';

export interface DeviceQuestion {
  mode: 'date' | 'time' | 'datetime';
  date?: unknown;
  minDate?: DateInput | null;
  maxDate?: DateInput | null;
  minuteInterval?: number;
  /** Whether the picker has a button for the present moment. */
  offersNow?: boolean;
}

export const hasDevicePicker = (): boolean => Boolean(nativeBridge().datePicker);

/** Milliseconds after which the picker may be opened again on Android: some devices never report that it was closed. */
const LONGEST_ANSWER = 1000;
let isAsking = false;

/** Opens the picker. Undefined when the user closes it without choosing, when it fails, or when it is open already. */
export async function askDevice(question: DeviceQuestion): Promise<Date | undefined> {
  const { datePicker } = nativeBridge();
  if (!datePicker || isAsking) return undefined;
  isAsking = true;
  if (isAndroidDevice()) setTimeout(() => (isAsking = false), LONGEST_ANSWER);
  const { mode, date, minDate, maxDate, minuteInterval = 1, offersNow = true } = question;
  try {
    return await datePicker.pick({
      mode,
      date: isDateValue(date) ? parseDate(date) : new Date(),
      minDate: parseDate(minDate) ?? undefined,
      maxDate: parseDate(maxDate) ?? undefined,
      minuteInterval,
      is24Hour: is24HourClock(),
      texts: {
        ok: translateKey('ZUVEXAOK'),
        cancel: translateKey('CANCEL'),
        today: translateKey('TODAY'),
        done: translateKey('ZUVEXADONE'),
        now: offersNow ? translateKey('NOW') : undefined,
      },
      colour: themeColorValue('app-color'),
      locale: standardLanguageTag(currentLanguageCode()),
    });
  } catch {
    return undefined;
  } finally {
    isAsking = false;
  }
}
