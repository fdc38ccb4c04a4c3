/** Stands in for the service that draws figures: an address shows one view to whom it was given, for five minutes. */
import { developmentRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Caller, ProcedureTable } from '../backend';
import { forbidden } from '../errors';
import { ownAddress } from '../media/addresses';
import { checkShape } from '../shapes';
import { PAGE_HEADERS, PassingPages, escaped } from './passing-pages';
import { printMarkup } from './printer';

const BARS = 12;

/**
 * What has to be remembered until the address is opened. That request is known only by its secret,
 * so the caller kept here decides whose missions are read.
 */
interface View {
  caller: Caller;
  path: string;
  isPhone: boolean;
  isPdf: boolean;
}

/**
 * The procedure fills this and the route reads it, so both must use the same one.
 */
const views = new PassingPages<View>();

export const viewProcedures = {
  getTableauUrl: (params, { caller }) => {
    checkShape(params, { path: 'text', device: 'text' });
    // Admins pass in any case; others need at least one of the two roles.
    if (!caller.isAdmin && !['team', 'academy'].some((role) => caller.roles.includes(role))) throw forbidden();
    // `asPdf` is not part of the checked shape, so nothing but a real `true` asks for a PDF. Any
    // device other than 'phone' gets the wide layout.
    const { path, device, asPdf } = params;
    return ownAddress(`views/${views.open({ caller, path, isPhone: device === 'phone', isPdf: asPdf === true })}`);
  },
} satisfies ProcedureTable;

export const businessViewsModule: BackendModule = {
  name: 'business views',
  start(backend) {
    backend.serve(developmentRoutes.businessView, async (_, { params, reply }) => {
      const view = views.of(params['secret']);
      if (view.isPdf) {
        const printed = await printMarkup(pageOf(backend, view));
        return reply.headers({ 'cache-control': 'no-store' }).type('application/pdf').send(printed);
      }
      return reply.headers(PAGE_HEADERS).type('text/html; charset=utf-8').send(pageOf(backend, view));
    });
  },
};

/**
 * Only the heading depends on the path: the bars count the finished missions found for the caller,
 * by title.
 */
function pageOf(backend: Backend, { caller, path, isPhone }: View): string {
  const finished = backend.records.find(caller, 'missions', { where: { status: 'finished' }, fields: ['title'], limit: 0 });
  const counts = new Map<string, number>();
  for (const { title } of finished as (EntityBase & { title?: string })[]) {
    if (title) counts.set(title, (counts.get(title) ?? 0) + 1);
  }
  // Titles with equal counts keep the order in which they first appeared, since the sort is
  // stable.
  const bars = [...counts].sort((one, other) => other[1] - one[1]).slice(0, BARS);
  // The longest bar is 80% wide, which leaves room for its number: counts of 8 and 2 give widths
  // of 80% and 20%.
  const most = bars[0]?.[1] ?? 1;
  // 'sales/store_visits?x=1' becomes 'store visits'. The query is cut off first, so a slash within
  // it does not count as part of the path.
  const name = path.split('?')[0]!.split('/').pop()!.replace(/[_-]+/g, ' ');
  return `<!doctype html><meta charset="utf-8"><meta name="color-scheme" content="light dark"><title>${escaped(name)}</title>
<style>
  body { margin: 0; padding: ${isPhone ? 16 : 32}px; font: 14px/1.4 Lato, system-ui, sans-serif }
  h1 { margin: 0 0 16px; font-size: 20px; text-transform: capitalize }
  li { display: grid; grid-template-columns: ${isPhone ? '1fr' : '16rem 1fr'}; gap: 4px 16px; margin: 0 0 12px; list-style: none }
  ul { margin: 0; padding: 0 }
  i { display: inline-block; height: 12px; border-radius: 2px; background: #7577ff; vertical-align: middle }
</style>
<h1>${escaped(name)}</h1>
<ul>${bars.map(([title, count]) => `<li><span>${escaped(title)}</span><span><i style="width:${(80 * count) / most}%"></i> ${count}</span></li>`).join('')}</ul>`;
}
