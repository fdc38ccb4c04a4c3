/** Stands in for the services that shorten links and count the parts of short messages. */
import { type ShortLink, linkRoutes } from '@contract/stores';
import { type EntityBase, MAX_ADDRESS_LENGTH } from '@contract/wire';
import { randomBytes } from 'node:crypto';
import { isOwnHost } from '../../http/hosts';
import type { Backend, BackendModule, Call, Caller } from '../../backend';
import { FOR_GUESTS } from '../../http/client-pages';
import { forbidden, invalid, notFound } from '../../http/errors';
import { hostOf, ownAddress, withHost } from '../../media/addresses';
import { mayWrite } from '../../rights/rights';
import { checkShape } from '../../http/shapes';
import { EVERY_COMPANY } from '../../database/companies';

const LINKS = 'shortlinks';
/** How many letters fit into a single message, and into each of several: with the alphabet of phones, and with any other. */
const PLAIN = [160, 153] as const;
const UNICODE = [70, 67] as const;
const PHONES = /Mobi|Android|iPad|Tablet/;
const PHONE_LETTERS = /^[\n\r !-~£¥èéùìòÇØøÅåΔΦΓΛΩΠΨΣΘΞÆæßÉ¤¡ÄÖÑÜ§¿äöñüà€]*$/;

export const linksModule: BackendModule = {
  name: 'links',
  start(backend) {
    const { serve, database } = backend;
    const links = database.collection(LINKS);
    const answer = ({ request }: Call, { _id, slashtag, destination }: EntityBase): ShortLink => ({
      id: _id,
      slashtag: slashtag as string,
      destination: destination as string,
      shortUrl: `${request.protocol}://${request.host}/s/${slashtag as string}`,
    });
    const own = ({ caller, params }: Call): EntityBase => {
      const link = links.get(params['id'] ?? '');
      if (link?._tenantRef !== caller.tenantId) throw notFound();
      return link;
    };
    /** The address on this client to which a link leads. Others are refused: people trust a link of their company. */
    const destinationIn = (body: { destination: string }, { request }: Call): string => {
      checkShape(body, { destination: 'text' });
      if (body.destination.length > MAX_ADDRESS_LENGTH) throw invalid('This address is too long');
      if (!/^https?:\/\//.test(body.destination) || !URL.canParse(body.destination))
        throw invalid('A link leads to a web address');
      const address = new URL(body.destination);
      if (address.host !== request.host && !isOwnHost(address.host, backend.settings))
        throw forbidden('A link leads to this client');
      return ownAddress(address.href.slice(address.origin.length + 1));
    };
    const put = async (call: Call, record: Partial<EntityBase>): Promise<ShortLink> => {
      const [saved] = await links.put([record], { userId: call.caller.userId });
      return answer(call, saved!);
    };

    serve(linkRoutes.find, (_, call) => {
      const where = { slashtag: call.query['slashtag'] ?? '' };
      return links.find(where, call.caller.tenantId).map((link) => answer(call, link));
    });
    serve(linkRoutes.create, (body, call) => {
      const destination = destinationIn(body, call);
      const { tenantId: _tenantRef, userId: creatorRef } = call.caller;
      return put(call, { slashtag: randomBytes(5).toString('base64url'), destination, creatorRef, _tenantRef });
    });
    serve(linkRoutes.change, async (body, call) => {
      const destination = destinationIn(body, call);
      const link = own(call);
      // The link's address for phones belonged to its former destination.
      if (mayLead(backend, call.caller, link)) return put(call, { ...link, destination, forPhones: null });
      return put(call, await renewed(backend, link, destination));
    });
    serve(linkRoutes.addRule, async (body, call) => {
      const destination = destinationIn(body, call);
      const link = own(call);
      if (mayLead(backend, call.caller, link)) return put(call, { ...link, forPhones: destination });
      return put(call, await renewed(backend, link, destination));
    });
    serve(linkRoutes.delete, async (_, call) => {
      const link = own(call);
      if (!mayLead(backend, call.caller, link)) throw forbidden('Others decide where this link leads');
      await links.delete([link._id], { userId: call.caller.userId });
      return answer(call, link);
    });
    serve(linkRoutes.follow, (_, { params, reply, request }) => {
      const [link] = links.find({ slashtag: params['slashtag'] ?? '' }, EVERY_COMPANY);
      if (!link) throw notFound();
      const isPhone = PHONES.test(request.headers['user-agent'] ?? '');
      const destination = ((isPhone && link['forPhones']) || link['destination']) as string;
      // Companies put the queues of their stores into their own websites.
      const isFrame = request.headers['sec-fetch-dest'] === 'iframe';
      const page = isFrame ? destination.replace('/#/missionviewer', `/?${FOR_GUESTS}#/missionviewer`) : destination;
      return reply.redirect(withHost(page, hostOf(request)));
    });
    serve(linkRoutes.smsSegments, (body) => {
      checkShape(body, { message: 'text' });
      const [whole, part] = PHONE_LETTERS.test(body.message) ? PLAIN : UNICODE;
      const { length } = body.message;
      return { count: length <= whole ? Math.min(length, 1) : Math.ceil(length / part) };
    });
  },
};

/** The collection of the record that a link opens, by the `mode` in its address. */
const OPENED = new Map([
  ['waitlist', 'locations'],
  ['location', 'locations'],
  ['aisle', 'aisles'],
  ['mission', 'missions'],
]);

/** A parameter of an address. The client keeps them behind the "#". */
const partOf = (address: unknown, name: string): string => new URLSearchParams(String(address).split('?').at(-1)).get(name) ?? '';

/** Whether the caller decides where a link leads: he has made it, or may change the record that it opens. */
function mayLead({ database }: Backend, caller: Caller, { creatorRef, destination }: EntityBase): boolean {
  if (caller.isAdmin || creatorRef === caller.userId) return true;
  const name = OPENED.get(partOf(destination, 'mode'));
  const record = name && database.collection(name).get(partOf(destination, 'id'));
  return record !== undefined && name !== undefined && mayWrite(database, caller, name, record as EntityBase);
}

/** The link with a fresh token. Everybody who works in a store may renew it so, since it leads to the same place as before. */
async function renewed({ accounts }: Backend, link: EntityBase, destination: string): Promise<EntityBase> {
  const token = partOf(destination, 'token');
  const opened = (await accounts.callerOfToken(token))?.link;
  if (!opened || opened.id !== partOf(link['destination'], 'id')) throw forbidden('Others decide where this link leads');
  const withToken = (address: unknown) =>
    typeof address === 'string'
      ? address.replace(/([?&]token=)[^&]*/, (_, name: string) => name + encodeURIComponent(token))
      : null;
  return { ...link, destination: withToken(link['destination']), forPhones: withToken(link['forPhones']) };
}
