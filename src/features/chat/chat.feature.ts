/*
 * Describes chats and video calls to the shell as one object: flows, a route, work on connecting
 * and disconnecting, openers for records, and a widget for the home page. The flows, pages and
 * widget sit behind import() inside functions, so reading the description loads none of their
 * code. The hooks and openers receive utils and call the flows through it by name. The declaration
 * at the end makes those names known to the type checker.
 */
import { runtime } from '@core/platform/runtime';
import type { CallUser } from '@core/ui/video-call.service';
import { ChatMessageType } from '@helpers/chat-media';
import type { ChatMessageOptions } from '@models/chat-message-options';
import { type Feature, isOnline, pageOf } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./calls/call.flows').then((m) => m.CallFlows),
    'initVideocalls', 'endVideocalls', 'confirmVideocall', 'showVideocall', 'showVideocallCreate', 'showWaitingRoom',
    'answerVideocall', 'openVideocall', 'closeVideocall', 'onVideoCallNotification', 'showReplayVideoCallModal',
  ),
  ...flowsOf(() => import('./people.flows').then((m) => m.PeopleFlows), 'joinPeople', 'leavePeople', 'sendWaitingMessages'),
  ...flowsOf(() => import('./waiting-messages').then((m) => m.WaitingMessages), 'countWaitingMessages'),
  ...flowsOf(() => import('./shell-chat.flows').then((m) => m.ShellChatFlows), 'initChatLive', 'endChatLive'),
  ...flowsOf(
    () => import('./chat.flows').then((m) => m.ChatFlows),
    'showChat', 'showChatById', 'showChatByRecordId', 'showChatByChannel', 'showChatModal', 'showChatCreateAdvance',
    'showChatCreate', 'showChatDirectCreate', 'showChatGroupCreate', 'sendToChat', 'sendPhotoToChat',
  ),
};

type Opener = NonNullable<Feature['recordOpeners']>[string];
/** Opens what a notification is about, which also says what kind of chat it was. */
const toldBy: Opener = {
  // Only a push of type videocall goes to openVideocall, with the people and the chat from its
  // options. Anything else, also a missing push, is looked up as a chat; without isGroup, both
  // collections may be searched.
  openById: (utils, id, push?: { isGroup?: boolean; type?: string; options?: ChatMessageOptions }) =>
    push?.type === ChatMessageType.videocall
      ? utils.openVideocall(id, push.options?.users as CallUser[], push.options?.chat)
      : utils.showChatByRecordId(id, push?.isGroup),
};
const direct: Opener = { openById: (utils, id) => utils.showChatByRecordId(id) };
/**
 * Passing true skips the lookup in 'channel', so the record is sought in 'channels' and shown as
 * that of a team.
 */
const team: Opener = { openById: (utils, id) => utils.showChatByRecordId(id, true) };

export const chatFeature: Feature = {
  flows,
  modules: { '@chat': () => (runtime.layout === 'web' ? import('./chat.module.web') : import('./chat.module')) },
  pages: [
    {
      path: 'chats',
      loadComponent: pageOf(
        () => import('./chats.web').then((m) => m.AppChatsPageComponent),
        () => import('./chats.mobile').then((m) => m.AppChatsMobilePageComponent),
      ),
    },
  ],
  frame: {
    // The three start together, so none may rely on another having finished. If one fails, the
    // whole promise rejects.
    connect: (utils) => Promise.all([utils.joinPeople(), utils.initChatLive(), utils.initVideocalls()]),
    disconnect: (utils) => Promise.all([utils.leavePeople(), utils.endChatLive(), utils.endVideocalls()]),
    unsentWork: {
      position: 4,
      message: 'SYNCINGCHATS',
      isForUser: () => true,
      count: (utils, withRefused) => utils.countWaitingMessages(withRefused),
      send: (utils) => utils.sendWaitingMessages(),
    },
  },
  recordOpeners: { chat: direct, chats: toldBy, channel: direct, channels: team },
  homeWidgets: [
    {
      name: 'ZUVEXACHAT',
      icon: 'chat',
      position: 15,
      web: false,
      mobile: true,
      permissions: ['canChat'],
      isPossible: isOnline,
      load: () => import('./chat-wizard.component').then((m) => m.AppChatWizardComponent),
    },
  ],
};

declare module '@shell/utils/flows' {
  // Derived from the object above, so a name added there is typed here without another edit.
  interface Flows extends FlowsIn<typeof flows> {}
}
