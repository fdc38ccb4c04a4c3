/** Buttons on the page of a mission with which the user can call people or write to them. */
import type { Injector } from '@angular/core';
import { SessionService } from '@core/session/session.service';
import type { User } from '@models/user.model';
import { UtilsService } from '@shell/utils/utils.service';
import type { DetailAction } from '../elements/mission-fact';

/**
 * Takes the injector as an argument, so it also works outside an injection context. Permissions
 * are read once per call; with neither of them the list is empty.
 */
export function peopleActions(injector: Injector): DetailAction[] {
  const session = injector.get(SessionService);
  const utils = injector.get(UtilsService);
  const { canVideoCall, canChatSingle } = utils.getPermissions();
  const action = (icon: string, text: string, handler: DetailAction['handler']): DetailAction => ({
    text,
    icon: () => icon,
    iconColor: () => 'app-color',
    // Judged for each person in turn: nobody gets buttons to call himself or write to himself.
    isVisible: ({ _id }) => _id !== session.userId,
    handler,
  });
  // The call includes both sides, the chosen person first and then the signed-in user.
  return [
    ...(canVideoCall
      ? [action('videocamera', 'VIDEOCALL', (user) => utils.showVideocall([user as User, session.user as User]))]
      : []),
    ...(canChatSingle ? [action('chat', 'CHAT', (user) => utils.showChat(user as User))] : []),
  ];
}
