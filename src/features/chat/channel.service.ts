/**
 * The records of chats: their members and administrators, the name of a team, who has archived the chat, and its last message. The messages
 * themselves are in the chat's channel. Only changed fields are saved, since others change the same record.
 */
import { Injectable, inject } from '@angular/core';
import { MUTED_CHAT } from '@contract/notifications';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import type { Change, PagedResult } from '@core/data/broker-options';
import { type ChatMessage, holdsMedia, typeOfMessage, wordsOf } from '@core/services/chat/chat-message';
import { type ChannelLastRead, toChatMessage } from '@core/services/chat/chat-messages.service';
import { PubnubService } from '@core/services/chat/pubnub.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { UsersService } from '@core/services/users.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { ChatMessageType, isNotificationMessage } from '@helpers/chat-media';
import { generateUniqueId } from '@helpers/ids';
import { compactList } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import { showConfirm } from '@design-system/foundation/overlays/presenters';
import type { Filters } from '@models';
import type { ChatChannel } from '@models/chat-channel.model';
import type { User } from '@models/user.model';
import type { CustomDataLoader, CustomPageRequest, GridSettings } from '@shell/lists/grid-inputs';
import { type Observable, firstValueFrom, forkJoin, map, of, switchMap } from 'rxjs';
import { MOST_READERS } from './read-receipts';

export type ChatCollection = 'channel' | 'channels';
export type ChannelRow = ChatChannel & { _lmt?: string | Date };

/** A person in a chat. His record in the chat may have more fields. */
type Person = Pick<User, '_id'> & Partial<User>;
type Page = { count: number; data: ChannelRow[]; originalLength?: number };
type NewTeam = Partial<Pick<ChatChannel, '_id'>> & Pick<ChatChannel, 'name' | 'background' | 'users' | 'group' | '_tenantRef'>;

const LEFT = 'LEAVECHANNELNOTIF';

