/** Opens chats, begins new ones, and forwards messages. */
import { Injectable, type Type, inject } from '@angular/core';
import type { EntityQuery } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/failures';
import { type ChatMessage, typeOfText } from '@core/services/chat/chat-message';
import type { ChatMessageOptions } from '@models/chat-message-options';
import { CoreConfigService } from '@core/services/core-config.service';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService, type RawModalOptions } from '@core/ui/dialog.service';
import type { ButtonConfig } from '@helpers/actions';
import { ChatMessageType } from '@helpers/chat-media';
import { FormFieldType } from '@helpers/field-types';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { GridQueryValue } from '@grid/state/grid-types';
import type { ChatChannel } from '@models/chat-channel.model';
import type { Location } from '@models/location.model';
import type { User } from '@models/user.model';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import type { FormDynamicDialogOptions } from '@shell/dialogs/form-dialog-options';
import { FrameNavigation } from '@shell/frame/frame-navigation';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { ChannelService, type ChatCollection } from './channel.service';
import type { ChatPageOptions } from './chat.page';
import { CHATS } from './chat-selection';
import { SendQueuesService } from './send-queues.service';

/**
 * Only the id is certain, because the session may know no more than that about its own user.
 */
type Person = Pick<User, '_id'> & Partial<User>;

/** The forwarded content: a file, or text with markup. */
interface Forwarded {
  /**
   * Decides the kind of message: when this is set, sendToChat sends a file and ignores the text.
   */
  payload?: ChatMessage['payload'];
  type?: ChatMessageType;
  options?: ChatMessageOptions;
  text?: string;
}
export type MessageToChat = Forwarded & { channel: ChatChannel };

/**
 * What is left after taking out the collection, the title and the toast is passed on as the
 * message itself, so a new field here also reaches sendToChat.
 */
interface ForwardRequest extends Forwarded {
  /**
   * Selects the chats that are offered, and also whether a single chosen chat opens as that of a
   * team.
   */
  collectionName: ChatCollection;
  title: string;
  /** Shown after the message was sent to several chats. */
  toastMessage?: string;
}

interface ShownChat {
  channel: ChatChannel;
  isMultiple?: boolean;
  host?: Element | null;
  enableKeyboardResizing?: boolean;
  closeIcon?: string | null;
  advancedOptions?: ChatPageOptions;
  /** Answers the modal itself. */
  raw?: boolean;
  /** Opens the chat in the box in the corner, on the web. */
  openInPopup?: boolean;
}

interface ChatModal extends Pick<
  RawModalOptions,
  'ignoreLoading' | 'enableBackdropDismiss' | 'showBackdrop' | 'overlayId' | 'host'
> {
  data: object;
  raw?: boolean;
  slide?: boolean;
}

interface NewChat {
  location?: Partial<Location> | null;
  ev?: Event;
  host?: Element | null;
  forceShow?: boolean;
  enableVideocall?: boolean;
  placement?: 'below' | 'above';
  preventIcons?: boolean;
  openInPopup?: boolean;
}

const TOAST_MS = 2000;
/**
 * Must equal the name under which chat.module registers the page, since the component is found by
 * this string.
 */
const CHAT_PAGE = 'AppChatPageComponent';

/**
 * The keys are the names of the fields in the form of showChatGroupCreate, and must change
 * together with them.
 */
interface GroupAnswers {
  title?: string;
  photo?: string;
  /**
   * The form is set to return a query and not a list of people, so the people are still to be read
   * from the server.
   */
  users?: GridQueryValue;
}

/**
 * The ways to open a chat meet in showChatModal: showChatById goes through showChat, and
 * showChatByRecordId through showChatByChannel. Before the dialog, the private select may hand the
 * chat to the web layout instead, and then there is no dialog and the answer is undefined.
 * Forwarding and the creation of chats end in showChatByChannel too, when they show anything.
 */
