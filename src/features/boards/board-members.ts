import { is } from '@models/filters';
import type { User } from '@models/user.model';
import type { UtilsService } from '@shell/utils/utils.service';
import type { Board } from './board-types';

/** Lets the user choose people who are not on the board yet. */
export async function chooseMembers(utils: UtilsService, { usersRef = [] }: Board): Promise<User[]> {
  const chosen = (await utils.showUsersSelection({ title: 'INVITEPEOPLE', filters: [[is('_id', 'nin', usersRef)]] }))?.data;
  return [chosen ?? []].flat() as User[];
}