@Injectable({ providedIn: 'root' })
export class ChannelService {
  private readonly broker = inject(BrokerService);
  private readonly pubnub = inject(PubnubService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly translate = inject(TranslateService);
  private readonly colleagues = inject(UsersService);
  private readonly network = inject(NetworkService);

  // Finding chats

  /** The user's own chats, with or without the archived ones. With `other`, only the chat with that person. */
  getFilters(user: Person | null = this.session.user, other?: Person | null, archived = false): Filters {
    const names = (field: string, operator: string, { _id }: Person) => ({
      field,
      operator: { _id: operator },
      value: [{ _id }],
    });
    const me = user ?? { _id: this.me };
    return [
      [
        names('usersRef', 'inq', me),
        ...(other ? [names('usersRef', 'inq', other)] : []),
        { field: 'isSupport', operator: { _id: 'neq' }, value: true },
        names('archivesRef', archived ? 'inq' : 'nin', me),
      ],
    ];
  }

  getChannelsFilters(user?: Person): Filters {
    return this.getFilters(user);
  }

  /** People with whom the user can begin a chat: everybody else, or the people of a store. */
  getChatCreateUserFilters(location?: { _id?: string } | null): Filters {
    const others = { field: '_id', operator: { _id: 'neq' }, value: this.session.userId };
    return [[others, ...(location?._id ? [{ field: 'locationRef', operator: { _id: 'eq' }, value: location._id }] : [])]];
  }

  /** The settings of a list of chats. */
  getChannelGridConfigs(
    collectionName: ChatCollection,
    sorts: GridSettings['sorts'] = [{ colId: 'lastMessageDate', sort: 'desc' }],
  ): GridSettings {
    const isTeam = collectionName === 'channels';
    return {
      collectionName,
      sorts,
      displayType: 'card-list',
      filters: this.getFilters(),
      mapTransform: this.getTransform(this.session.user, isTeam),
      mapTransformAsync: true,
      emptyState: 'chat',
      emptyStateDescription: 'EMPTYCHANNELS',
      ...(!isTeam && { customDataLoader: (request) => this.findByPeople(request) }),
    };
  }

  /** The user's chats without those with former colleagues, who would read nothing. */
  getChatsToWriteTo(collectionName: ChatCollection): GridSettings {
    const list = this.getChannelGridConfigs(collectionName);
    const { customDataLoader: load } = list;
    if (!load) return list;
    const customDataLoader: CustomDataLoader = async (request) => {
      const page = await load(request);
      const rows = page.data as ChannelRow[];
      const ids = rows.flatMap(({ others = [] }) => others.map(({ _id }) => _id));
      const gone = new Set(await firstValueFrom(this.colleagues.getArchivedUsers(ids)).catch(() => []));
      const data = rows.filter(({ others = [] }) => !others.every(({ _id }) => gone.has(_id)));
      return { ...page, data, total: page.total - (rows.length - data.length) };
    };
    return { ...list, customDataLoader };
  }

  getChannelsByUser(collectionName: ChatCollection, filters: Filters, limit: number): Observable<ChatChannel[]> {
    const sorts = [{ colId: 'lastMessageDate', sort: 'desc' }];
    return this.broker.getAll<ChatChannel>({ collectionName, filters, limit, sorts, noCount: true });
  }

  /** The chat with this channel; null when the user is not in it. Fails without a network if the device cannot know that. */
  async getByChannel(channel: string): Promise<ChatChannel | null> {
    const isTeam = this.pubnub.isGroupChannel(channel);
    const collectionName = isTeam ? 'channels' : 'channel';
    const query = { collectionName, customFilter: { channel }, limit: 1, noCount: true } as const;
    const [found] = await firstValueFrom(this.broker.getAll<ChatChannel>(query));
    return found ? this.hydrateOthers(found) : null;
  }

  /** The direct chat of two people. It is made if there is none. */
  getByUsers(one: Person, other: Person): Observable<ChatChannel> {
    const query = {
      collectionName: 'channel',
      filters: this.getFilters(one, other),
      limit: 1,
      noCount: true,
      orNone: true,
    } as const;
    return this.broker.getAll<ChatChannel>(query).pipe(
      switchMap(([found]) => (found ? of(found) : this.createDirect(one, other))),
      map((channel) => this.hydrateOthers(channel)),
    );
  }

  /** Makes a direct chat again that was deleted meanwhile, and answers its new record; nothing when it still exists. */
  async revive(channel: ChatChannel): Promise<ChatChannel | undefined> {
    const other = this.getUserFromChannel(channel);
    if (!other || this.collectionOf(channel) !== 'channel') return undefined;
    const found = await firstValueFrom(this.getByUsers(this.session.user ?? { _id: this.me }, other));
    return found._id === channel._id ? undefined : found;
  }

  private createDirect(one: Person, other: Person): Observable<ChatChannel> {
    const people = [one._id, other._id];
    const record = {
      usersRef: people,
      channel: this.pubnub.getChannelId(one._id, other._id),
      isFavorite: false,
      _tenantRef: other._tenantRef ?? one._tenantRef,
      lastMessageDate: this.now(),
    };
    return this.create('channel', record, people).pipe(
      // The two had a chat already, which this user had archived.
      switchMap((saved) => (saved.archivesRef?.includes(this.me) ? this.unarchiveChannels(saved) : [saved])),
      map((saved) => ({ ...saved, users: [one, other] as User[] })),
    );
  }

  createChannels({ users = [], group, ...team }: NewTeam): Observable<ChatChannel> {
    const usersRef = users.map(({ _id }) => _id);
    const channel = `group_${generateUniqueId()}`;
    const record = { ...team, group, usersRef, channel, isFavorite: false, lastMessageDate: this.now() };
    return this.create('channels', record, usersRef).pipe(map((saved) => this.hydrateOthers({ ...saved, users })));
  }

  private create(collectionName: ChatCollection, record: object, readers: string[]): Observable<ChatChannel> {
    this.broker.setAcl(record, [], false, collectionName, readers);
    return this.broker.upsert(collectionName, record as ChatChannel, null, true, '_id' in record);
  }

  // Rows of lists

  hydrateOthers<Channel extends ChatChannel>(channel: Channel): Channel {
    return { ...channel, others: this.membersOf(channel).filter(({ _id }) => _id !== this.session.userId) };
  }

  /** Who is there. The others keep their names beside what they wrote. */
  membersOf({ users }: ChatChannel): User[] {
    return compactList(users).filter(({ hasLeft }) => !hasLeft);
  }

  getUserFromChannel(channel: ChatChannel): User | undefined {
    return this.hydrateOthers(channel).others?.[0];
  }

  getTransform(me: Person | null = this.session.user, team = false): (answer: unknown) => Observable<Page> {
    return (answer) => {
      const { count = 0, data = [] } = (answer ?? {}) as Partial<PagedResult<ChannelRow>>;
      const rows = this.cleanChannels(data, team).map((row) => this.updateLastMessage(row, me));
      if (!rows.length) return of({ count: 0, data: [] });
      return of({ count, data: rows.sort(byLastMessage), originalLength: data.length });
    };
  }

  getTransformChannel(userId: string): (answer: unknown) => Observable<Page> {
    return this.getTransform({ _id: userId });
  }

  getTransformChannels(): (answer: unknown) => Observable<Page> {
    return this.getTransform(this.session.user, true);
  }

  /** One row for each channel, without chats in which nobody else is left. */
  cleanChannels<Row extends ChannelRow>(rows: readonly Row[], _team = false): Row[] {
    const latest = new Map<string, Row>();
    for (const row of rows) {
      if (compactList(row.users).length < 2) continue;
      const known = latest.get(row.channel);
      if (!known || timeOf(row.lastMessageDate) > timeOf(known.lastMessageDate)) latest.set(row.channel, row);
    }
    return [...latest.values()].map((row) => this.hydrateOthers(row));
  }

  /** Adds whether somebody else has written the last message. Without a known author it is not the user's own. */
  updateLastMessage<Row extends ChannelRow>(row: Row, me: Person | null): Row {
    return { ...row, lastMessageAlternate: row.lastMessageSenderId !== me?._id };
  }

  // The last message

  /** The chat's record with its last message. `clean` leaves out fields that only this client needs. */
  getChannelFromMessage<Channel extends ChatChannel>(
    message: ChatMessage | null | undefined,
    channel: Channel,
    clean = true,
  ): Channel {
    if (!message) return channel;
    const changed = { ...channel, ...this.lastMessageOf(message) };
    if (clean) for (const name of ['isOnline', 'options', 'chatStatus'] as const) delete changed[name];
    return changed;
  }

  /** The same after messages were deleted: without any message, these fields are emptied. */
  withLastMessage<Channel extends ChatChannel>(message: ChatMessage | undefined, channel: Channel): Channel {
    return message ? this.getChannelFromMessage(message, channel) : { ...channel, ...NOTHING_SAID };
  }

  /** Stores the last message of a chat. Chats of calls have no record, so nothing is stored for them. */
  async saveLastMessage(channel: ChatChannel, message: ChatMessage | undefined): Promise<void> {
    if (!channel._id) return;
    const { lastMessageAlternate: _, ...fields } = message ? this.lastMessageOf(message) : NOTHING_SAID;
    await firstValueFrom(this.broker.patch(this.collectionOf(channel), { _id: channel._id, ...fields }));
  }

  private lastMessageOf(message: ChatMessage): Partial<ChatChannel> {
    const type = typeOfMessage(message);
    const notice = message.options?.notificationParams?.notificationTranslation;
    const address = typeof message.payload === 'string' ? message.payload : undefined;
    const words = holdsMedia(message) ? this.translate.get(type.toUpperCase()) : wordsOf(message);
    return {
      lastMessage: notice ? this.translate.get(notice.key, notice.keyParams) : words,
      lastMessageDate: message.date_sent,
      lastMessageExtraParams: {
        type,
        duration: message.options?.duration,
        ...(type === ChatMessageType.photo && address && { mediaSrc: address }),
        ...(notice && { notice }),
      },
      lastMessageSenderId: message.sender_id,
      lastMessageAlternate: message.sender_id !== this.session.userId,
    };
  }

  /** Adds whether others have read the last message. */
  updateChannelLastRead<Channel extends ChatChannel>(channel: Channel, marks: readonly Required<ChannelLastRead>[]): Channel {
    const { lastMessageAlternate, lastMessageExtraParams, lastMessageDate, others = [], options } = channel;
    if (lastMessageAlternate || lastMessageExtraParams?.type === ChatMessageType.notification || !lastMessageDate) return channel;
    const sent = this.pubnub.getCurrentTime(new Date(lastMessageDate as string));
    const known = options?.messageRecievedInfo ?? [];
    const added = marks.flatMap(({ time, _id }) => {
      const recievedBy = others.find((user) => user._id === _id);
      const isNew = recievedBy && time > sent && !known.some((receipt) => receipt.recievedBy._id === _id);
      return isNew ? [{ readTime: time, recievedBy }] : [];
    });
    return added.length ? { ...channel, options: { ...options, messageRecievedInfo: [...known, ...added] } } : channel;
  }

  /** The last message of each chat; undefined when these cannot be read. */
  async getLastMessageFromPubnub(channels: readonly ChatChannel[]): Promise<ChatMessage[] | undefined> {
    try {
      const ids = channels.map(({ channel }) => channel);
      const histories = await firstValueFrom(this.pubnub.getBatchHistory(ids, 1));
      return channels.flatMap((channel) => {
        const [entry] = histories[channel.channel] ?? [];
        const message = entry && toChatMessage(entry);
        return message && !isListedAsDeleted(channel, message) ? [message] : [];
      });
    } catch {
      return undefined;
    }
  }

  onUpdateLastMessagWithPubnub<Row extends ChatChannel>(rows: readonly Row[], messages: readonly ChatMessage[] = []): Row[] {
    const byChannel = new Map(messages.map((message) => [message.channel, message]));
    return rows.map((row) => this.getChannelFromMessage(byChannel.get(row.channel), row, false));
  }

  /** The names of the channels in which the other people of these chats note what they have read. Those of large teams are left out. */
  getUniqueChannelUnreadIds(rows: readonly ChatChannel[]): string[] {
    const names = rows.flatMap(({ channel, others = [] }) =>
      others.length > MOST_READERS ? [] : others.map(({ _id }) => this.pubnub.getUnreadChannelId(channel, _id)),
    );
    return [...new Set(names)];
  }

  /** The channels of all the user's chats, teams first. */
  async getAllChannelWithLastMessages(): Promise<string[]> {
    const read = (collectionName: ChatCollection) =>
      this.broker.aggregateQuery<ChatChannel>({
        collectionName,
        filters: this.getFilters(),
        aggregateOptions: this.getChannelMessageAggregationOptions(),
      });
    const lists = await firstValueFrom(forkJoin([read('channels'), read('channel')]));
    return [...new Set(lists.flat().flatMap(({ channel }) => channel || []))];
  }

  /** Finds chats with at least two people who have not left the company. Of a large team it looks at those who came last. */
  getChannelMessageAggregationOptions(): PipelineStage[] {
    return [
      { $match: { 'usersRef.1': { $exists: true } } },
      { $project: { channel: 1, usersRef: { $slice: ['$usersRef', -20] } } },
      { $lookup: { from: 'user', as: 'users', localField: 'usersRef', foreignField: '_id' } },
      { $match: { 'users.1': { $exists: true } } },
      { $project: { channel: 1 } },
    ];
  }

  // Changing chats

  /** Saves what differs from the chat as it was read; all else stays as it is stored now. */
  async update(channel: ChatChannel, changes: Partial<ChatChannel>): Promise<ChatChannel> {
    if (!channel._id) return { ...channel, ...changes };
    return { ...channel, ...(await firstValueFrom(this.broker.change(this.collectionOf(channel), changes, channel))) };
  }

  async archiveChannel(channel: ChatChannel): Promise<ChatChannel> {
    return this.changeList(channel, 'archivesRef', { add: [this.me] });
  }

  async unarchiveChannels(channel: ChatChannel): Promise<ChatChannel> {
    return this.changeList(channel, 'archivesRef', { remove: [this.me] });
  }

  async leaveChannels(channel: ChatChannel): Promise<ChatChannel> {
    const left = await this.changeList(channel, 'usersRef', { remove: [this.me] });
    this.pubnub.tellOtherClients();
    return left;
  }

  deleteChannel(channel: ChatChannel): Observable<unknown> {
    return this.broker.delete(this.collectionOf(channel), channel._id);
  }

  /** Adds and removes single entries, since others may change the same list at the same moment. */
  async changeList(
    channel: ChatChannel,
    field: 'archivesRef' | 'usersRef',
    { add = [], remove = [] }: { add?: string[]; remove?: string[] },
  ): Promise<ChatChannel> {
    const [collectionName, query] = [this.collectionOf(channel), { where: { _id: channel._id } }];
    const change = (update: Change) => firstValueFrom(this.broker.updateAllWithQuery(collectionName, query, update));
    if (add.length) await change({ $addToSet: { [field]: { $each: add } } });
    if (remove.length) await change({ $pullAll: { [field]: remove } });
    const kept = (channel[field] ?? []).filter((id) => !remove.includes(id));
    return { ...channel, [field]: [...new Set([...kept, ...add])] };
  }

  /** Whether somebody leads a team's chat: its creator until he gives that up, and people whom other administrators have named. */
  isChannelAdmin({ _acl, channelPermissions = {} }: ChatChannel, { _id }: Person): boolean {
    const { blockCreator, roles = [] } = channelPermissions[_id] ?? {};
    return _acl?.creator === _id ? blockCreator !== true : roles.includes('admin');
  }

  addAdminToChannel(channel: ChatChannel, userId: string): Promise<ChatChannel> {
    return this.setAdmin(channel, userId, true);
  }

  removeAdminFromChannel(channel: ChatChannel, userId: string): Promise<ChatChannel> {
    return this.setAdmin(channel, userId, false);
  }

  private async setAdmin(channel: ChatChannel, userId: string, isAdmin: boolean): Promise<ChatChannel> {
    const known = channel.channelPermissions?.[userId] ?? {};
    const others = (known.roles ?? []).filter((role) => role !== 'admin');
    const isCreator = channel._acl?.creator === userId;
    const { blockCreator: _, ...open } = known;
    const own = isCreator
      ? isAdmin
        ? open
        : { ...known, blockCreator: true }
      : { ...known, roles: [...others, ...(isAdmin ? ['admin'] : [])] };
    // Only the entry of this person is written, since somebody else may change another one at the same moment.
    const change = { $set: { [`channelPermissions.${userId}`]: own } };
    await firstValueFrom(this.broker.updateAllWithQuery(this.collectionOf(channel), { where: { _id: channel._id } }, change));
    return { ...channel, channelPermissions: { ...channel.channelPermissions, [userId]: own } };
  }

  async showChannelAdminAddedAlert(users: readonly Person[], name: string): Promise<void> {
    const others = users.filter(({ _id }) => _id !== this.session.userId).map(userDisplayName);
    const isMe = others.length < users.length;
    const names = [...(isMe ? [this.translate.get('ZUVEXAYOU')] : []), ...others];
    const params = { first: names.length > 1 ? names.slice(0, -1).join(', ') : names[0], second: names.at(-1), name };
    const key = names.length > 1 ? 'AREADMIN' : isMe ? 'YOUAREADMIN' : 'OTHERAREADMIN';
    await showConfirm(this.translate.get('ADMINADDED'), [this.translate.get('OK')], this.translate.get(key, params));
  }

  // Muting

  isChannelMuted(channelId: string): boolean {
    return this.mutedList().some(({ type, id }) => type === MUTED_CHAT && id === channelId);
  }

  async toggleChannelMute(channelId: string): Promise<void> {
    const { user } = this.session;
    if (!user) return;
    const chat = { type: MUTED_CHAT, id: channelId };
    const others = this.mutedList().filter(({ type, id }) => type !== chat.type || id !== chat.id);
    const isMuted = this.isChannelMuted(channelId);
    // Only this chat is added or removed, since the user may mute another one on another device. Without a network, the device has
    // to know the whole list.
    const change = this.network.isOffline()
      ? { notificationSettings: { ...this.notificationSettings, muteList: isMuted ? others : [...others, chat] } }
      : { [isMuted ? '$pullAll' : '$addToSet']: { 'notificationSettings.muteList': isMuted ? [chat] : chat } };
    const names = ['_id', ...Object.keys(change)];
    await firstValueFrom(this.authentication.updateProfile({ _id: user._id, ...change }, true, names));
  }

  private mutedList(): { type: string; id: string }[] {
    return this.notificationSettings?.muteList ?? [];
  }

  private get notificationSettings(): User['notificationSettings'] {
    return this.session.user?.['notificationSettings'] as User['notificationSettings'];
  }

  // Notices

  isNotificationMessage(message: ChatMessage, key: string): boolean {
    const notice = message.options?.notificationParams?.notificationTranslation;
    return isNotificationMessage({ type: message.type }) && notice?.key === key;
  }

  isLeavingMessage(message: ChatMessage): boolean {
    return this.isNotificationMessage(message, LEFT);
  }

  collectionOf({ channel }: Pick<ChatChannel, 'channel'>): ChatCollection {
    return this.pubnub.isGroupChannel(channel) ? 'channels' : 'channel';
  }

  private get me(): string {
    return this.session.userId ?? '';
  }

  private now(): string {
    return new Date(Number(this.pubnub.getCurrentTime()) / 10_000).toISOString();
  }

  /** Direct chats have no name, so a search looks for people. */
  private async findByPeople({ currentPage, pageSize, search, filters }: CustomPageRequest): ReturnType<CustomDataLoader> {
    const where = search && this.broker.getQuery({ collectionName: 'user', search }).where;
    const isOther = { _id: { neq: this.session.userId } };
    const subQuery = where
      ? { collectionName: 'user', where: { and: [where, isOther] }, field: 'usersRef', values: '_id' }
      : null;
    const query = { collectionName: 'channel', filters, subQuery, sorts: [{ colId: 'lastMessageDate', sort: 'desc' }] };
    const page = { skip: currentPage * pageSize, limit: pageSize };
    const answer = await firstValueFrom(this.broker.getAll<ChannelRow>({ ...query, ...page }));
    const { data } = await firstValueFrom(this.getTransform()(answer));
    return { data, total: answer.count, read: answer.data.length };
  }
}

const NOTHING_SAID = { lastMessage: '', lastMessageExtraParams: {}, lastMessageSenderId: '', lastMessageAlternate: true };

const timeOf = (date: unknown): number => (date ? new Date(date as string).getTime() : 0);

export const byLastMessage = (one: ChannelRow, other: ChannelRow): number =>
  timeOf(other.lastMessageDate) - timeOf(one.lastMessageDate) || timeOf(one._lmt) - timeOf(other._lmt);

/** Whether an old client has deleted the message: these kept a list of sending times. */
export const isListedAsDeleted = ({ deleteMessages = [] }: Partial<ChatChannel>, { date_sent }: ChatMessage): boolean =>
  deleteMessages.some((date) => timeOf(date) === timeOf(date_sent));
