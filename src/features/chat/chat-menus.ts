/** The actions for a chat: on its row in a list, and in the menu of the open chat. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { type ButtonConfig, type EntityAction, buildActionButton } from '@helpers/actions';
import type { ChatChannel } from '@models/chat-channel.model';
import { UtilsService } from '@shell/utils/utils.service';
import { ChannelService } from './channel.service';
import { ChatUtilsService } from './chat-utils.service';

/** Actions that a page leaves out of its menu. */
export interface ChatMenuLimits {
  preventArchive?: boolean;
  /** For teams, this also hides the administrators and the way to leave. */
  preventViewUsers?: boolean;
  preventMute?: boolean;
}

type ChatAction = EntityAction<ChatChannel>;

@Injectable({ providedIn: 'root' })
export class ChatMenus {
  private readonly channels = inject(ChannelService);
  private readonly chatUtils = inject(ChatUtilsService);
  private readonly utils = inject(UtilsService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly session = inject(SessionService);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  private readonly archive: ChatAction = {
    text: () => this.translate.get('ARCHIVE'),
    icon: 'archive',
    iconColor: 'light-to-dark',
    cssClass: this.look('dark'),
    isVisible: ({ archivesRef }) => !archivesRef?.includes(String(this.session.userId)),
    handler: (channel) => this.utils.attempt(() => this.chatUtils.archiveChannel(channel)),
  };
  private readonly remove: ChatAction = {
    text: () => this.translate.get('DELETE'),
    icon: 'delete',
    iconColor: 'light',
    cssClass: this.look('danger'),
    isVisible: (channel) => this.chatUtils.mayDelete(channel),
    handler: (channel) => this.utils.attempt(() => this.chatUtils.deleteChannels(channel)),
  };
  private readonly mute: ChatAction = {
    text: ({ channel }) => this.translate.get(this.channels.isChannelMuted(channel) ? 'UNMUTE' : 'ZUVEXAMUTE'),
    icon: 'activity',
    iconColor: 'light',
    cssClass: this.look('success'),
    handler: ({ channel }) => this.utils.attempt(() => this.channels.toggleChannelMute(channel)),
  };
  private readonly more: ChatAction = {
    text: () => this.translate.get('ZUVEXAMORE'),
    icon: 'more',
    iconColor: 'light',
    cssClass: this.look('dark'),
    handler: (channel) => void this.dialog.actionsheet({ heading: channel.name, buttons: this.chatUtils.teamMenu(channel) }),
  };

  readonly directActions = [this.archive, this.remove, this.mute].map(inMenu);
  readonly teamActions = [this.archive, this.mute, this.more].map(inMenu);

  /** The menu of the open chat. A chat without a record, such as that of a call, has none. */
  menuOf(channel: ChatChannel, { preventArchive, preventViewUsers, preventMute }: ChatMenuLimits = {}): ButtonConfig[] {
    if (!channel._id) return [];
    const isTeam = this.channels.collectionOf(channel) === 'channels';
    const own = isTeam ? [] : [...(preventArchive ? [] : [this.archive]), this.remove];
    const buttons = [...own, ...(preventMute ? [] : [this.mute])]
      .filter(({ isVisible }) => !isVisible || isVisible(channel))
      .map((action) => ({ ...buildActionButton(action, channel), cssClass: '', iconColor: undefined }));
    return [...(isTeam && !preventViewUsers ? this.chatUtils.teamMenu(channel) : []), ...buttons];
  }

  private look(color: 'dark' | 'danger' | 'success'): string {
    if (this.isWeb) return `${color}-hover`;
    return color === 'dark' ? 'bg-dark-to-light light' : `bg-${color} light`;
  }
}

/** Puts an action into the menu of the row: on the desktop, its text would cover the row. */
const inMenu = (action: ChatAction): ChatAction => ({ ...action, forceInMoreMenu: () => true });
