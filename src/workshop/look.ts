/** Sets theme, text size, direction and language of a frame by its address: `&dark`, `&big`, `&rtl`, `&language=fr`. */
import { registerElements } from '@design-system/element-registry';
import { startLoadingAhead } from '@helpers/load-ahead';
import { setCurrentLanguage, setTranslations } from '@helpers/texts';
import { elements } from '../../.generated/elements';

export async function prepareLook(asked: URLSearchParams): Promise<void> {
  // Makes "./assets/" lead to the root of the server, as in the client.
  document.head.insertAdjacentHTML('afterbegin', '<base href="/">');
  registerElements(elements);
  startLoadingAhead();
  const root = document.documentElement;
  root.classList.toggle('dark-theme', asked.has('dark'));
  root.classList.toggle('big-fonts', asked.has('big'));
  root.dir = asked.has('rtl') ? 'rtl' : 'ltr';
  const language = asked.get('language') ?? 'en';
  setCurrentLanguage(language);
  setTranslations(await (await fetch(`/assets/i18n/${language}.json`)).json());
}
