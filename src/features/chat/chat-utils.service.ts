/** Actions for a whole chat: its name, its members and administrators, archiving and leaving it. */
import { Injectable, inject } from '@angular/core';
import { ChatMessagesService } from '@core/services/chat/chat-messages.service';
import { UnreadCountsService } from '@core/services/chat/unread-counts.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { ChatMessageType } from '@helpers/chat-media';
import { FormFieldType } from '@helpers/field-types';
import { userDisplayName } from '@helpers/text';
import type { ChatChannel } from '@models/chat-channel.model';
import type { User } from '@models/user.model';
import { FrameNavigation } from '@shell/frame/frame-navigation';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { ChannelService } from './channel.service';
import { NearPeopleService } from './near-people.service';

/** Notices that a chat shows to its members; the values are keys of texts. */
export enum ChannelNotificationKind {
  RENAME = 'RENAMECHANNELNOTIF',
  LEAVE = 'LEAVECHANNELNOTIF',
  JOIN = 'JOINCHANNELNOTIF',
  NOMINATEADMIN = 'ISNOWADMIN',
  REMOVEADMIN = 'NOLONGERADMIN',
}

/** The last message in a team's chat that was deleted. */
export const CHANNEL_GONE = 'CHANNELGONENOTIF';

/**
 * Only the id is sure to be there: the getter me falls back to a bare id when the session has no
 * user loaded. Code that takes a Person must therefore cope with a missing name or picture.
 */
type Person = Pick<User, '_id'> & Partial<User>;
const QUIETLY = { preventNotification: true };
/** When more people join or leave at once, one notice tells how many: each reaches the whole team. */
const MOST_NOTICES = 5;

/**
 * The changing actions share one order: ask or pick, save, tell the lists through the subjects of
 * UtilsService, and only then write a notice into the chat. Saving comes first so that a failed
 * request leaves the lists as they were. A failed save or notice rejects the promise of the
 * action; teamMenu passes its actions through attempt, while other callers get the rejection
 * themselves.
 */
