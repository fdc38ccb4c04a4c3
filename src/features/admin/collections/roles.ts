import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { SessionRole } from '@core/session/session-state';
import { SessionService } from '@core/session/session.service';
import type { AdminList, AdminSettings } from '@shell/grid/admin-entry';
import type { AppGridComponent } from '@shell/grid/app-grid.component';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';

type Role = EntityBase & SessionRole & { users?: EntityBase[]; usersRef?: string[] };

function settings(grid: () => AppGridComponent): AdminSettings {
  const accounts = inject(AuthenticationService);
  const broker = inject(BrokerService);
  const session = inject(SessionService);
  const utils = inject(UtilsService);
  const act = inject(AskCallTell);

  /** Whoever is unticked keeps the role until there is another one. */
  const chooseUsers = async (role: Role): Promise<void> => {
    const picked = await utils.showUsersSelection({
      saveText: 'ASSIGN',
      filters: [[{ field: '_tenantRef', operator: { _id: 'eq' }, value: role._tenantRef }]],
      initialSelection: role.users ?? [],
    });
    const people = [picked?.data ?? []].flat();
    if (!people.length) return;
    const users = people.map(({ _id }) => ({ _id }));
    const assigned = await act.call(() => accounts.assignRole(role._id, users));
    if (assigned) grid().insert(assigned);
  };

  return {
    sorts: [{ colId: 'title', sort: 'asc' }],
    editsInFormOnly: true,
    secondaryActions: [{ text: 'EDITUSERS', icon: 'users', isVisible: () => accounts.isAdmin(), handler: chooseUsers }],
    /** Lists and forms name people's roles by what the session knows. */
    afterUpsertFn: (saved: Role) => {
      session.allRoles = [...session.allRoles.filter(({ _id }) => _id !== saved._id), saved];
      return firstValueFrom(broker.getById('aclRole', saved._id));
    },
  };
}

export const roles: AdminList = {
  value: 'aclRole',
  title: 'ACLROLES',
  icon: 'role',
  position: 30,
  createText: 'NEWROLE',
  create: 'administrators',
  edit: 'administrators',
  settings,
};