@Injectable({ providedIn: 'root' })
export class ChatFlows {
  private readonly forms = inject(FormThenSave);
  /**
   * Also the way to flows of other classes, such as showVideocallCreate, which are therefore not
   * injected here.
   */
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly channels = inject(ChannelService);
  private readonly queues = inject(SendQueuesService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly tracking = inject(EventTrackingService);
  private readonly navigation = inject(FrameNavigation);
  private readonly network = inject(NetworkService);

  // Opening chats

  /** Opens the direct chat with a person. */
  async showChat(
    user: Person,
    photo?: string | null,
    host?: Element | null,
    enableKeyboardResizing?: boolean | null,
    closeIcon?: string | null,
  ): Promise<unknown> {
    const channel = await this.utils.loadOrTell(() => firstValueFrom(this.channels.getByUsers(user, this.me)));
    if (!channel) return undefined;
    // A selection carries only the channel and the kind of chat, so a photo would be lost on that
    // way. With a photo, the dialog is used on the web as well, and the page sends the photo when
    // it opens.
    if (!photo && (await this.select(channel, false))) return undefined;
    const data = {
      channel,
      closable: true,
      photo,
      closeIcon: closeIcon ?? undefined,
      enableKeyboardResizing: Boolean(enableKeyboardResizing),
    };
    return this.showChatModal({ data, host });
  }

  async showChatById(userId: string, host?: Element | null): Promise<unknown> {
    return this.utils.attempt(async () => {
      const user = await firstValueFrom(this.broker.getById<User>('user', userId));
      // A person who is not found ends this without opening anything.
      return user && (await this.showChat(user, null, host));
    });
  }

  /** Opens a chat by the id of its record, or by that of its channel, which notifications use. */
  async showChatByRecordId(id: string, isTeam = false): Promise<unknown> {
    // Ids of channels begin with 'group_', ids of records do not. With 'group_7', neither
    // collection is searched by record, and getByChannel finds the chat.
    const isChannel = id.startsWith('group_');
    const find = (collectionName: string) => firstValueFrom(this.broker.getById<ChatChannel>(collectionName, id));
    // Stays null when the chat is known to be no direct one, which later makes isMultiple true.
    const direct = isChannel || isTeam ? null : await find('channel');
    // The link does not say whether the chat is a direct one or that of a team.
    const channel = isChannel ? await this.channels.getByChannel(id) : (direct ?? (await find('channels')));
    if (!channel) return this.dialog.alert('CAUTION', 'RECORDISGONE');
    // Whatever was not found in 'channel' counts as the chat of a team. A record missing from
    // 'channel' but present in 'channels' gives isMultiple true, even when isTeam was false.
    return this.showChatByChannel({
      channel: this.channels.hydrateOthers(channel),
      isMultiple: !direct,
      openInPopup: true,
    });
  }

  async showChatByChannel(options: ShownChat): Promise<DismissDetail | ZuxIonModal | null | undefined> {
    const { channel, isMultiple = false, closeIcon, enableKeyboardResizing = false, advancedOptions = {}, raw, host } = options;
    // Without openInPopup, the dialog is used even where the web layout could show the chat. With
    // it, the dialog is still the fallback when select answers false.
    if (options.openInPopup && (await this.select(channel, isMultiple))) return undefined;
    const data = { channel, isMultiple, closeIcon: closeIcon ?? undefined, enableKeyboardResizing, advancedOptions };
    return this.showChatModal({ data, raw, host });
  }

  async showChatModal({ data, raw, host, slide = false, ...given }: ChatModal): Promise<DismissDetail | ZuxIonModal | null> {
    // Loading the module registers the page as a side effect, so it has to finish before
    // getComponent asks for the name below.
    await this.utils.lazyLoadFromModule('@chat');
    // The caller's options come first, so the component, data, class and animations set here win
    // over them.
    const options = {
      ...given,
      component: UtilsService.getComponent(CHAT_PAGE) as Type<object>,
      data,
      host,
      cssClass: host ? 'fullscreen' : '',
      ...modalAnimations('X', true, slide),
    };
    // With raw, the caller gets the answer of modalRaw and deals with the modal itself; otherwise
    // that of modal.
    return raw ? this.dialog.modalRaw(options) : this.dialog.modal(options);
  }

  /** On the web, shows the chat on the page of chats, if that is open, or in the box in the corner, if there is one. */
  private async select(channel: ChatChannel, multiple: boolean): Promise<boolean> {
    // False tells the caller that nothing was shown and that it has to open the dialog.
    if (!this.coreConfig.isWeb() || !(await this.utils.getState('chat.select'))) return false;
    // The channel travels as the parameter of a state change; whoever follows 'chat.select' does
    // the showing.
    await this.utils.updateState('chat.select', { name: 'select_chat', params: { channel, multiple } });
    // Unlike the box, the page lies behind the dialogs.
    if (this.navigation.currentPath === CHATS) await this.dialog.modalUncoverPage();
    return true;
  }

  // Forwarding

  async showChatCreateAdvance({ collectionName, title, toastMessage, ...message }: ForwardRequest): Promise<void> {
    // The keys given after the spread replace those of the same name from getChatsToWriteTo.
    const picked = await this.utils.showEntityGrid({
      ...this.channels.getChatsToWriteTo(collectionName),
      multiple: true,
      showSearch: true,
      required: true,
      title,
      keepSelection: true,
      saveText: 'ZUVEXADONE',
      ...modalAnimations('Y'),
    });
    // A dismissed grid gives no data and so an empty list: nothing is sent, opened or announced.
    const chosen = ((picked?.data ?? []) as ChatChannel[]).map((channel) => this.channels.hydrateOthers(channel));
    // Adding to a queue does not wait for the sending, so the messages are queued before a chat
    // opens below.
    for (const channel of chosen) this.sendToChat({ ...message, channel });
    // One chosen chat opens, which shows the result by itself. With three chosen, none opens and
    // the toast reports the success, if the caller gave a text for it.
    if (chosen.length === 1) {
      const [channel] = chosen;
      await this.showChatByChannel({ channel, isMultiple: collectionName === 'channels', openInPopup: true });
    } else if (chosen.length && toastMessage) {
      await this.dialog.toast({
        message: toastMessage,
        duration: TOAST_MS,
        icon: 'check',
        iconColor: 'app-color',
        cssClass: 'header app-color',
        closable: true,
        closeButtonText: 'ZUVEXAOK',
      });
    }
  }

  /** Sends a message as soon as everything that waits in its chat has been sent. */
  sendToChat({ channel, payload, type, options = {}, text = '' }: MessageToChat): void {
    // Only these three options go along with a file. Others, such as the conferenceId of a call,
    // stay with the message they came from.
    const { dimensionData, duration, annotationData } = options;
    // A file without a type is sent as a photo. For text, the given type and options are ignored,
    // and the type is worked out from the text.
    this.queues.of(channel).add(
      payload
        ? {
            payload: payload as string,
            type: type ?? ChatMessageType.photo,
            isTagged: true,
            options: { dimensionData, duration, annotationData },
          }
        : { payload: text, type: typeOfText(text) },
    );
  }

  sendPhotoToChat(photo: MessageToChat): void {
    // Callers may come without a chat despite the type; then nothing is sent.
    if (photo.channel) this.sendToChat({ ...photo, type: photo.type ?? ChatMessageType.photo });
  }

  // New chats

  async showChatCreate({
    location,
    ev,
    host,
    forceShow,
    enableVideocall,
    placement,
    preventIcons,
    openInPopup,
  }: NewChat): Promise<unknown> {
    const { canChatSingle, canChatMultiple, canVideoCall } = this.utils.getPermissions();
    // Builds one entry of the sheet. The texts are keys and are translated here.
    const entry = (text: string, description: string, icon: string, act: () => unknown): ButtonConfig => ({
      text: this.translate.get(text),
      description: this.translate.get(description),
      icon: preventIcons ? undefined : icon,
      // Answers true at once and does not wait for the chat or the call to be created.
      handler: () => {
        void act();
        return true;
      },
    });
    const direct = (): unknown => {
      this.tracking.trackEvent('generalChat');
      return this.showChatDirectCreate(location, forceShow, openInPopup);
    };
    // Needs both the wish of the caller and the permission of the user.
    const canCall = enableVideocall && canVideoCall;
    const buttons = [
      ...(canChatSingle ? [entry('STARTDIRECTCHAT', 'DIRECTCHATDESCRIPTION', 'user', direct)] : []),
      ...(canChatMultiple
        ? [
            entry('STARTGROUPCHAT', 'GROUPCHATDESCRIPTION', 'group', () =>
              this.showChatGroupCreate(location, forceShow, openInPopup),
            ),
          ]
        : []),
      ...(canCall
        ? [entry('NEWVIDEOCALL', 'VIDEOCHATCREATEDESCRIPTION', 'chat', () => this.utils.showVideocallCreate(location))]
        : []),
    ];
    // The host and the event are passed on with the sheet, next to the placement in its options.
    return this.dialog.actionsheet({ heading: this.translate.get('ZUVEXACHAT'), buttons, placement }, host, ev);
  }

  async showChatDirectCreate(location?: Partial<Location> | null, forceShow = false, openInPopup = false): Promise<void> {
    const filters = this.channels.getChatCreateUserFilters(location);
    const picked = await this.utils.showUserSelection({ saveText: 'CONTINUE', filters });
    // The user closed the selection without choosing, so no chat is looked up or created.
    if (!picked?.data) return;
    const user = picked.data;
    const channel = await this.utils.loadOrTell(() => firstValueFrom(this.channels.getByUsers(this.me, user)));
    if (!channel) return;
    // Told before the chat is shown, and also when isShown keeps it closed, so that listeners
    // learn of it in both cases.
    this.utils.channelCreated$.emit(channel);
    if (this.isShown(forceShow, openInPopup)) await this.showChatByChannel({ channel, openInPopup });
  }

  /**
   * Asks for a title, a photo and members, creates the group and then tells about it. The optional
   * onCreated runs before the general event and before the chat opens; it is not called when the
   * form gives no channel.
   */
  async showChatGroupCreate(
    location?: Partial<Location> | null,
    forceShow = false,
    openInPopup = false,
    onCreated?: (channel: ChatChannel, users: User[]) => unknown,
  ): Promise<void> {
    const form: FormDynamicDialogOptions = {
      data: {},
      options: {
        title: 'GROUPCHAT',
        noTenant: true,
        height: this.coreConfig.isWeb() ? 'medium' : 'large',
        formDefinition: [
          { name: 'title', title: 'TITLE', type: FormFieldType.text, required: true },
          { name: 'photo', title: 'PHOTO', type: FormFieldType.photo, allowLibrary: true, allowGif: true, allowUnsplash: true },
          {
            name: 'users',
            title: 'ZUVEXAUSERS',
            type: FormFieldType.autocomplete,
            collectionName: 'user',
            required: true,
            multiple: true,
            returnQuery: true,
            filters: this.channels.getChatCreateUserFilters(location),
          },
        ],
      },
    };
    // The function given here turns the answers into a record. It throws before createChannels
    // when the device is offline or too few people were chosen, so no group is created in those
    // cases.
    const channel = await this.forms.open(form, async ({ title, photo, users: chosen }: GroupAnswers, _, newId) => {
      // The device knows only some of the people.
      if (this.network.isOffline()) throw new NoConnection('user');
      // Limit and skip stand after the spread to replace the paging of the chosen query; otherwise
      // the members would depend on the page that the field had loaded.
      const query = { ...(chosen?.query as Partial<EntityQuery>), limit: 0, skip: 0 };
      // Without a query there are no people, and the check below refuses the answers.
      const { data } = chosen?.query ? await firstValueFrom(this.broker.getAllQuery<User>('user', query)) : { data: [] };
      // The user does not count. Choosing oneself and one colleague leaves 1 and is refused; two
      // colleagues leave 2 and pass.
      if (data.filter(({ _id }) => _id !== this.me._id).length < 2) throw new NotAcceptable('GROUPNEEDSTWO');
      // Adds the user and removes duplicates by id. If the user was chosen too, as in a, me, b,
      // me, the result is a, me, b: the first place is kept, with the record from the session.
      const users = [...new Map([...data, this.me].map((user) => [user._id, user])).values()] as User[];
      // Taken from the list without duplicates, so that users and group name the same people.
      const group = users.map(({ _id }) => _id);
      const record = { _id: newId(), name: title, background: photo, users, group, _tenantRef: this.session.tenant?._id };
      return firstValueFrom(this.channels.createChannels(record));
    });
    if (!channel) return;
    onCreated?.(channel, channel.users ?? []);
    this.utils.channelsCreated$.emit(channel);
    // A group opens as a team, unlike the chat in showChatDirectCreate, which leaves isMultiple at
    // false.
    if (this.isShown(forceShow, openInPopup)) await this.showChatByChannel({ channel, isMultiple: true, openInPopup });
  }

  /**
   * Outside the web, a new chat always opens. On the web it opens only on request: with both flags
   * false, it is created and announced but stays closed.
   */
  private isShown(forceShow: boolean, openInPopup: boolean): boolean {
    return !this.coreConfig.isWeb() || forceShow || openInPopup;
  }

  private get me(): Person {
    // Falls back to the bare id while the session has no user record.
    return (this.session.user ?? { _id: this.session.userId }) as Person;
  }
}
