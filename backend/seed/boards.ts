/** A board on which a team prepares the next window. */
import type { EntityBase } from '@contract/wire';
import type { Seed } from '../backend';
import { storeType } from './locations';
import { organisationOf } from './organisation';
import { daysFrom } from './times';

/**
 * The order counts: the position of a column gives its id, and the first four lists of cards
 * belong to these columns.
 */
const COLUMNS = [
  { title: 'TODO2', color: 'accent' },
  { title: 'INPROGRESS', color: 'info' },
  { title: 'To check', color: 'warning' },
  { title: 'ZUVEXADONE', color: 'success' },
];

/** The cards by column. After the four columns come archived cards, and then finished ones. */
const CARDS = [
  [
    ...['Order oak leaves and string lights', 'Print the price cards in large type', 'Brief the Saturday teams'],
    ...['Timer for the evening lights', 'Photo round of all eight windows', 'Thank the teams with a breakfast'],
  ],
  [
    ...['Build the sample window', 'One-page guide with all measurements', 'Borrow forty wooden crates'],
    'Playlist for the first weekend',
  ],
  ['Candles in stock, store by store', 'Shelf behind the till', 'Texts for the window stickers'],
  [
    ...['Choose the three lead products', 'Agree the budget with head office', 'Measure the windows'],
    ...['Take down the summer stickers', 'Find a painter for the backdrop'],
  ],
  ['A second window for the corner stores', 'Ask for last year’s figures', 'Rent a fog machine', 'Scented candles at the door'],
  ['Collect ideas from the stores', 'Book the photographer'],
];
const GROUPS = ['Ideas', 'Next season'];

export const seed: Seed = (context) => {
  const { id, today } = context;
  const { signIns, stores } = organisationOf(context);
  // The order of the sign-ins decides who owns which card.
  const team = Object.values(signIns);
  const memberIds = team.map(({ _id }) => _id);
  const creator = signIns.region;
  // All members may read and change the board as well as its cards, because the same rights go
  // into each of these records.
  const _acl = { groups: { r: memberIds, w: memberIds }, creator: creator._id };
  // Columns of the board and places of the cards both get their ids here, so they match.
  const columnId = (column: number) => id('board column', column);
  const boardId = id('board');
  const board: EntityBase = {
    _id: boardId,
    title: 'Window of the season',
    type: 'kanban',
    kanbanType: 'default',
    active: true,
    uniqueKeyPrefix: 'WIN',
    baseLanguage: 'en',
    kanbanColumns: COLUMNS.map((column, at) => ({ _id: columnId(at), ...column })),
    backlogGroups: GROUPS.map((name, at) => ({ id: id('board group', at), name })),
    slides: [
      {
        _id: id('board page'),
        title: 'Card',
        items: [
          { name: 'title', type: 'text', title: 'Title', required: true },
          { name: 'user', type: 'user', title: 'Assigned to', filterName: 'userRef' },
          { name: 'duedate', type: 'date', title: 'Due on', showInCard: true },
          { name: 'description', type: 'textarea', title: 'Description' },
        ],
      },
    ],
    usersRef: memberIds,
    creatorRef: creator._id,
    ownerRef: creator._id,
    _acl,
    _ect: daysFrom(today, -30, 9),
  };

  const missions: EntityBase[] = [];
  const missiondatas: EntityBase[] = [];
  // Runs on across the columns, so that ids and key suffixes stay unique on the whole board: the
  // first column has the numbers 0 to 5, the second goes on with 6.
  let number = 0;
  for (const [column, titles] of CARDS.entries()) {
    for (const title of titles) {
      const at = number++;
      // The members take turns as owners, card by card.
      const owner = team[at % team.length]!;
      // Archived and finished cards have no column of their own, so they stay in the last one:
      // lists 4 and 5 both become column 3.
      const place = { kanbanColumnId: columnId(Math.min(column, COLUMNS.length - 1)) };
      // For the four real columns the index is negative, which gives undefined and so no status.
      // List 4 gives 'archived', list 5 'finished'.
      const status = ['archived', 'finished'][column - COLUMNS.length];
      // Cards in the done column were due in the past, number 13 thirteen days ago. The others are
      // due within the next two weeks: number 5 has 15 % 14 = 1, so tomorrow.
      const duedate = daysFrom(today, column === 3 ? -at : (at * 3) % 14, 0);
      // The first card is made 29 days ago, one day after the board, and each further one a day
      // later. The last, number 23, is six days old, which is still before the finished date of
      // three days ago.
      const _ect = daysFrom(today, at - 29, 10);
      const shared = { title, duedate, _acl, _ect, ...place };
      // Every third card belongs to a store; the mission of any other card gets no location at
      // all.
      const store = at % 3 === 0 ? stores[at % stores.length] : undefined;
      // The shared values come first, so the due date below replaces theirs: the mission is due at
      // 19 o'clock, while the card keeps the start of the day.
      missions.push({
        ...shared,
        _id: id('board mission', at),
        type: 'kanban',
        duedate: daysFrom(duedate, 0, 19),
        descriptionRef: boardId,
        uniqueKeySuffix: at + 1,
        ownerRef: owner._id,
        ownerDisplayName: `${owner.firstName} ${owner.lastName}`,
        creatorRef: creator._id,
        ...(store && { locationRef: store._id, locationTypeRef: storeType(context, store) }),
        ...(status && { status }),
        ...(status === 'finished' && { finishedDate: daysFrom(today, -3, 15) }),
      });
      // The card's content, tied to its mission by missionRef and to the board by
      // missiondescriptionRef. Of the archived cards only those with odd numbers, 19 and 21, go
      // into the first backlog group; the others have none.
      missiondatas.push({
        ...shared,
        _id: id('board card', at),
        missionRef: id('board mission', at),
        missiondescriptionRef: boardId,
        userRef: owner._id,
        user: { _id: owner._id, firstName: owner.firstName, lastName: owner.lastName, imageData: owner.imageData },
        ...(status === 'archived' && at % 2 && { backlogGroup: id('board group', 0) }),
      });
    }
  }
  return { missiondescriptions: [board], missions, missiondatas };
};
