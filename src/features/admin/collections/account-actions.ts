/** What administrators can do with accounts: set another password or user name, and end all sessions. */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { EntityAction } from '@helpers/actions';
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { ChosenRecords } from '@shell/lists/list-choice';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';
import { isArchive } from './archive';

type Person = EntityBase & { username?: string };

/**
 * Both log-out actions share this question, so one text has to fit a single account as well as
 * many.
 */
const LOGOUT = { header: 'FORCELOGOUT', message: 'FORCELOGOUTCONFIRM' };

/**
 * Has to be called where `inject` works, since it fetches its services right away. The grid comes
 * as a function and is asked for only when an action runs or its visibility is checked.
 */
export function accountActions(grid: () => AppGridComponent): {
  secondaryActions: EntityAction<Person>[];
  globalActions: EntityAction<ChosenRecords>[];
} {
  const accounts = inject(AuthenticationService);
  const session = inject(SessionService);
  const forms = inject(FormThenSave);
  const act = inject(AskCallTell);

  const dialogOf = (title: string, ...formDefinition: FormField[]) => ({
    title,
    formDefinition,
    noTenant: true,
    width: 480,
    height: 'small' as const,
  });

  /** Asks for a new password in a password field, and does not keep it. When it is refused, it can be corrected in the same form. */
  const resetPassword = async (user: Person): Promise<void> => {
    // The name of the field is the key under which the entered value reaches the callback, so the
    // two have to change together.
    const field = { name: 'password', title: 'NEWPASSWORD', type: FormFieldType.password, required: true };
    const isSet = await forms.open({ options: dialogOf('RESETPASSWORD', field) }, ({ password }: { password: string }) =>
      accounts.passwordResetAdmin(user, password),
    );
    if (isSet) await act.tellDone('USERPASSWORDSET');
  };

  const updateUsername = async (user: Person): Promise<void> => {
    const field = { name: 'username', title: 'USERNAME', type: FormFieldType.text, required: true };
    const form = { data: { username: user.username }, options: dialogOf('UPDATEUSERAME', field) };
    // What this callback returns becomes `saved`. It is the trimmed name, so the row later shows
    // exactly what was sent: " anna " is sent and shown as "anna".
    const saved = await forms.open(form, async (entered: { username: string }) => {
      const username = entered.username.trim();
      await firstValueFrom(accounts.updateProfile({ _id: user._id, username }, true, ['_id', 'username']));
      return username;
    });
    if (!saved) return;
    // The grid gets a copy of the record with the new name; the object that the action was given
    // stays as it was.
    grid().insert({ ...user, username: saved });
    await act.tellDone('UPDATEUSERAMEDONE');
  };

  const logOut = async (user: Person): Promise<void> => {
    // False means that the user declined or that the call failed. A failure has already been
    // reported by then, so nothing more is said here.
    if (await act.askAndCall(LOGOUT, () => accounts.forceLogout([user._id]))) await act.tellDone('FORCELOGOUTDONE');
  };

  /** The administrator himself stays signed in. */
  const logOutAll = async (chosen: ChosenRecords): Promise<void> => {
    // The ids are read inside the work, so only after the user has agreed. If reading them fails,
    // this is reported like a failed log-out.
    const isDone = await act.askAndCall(LOGOUT, async () => {
      const ids = await chosen.ids();
      return firstValueFrom(accounts.forceLogout(ids.filter((id) => id !== session.userId)));
    });
    if (isDone) await act.tellDone('FORCELOGOUTDONE');
  };

  // Worked out at each check, because the grid may show another collection later. A grid without a
  // collection name counts as not being an archive.
  const isHere = (): boolean => !isArchive(grid().collectionName ?? '');
  return {
    secondaryActions: [
      { text: 'UPDATEUSERAME', icon: 'edit', isVisible: isHere, handler: updateUsername },
      { text: 'RESETPASSWORD', icon: 'password', isVisible: isHere, handler: resetPassword },
      {
        text: 'FORCELOGOUT',
        icon: 'logout',
        handler: logOut,
        isVisible: (user) => isHere() && user._id !== session.userId,
      },
    ],
    globalActions: [{ text: 'FORCELOGOUT', icon: 'logout', isVisible: isHere, handler: logOutAll }],
  };
}
