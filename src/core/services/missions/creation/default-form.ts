/** The form of a new campaign: one page, which has questions only for boards. */
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import { translateKey } from '@helpers/texts';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { MissionDescription } from '@models/mission-description.model';
import type { User } from '@models/user.model';
import type { FormSlide } from '@models/form-definition/definition';

const { text, user, date, textarea } = FormFieldType;
const half = { hideOptional: true, flex: 50 };

/**
 * Titles and placeholders are translation keys here; updateCampaignKanban turns them into texts
 * and locks the fields.
 */
const cardFields = (): object[] => [
  ...[{ name: 'title', type: text, title: 'TITLE', icon: 'text-predefined', placeholder: 'ADDTITLE', required: true }],
  ...[{ name: 'user', type: user, title: 'ASSIGNEDTO', filterName: 'userRef', icon: 'user', placeholder: 'UNASSIGNED', ...half }],
  ...[{ name: 'duedate', type: date, title: 'DUEDATE', icon: 'calendar', placeholder: 'ADDDUEDATE', ...half }],
  ...[{ name: 'description', type: textarea, title: 'DESCRIPTION', icon: 'note', language: 'html', hideOptional: true }],
];

const column = (title: string, color: string) => ({ _id: generateUniqueId(), title, color });

/**
 * Changes the given campaign in place. creatorRef is overwritten even without a creator and is
 * then undefined.
 */
export function updateCampaignKanban(campaign: Partial<MissionDescription>, kind: string, creator?: User | null): void {
  const isBoard = kind === 'kanban';
  const items = (isBoard ? cardFields() : []).map((field) => {
    const { title, placeholder } = field as { title: string; placeholder?: string };
    // The description field has no placeholder, so its copy gets no such key and nothing undefined
    // is sent to the translation.
    return { ...field, title: translateKey(title), ...(placeholder && { placeholder: translateKey(placeholder) }), locked: true };
  });
  // In processes and requests the first page is for the person who starts them.
  const asker = traitsOf({ type: kind }).start === 'activated' ? { service: true } : {};
  // Fills in slides that are null or undefined. An empty array counts as present and stays empty.
  campaign.slides ??= [
    { _id: generateUniqueId(), title: translateKey('FORMCREATORPAGEDEFAULTTITLE'), items, ...asker },
  ] as FormSlide[];
  campaign.creatorRef = creator?._id;
  if (!isBoard) return;
  const board = campaign as Record<string, unknown>;
  // Both lists are replaced together, so that the ids in usersRef match the people in users: one
  // entry with a creator, none without.
  Object.assign(board, { usersRef: creator ? [creator._id] : [], users: creator ? [creator] : [] });
  // Replaces columns that the campaign already has. As each column gets a new id, a second run on
  // the same board would leave references to the earlier ids without a column.
  if (board['kanbanType'] === 'default')
    board['kanbanColumns'] = [column('TODO2', 'accent'), column('INPROGRESS', 'info'), column('ZUVEXADONE', 'energized')];
}
