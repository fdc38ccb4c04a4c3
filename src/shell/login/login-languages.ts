import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import '@design-system/foundation/components/zux-icon';
import { standardLanguageTag } from '@design-system/foundation/helpers/locales';
import { translateKey } from '@design-system/foundation/helpers/texts';

/** The choice of the language, by the codes of the client's languages. Nothing where there is no choice. */
export function renderLanguages(languages: readonly string[], current: string, choose: (code: string) => unknown) {
  if (languages.length < 2) return nothing;
  // When its texts cannot be had, the chosen language gives way to the current one again.
  return html`
    <label class="languages">
      <zux-icon name="language" size="small"></zux-icon>
      <span aria-hidden="true">${nameOfLanguage(current)}</span>
      <select
        aria-label=${translateKey('LANGUAGE')}
        .value=${live(current)}
        @change=${({ target }: Event) => choose((target as HTMLSelectElement).value)}
      >
        ${languages.map(
          (code) => html`
            <option value=${code} ?selected=${code === current}>${nameOfLanguage(code)}</option>
          `,
        )}
      </select>
    </label>
  `;
}

/** The browser's own names take a simple phone a quarter of a second, while somebody waits for the login. */
const NAMES: Record<string, string> = { en: 'English', us: 'American English', ca: 'Canadian English', fr: 'Français' };

/** As its own speakers call it. */
export function nameOfLanguage(code: string): string {
  if (code === 'key') return code;
  if (Object.hasOwn(NAMES, code)) return NAMES[code];
  const tag = standardLanguageTag(code);
  const name = new Intl.DisplayNames(tag, { type: 'language' }).of(tag) ?? code;
  return name.charAt(0).toLocaleUpperCase(tag) + name.slice(1);
}