@Injectable({ providedIn: 'root' })
export class ChatUtilsService {
  private readonly forms = inject(FormThenSave);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly channels = inject(ChannelService);
  private readonly people = inject(NearPeopleService);
  private readonly messages = inject(ChatMessagesService);
  private readonly unreadCounts = inject(UnreadCountsService);
  private readonly translate = inject(TranslateService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly navigation = inject(FrameNavigation);

  /** The menu for a team's chat. */
  teamMenu(channel: ChatChannel): ButtonConfig[] {
    // An ordinary member gets three entries: edit, view and leave. An administrator of the chat
    // gets four, with nominate and delete but without leave, so he has to give up that role before
    // the menu offers leaving. An administrator who does not lead this chat gets all five.
    const leads = this.channels.isChannelAdmin(channel, this.me);
    const decides = leads || this.isAdministrator();
    // Answers a list of one entry or none, so that the spread below simply drops what is hidden.
    // The map that colours the delete entry works on an empty list too.
    const entry = (text: string, icon: string, act: () => Promise<unknown>, isShown = true): ButtonConfig[] =>
      isShown ? [menuEntry(text, icon, () => void this.utils.attempt(act))] : [];
    return [
      ...entry('EDITCHANNEL', 'edit', () => this.renameChannels(channel)),
      ...entry('VIEWUSERSCHANNEL', 'group', () => this.showChatUsersUpsert(channel)),
      ...entry('NOMINATEADMIN', 'security', () => this.nominateAdmins(channel), decides),
      ...entry('LEAVECHANNEL', 'logout', () => this.leaveChannels(channel), !leads),
      ...entry('DELETECHANNEL', 'delete', () => this.deleteChannels(channel), decides).map((button) => ({
        ...button,
        textClass: 'danger',
      })),
    ];
  }

  /** Answers nothing when the user closes the form. */
  async renameChannels(channel: ChatChannel): Promise<ChatChannel | undefined> {
    const form = {
      data: { title: channel.name, photo: channel.background },
      options: {
        title: 'GROUPCHAT',
        noTenant: true,
        height: this.coreConfig.isWeb() ? ('medium' as const) : ('large' as const),
        formDefinition: [
          { name: 'title', title: 'TITLE', type: FormFieldType.text, required: true },
          { name: 'photo', title: 'PHOTO', type: FormFieldType.photo, allowLibrary: true, allowGif: true, allowUnsplash: true },
        ],
      },
    };
    // The callback runs with the values of the form. What the update answers becomes the saved
    // chat, which is used from here on in place of the old record.
    const saved = await this.forms.open(form, ({ title, photo }: { title: string; photo?: string }) =>
      this.channels.update(channel, { name: title, background: photo }),
    );
    if (!saved) return undefined;
    // The lists get the new name before the notice goes out. This is the one notice here that is
    // sent without preventNotification, and its group name comes from the saved record, not from
    // the one passed in.
    this.utils.channelUpdated$.emit(saved);
    await this.sendChannelNotification(ChannelNotificationKind.RENAME, saved, this.me, { groupName: saved.name });
    return saved;
  }

  async archiveChannel(channel: ChatChannel): Promise<boolean> {
    if (!(await this.asks('ARCHIVECHANNEL', 'ARCHIVECHANNELCONFIRM'))) return false;
    await this.channels.archiveChannel(channel);
    // Reached only when archiving has succeeded; after an error the chat stays in the lists and
    // keeps its unread count.
    this.forget(channel);
    return true;
  }

  async unarchiveChannels(channel: ChatChannel): Promise<boolean> {
    if (!(await this.asks('UNARCHIVECHANNEL', 'UNARCHIVECHANNELCONFIRM'))) return false;
    const saved = await this.channels.unarchiveChannels(channel);
    const isTeam = this.channels.collectionOf(channel) === 'channels';
    // Listeners may follow just one of the two subjects: the row of people in the chat wizard, for
    // example, listens to channelCreated$ and so does not reload for a team's chat.
    (isTeam ? this.utils.channelsCreated$ : this.utils.channelCreated$).emit(saved);
    this.utils.channelArchiveUpdated$.emit();
    return true;
  }

  async leaveChannels(channel: ChatChannel): Promise<boolean> {
    if (!(await this.asks('LEAVECHANNEL', 'LEAVECHANNELCONFIRM', 'danger'))) return false;
    // The notice is sent with the record as it is after leaving. If that no longer lists the user
    // among its members, sendChannelNotification sends the message but neither announces it to the
    // lists nor saves it as the last message.
    const left = await this.channels.leaveChannels(channel);
    this.forget(channel);
    await this.sendChannelNotification(ChannelNotificationKind.LEAVE, left, this.me, QUIETLY);
    return true;
  }

  /** Deletes a team's chat or a direct one. */
  async deleteChannels(channel: ChatChannel): Promise<boolean> {
    if (!(await this.asks('DELETECHANNEL', 'DELETECHANNELCONFIRM', 'danger'))) return false;
    // Rejects when the request fails, and also when the stream ends without a value; in both cases
    // the chat is not forgotten below.
    await firstValueFrom(this.channels.deleteChannel(channel));
    this.forget(channel);
    // Comes after forget, so the chat has already left the user's own lists when the notice is
    // sent. A direct chat is deleted without a notice.
    if (this.channels.collectionOf(channel) === 'channels') await this.utils.attempt(() => this.tellGone(channel));
    return true;
  }

  mayDelete({ _acl }: ChatChannel): boolean {
    return _acl?.creator === this.session.userId || this.isAdministrator();
  }

  /** Lets the user change the members: those whom he selects join, and the others leave. */
  async showChatUsersUpsert(channel: ChatChannel): Promise<void> {
    const before = this.channels.membersOf(channel);
    const picked = await this.utils.showUsersSelection({
      title: 'VIEWUSERSCHANNEL',
      saveText: 'ZUVEXADONE',
      multiple: true,
      initialSelection: before,
      customDataLoader: this.people.membersFirst(before.map(({ _id }) => _id)),
    });
    // Closing the selection gives no data and changes nothing. An empty list is different: it
    // passes this check and removes everybody but the user.
    if (!picked?.data) return;
    const chosen = [picked.data].flat();
    // People are compared by id, because the selection may hand back other objects for the same
    // person.
    const isMissingIn = (list: readonly Person[]) => (user: Person) => !list.some(({ _id }) => _id === user._id);
    // With members A, B and the user before, and A and D chosen, D joins and B is removed. The
    // user stays although he was not chosen.
    const joined = chosen.filter(isMissingIn(before));
    // The user himself is not removed here: for leaving there is an action of its own, which asks first.
    const removed = before.filter(isMissingIn([...chosen, this.me]));
    if (!joined.length && !removed.length) return;
    const ids = (users: readonly Person[]): string[] => users.map(({ _id }) => _id);
    // Only the differences are sent, not the whole list of members.
    const saved = await this.channels.changeList(channel, 'usersRef', { add: ids(joined), remove: ids(removed) });
    // The full user objects are put together here from the old ones and the chosen ones, and they
    // replace whatever users the saved record carries. The others are then worked out again from
    // the result, since the notices below are addressed by them.
    const users = [...(channel.users ?? []).filter(isMissingIn(removed)), ...joined];
    const now = this.channels.hydrateOthers({ ...saved, users });
    this.utils.channelUpdated$.emit(now);
    await this.tellOf(ChannelNotificationKind.LEAVE, now, removed);
    await this.tellOf(ChannelNotificationKind.JOIN, now, joined);
  }

  /**
   * Five people get five notices, sent one after the other so that they keep their order. Six get
   * a single notice with the name of the first and a count of 6.
   */
  private async tellOf(kind: ChannelNotificationKind, channel: ChatChannel, people: readonly Person[]): Promise<void> {
    const [first] = people;
    if (first && people.length > MOST_NOTICES)
      return this.sendChannelNotification(kind, channel, first, { ...QUIETLY, count: people.length });
    for (const user of people) await this.sendChannelNotification(kind, channel, user, QUIETLY);
  }

  async nominateAdmins(channel: ChatChannel): Promise<void> {
    const users = this.channels.membersOf(channel);
    const before = users.filter((user) => this.channels.isChannelAdmin(channel, user));
    const picked = await this.utils.showUsersReadonly({
      title: 'NOMINATEADMIN',
      userIds: users.map(({ _id }) => _id),
      initialSelection: before,
      preventDefaultHandler: true,
      multiple: true,
      readonly: false,
      keepSelection: true,
      required: true,
      showSearch: true,
      gridExtraOptions: { preventNoneSelection: true },
    });
    // A closed dialog and an empty choice both end here, so this method cannot take the role from
    // all administrators at once.
    const chosen = [(picked?.data ?? []) as User | User[]].flat();
    if (!chosen.length) return;
    const isIn = (list: readonly User[], { _id }: User): boolean => list.some((user) => user._id === _id);
    const removed = before.filter((user) => !isIn(chosen, user));
    const added = chosen.filter((user) => !isIn(before, user));
    // Each call gets the record that the previous one answered, so the changes build on each
    // other. They must run one by one, not in parallel.
    let now = channel;
    // When the user gives up his own role, that comes last: afterwards he could not change the others.
    for (const user of added) now = await this.channels.addAdminToChannel(now, user._id);
    const isMe = ({ _id }: User): boolean => _id === this.session.userId;
    // False counts as 0 and true as 1, so the user himself sorts behind everybody else: from
    // himself and B, B is removed first. The sort is stable, and the others keep their order.
    for (const user of removed.toSorted((one, other) => Number(isMe(one)) - Number(isMe(other))))
      now = await this.channels.removeAdminFromChannel(now, user._id);
    // Still the same object when nobody was added or removed; then the lists need no update.
    if (now !== channel) this.utils.channelUpdated$.emit(now);
    // The notices wait until all roles are saved, so an error halfway through sends none of them.
    for (const user of removed) await this.sendChannelNotification(ChannelNotificationKind.REMOVEADMIN, now, user, QUIETLY);
    for (const user of added) await this.sendChannelNotification(ChannelNotificationKind.NOMINATEADMIN, now, user, QUIETLY);
    await this.channels.showChannelAdminAddedAlert(chosen, channel.name ?? '');
  }

  /** Sends a notice, which each member reads in his own language. */
  async sendChannelNotification(
    kind: ChannelNotificationKind,
    channel: ChatChannel,
    user: Person,
    { groupName: group, preventNotification, count }: { groupName?: string; preventNotification?: boolean; count?: number } = {},
  ): Promise<void> {
    // Without anybody else in the chat there is no receiver, and the notice is dropped silently.
    const { others = [] } = this.channels.hydrateOthers(channel);
    const [first] = others;
    if (!first) return;
    // The group and the count are left out entirely when they are not given, so the parameters
    // that travel with the message hold only what the text needs. A count of 0 is left out as
    // well.
    const keyParams = {
      name: userDisplayName(user),
      ...(group !== undefined && { group }),
      ...(count && { smart_count: count }),
    };
    // The text is translated into the language of the sender. The key and its parameters travel
    // along in the options, from which a reader's app can build the text again in another
    // language.
    const message = await this.messages.sendChatMessage({
      channel: channel.channel,
      text: this.translate.get(kind, keyParams),
      receiverId: first._id,
      channels: { ...channel, others },
      entityId: channel._id,
      type: ChatMessageType.notification,
      preventNotification,
      options: { notificationParams: { notificationAvatar: user, notificationTranslation: { key: kind, keyParams } } },
    });
    // Somebody who has left can no longer change the record. The lists find the notice in the chat itself.
    if (!message || !channel.usersRef?.includes(this.session.userId ?? '')) return;
    this.utils.channelMessageSent$.emit(message);
    await this.channels.saveLastMessage(channel, message);
  }

  /** True, unless a file is being sent and the user wants to wait for it. */
  onMediaUploadCheck(): Promise<boolean> {
    return this.navigation.mayLeaveUpload(false);
  }

  /** Tells members who have the deleted chat open that it was deleted. The chat still accepts this message for a moment. */
  private async tellGone(channel: ChatChannel): Promise<void> {
    const notificationTranslation = { key: CHANNEL_GONE, keyParams: { name: userDisplayName(this.me) } };
    // Does not go through sendChannelNotification, which could announce the message to the lists
    // and save it as the last message of a record that has just been deleted.
    await this.messages.sendChatMessage({
      channel: channel.channel,
      type: ChatMessageType.notification,
      preventNotification: true,
      isCounted: false,
      options: { notificationParams: { notificationAvatar: this.me, notificationTranslation } },
    });
  }

  /**
   * The common end of archiving, leaving and deleting, so channelsDeleted$ does not always mean
   * that the chat is gone for everybody. ChatSelection clears the chosen chat on this signal if it
   * is this one, and the chat wizard reloads its people.
   */
  private forget({ channel }: ChatChannel): void {
    this.unreadCounts.forget(channel);
    this.utils.channelsDeleted$.emit(channel);
    this.utils.channelArchiveUpdated$.emit();
  }

  /**
   * Only an answer of exactly true counts as consent; any other way of closing the dialog is a no.
   */
  private asks(header: string, message: string, cssClass?: string): Promise<boolean> {
    return this.dialog.confirm({ header, message, cssClass }).then((answer) => answer === true);
  }

  private isAdministrator(): boolean {
    return this.authentication.isAdmin() || this.authentication.isRoleAdmin();
  }

  /**
   * The notices need somebody to name even while the user's own record is not loaded, hence the
   * fallback to the id alone.
   */
  private get me(): Person {
    return (this.session.user ?? { _id: this.session.userId }) as Person;
  }
}
