import type { TranslateService } from '@core/services/translate.service';
import { escapeMarkup } from '@design-system/foundation/helpers/markup';

/** Why the backend refused a password, as markup: its message, or one line for each rule that the password breaks. */
export function failureText(failure: unknown, translate: TranslateService, fallback: string): string {
  const { message } = (failure as { error?: { error?: { message?: unknown } } } | null)?.error?.error ?? {};
  const reasons = (message as { password?: unknown } | undefined)?.password ?? message ?? fallback;
  return [reasons]
    .flat()
    .map((reason) => escapeMarkup(translate.polyglot(String(reason))))
    .join('<br/>');
}
