import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import '@design-system/foundation/components/zux-icon';
import { standardLanguageTag } from '@helpers/locales';
import { translateKey } from '@helpers/texts';

/** The menu of languages; nothing when there is only one. */
export function renderLanguages(languages: readonly string[], current: string, choose: (code: string) => unknown) {
  if (languages.length < 2) return nothing;
  // When the texts of a chosen language can't be loaded, the menu returns to the present one.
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

/** Written here, as finding them with the browser's functions takes a quarter of a second on a simple phone. */
const NAMES: Record<string, string> = { en: 'English', us: 'American English', ca: 'Canadian English', fr: 'Français' };

/** The name of a language in that language. */
export function nameOfLanguage(code: string): string {
  if (code === 'key') return code;
  if (Object.hasOwn(NAMES, code)) return NAMES[code];
  const tag = standardLanguageTag(code);
  const name = new Intl.DisplayNames(tag, { type: 'language' }).of(tag) ?? code;
  return name.charAt(0).toLocaleUpperCase(tag) + name.slice(1);
}
