/** The main page of the workshop: the list of elements, the switches, and the chosen element in both layouts. */
import { html, render } from 'lit';
import { examples } from '../../.generated/examples';

const SWITCHES = { dark: 'Dark', big: 'Big fonts', rtl: 'Right to left' };
const DEVICES = { web: 'Desktop', phone: 'Phone' };
const names = Object.keys(examples);

let languages: string[] = [];
/** The settings for the frames. They are part of the page's address, so that a reload keeps them. */
let asked = new URLSearchParams();

export async function showPage(): Promise<void> {
  document.body.className = 'workshop';
  languages = await (await fetch('/assets/i18n/language-list.json')).json();
  addEventListener('hashchange', draw);
  draw();
}

function draw(): void {
  asked = new URLSearchParams(location.hash.slice(1));
  if (!asked.has('element') && !asked.has('page')) asked.set('element', names[0] ?? '');
  render(page(), document.body);
}

/** The address with one setting changed; null removes the setting. */
function withWish(name: string, value: string | null): string {
  const wishes = new URLSearchParams(asked);
  if (name === 'element') wishes.delete('page');
  if (value === null) wishes.delete(name);
  else wishes.set(name, value);
  return `#${wishes}`;
}

const link = (name: string, value: string | null, label: string, active: boolean) => html`
  <a href=${withWish(name, value)} aria-current=${active}>${label}</a>
`;

const page = () => html`
  <nav>
    <a href="?page=model-queries">Queries</a>
    <a href="?page=forms">Forms</a>
    <a href="#page=rows" aria-current=${asked.get('page') === 'rows'}>Rows</a>
    ${names.map((name) => link('element', name, name, asked.get('element') === name))}
  </nav>
  <header>
    ${Object.entries(SWITCHES).map(([name, label]) => link(name, asked.has(name) ? null : '1', label, asked.has(name)))}
    ${languages.map((language) => link('language', language, language, (asked.get('language') ?? 'en') === language))}
  </header>
  <main>
    ${Object.entries(DEVICES).map(
      ([device, title]) => html`
        <iframe class=${device} title=${title} src=${`?${asked}&device=${device}`}></iframe>
      `,
    )}
  </main>
`;
