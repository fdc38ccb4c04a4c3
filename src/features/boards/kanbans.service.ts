/** Boards and their cards. A card is a mission together with its answers, and the form of the board is the form of its cards. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase, SubQuery, Where } from '@contract/wire';
import type { PagedResult } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { plainAnswers } from '@core/services/missions/card-answers';
import { updateCampaignKanban } from '@core/services/missions/creation/default-form';
import { SessionService } from '@core/session/session.service';
import { dayOf, endOfUnit } from '@helpers/dates';
import { changedValues, getAtPath, isEmptyValue } from '@helpers/objects';
import { userDisplayName } from '@helpers/text';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import { missiondataFields } from '@models/mission-data.model';
import type { User } from '@models/user.model';
import { firstValueFrom } from 'rxjs';
import type { BacklogGroup, Board, KanbanCard } from './board-types';

/** Where a card is: on the board, in the backlog, or finished. */
export type CardPlace = 'board' | 'archived' | 'finished';

export interface NewCard {
  campaign: Board;
  /** The answers in the card's form. */
  missiondata: Record<string, unknown>;
  columnId?: string;
  suffix?: string;
  archived?: boolean;
  /** Answers the same ids with each attempt, for the mission and for its answers. */
  newId(what: string): string;
  /** The earlier attempts, of which one may have arrived without an answer. This one corrects it. */
  attempts: Set<string>;
}

const MOST_ROUNDS = 8;
const AWAY = ['archived', 'finished'];

/** A card is late when its last day is over. */
const endOf = (day?: string | null) => day && endOfUnit(dayOf(day), 'day')?.toISOString();

@Injectable({ providedIn: 'root' })
export class KanbansService {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly session = inject(SessionService);

  async getWithSlides(boardId: string): Promise<Board | null> {
    return firstValueFrom(this.broker.getById<Board>('missiondescriptions', boardId, ['*', 'users.*']));
  }

  /** Finds the cards of a board, also for lists. */
  cardsQuery(boardId: string, place: CardPlace): SubQuery {
    const status = place === 'board' ? { nin: AWAY } : place;
    const where: Where = { descriptionRef: boardId, type: 'kanban', status };
    return { collectionName: 'missions', where, field: 'missionRef', values: '_id' };
  }

  async getBacklogData(boardId: string): Promise<KanbanCard[]> {
    const request = {
      collectionName: 'missiondatas',
      subQuery: this.cardsQuery(boardId, 'archived'),
      fields: [...missiondataFields, 'mission.*'],
      limit: 0,
      sorts: [{ colId: '_ect', sort: 'asc' }],
    };
    const { data } = (await firstValueFrom(this.broker.getAll<KanbanCard>(request))) as PagedResult<KanbanCard>;
    return data.map(plainAnswers);
  }

  async getGroups(boardId: string): Promise<BacklogGroup[]> {
    const board = await firstValueFrom(this.broker.getById<Board>('missiondescriptions', boardId, ['backlogGroups']));
    return board?.backlogGroups ?? [];
  }

  /** Makes a board for the user, with the usual form for cards. Only the kind "default" has columns. */
  async createBoard(_id: string, title: string, kanbanType: string): Promise<Board> {
    const { user, userId, tenant } = this.session;
    const me = userId ?? '';
    const board: Partial<MissionDescription> & Record<string, unknown> = {
      _id,
      title,
      type: 'kanban',
      kanbanType,
      active: true,
      _tenantRef: tenant?._id,
      creatorDisplayName: userDisplayName(user),
      _acl: { groups: { r: [me], w: [me] }, creator: me },
    };
    updateCampaignKanban(board, 'kanban', user as User | null);
    delete board['users'];
    const saved = (await firstValueFrom(this.broker.createOrReplace('missiondescriptions', board))) as EntityBase;
    return { ...saved, users: user ? [user] : [] };
  }

  async createKanban({
    campaign,
    missiondata,
    columnId,
    suffix = '',
    archived = false,
    newId,
    attempts,
  }: NewCard): Promise<KanbanCard> {
    const { user, userId } = this.session;
    const valueOf = <T>(name: string) => getAtPath<T>(missiondata, `${name}${suffix}`);
    const owner = valueOf<User>('user');
    const _acl = { groups: { r: campaign._acl?.groups.r ?? [], w: campaign._acl?.groups.w ?? [] }, creator: userId };
    const place = columnId ? { kanbanColumnId: columnId } : {};
    const answers = { ...missiondata, _id: newId('answers'), _acl, ...place, ...(owner && { userRef: owner._id }) };
    await this.broker.uploadEntityFiles({ entity: answers });
    const mission = {
      _id: newId('mission'),
      _tenantRef: campaign._tenantRef,
      _acl,
      type: 'kanban',
      descriptionRef: campaign._id,
      title: valueOf<string>('title'),
      duedate: endOf(valueOf('duedate')),
      ...(owner && ownerOf(owner)),
      creatorRef: userId ?? undefined,
      creatorDisplayName: userDisplayName(user),
      ...place,
      ...(archived && { status: 'archived' }),
    };
    const submissionId = newId(JSON.stringify(answers));
    const replaces = [...attempts].filter((id) => id !== submissionId);
    attempts.add(submissionId);
    const params = { mission, missiondata: answers, submissionId, replaces };
    const saved = await firstValueFrom(this.procedures.call('missionSaveServiceData', params));
    return this.getCard(saved._id);
  }

  async getCard(cardId: string): Promise<KanbanCard> {
    const fields = [...missiondataFields, 'mission.*'];
    const card = await firstValueFrom(this.broker.getById<KanbanCard>('missiondatas', cardId, fields));
    return (card && plainAnswers(card)) as KanbanCard;
  }

