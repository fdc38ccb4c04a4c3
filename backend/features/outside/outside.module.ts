/** Lists of outside services, such as places and stock photos. Each comes from a stand-in beside this file, which the real service can replace. */
import { hasPermission } from '@contract/permissions';
import { outsideRoutes, routes } from '@contract/routes';
import { plainText } from '@helpers/plain-text';
import type { BackendModule, Call } from '../../backend';
import { forbidden, invalid, notFound } from '../../http/errors';
import { checkShape } from '../../http/shapes';
import { drawGif, listGifs } from './gifs';
import { searchPlaces } from './place-search';
import type { Point } from './places';
import { listPhotos, photoOf } from './stock-photos';

/**
 * The upper limit for pictures, photos and groups; places stop at 20.
 */
const MOST_ROWS = 100;

/** A whole number from the address, not below `least`. */
function numberOf(value: string | undefined, usual: number, least = 0): number {
  // A missing or empty value takes the usual number. "2.7" becomes 2, while "abc" and "Infinity"
  // are refused as invalid.
  const number = value ? Math.trunc(Number(value)) : usual;
  if (!Number.isFinite(number)) throw invalid(`"${String(value)}" is no number`);
  return Math.max(number, least);
}
/**
 * Without a value 20 rows, "0" gives 1 and "500" gives 100.
 */
const rowsOf = (value: string | undefined): number => Math.min(numberOf(value, 20, 1), MOST_ROWS);

export const outsideModule: BackendModule = {
  name: 'outside services',
  start({ serve }) {
    serve(outsideRoutes.gifs, (_body, { params, query }) => {
      // The search words count only for the list named "search"; any other list shows all
      // pictures.
      const search = params['list'] === 'search' ? (query['q'] ?? '') : '';
      return listGifs(params['type'] ?? '', search, numberOf(query['offset'], 0), rowsOf(query['limit']));
    });
    serve(routes.gif, async (_body, { params, reply }) => {
      const picture = await drawGif(params['name'] ?? '');
      if (!picture) throw notFound('There is no such picture');
      return reply.headers({ 'content-type': 'image/gif', 'cache-control': 'max-age=3600' }).send(picture);
    });

    // Pages count from 1. Of the two routes below, the plain list passes on the rows alone, the
    // search the whole answer with its total.
    const photos = (search: string, { caller, query }: Call) =>
      listPhotos(caller.tenantId, search, numberOf(query['page'], 1, 1), rowsOf(query['per_page']));
    serve(outsideRoutes.photos, (_body, call) => photos('', call).results);
    serve(outsideRoutes.searchPhotos, (_body, call) => photos(call.query['query'] ?? '', call));
    serve(outsideRoutes.photo, (_body, { caller, params }) => photoOf(caller.tenantId, params['id'] ?? ''));

    serve(outsideRoutes.places, (_body, call) => answerPlaces(call));

    serve(outsideRoutes.ipLocation, (_body, { backend }) => ({ countryCode: backend.settings.callerCountry }));

    serve(outsideRoutes.socialGroups, (body, { backend, caller }) => {
      checkShape(body, { query: 'record' });
      const where = { isRole: { neq: true }, type: { nin: ['plan'] } };
      // A limit that is missing, 0 or no number becomes 20.
      const groups = backend.records.find(caller, 'groups', {
        where,
        limit: Math.min(Number(body.query.limit) || 20, MOST_ROWS),
      });
      return {
        data: groups.map(({ _id, title, icon, description }) => ({
          id: _id,
          name: String(title),
          icon: (icon as { _downloadURL?: string } | undefined)?._downloadURL,
          description: (description as string | undefined) ?? '',
        })),
      };
    });
    serve(outsideRoutes.socialPost, async (body, { backend, caller }) => {
      checkShape(body, { groupIds: 'texts', options: 'record' });
      // Admins need no permission of their own. The check stands before the outbox, so a refused
      // post leaves nothing there.
      if (!caller.isAdmin && !hasPermission(caller.roles, 'canSocialShare')) throw forbidden('Others share posts outside');
      const { groupIds, options } = body;
      await backend.outbox.send({
        kind: 'event',
        to: groupIds,
        subject: 'Post in the social network',
        content: options,
        links: [],
      });
      // This is the number of groups addressed, not of posts delivered.
      return { data: { count: groupIds.length } };
    });
  },
};

/**
 * Answers in one of two ways: by text, where a point only says what is near, or by what lies
 * around a point, which must then be given. "geocode" goes the first way with a text and the
 * second without.
 */
async function answerPlaces({ params, query }: Call) {
  const request = params['request'] ?? '';
  // The point is read before the request is looked at, so a malformed one is refused even where
  // none is needed.
  const point = pointOf(query['latlng'] ?? query['location']);
  // "fr" and "pt-BR" pass; anything of another form falls back to English.
  const language = /^[a-z]{2}(-\w+)?$/i.test(query['language'] ?? '') ? query['language']! : 'en';
  const limit = Math.min(rowsOf(query['limit']), 20);
  // An empty parameter counts as missing here, so the next one gets its turn.
  const text = query['input'] || query['search'] || query['address'] || query['keyword'] || '';
  if (['autocomplete', 'predictions'].includes(request) || (request === 'geocode' && text)) {
    return { results: await searchPlaces({ text, language, limit, near: point }) };
  }
  if (!['nearby', 'placecodes', 'geocode'].includes(request)) throw notFound(`There is no request "${request}"`);
  if (!point) throw invalid('"location" is a latitude and a longitude, parted by a comma');
  const around = await searchPlaces({ near: point, radius: numberOf(query['radius'], 1000), language, limit });
  const wanted = plainText(text);
  // Without a text the wanted part is empty and every place found stays.
  return { results: around.filter(({ formatted_address }) => plainText(formatted_address).includes(wanted)) };
}

/**
 * Reads "45.76,4.84" as latitude and longitude. No text means no point, which is no error here;
 * the caller decides whether it needs one.
 */
function pointOf(text: string | undefined): Point | undefined {
  if (!text) return undefined;
  const [latitude = NaN, longitude = NaN, ...others] = text.split(',').map(Number);
  // The comparisons are negated so that NaN is refused too: "north" has no number, and "45" lacks
  // its longitude. A third number is refused as well.
  if (others.length || !(Math.abs(latitude) <= 90) || !(Math.abs(longitude) <= 180)) throw invalid(`"${text}" is no place`);
  return [latitude, longitude];
}
