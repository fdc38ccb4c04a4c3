import type { TranslateService } from '@core/services/translate.service';
import { escapeMarkup } from '@helpers/markup';
import { serverErrorOf, textOf } from '../utils/outcome.flows';

/**
 * Why the backend refused something, as markup: the time to wait, its message, or one line for each rule that a password
 * breaks.
 */
export function failureText(failure: unknown, translate: TranslateService, fallback: string): string {
  const { seconds, message } = serverErrorOf(failure);
  const later = seconds && textOf({ seconds }, translate);
  const reasons = later || ((message as { password?: unknown } | undefined)?.password ?? message ?? fallback);
  return [reasons]
    .flat()
    .map((reason) => escapeMarkup(translate.polyglot(String(reason))))
    .join('<br/>');
}
