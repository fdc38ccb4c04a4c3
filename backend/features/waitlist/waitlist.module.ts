/** The procedures with which staff run the queues of their stores. */
import { hasOneOf, SERVING } from '@contract/permissions';
import { CANCELLED, REFUSED, VISIT_STATES, VISITS, type Visit, waitlistRoutes } from '@contract/waitlist';
import type { BackendModule, Caller } from '../../backend';
import { every } from '../../work/clocks';
import { forbidden, invalid, notFound } from '../../http/errors';
import { networkOf } from '../../http/network-of';
import { publicPart } from '../../rights/public-links';
import { readTest } from '../../rights/rights';
import { checkShape } from '../../http/shapes';
import { Customers } from './customers';
import { occupancyOf } from './occupancy';
import { freeSlots, type QueueStore } from './queue';
import { Queues } from './queues';
import { linkRunningQueues } from './store-links';
import { enteredVisit } from './visit-data';

const MOST_ALERTED = 200;
const DAY_MS = 86_400_000;

export const waitlistModule: BackendModule = {
  name: 'waitlist',
  start(backend) {
    const { database, records, serve } = backend;
    const queues = new Queues(backend);
    const customers = new Customers(backend, queues);
    const readable = (caller: Caller, body: { locationRef: string }, isCancelled?: boolean): QueueStore => {
      checkShape(body, { locationRef: 'text' });
      const store = queues.store(body.locationRef, isCancelled);
      if (!readTest(database, caller, 'locations')(store)) throw notFound();
      return store;
    };
    const served = (caller: Caller, body: { locationRef: string }, isCancelled?: boolean): QueueStore => {
      const store = readable(caller, body, isCancelled);
      if (!hasOneOf(caller.roles, SERVING)) throw forbidden('Others serve the customers of this store');
      return store;
    };
    const visitOf = (caller: Caller, id: unknown, isCancelled?: boolean): Visit | undefined => {
      const visit = database.collection(VISITS).get(String(id)) as Visit | undefined;
      if (visit) served(caller, visit, isCancelled);
      return visit;
    };
    const knownVisit = (caller: Caller, id: unknown, isCancelled?: boolean): Visit =>
      visitOf(caller, id, isCancelled) ?? refuseMissing();

    serve(waitlistRoutes.status, (body, { caller }) => {
      const store = queues.shown(readable(caller, body));
      return publicPart(caller, 'locations')?.(store) ?? store;
    });
    serve(waitlistRoutes.recount, async (body, { caller }) => {
      await queues.recount(readable(caller, body));
      return queues.shown(queues.store(body.locationRef));
    });
    serve(waitlistRoutes.occupancy, (body, { caller }) => {
      const store = readable(caller, body);
      return caller.roles.includes('retailnext') ? occupancyOf(database, store) : null;
    });
    serve(waitlistRoutes.slots, (body, { caller }) => {
      const store = caller.link ? readable(caller, body) : served(caller, body);
      const [from, to] = [body.startDate, body.endDate].map((date) => new Date(date));
      if (!from || !to || Number.isNaN(from.getTime() + to.getTime())) throw invalid('Two dates are expected');
      return freeSlots(store, queues.visitsOf(store._id), from, to).map((slot) => slot.toISOString());
    });
    serve(waitlistRoutes.countUnregistered, async (body, { caller }) => {
      const store = served(caller, body);
      if (!Number.isInteger(body.inc)) throw invalid('"inc" is a whole number');
      checkShape(body, { id: 'name?' });
      await queues.countUnregistered(store._id, body.inc, body.id);
      return queues.shown(queues.store(store._id));
    });
    serve(waitlistRoutes.create, async (body, { caller, request }) => {
      checkShape(body, { visit: 'record', joined: 'date?' });
      if (caller.link) return customers.add(caller, readable(caller, body), body.visit, networkOf(request.ip));
      const store = served(caller, body);
      const { _id } = body.visit;
      const id = typeof _id === 'string' && /^[0-9a-f]{24}$/.test(_id) ? _id : undefined;
      return queues.add(caller, store._id, await enteredVisit(database, store, body.visit), id, joinedAt(body.joined));
    });
    serve(waitlistRoutes.change, async (body, { caller }) => {
      checkShape(body, { visit: 'record' });
      const visit = knownVisit(caller, body.visit._id);
      return queues.change(caller, visit._id, await enteredVisit(database, queues.store(visit.locationRef), body.visit));
    });
    serve(waitlistRoutes.find, (body, { caller, request }) => {
      checkShape(body, { phone: 'text?', email: 'text?' });
      const store = caller.link ? readable(caller, body) : served(caller, body);
      return customers.find(store, body, request.ip);
    });
    serve(waitlistRoutes.customerProp, (body, { caller }) => {
      checkShape(body, { visitRef: 'text', customerProp: 'record' });
      return customers.keep(caller, body.visitRef, body.customerProp as Record<string, unknown>);
    });
    serve(waitlistRoutes.tenant, ({ tenantRef }, { caller }) => {
      if (tenantRef !== caller.tenantId) throw forbidden('This is another company');
      return customers.lookOf(tenantRef);
    });
    serve(waitlistRoutes.visit, ({ visitRef }, { caller }) => {
      if (caller.link) return customers.shown(queues.withPlace(customers.ownVisit(caller, visitRef)));
      const visit = visitOf(caller, visitRef);
      return visit ? queues.withPlace(visit) : null;
    });
    serve(waitlistRoutes.move, (body, { caller }) => {
      checkShape(body, { visitRef: 'text', state: 'text', tags: 'texts?', from: 'texts?' });
      const state = VISIT_STATES.find((name) => name === body.state.toUpperCase());
      if (!state) throw invalid('There is no such state');
      if (caller.link) return customers.cancel(caller, body.visitRef, state, body.tags);
      const isCancelled = body.tags?.includes(CANCELLED) === true && state === 'COMPLETE';
      const visit = knownVisit(caller, body.visitRef, isCancelled);
      if (body.from && !body.from.includes(visit.state)) {
        // The client sends it again when the answer was lost: it is done already.
        if (visit.state === state) return queues.withPlace(visit);
        throw invalid(REFUSED.movedOn);
      }
      return queues.change(caller, visit._id, { state }, isCancelled);
    });
    serve(waitlistRoutes.alert, (body, { caller }) => {
      checkShape(body, { visitRefs: 'texts', channel: 'text?' });
      if (body.visitRefs.length > MOST_ALERTED) throw invalid('These are too many customers');
      return queues.alert(
        body.visitRefs.map((id) => knownVisit(caller, id)),
        body.channel,
      );
    });

    records.compute(VISITS, ['position', 'estWaitDuration'], (visit) => {
      const { position, estWaitDuration } = queues.withPlace(visit as Visit);
      return position === undefined ? {} : { position, estWaitDuration };
    });

    database.onChange('locations', ({ before, after }) =>
      after && Queues.isOtherQueue(before, after) ? queues.recount(after as QueueStore, true) : undefined,
    );
    void linkRunningQueues(backend);
    every(backend, 'queues', () => queues.lookAround());
  },
};

/** When a customer joined, if the staff say so: at most a day ago, so that nobody is put before those who have waited longer. */
function joinedAt(given: Date | string | null | undefined, now = Date.now()): Date | undefined {
  const time = given ? new Date(given).getTime() : NaN;
  return time <= now && time > now - DAY_MS ? new Date(time) : undefined;
}

function refuseMissing(): never {
  throw notFound();
}
