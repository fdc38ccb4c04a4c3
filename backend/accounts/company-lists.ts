/** The names of all groups and roles of a company. Each client reads them at its start, so they are written once, and sent only when they have changed. */
import { createHash } from 'node:crypto';
import { type CompanyLists, accountRoutes } from '@contract/routes';
import { type EntityBase, HEADERS } from '@contract/wire';
import type { BackendModule, Caller, Database, SmallName } from '../backend';
import { matches } from '../records/matches';

export const companyListsModule: BackendModule = {
  name: 'company-lists',
  start({ serve, database }) {
    const written = new Map<string, { text: string; tag: string }>();
    for (const name of ['groups', 'aclRole']) {
      database.onChange(name, ({ before, after }) => written.delete(String((after ?? before)?._tenantRef)));
    }

    serve(accountRoutes.lists, (_, { caller, request, reply }) => {
      // A link opens a few of them at most.
      if (caller.link) return listsOf(database, caller);
      const known = written.get(caller.tenantId) ?? write(listsOf(database, caller));
      written.set(caller.tenantId, known);
      // A browser that keeps the answer would take its renewed token for a new one again and again.
      const isKept = !reply.hasHeader(HEADERS.renewedToken);
      void reply.headers(isKept ? { 'cache-control': 'private, no-cache', etag: known.tag } : { 'cache-control': 'no-store' });
      if (isKept && request.headers['if-none-match'] === known.tag) return reply.code(304).send();
      return reply.type('application/json; charset=utf-8').send(known.text);
    });
  },
};

function listsOf(database: Database, caller: Caller): CompanyLists {
  const all = (name: SmallName): EntityBase[] => matches(database, caller, name, {});
  return {
    groups: all('groups').map(({ _id, title, icon }) => ({ _id, title, icon })),
    roles: all('aclRole').map(({ _id, title, roleType }) => ({ _id, title, roleType })),
  };
}

function write(lists: CompanyLists): { text: string; tag: string } {
  const text = JSON.stringify(lists);
  return { text, tag: `"${createHash('md5').update(text).digest('hex')}"` };
}
