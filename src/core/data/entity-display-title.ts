/*
 * Picks the text that stands for a record on screen, by the collection it comes from: a person's
 * name, the name of the record's user, or a stored text in translation. Without a record or a
 * collection it gives a general label.
 */
import { translateStoredText, userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';

type Person = Parameters<typeof userDisplayName>[0];
interface Titled {
  title?: string;
  name?: string;
  text?: string;
  user?: Person;
  product?: { title?: string } | null;
}

/** The name under which people know a record. */
export function entityDisplayTitle(entity: object | null | undefined, collectionName?: string | null): string {
  if (!entity || !collectionName) return translateKey('DETAIL');
  const { title, name, text, user, product } = entity as Titled;
  switch (collectionName) {
    case 'user':
    case 'users':
      return userDisplayName(entity as Person);
    case 'geofilters':
    case 'campaignfilters':
    case 'publicAPITokens':
      return userDisplayName(user);
    case 'locations':
    case 'missions':
      return translateStoredText(title ?? '');
    default:
      // An empty title also falls through: { title: '', name: 'Till' } gives "Till".
      return translateStoredText(title || name || text || product?.title || translateKey('DETAIL'));
  }
}
