/** Stands in for the service that draws charts: an address shows one view to the person for whom it was made, for five minutes. */
import { createHash } from 'node:crypto';
import { developmentRoutes } from '@contract/routes';
import { MAX_ADDRESS_LENGTH } from '@contract/wire';
import { escapeMarkup } from '@helpers/escape-markup';
import type { Backend, BackendModule, Caller } from '../../backend';
import { ownAddress } from '../../media/addresses';
import { languageOf, sayTo, wordsFor } from '../../outbox/dictionary';
import { invalid } from '../../http/errors';
import { inTurns, type Work } from '../../work/turns';
import { courseFigures } from './course-figures';
import { PAGE_HEADERS, PassingPages } from '../../http/passing-pages';
import { usageOf } from '../../work/usage';
import { printMarkup } from './printer';
import { todoFigures } from './todo-figures';
import { PAGE_SCRIPT, VIEW_SCRIPT } from './view-script';
import { isKnownView, titleOfView, workFigures } from './work-figures';

/** The page may run only the script that is written here. */
const SCRIPT_HASH = createHash('sha256').update(PAGE_SCRIPT).digest('base64');
const WITH_SCRIPT = {
  ...PAGE_HEADERS,
  'content-security-policy': `${PAGE_HEADERS['content-security-policy']}; script-src 'sha256-${SCRIPT_HASH}'`,
};

interface View {
  caller: Caller;
  path: string;
  isPhone: boolean;
  isPdf: boolean;
}

const views = new PassingPages<View>();

export const businessViewsModule: BackendModule = {
  name: 'business views',
  start(backend) {
    backend.serve(developmentRoutes.businessView, async (_, { params, reply }) => {
      const view = views.of(params['secret']);
      const page = await inTurns(pageOf(backend, view));
      if (view.isPdf) {
        const printed = await usageOf(view.caller).run(() => printMarkup(page));
        return reply.headers({ 'cache-control': 'no-store' }).type('application/pdf').send(printed);
      }
      return reply.headers(WITH_SCRIPT).type('text/html; charset=utf-8').send(page);
    });
    backend.serve(developmentRoutes.businessViewScript, async (_, { reply }) =>
      reply.type('text/javascript; charset=utf-8').send(VIEW_SCRIPT),
    );
  },
  procedures: {
    getTableauUrl: (params, { caller }) => {
      const { path, device, asPdf } = params;
      // It is remembered for some minutes.
      if (path.length > MAX_ADDRESS_LENGTH) throw invalid('This address is too long');
      return ownAddress(`views/${views.open({ caller, path, isPhone: device === 'phone', isPdf: asPdf === true })}`);
    },
  },
};

function* pageOf(backend: Backend, { caller, path, isPhone }: View): Work<string> {
  const ofCourse = yield* courseFigures(backend, caller, path);
  const ofWork = ofCourse ? undefined : yield* workFigures(backend, caller, path);
  const bars = ofCourse ?? (yield* todoFigures(backend, caller, path)) ?? ofWork?.bars ?? [];
  const most = Math.max(1, ...bars.map(([, count]) => count));
  const stores = (ofWork?.stores ?? []).flatMap(([id, count]) => {
    const store = backend.records.get(caller, 'locations', id) as { title?: string } | undefined;
    // A store with a single mission is none of those that have done most.
    return store && count > 1 ? [{ id, count, title: escapeMarkup(store.title ?? '') }] : [];
  });
  const name = titleOfView(path);
  const say = sayTo(backend.database, caller);
  const nothing = wordsFor(backend, caller.tenantId, languageOf(backend.database, caller.userId))('%NOFIGURESYET%');
  const bar = ([key, count]: [string, number]): string => {
    const title = escapeMarkup(say(key));
    const mark = `<i style="width:${(80 * count) / most}%"></i>`;
    return `<li data-name="${title}" data-count="${count}"><span>${title}</span><span>${mark} ${count}</span></li>`;
  };
  const link = ({ id, count, title }: (typeof stores)[number]): string =>
    `<p><a href="/?mode=location&amp;id=${escapeMarkup(id)}">${title}</a> ${count}</p>`;
  return `<!doctype html><meta charset="utf-8"><meta name="color-scheme" content="light dark"><title>${escapeMarkup(name)}</title>
<style>
  body { margin: 0; padding: ${isPhone ? 16 : 32}px; font: 14px/1.4 Lato, system-ui, sans-serif }
  h1 { margin: 0 0 16px; font-size: 20px }
  h1::first-letter { text-transform: uppercase }
  h2 { margin: 24px 0 8px; font-size: 16px }
  li { display: grid; grid-template-columns: ${isPhone ? '1fr' : '16rem 1fr'}; gap: 4px 16px; margin: 0 0 12px; list-style: none; cursor: pointer }
  ul, p { margin: 0 0 8px; padding: 0 }
  a { color: #5a5ce0 }
  i { display: inline-block; height: 12px; border-radius: 2px; background: #7577ff; vertical-align: middle }
  .marked i { background: #2f9e68 }
</style>
<h1>${escapeMarkup(name)}</h1>
${bars.length ? `<ul>${bars.map(bar).join('')}</ul>` : `<p>${isKnownView(path) ? escapeMarkup(nothing) : 'There is no such view.'}</p>`}
${stores.length ? '<h2>Most active stores</h2>' : ''}${stores.map(link).join('')}
<script>${PAGE_SCRIPT}</script>`;
}
