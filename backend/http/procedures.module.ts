/** Answers the remote procedures: those of the modules, and those that the files of `procedures/` export. */
import { PROCEDURES } from '@contract/all.procedures';
import { PROCEDURE_RULES, type ProcedureName } from '@contract/procedures';
import { serviceRoutes } from '@contract/routes';
import type { Shape } from '@contract/takes';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { BackendModule, Call, ProcedureTable } from '../backend';
import { forbidden, invalid, notFound } from './errors';
import { isObject } from '../query/paths';
import { withAge } from './serve';
import { checkShape } from './shapes';

type Procedure = (params: unknown, call: Call) => unknown;

const FOLDER = join(import.meta.dirname, '../procedures');

/**
 * The table is filled once at the start; after that, a request only looks its procedure up there.
 */
export const proceduresModule = (modules: BackendModule[]): BackendModule => ({
  name: 'procedures',
  async start({ serve }) {
    const table = new Map<string, Procedure>();
    for (const { procedures } of [...modules, ...(await load())]) {
      for (const [name, procedure] of Object.entries(procedures ?? {})) {
        // Without this, the later of two would silently replace the earlier; so the start fails
        // instead.
        if (table.has(name)) throw new Error(`There are two procedures "${name}"`);
        table.set(name, procedure as Procedure);
      }
    }
    serve(serviceRoutes.procedure, async (body, call) => {
      const name = call.params['name'] ?? '';
      // In a Map, a name such as "toString" finds nothing, as it would in a plain object.
      const procedure = table.get(name);
      if (!procedure) throw notFound(`There is no procedure "${name}"`);
      const rules = PROCEDURE_RULES[name as ProcedureName] ?? {};
      if (call.caller.link && !rules.external) throw forbidden('A public link does not open this');
      // A missing body or missing "params" counts as an empty record, so procedures without
      // parameters may be called with nothing.
      if (!rules.bareBody && !isObject(body?.params ?? {})) throw invalid('"params" is a record');
      const params = rules.bareBody ? body : (body?.params ?? {});
      // Rules may be missing for a name, but an entry in PROCEDURES may not: taking "shape" from
      // undefined would throw. An entry without a shape leaves the parameters unchecked.
      const { shape } = PROCEDURES[name as ProcedureName] as { shape?: Shape };
      if (shape) checkShape(params, shape);
      const caller = withAge(call.caller, (params as { sentAgo?: unknown } | undefined)?.sentAgo);
      // JSON drops a field that is undefined, so a procedure that returns nothing answers { data:
      // null } instead of {}.
      const answer = (await procedure(params, { ...call, caller })) ?? null;
      return (rules.bareAnswer ? answer : { data: answer }) as { data: unknown };
    });
  },
});

function load(): Promise<{ procedures?: ProcedureTable }[]> {
  const files = readdirSync(FOLDER).filter((name) => name.endsWith('.ts') && !name.endsWith('.spec.ts'));
  // As a file URL, since import() does not take an absolute Windows path such as "C:\...".
  return Promise.all(files.map((name) => import(pathToFileURL(join(FOLDER, name)).href)));
}
