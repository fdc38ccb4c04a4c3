/** Lists that only administrators see: permissions, keys, and the logs of the backend. */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { MessagesService } from '@core/services/messages.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { escapeMarkup } from '@helpers/markup';
import { is } from '@models/filters';
import { NotAcceptable } from '@shell/dialogs/form-then-save';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';

const latestFirst = { sorts: [{ colId: '_ect', sort: 'desc' }] };
/**
 * Spread into the lists whose records nobody creates or edits by hand. `as const` keeps the type
 * 'nobody', which would otherwise widen to string.
 */
const written = { create: 'nobody', edit: 'nobody' } as const;

export const permissionLists: AdminList = {
  value: 'aclPermissionList',
  title: 'PERMISSIONLISTS',
  icon: 'list',
  position: 400,
  createText: 'NEWPERMISSIONLIST',
  create: 'administrators',
  edit: 'administrators',
  settings: () => ({ sorts: [{ colId: 'title', sort: 'asc' }], editsInFormOnly: true }),
};

/** All companies share these records. */
export const permissions: AdminList = {
  value: 'aclPermission',
  title: 'PERMISSIONS',
  icon: 'key',
  position: 410,
  createText: 'NEWPERMISSION',
  create: 'operator',
  edit: 'operator',
  settings: () => {
    // `inject` works only in an injection context, so the services are taken while `settings` runs
    // and kept for `beforeSaveFn`, which is called later.
    const broker = inject(BrokerService);
    const translate = inject(TranslateService);
    return {
      sorts: [{ colId: '_id', sort: 'asc' }],
      editsInFormOnly: true,
      /** Refuses an id that exists, as the new permission would replace the other one. */
      beforeSaveFn: async (entered: EntityBase, source?: Partial<EntityBase>) => {
        // A permission that is stored already would find itself as the duplicate, so only one
        // without a source id is looked up.
        if (source?._id) return entered;
        // The trimmed id is both looked up and saved: ' orders ' is compared as 'orders' and
        // stored as 'orders'. Without this, two ids could differ by blanks alone.
        const _id = entered._id.trim();
        const filters = [[is('_id', 'eq', _id)]];
        // Only the existence of such a record matters, so one id is enough and no count is asked
        // for.
        const same = broker.getAll({ collectionName: 'aclPermission', filters, fields: ['_id'], limit: 1, noCount: true });
        // Throwing means that no record is handed back for saving. The id was typed by a person
        // and is escaped before it goes into the message.
        if ((await firstValueFrom(same)).length)
          throw new NotAcceptable(translate.get('CUSTOMMODELNAMEERROR', { name: escapeMarkup(_id) }));
        return { ...entered, _id };
      },
    };
  },
};

/**
 * Only editing is closed here. New keys come from `onCreate`, which asks the service for them
 * instead of opening a form.
 */
export const apiKeys: AdminList = {
  value: 'publicAPITokens',
  title: 'APIKEYS',
  icon: 'link',
  position: 430,
  createText: 'NEWAPIKEY',
  edit: 'nobody',
  settings: (): AdminSettings => {
    const accounts = inject(AuthenticationService);
    const dialog = inject(DialogService);
    const utils = inject(UtilsService);
    const act = inject(AskCallTell);
    return {
      ...latestFirst,
      /** The password of a new key is shown only once, and not kept. */
      onCreate: async () => {
        // A selection that is closed without a choice leaves `tenant` undefined. The `&&` in the
        // next step then skips the call, and the empty answer ends the creation without a dialog.
        const tenant = (await utils.showTenantSelection())?.data;
        const answer = tenant && (await act.call(() => accounts.createPublicApiToken(tenant)));
        if (!answer) return;
        // An answer without credentials leaves `username` undefined, and then no dialog opens.
        const { username, password } = answer.credentials ?? {};
        // The values end up inside markup, so they are escaped. The names are fixed words from the
        // code below and need no escaping.
        const line = (name: string, value: string) => `<i>${name}</i>: ${escapeMarkup(value)}`;
        if (username) await dialog.alert('CREDENTIALS', `${line('username', username)} </br> ${line('password', password)}`);
      },
    };
  },
};

export const problems: AdminList = {
  value: 'internalIssues',
  title: 'PROBLEMS',
  icon: 'warning',
  position: 440,
  createText: '',
  ...written,
  settings: () => latestFirst,
};

export const blockedAddresses: AdminList = {
  value: 'emailSuppressionList',
  title: 'BLOCKEDADDRESSES',
  icon: 'close',
  position: 450,
  createText: '',
  ...written,
  settings: (grid: () => AppGridComponent): AdminSettings => {
    const messages = inject(MessagesService);
    const act = inject(AskCallTell);
    const unblock = async (row: EntityBase): Promise<void> => {
      const params = { email: String(row['email']) };
      const question = { header: 'UNBLOCK', message: 'UNBLOCKCONFIRM', params };
      // The row leaves the grid only after a truthy result, so a question that is declined keeps
      // it there. It is taken out directly, without reading the list again.
      if (await act.askAndCall(question, () => messages.unblockEmails([params.email]))) grid().remove(row);
    };
    return { ...latestFirst, secondaryActions: [{ text: 'UNBLOCK', icon: 'unlock', handler: unblock }] };
  },
};

export const mailEvents: AdminList = {
  value: 'emailEvents',
  title: 'MAILEVENTS',
  icon: 'send',
  position: 460,
  createText: '',
  ...written,
  settings: () => latestFirst,
};

export const passwordChanges: AdminList = {
  value: 'userPasswordChange',
  title: 'PASSWORDCHANGES',
  icon: 'password',
  position: 470,
  createText: '',
  ...written,
  settings: () => latestFirst,
};
