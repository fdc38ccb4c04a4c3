/** Keeps what the client tells of its use, answers saved reports about it, and signs people in at the help centre. */
import type { UsageEvent, UsageReport } from '@contract/usage.procedures';
import { randomUUID } from 'node:crypto';
import { SignJWT } from 'jose';
import type { ProcedureTable } from '../backend';
import { forbidden, invalid, notFound } from '../http/errors';
import { checkShape } from '../http/shapes';

const MOST_EVENTS = 100;
/** The saved reports; each counts people by one property of their events. */
const REPORTS: Record<string, string> = {
  '11765508': 'os',
  '11765488': 'platform',
  '11765519': 'darkTheme',
  '11764103': 'version',
  '11765557': 'language',
  '11765624': 'tenant',
  '11765637': 'country',
  '11829825': 'device',
};

/** The properties of each person's latest event. */
const PEOPLE = 'usagePeople';

export const procedures = {
  async trackEvents({ events }, { backend, caller }) {
    if (events.length > MOST_EVENTS) throw invalid(`"events" is a list of at most ${MOST_EVENTS}`);
    // All are checked before the first is kept, so one bad event refuses the whole list.
    for (const event of events) checkShape(event as UsageEvent, { name: 'text', properties: 'record' });
    const { userId, tenantId, tenantName } = caller;
    const people = backend.database.collection(PEOPLE);
    for (const { name, at, properties } of events) {
      // tenant comes last and replaces whatever the client put there.
      const told = { ...properties, tenant: tenantName };
      await backend.outbox.send({ kind: 'event', to: [], subject: name, content: { at, userId, ...told }, links: [] });
      // One record for each person, overwritten by each event: after ios and android, android
      // stays. The order of the list decides, not at, so the events must be put one after the
      // other.
      await people.put([{ _id: userId, tenantId, told }]);
    }
    return events.length;
  },

  async getZendeskUrlFromParams({ return_to: page }, { backend, caller }) {
    const { helpDeskHost, helpDeskSecret } = backend.settings;
    // Both are needed: the host for the address, the secret to sign the token.
    if (!helpDeskHost || !helpDeskSecret) throw notFound('There is no help centre here');
    const user = backend.database.collection('user').get(caller.userId);
    // A missing first or last name leaves no stray space.
    const name = [user?.['firstName'], user?.['lastName']].filter(Boolean).join(' ');
    // jti gives each token an id of its own. HS256 signs and checks with the same secret, so the
    // help centre must hold it too.
    const token = await new SignJWT({ name, email: user?.['email'], external_id: caller.userId, jti: randomUUID() })
      .setProtectedHeader({ alg: 'HS256' })
      .setIssuedAt()
      .sign(new TextEncoder().encode(helpDeskSecret));
    const address = new URL(`https://${helpDeskHost}/access/jwt?jwt=${token}`);
    // The help centre may lead people back only to its own pages: the address signs them in.
    if (typeof page === 'string' && URL.canParse(page) && new URL(page).origin === `https://${helpDeskHost}`) {
      // set encodes the page, so that its own ? and & stay part of return_to.
      address.searchParams.set('return_to', page);
    }
    return address.href;
  },

  getMixpanelData({ reportId }, { backend, caller }) {
    if (!caller.isAdmin) throw forbidden('Only administrators see how the client is used');
    const field = REPORTS[reportId];
    if (!field) throw invalid(`There is no report "${reportId}"`);
    const counts: UsageReport['series'][string] = {};
    // Reads the people of all tenants, so the condition below must keep the others from
    // administrators who are no operators. It also skips people whose latest event lacks the
    // field.
    for (const { tenantId, told } of backend.database.collection(PEOPLE).all()) {
      const value = (told as Record<string, unknown>)[field];
      if (value === undefined || !(caller.isOperator || tenantId === caller.tenantId)) continue;
      // Values become text to serve as keys: true is counted under 'true'. Two people on android
      // make 1, then 2.
      counts[String(value)] = { value: (counts[String(value)]?.value ?? 0) + 1 };
    }
    return { series: { 'All people - Total': counts } };
  },
} satisfies ProcedureTable;
