/** Counts the answered calls of each day, in the collection `operation`; administrators can look at them. */
import type { EntityBase } from '@contract/wire';
import type { BackendModule } from '../backend';
import { every } from '../work/clocks';
import type { LocalDatabase } from '../database/database';

export function callCountersModule(database: LocalDatabase): BackendModule {
  // Holds what was counted since the last save. A count that is not here goes on from the stored
  // record, as after a save or a start.
  const counts = new Map<string, EntityBase>();

  const save = async () => {
    const changed = [...counts.values()];
    // Emptied before the write is awaited, so that calls answered during the write go into the
    // next save and are not cleared with this one.
    counts.clear();
    if (changed.length) await database.seed({ operation: changed });
  };

  return {
    name: 'call-counters',
    start(backend) {
      backend.app.addHook('onResponse', (request, reply, done) => {
        done();
        const { url } = request.routeOptions;
        if (!url?.startsWith('/api/') || reply.statusCode >= 400) return;
        const { collection, name } = request.params as Record<string, string | undefined>;
        // The route's placeholders are filled in: `/api/:collection/:name` with `missions` and
        // `count` gives `POST /api/missions/count`. Other parameters keep their placeholder, so
        // calls that differ only there share a count.
        const operationId = `${request.method} ${url.replace(':collection', collection ?? '').replace(':name', name ?? '')}`;
        const day = new Date(new Date().toISOString().slice(0, 10));
        const _id = `${day.toISOString().slice(0, 10)} ${operationId}`;
        // What is not saved yet comes first, since it is newer than the stored record.
        const known = counts.get(_id) ?? database.collection('operation').get(_id);
        counts.set(_id, {
          _id,
          operationId,
          operationName: name ?? url.split('/').pop(),
          methodName: request.method,
          modelName: collection ?? null,
          _createdAt: day,
          _ect: known?._ect ?? new Date(),
          _lmt: new Date(),
          count: Number(known?.['count'] ?? 0) + 1,
        });
      });
      every(backend, 'callCounters', save);
    },
    stop: save,
  };
}
