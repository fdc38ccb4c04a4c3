/** Stands in for the services that shorten links and count the parts of short messages. */
import { type ShortLink, linkRoutes } from '@contract/stores';
import type { EntityBase } from '@contract/wire';
import { randomBytes } from 'node:crypto';
import type { BackendModule, Call } from '../backend';
import { invalid, notFound } from '../errors';
import { hostOf, withHost } from '../media/addresses';
import { checkShape } from '../shapes';

const LINKS = 'shortlinks';
/** What one message holds, and each of several: in the letters of phones, and in all others. */
const PLAIN = [160, 153] as const;
/**
 * Each part of a split message holds less, because it carries a header that joins the parts: this
 * costs 7 phone letters or 3 others.
 */
const UNICODE = [70, 67] as const;
const PHONES = /Mobi|Android|iPad|Tablet/;
/**
 * A single letter outside this set moves the whole message to the smaller limits.
 */
const PHONE_LETTERS = /^[\n\r !-~£¥èéùìòÇØøÅåΔΦΓΛΩΠΨΣΘΞÆæßÉ¤¡ÄÖÑÜ§¿äöñüà€]*$/;

export const linksModule: BackendModule = {
  name: 'links',
  start({ serve, database }) {
    const links = database.collection(LINKS);
    // The short address is made from the host that this request asked for; only the slashtag comes
    // from the record.
    const answer = ({ request }: Call, { _id, slashtag, destination }: EntityBase): ShortLink => ({
      id: _id,
      slashtag: slashtag as string,
      destination: destination as string,
      shortUrl: `${request.protocol}://${request.host}/s/${slashtag as string}`,
    });
    // An unknown id and a link of another tenant fail alike, so the answer does not tell whether
    // the link exists.
    const own = ({ caller, params }: Call): EntityBase => {
      const link = links.get(params['id'] ?? '');
      if (link?._tenantRef !== caller.tenantId) throw notFound();
      return link;
    };
    const checkDestination = (body: { destination: string }): void => {
      checkShape(body, { destination: 'text' });
      if (!/^https?:\/\//.test(body.destination)) throw invalid('A link leads to a web address');
    };
    // Creates a link, or changes `known`: its fields are spread first, so the id remains and the
    // same record is written again.
    const save = async (call: Call, body: { destination: string }, known?: EntityBase): Promise<ShortLink> => {
      checkDestination(body);
      // Five random bytes make 7 letters. A change keeps the slashtag, so an address already
      // handed out goes on working.
      const slashtag = known?.['slashtag'] ?? randomBytes(5).toString('base64url');
      // The way of phones belongs to the former destination.
      const record = { ...known, slashtag, destination: body.destination, forPhones: null, _tenantRef: call.caller.tenantId };
      const [saved] = await links.put([record], { userId: call.caller.userId });
      return answer(call, saved!);
    };

    serve(linkRoutes.find, (_, call) => {
      const where = { slashtag: call.query['slashtag'] ?? '' };
      return links.find(where, call.caller.tenantId).map((link) => answer(call, link));
    });
    serve(linkRoutes.create, (body, call) => save(call, body));
    // `own` runs before `save`, so a link of another tenant is refused before the body is looked
    // at.
    serve(linkRoutes.change, (body, call) => save(call, body, own(call)));
    // A link has one way for phones: a second rule replaces the first, and only the destination of
    // the body is used.
    serve(linkRoutes.addRule, async (body, call) => {
      checkDestination(body);
      const [saved] = await links.put([{ ...own(call), forPhones: body.destination }], { userId: call.caller.userId });
      return answer(call, saved!);
    });
    serve(linkRoutes.delete, async (_, call) => {
      const link = own(call);
      await links.delete([link._id], { userId: call.caller.userId });
      return answer(call, link);
    });
    // Whoever follows a link names no tenant, so the slashtag alone decides, across all tenants.
    serve(linkRoutes.follow, (_, { params, reply, request }) => {
      const [link] = links.find({ slashtag: params['slashtag'] ?? '' });
      if (!link) throw notFound();
      const isPhone = PHONES.test(request.headers['user-agent'] ?? '');
      // Phones go where all others go while `forPhones` is null or absent.
      const destination = ((isPhone && link['forPhones']) || link['destination']) as string;
      return reply.redirect(withHost(destination, hostOf(request)));
    });
    serve(linkRoutes.smsSegments, (body) => {
      checkShape(body, { message: 'text' });
      const [whole, part] = PHONE_LETTERS.test(body.message) ? PLAIN : UNICODE;
      const { length } = body.message;
      // 161 phone letters give ceil(161 / 153) = 2, 71 others ceil(71 / 67) = 2, and an empty text
      // gives 0. The length counts UTF-16 units, so most emoji count as two or more.
      return { count: length <= whole ? Math.min(length, 1) : Math.ceil(length / part) };
    });
  },
};
