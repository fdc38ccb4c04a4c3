/**
 * Who belongs to a call: whoever was called, and whoever came. Each has a record of his own, so nobody is lost when several come at once.
 */
import { CALL_CHANNEL, MOST_IN_CALL } from '@contract/calls';
import { VISITS } from '@contract/waitlist';
import type { Backend, Caller, Database } from '../../backend';
import { forbidden, invalid } from '../../http/errors';
import { readTest } from '../../rights/rights';

/** How long somebody who was let into a call has to join its channel, before his place is free again. */
const ARRIVING_MS = 15_000;
/** How many people can be called at once: a call from a team's chat rings all its members. */
const MOST_CALLED = 1_000;

const idOf = (room: string, userId: string): string => `${room} ${userId}`;
/** For each room, who was let in when and may not have joined yet. */
const arriving = new Map<string, Map<string, number>>();

function arrivingIn(room: string): Map<string, number> {
  for (const [each, people] of arriving) {
    for (const [id, since] of people) if (Date.now() - since > ARRIVING_MS) people.delete(id);
    if (!people.size) arriving.delete(each);
  }
  const people = arriving.get(room) ?? new Map<string, number>();
  arriving.set(room, people);
  return people;
}

export function isOfCall(database: Database, room: string, { userId, tenantId }: Caller): boolean {
  return database.collection('callpeople').get(idOf(room, userId))?._tenantRef === tenantId;
}

/** Who is in a call now. The user who has begun the call may always see that, so the backend looks with his rights. */
export function peopleIn({ database, accounts, realtime }: Backend, room: string, { tenantId }: Caller): string[] {
  const call = database.collection('calls').get(room);
  const creator = call?._tenantRef === tenantId ? accounts.callerOfUser(String(call['creatorRef']), tenantId) : undefined;
  return creator ? Object.keys(realtime.present(creator, CALL_CHANNEL + room)) : [];
}

/** Lets the caller in, and notes whom he calls. False when the call is full. */
export async function enterCall(backend: Backend, room: string, caller: Caller, called: string[] = []): Promise<boolean> {
  const { database } = backend;
  const { userId, tenantId } = caller;
  if (called.length > MOST_CALLED) throw invalid('These are too many people');
  const inside = peopleIn(backend, room, caller);
  const isNew = !database.collection('calls').get(room);
  const isKnown = isOfCall(database, room, caller);
  // People from outside come only when they were called: to know the name of a call is not enough.
  if (caller.link && !isKnown) throw forbidden('This call is over');
  if (!isNew && !isKnown && !inside.length) throw forbidden('This call is over');

  const coming = arrivingIn(room);
  const others = new Set([...inside, ...coming.keys()]);
  others.delete(userId);
  if (others.size >= MOST_IN_CALL) return false;
  coming.set(userId, Date.now());

  const users = database.collection('user');
  const isCustomer = (id: string) =>
    database
      .collection(VISITS)
      .find({ customerRef: id }, tenantId)
      .some((visit) => readTest(database, caller, VISITS)(visit));
  const invited = isNew ? called.filter((id) => users.get(id)?._tenantRef === tenantId || isCustomer(id)) : [];
  const people = isKnown ? [] : [...new Set([userId, ...invited])];
  if (isNew) await database.collection('calls').put([{ _id: room, _tenantRef: tenantId, creatorRef: userId }]);
  if (people.length)
    await database.collection('callpeople').put(people.map((id) => ({ _id: idOf(room, id), _tenantRef: tenantId })));
  return true;
}
