/** Stands in for the service that draws figures: an address shows one view to whom it was given, for five minutes. */
import { developmentRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import { randomBytes } from 'node:crypto';
import type { Backend, BackendModule, Caller, ProcedureTable } from '../backend';
import { forbidden, notFound } from '../errors';
import { ownAddress } from '../media/addresses';
import { checkShape } from '../shapes';
import { printMarkup } from './printer';

const LIFETIME = 5 * 60_000;
const BARS = 12;

interface View {
  caller: Caller;
  path: string;
  isPhone: boolean;
  isPdf: boolean;
  expires: number;
}

/** By the secret of their address. */
const views = new Map<string, View>();

export const viewProcedures = {
  getTableauUrl: (params, { caller }) => {
    checkShape(params, { path: 'text', device: 'text' });
    if (!caller.isAdmin && !['team', 'academy'].some((role) => caller.roles.includes(role))) throw forbidden();
    for (const [secret, { expires }] of views) if (expires < Date.now()) views.delete(secret);
    const secret = randomBytes(24).toString('base64url');
    const { path, device, asPdf } = params;
    const look = { isPhone: device === 'phone', isPdf: asPdf === true };
    views.set(secret, { caller, path, ...look, expires: Date.now() + LIFETIME });
    return ownAddress(`views/${secret}`);
  },
} satisfies ProcedureTable;

export const businessViewsModule: BackendModule = {
  name: 'business views',
  start(backend) {
    backend.serve(developmentRoutes.businessView, async (_, { params, reply }) => {
      const view = views.get(params['secret'] ?? '');
      if (!view || view.expires < Date.now()) throw notFound('This view has expired');
      if (view.isPdf) {
        const printed = await printMarkup(pageOf(backend, view));
        return reply.headers({ 'cache-control': 'no-store' }).type('application/pdf').send(printed);
      }
      const headers = { 'cache-control': 'no-store', 'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'" };
      return reply.headers(headers).type('text/html; charset=utf-8').send(pageOf(backend, view));
    });
  },
};

function pageOf(backend: Backend, { caller, path, isPhone }: View): string {
  const finished = backend.records.find(caller, 'missions', { where: { status: 'finished' }, fields: ['title'], limit: 0 });
  const counts = new Map<string, number>();
  for (const { title } of finished as (EntityBase & { title?: string })[]) {
    if (title) counts.set(title, (counts.get(title) ?? 0) + 1);
  }
  const bars = [...counts].sort((one, other) => other[1] - one[1]).slice(0, BARS);
  const most = bars[0]?.[1] ?? 1;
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

const escaped = (text: string): string => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);
