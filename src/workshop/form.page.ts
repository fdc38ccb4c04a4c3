/** Shows one form of the demo data in one layout, both chosen by the address. Nothing is stored. */
import { html, render } from 'lit';
import { routes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import '@design-system/foundation/components/zux-app';
import { loadElement } from '@design-system/element-registry';
import type { HostRequest } from '@helpers/host-bridge';
import { presentToast } from '@design-system/foundation/overlays/presenters';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import type { ZuxFormAutocomplete } from '@forms/picking/zux-form-autocomplete';
import type { FormDefinition } from '@models/form-definition/definition';
import { call, loadSession } from './backend';
import './forms.css';
import { prepareLook } from './look';

const asked = new URLSearchParams(location.search);
/**
 * Selects an entry of WAYS. A name that is not in there gives undefined, and spreading that adds
 * no settings.
 */
const way = asked.get('way') ?? 'fill';
const CONTROLLERS = [
  'zux-ion-modal-controller',
  'zux-ion-alert-controller',
  'zux-ion-toast-controller',
  'zux-action-sheet-controller',
];

/** The ways in which the client shows forms, by the names that `forms.page.ts` offers. */
const WAYS: Record<string, Partial<ZuxFormDynamic>> = {
  fill: { showRecap: false },
  recap: { showRecap: true },
  back: { showRecap: false, formExtraOptions: { showBack: true } },
  wizard: { showRecap: false, showWizard: true },
  quiz: { showRecap: false, formType: 'lesson', lessonType: 'quizz', showAnswers: true },
  timed: { showRecap: false, formType: 'lesson', lessonType: 'timedquizz', timer: 60 },
  tabs: { showRecap: false, showTabs: true },
  answered: { showRecap: false, forceReadonly: true },
};

/** Lessons ask one question after the other, so each gets a page. */
const pagesOf = ({ slides = [] }: FormDefinition): FormDefinition['slides'] =>
  WAYS[way]?.formType === 'lesson'
    ? slides.flatMap((page) => page.items.map((field) => ({ ...page, title: field.title, condition: undefined, items: [field] })))
    : slides;

/**
 * Resolves to a list of at most one record, which callers destructure; if nothing matches, they
 * get undefined.
 */
const query = <Found>(collection: string, where: object): Promise<Found[]> =>
  call(routes.query.method, routes.query.path.replace(':collection', collection), { where, limit: 1 });

export async function showPage(): Promise<void> {
  document.body.className = 'one-form';
  await prepareLook(asked);
  const session = await loadSession();
  const [definition] = await query<FormDefinition>('missiondescriptions', { _id: asked.get('id') });
  // An earlier answer is looked up for "answered" alone. Otherwise the empty list leaves answer
  // undefined, and the form starts with an empty object.
  const [answer] = way === 'answered' ? await query<EntityBase>('missiondatas', { missiondescriptionRef: asked.get('id') }) : [];
  // Loaded before the element is created, so that the properties below meet its class. Set on an
  // element that is not yet defined, they could hide the accessors of the class later.
  await loadElement('zux-form-dynamic');

  // The settings of the chosen way come last and win: a definition that is no lesson gets formType
  // "mission" first, and "quiz" then turns it into "lesson".
  const form = Object.assign(document.createElement('zux-form-dynamic') as ZuxFormDynamic, {
    slides: definition && pagesOf(definition),
    data: answer ?? {},
    suffix: '.value',
    formType: definition?.type === 'lesson' ? 'lesson' : 'mission',
    showSave: true,
    animated: true,
    ...WAYS[way],
  });
  form.addEventListener('save', () => void tell(form, 'Sent'));
  form.addEventListener('timeFinished', () => void tell(form, 'The time is over'));
  // Moves on by itself once a slide is answered, so a lesson needs no tap in between.
  form.addEventListener('slideAnswered', () => void form.onSlideNext(true));
  render(page(definition?.title, form, session), document.body);
  // Appended after the render, because zux-app exists in the document only from then on.
  for (const tag of CONTROLLERS) document.querySelector('zux-app')?.append(document.createElement(tag));
}

/**
 * What a picker sends along with a "field-fetch-data" request. tmpValues are the records that it
 * already holds.
 */
interface PickerRequest {
  form: ZuxFormDynamic;
  field: { name: string; collectionName?: string };
  search: string | null;
  appendData: boolean;
  pageSize: number;
  tmpValues: readonly unknown[];
}

/** Loads records for a picker; with `appendData`, the next ones after those that it has. */
async function answerPicker({ form, field, search, appendData, pageSize, tmpValues }: PickerRequest): Promise<void> {
  const { collectionName: collection } = field;
  // A field without a collection has nothing to query, so its request ends here.
  if (!collection) return;
  // Imported on the first request of a picker, so that forms without one do not load the models
  // here.
  const { ModelRegistry } = await import('@models');
  // The number of known records becomes the skip of the query. With 20 known and a page size of
  // 20, the query skips 20 and the picker then gets up to 40. Without appendData the list starts
  // anew and replaces the old one.
  const known = appendData ? tmpValues : [];
  const where = search ? ModelRegistry.exportSearch(collection, search) : {};
  const path = routes.query.path.replace(':collection', collection);
  const records = await call<EntityBase[]>(routes.query.method, path, { where, limit: pageSize, skip: known.length });
  const input = form.getFieldByCode(field.name) as ZuxFormAutocomplete | undefined;
  // Gets the whole list, not just the new records, so the known ones must come first to keep their
  // order.
  await input?.updateValues([...known, ...records], false);
}

/**
 * Requests of other types are passed over and resolve without a value.
 */
const answer = async ({ type, params }: HostRequest): Promise<void> => {
  if (type === 'field-fetch-data') await answerPicker(params as PickerRequest);
};

async function tell(form: ZuxFormDynamic, message: string): Promise<void> {
  // Counts the entries of the data object, whatever their values are.
  const answers = Object.values(await form.getData()).length;
  await presentToast({
    message: `${message}: ${answers} answers`,
    duration: 2000,
    icon: 'check',
    cssClass: 'success header',
    closable: true,
  });
}

/**
 * Hands the functions to zux-app as properties. The session is the one loaded at the start and
 * does not change while the page is open.
 */
const page = (title: string | undefined, form: HTMLElement, session: unknown) => html`
  <zux-app class=${asked.get('device') === 'web' ? 'web' : 'mobile'} .getSession=${() => session} .getAsyncExtraData=${answer}>
    <div class="screen">
      <header><h1>${title}</h1></header>
      <main>${form}</main>
    </div>
  </zux-app>
`;
