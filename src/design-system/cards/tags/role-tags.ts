/** Tags for a person's role, and for what the user may do with a record. */
import { readSession } from '@helpers/host-bridge';
import { translateStoredText } from '@helpers/text';
import { type TagElement, asTyped } from '../../widgets/render-tag';
import { stateTag } from './tag-parts';

export function getAclRoleTags(item: { aclRole?: { title?: string | null } | null } | null | undefined): TagElement[] {
  const title = item?.aclRole?.title;
  return title ? [{ innerHTML: asTyped(translateStoredText(title)), color: 'stable-to-stable-20' }] : [];
}

/**
 * Gives exactly one tag, for the strongest role that fits: owner, then editor, then viewer. A user
 * who created the record and is also listed in editorsRef gets ROLEOWNER alone. A record without
 * editorsRef falls through to ROLEVIEWER unless the user created it.
 */
export function getOwnershipRoleTags(item: { creatorRef?: string | null; editorsRef?: string[] | null }): [TagElement] {
  const userId = readSession<{ userId?: string }>()?.userId ?? '';
  if (userId && item.creatorRef === userId) return [stateTag('ROLEOWNER', 'dark-to-light')];
  if (item.editorsRef?.includes(userId)) return [stateTag('ROLEEDITOR', 'app-color')];
  return [stateTag('ROLEVIEWER', 'stable-light-to-light-10')];
}
