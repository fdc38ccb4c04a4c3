/** Tells those who have a to-do or a board open that it has changed, also when the change was made without a network and arrives later. */
import { boardChannel, todoChannel } from '@contract/realtime';
import type { BackendModule, Change } from '../../backend';

export const openMissionsModule: BackendModule = {
  name: 'open-missions',
  start({ database, realtime }) {
    /** Whoever has moved a card sees it in its new place, and may be moving the next one. */
    const tellBoard = ({ before, after, by }: Change, boardId: unknown): void => {
      const { _tenantRef = '' } = (after ?? before)!;
      const changed = { action: 'cardChanged' };
      if (typeof boardId !== 'string' || by.isSilent) return;
      realtime.tell(_tenantRef, boardChannel(boardId), ({ userId }) => (userId === by.userId ? undefined : changed));
    };
    database.onChange('missions', (change) => {
      const { _id, _tenantRef = '', descriptionRef } = (change.after ?? change.before)!;
      if (!change.by.isSilent) realtime.publish(_tenantRef, todoChannel(_id), { type: 'update' });
      tellBoard(change, descriptionRef);
    });
    database.onChange('missiondatas', (change) => {
      tellBoard(change, (change.after ?? change.before)!['missiondescriptionRef']);
    });
  },
};