  /** Saves changes of a card, and the fields that its mission has, too. */
  async updateCard(changes: EntityBase, mission: EntityBase): Promise<void> {
    await Promise.all([
      firstValueFrom(this.broker.patch('missiondatas', changes)),
      firstValueFrom(this.broker.patch('missions', mission)),
    ]);
  }

  async saveCardValues(_id: string, values: Partial<KanbanCard>): Promise<void> {
    await firstValueFrom(this.broker.patch('missiondatas', { ...values, _id }));
  }

  /**
   * Saves the answers that differ from those of the card, as others may have changed the rest. The mission gets its title, owner and date
   * from them.
   */
  async saveCard(card: KanbanCard, answers: Record<string, unknown>, suffix = ''): Promise<void> {
    const values = changedValues(answers, card as object);
    if (isEmptyValue(values)) return;
    const valueOf = <T>(name: string) => getAtPath<T>(values, `${name}${suffix}`);
    const owner = valueOf<User>('user');
    // A card without a person is not assigned to anybody.
    const hasOwner = 'user' in values;
    const changes = { ...values, _id: card._id, ...(hasOwner && { userRef: owner?._id ?? null }) };
    await this.broker.uploadEntityFiles({ entity: changes });
    const mission = { _id: card.mission._id, title: valueOf<string>('title'), duedate: endOf(valueOf('duedate')) };
    await this.updateCard(changes, { ...mission, ...(hasOwner && ownerOf(owner)) });
  }

  archiveCard({ _id }: Mission): Promise<unknown> {
    return this.setPlace(_id, { status: 'archived' });
  }

  finishCard({ _id }: Mission): Promise<unknown> {
    return this.setPlace(_id, { status: 'finished', finishedDate: new Date().toISOString() });
  }

  /** Brings a card back to its column, or to the first one when its column was deleted. */
  async unarchiveCard({ _id, kanbanColumnId }: Mission, board: Board): Promise<void> {
    const columns = board.kanbanColumns ?? [];
    const isThere = columns.some((column) => column._id === kanbanColumnId);
    const place = isThere ? {} : { kanbanColumnId: columns[0]?._id };
    await this.setPlace(_id, { status: null, finishedDate: null, ...place });
    // The board arranges its cards by their answers.
    if (!isThere) await firstValueFrom(this.broker.updateAll('missiondatas', { missionRef: _id }, place));
  }

  async removeCard(missionId: string): Promise<void> {
    await firstValueFrom(this.broker.deleteAll('missiondatas', { where: { missionRef: missionId } }));
    await firstValueFrom(this.broker.delete('missions', missionId));
  }

  /** Archives all cards of a column, even those that have not loaded. */
  async archiveColumn(board: Board, columnId: string): Promise<void> {
    const where: Where = { descriptionRef: board._id, type: 'kanban', kanbanColumnId: columnId, status: { nin: AWAY } };
    await firstValueFrom(this.broker.updateAll('missions', where, { status: 'archived' }));
  }

  /** Puts cards without a column into the first one, and gives missions the column of their card. */
  async fixData({ kanbanColumns = [] }: Board, cards: readonly KanbanCard[]): Promise<void> {
    for (const card of cards) {
      const isThere = kanbanColumns.some(({ _id }) => _id === card.kanbanColumnId);
      const kanbanColumnId = isThere ? card.kanbanColumnId : kanbanColumns[0]?._id;
      if (card.kanbanColumnId === kanbanColumnId && card.mission.kanbanColumnId === kanbanColumnId) continue;
      await this.updateCard({ _id: card._id, kanbanColumnId }, { _id: card.mission._id, kanbanColumnId });
    }
  }

  /** Changes one list of the board. The list is read again first, since others may change it, too, perhaps in the same second. */
  async changeBoard<Name extends 'kanbanColumns' | 'backlogGroups'>(
    boardId: string,
    name: Name,
    change: (stored: NonNullable<Board[Name]>) => NonNullable<Board[Name]>,
  ): Promise<NonNullable<Board[Name]>> {
    for (let round = 0; round < MOST_ROUNDS; round++) {
      const stored = await firstValueFrom(this.broker.getById<Board>('missiondescriptions', boardId, ['_id', '_lmt', name]));
      const changed = change((stored?.[name] ?? []) as NonNullable<Board[Name]>);
      const asRead: Where = { _id: boardId, _lmt: stored?._lmt };
      const { count } = await firstValueFrom(this.broker.updateAll('missiondescriptions', asRead, { [name]: changed }));
      if (count) return changed;
    }
    throw new Error('The board changes all the time');
  }

  /** Adds people, who then see the board and all its cards. */
  async addMembers({ _id }: Board, userIds: string[]): Promise<void> {
    if (!userIds.length) return;
    const each = { $each: userIds };
    const readers = { '_acl.groups.r': each, '_acl.groups.w': each };
    const update = (name: string, where: Where, more: object = {}) =>
      firstValueFrom(this.broker.updateAllWithQuery(name, { where }, { $addToSet: { ...readers, ...more } }));
    await update('missiondescriptions', { _id }, { usersRef: each });
    // Everybody who can read the cards can also read their answers.
    await update('missions', { descriptionRef: _id, type: 'kanban' });
  }

  private setPlace(missionId: string, change: object): Promise<unknown> {
    return firstValueFrom(this.broker.patch('missions', { _id: missionId, ...change }));
  }
}

const ownerOf = (owner?: User | null) => ({
  ownerRef: owner?._id ?? null,
  ownerDisplayName: owner ? userDisplayName(owner) : null,
});
