/** All forms of the demo data, to be filled in on the desktop and on the phone, in each way in which the client shows forms. */
import { html, render } from 'lit';
import type { FormDefinition } from '@models/form-definition/definition';
import { routes } from '@contract/routes';
import { type Session, call, loadSession, signInForm } from './backend';
import './forms.css';
import './workshop.css';

const SWITCHES = { dark: 'Dark', big: 'Big fonts', rtl: 'Right to left' };
const DEVICES = { web: 'Desktop', phone: 'Phone' };
/** The ways to show forms, which `form.page.ts` turns into settings. */
const WAYS = {
  fill: 'As it is filled in',
  recap: 'With a recap',
  back: 'With a way back',
  wizard: 'Wizard',
  quiz: 'Quiz',
  timed: 'Against time',
  tabs: 'Tabs',
  answered: 'A past answer',
};

let session: Session | null = null;
let problem = '';
let forms: FormDefinition[] = [];
/** The settings for the frames. They are part of the page's address, so that a reload keeps them. */
let asked = new URLSearchParams();

export async function showPage(): Promise<void> {
  document.documentElement.lang = 'en';
  addEventListener('hashchange', draw);
  session = await loadSession();
  await load();
}

async function load(): Promise<void> {
  if (session) {
    const query = { where: {}, fields: ['_id', 'title', 'type'], order: ['title ASC'], limit: 200 };
    forms = await call<FormDefinition[]>(
      routes.query.method,
      routes.query.path.replace(':collection', 'missiondescriptions'),
      query,
    );
  }
  draw();
}

function draw(): void {
  asked = new URLSearchParams(location.hash.slice(1));
  if (!asked.has('id')) asked.set('id', forms[0]?._id ?? '');
  if (!asked.has('way')) asked.set('way', 'fill');
  document.body.className = session ? 'workshop forms' : 'forms sign-in-page';
  render(session ? page() : signIn(), document.body);
}

const signIn = () =>
  signInForm('Forms', problem, (found, wrong) => {
    session = found;
    problem = wrong;
    void load();
  });

/** The address with one setting changed; null removes the setting. */
function withWish(name: string, value: string | null): string {
  const wishes = new URLSearchParams(asked);
  if (value === null) wishes.delete(name);
  else wishes.set(name, value);
  return `#${wishes}`;
}

const link = (name: string, value: string | null, label: string, active: boolean) => html`
  <a href=${withWish(name, value)} aria-current=${active}>${label}</a>
`;

const page = () => html`
  <nav>${forms.map(({ _id = '', title = '' }) => link('id', _id, title, asked.get('id') === _id))}</nav>
  <header>
    ${Object.entries(WAYS).map(([way, label]) => link('way', way, label, asked.get('way') === way))}
    <span></span>
    ${Object.entries(SWITCHES).map(([name, label]) => link(name, asked.has(name) ? null : '1', label, asked.has(name)))}
  </header>
  <main>
    ${Object.entries(DEVICES).map(
      ([device, title]) => html`
        <iframe class=${device} title=${title} src=${`?page=form&${asked}&device=${device}`}></iframe>
      `,
    )}
  </main>
`;
