/** The choices "me" and "my store", for stored queries: they mean the person who opens the query. */
import { SessionPlaceholder } from '@helpers/conditions/session-placeholders';
import { translateKey } from '@helpers/texts';
import type { FilterInput } from '@forms/rules/filter-form';

const PLACEHOLDERS: Record<string, [_id: SessionPlaceholder, title: string] | undefined> = {
  user: [SessionPlaceholder.sessionUserId, 'ZUVEXAME'],
  location: [SessionPlaceholder.sessionLocationId, 'MYSTORE'],
  locations: [SessionPlaceholder.sessionLocationId, 'MYSTORE'],
};

export function withSessionValues(field: FilterInput): FilterInput {
  const [_id, title] = PLACEHOLDERS[field.collectionName ?? field.type ?? ''] ?? [];
  return _id && title ? { ...field, sessionValues: [{ _id, title: translateKey(title) }] } : field;
}
