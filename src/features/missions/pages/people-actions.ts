/** Calling somebody who stands on the page of a mission, and writing to them. */
import type { Injector } from '@angular/core';
import { SessionService } from '@core/session/session.service';
import { FeatureDirectory } from '@shell/menus/feature-directory';
import { UtilsService } from '@shell/utils/utils.service';
import type { DetailAction } from '../elements/mission-fact';

export function peopleActions(injector: Injector): DetailAction[] {
  const [directory, session] = [injector.get(FeatureDirectory), injector.get(SessionService)];
  const { canVideoCall, canChatSingle } = injector.get(UtilsService).getPermissions();
  const offer = (isAllowed: unknown, flow: string, icon: string, text: string): DetailAction[] =>
    isAllowed && directory.canCall(flow)
      ? [
          {
            ...{ text, icon: () => icon, iconColor: () => 'app-color', isVisible: ({ _id }) => _id !== session.userId },
            handler: (user) => directory.call(flow, user, session.user),
          },
        ]
      : [];
  return [
    ...offer(canVideoCall, 'showVideocall', 'videocamera', 'VIDEOCALL'),
    ...offer(canChatSingle, 'showChat', 'chat', 'CHAT'),
  ];
}
