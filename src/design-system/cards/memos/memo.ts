/** The parts of a task that are shown both in its list and in its dialog. */
import { html, nothing } from 'lit';
import '../../foundation/components/zux-icon';
import type { PhotoAnnotation } from '@helpers/annotations';
import { type DateInput, formatDate, isDateBefore } from '@helpers/dates';
import { isEntityCreator } from '@helpers/entities';
import { readSession } from '@helpers/host-bridge';
import { annotatedImageUrl } from '@helpers/media-url';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { showConfirm } from '../../foundation/overlays/presenters';
import { css } from '../../foundation/theme/css';
import '../../widgets/lists/zux-avatars';
import '../../widgets/zux-avatar';
import type { AvatarUser } from '../../widgets/zux-avatar';
import '../../widgets/zux-img';

export interface MemoRecord {
  _id: string;
  title?: string;
  description?: string;
  imageData?: string;
  /** What somebody has drawn and written on the picture. */
  imageEdit?: { drawings?: string | null; annotations?: PhotoAnnotation[] | null } | null;
  duedate?: DateInput | null;
  done?: boolean;
  finishedDate?: DateInput | null;
  users?: AvatarUser[];
  /** Only these people may tick the task. */
  usersRef?: string[];
  /** Who has done the task. */
  owner?: AvatarUser | null;
  creatorRef?: string;
  _acl?: { creator?: string | null };
  _lmt?: DateInput;
}

/** The picture of a task, with what was drawn on it. */
export const pictureOfMemo = ({ imageData = '', imageEdit }: MemoRecord): string =>
  annotatedImageUrl(imageData, { edit: imageEdit?.drawings });

/** Whether a list holds the open tasks or those that are done. */
export type MemoListType = 'open' | 'closed';

type Session = { userId?: string } | undefined;

export const isAssignee = ({ usersRef = [] }: MemoRecord): boolean => usersRef.includes(readSession<Session>()?.userId ?? '');

export const isCreator = (memo: MemoRecord): boolean => isEntityCreator(memo, readSession<Session>());

export const confirmDeletion = (): Promise<boolean | null> =>
  showConfirm(
    translateKey('DELETE'),
    [translateKey('CANCEL'), translateKey('ZUVEXAOK')],
    translateKey('DELETETODOTASKCONFIRM'),
    'danger',
  );

export const memoStyles = css`
  .due {
    color: var(--ink-soft);
    font-size: var(--font-size-12);
    font-variant-numeric: tabular-nums;
    white-space: nowrap;
  }
  .due.danger {
    color: var(--danger-ink);
    font-weight: var(--font-weight-700);
  }
  .done-by {
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    color: var(--ink-soft);
    font-size: var(--font-size-12);
  }
`;

export function renderDueDate({ duedate }: MemoRecord, type?: string) {
  if (!duedate) return nothing;
  const isLate = type !== 'closed' && isDateBefore(duedate, new Date());
  return html`
    <span class="due ${isLate ? 'danger' : ''}">${formatDate(duedate, 'L')}</span>
  `;
}

export function renderDoneBy({ done, owner, _lmt, finishedDate = _lmt }: MemoRecord) {
  if (!done || !owner) return nothing;
  return html`
    <div class="done-by">
      <zux-avatar size="extra-small" .user=${owner}></zux-avatar>
      <span>${userDisplayName(owner)}${finishedDate ? ` · ${formatDate(finishedDate, 'L LT')}` : ''}</span>
    </div>
  `;
}
