/** Notifications, tasks, contacts and notes of the people who can sign in and of their stores. */
import type { EntityBase } from '@contract/wire';
import type { Seed, SeedContext } from '../backend';
import { brandOf } from './brands';
import { Dice } from './dice';
import { organisationOf, type Person, type Store } from './organisation';
import { deskOf } from './texts/desk';
import { daysAgo, daysFrom } from './times';
import { plainText } from '@helpers/plain-text';

export const seed: Seed = (context) => {
  const { stores, signIns, managers } = organisationOf(context);
  // Only these stores get contacts and notes, which keeps the amount of data small.
  const firstStores = stores.slice(0, 12);
  const notes: EntityBase[] = [];
  const contacts: EntityBase[] = [];
  for (const store of firstStores) {
    // Each of these stores needs an entry in managers: the owner's id is read for every contact
    // and note.
    const owner = managers.get(store._id)!;
    contacts.push(...contactsOf(context, store, owner));
    notes.push(...notesOf(context, store, owner));
  }
  return { notifications: notificationsOf(context), memos: memosOf(context, signIns.store, signIns.seller), contacts, notes };
};

/** What the people who can sign in find in their inbox. */
function notificationsOf(context: SeedContext): EntityBase[] {
  const { id, today, tenant } = context;
  const { signIns } = organisationOf(context);
  const { admin, office, region, store, seller } = signIns;
  // The inner id names the campaign, the outer one its mission with index 0. Notifications open
  // these records by id, so the words must match those used where missions are made.
  const mission = (campaign: number) => ({ entityType: 'missions', entityId: id('mission', id('campaign', campaign), 0) });
  const post = (number: number) => ({ entityType: 'feeds', entityId: id('post', number), customIcon: 'feed' });
  // Points to the memo with index 4, and the notification's text takes the title of task 4, so
  // both must move together. By the rule in memosOf, that task goes to manager and seller, so the
  // seller who is told of it may also read it.
  const memo = { entityType: 'memos', entityId: id('memo', 4), customIcon: 'task' };
  const staff = [store, seller];
  const everybody = [admin, office, region, ...staff];
  // The position in this list makes the id, so new rows belong at the end if the existing ids are
  // to stay.
  const rows: [
    to: Person[],
    from: Person,
    age: [days: number, hour: number],
    title: string,
    body: string,
    data: object,
    important?: true,
  ][] = [
    [everybody, office, [0, 7], 'News from head office', 'The new campaign starts today.', post(0), true],
    [staff, office, [0, 8], 'New mission', 'Three days are left for it.', mission(0)],
    [[seller], store, [1, 16], 'New task', deskOf(tenant.edition).tasks[4]![1], memo],
    [
      [store],
      office,
      [2, 11],
      'Mission validated',
      'Well done: your answers were accepted.',
      { ...mission(2), customIcon: 'check' },
    ],
    [
      everybody,
      region,
      [0, 9],
      'News from your region',
      'There is something new to read.',
      post(tenant.edition === 'tolvarin' ? 1 : 2),
    ],
    [
      [admin, office, region],
      store,
      [4, 15],
      'New photos',
      'The window, as it looks from the street.',
      { ...mission(0), customIcon: 'photo' },
    ],
  ];
  // Recipients and readers are the same people; the sender is kept only as sender and creator. An
  // age of [1, 16] means yesterday, in hour 16, and a row without the last entry counts as not
  // important.
  return rows.map(([to, from, age, title, body, data, important], number) => ({
    _id: id('notification', number),
    mode: 'notification',
    title,
    body,
    data,
    important: important ?? false,
    senderRef: from._id,
    recipientsRef: to.map((person) => person._id),
    pendingBadgePath: 'pendingBadges.activity',
    notificationOptions: { ios_badgeType: 'Increase', ios_badgeCount: 1 },
    _acl: { groups: { r: to.map((person) => person._id), w: [] }, creator: from._id },
    _ect: daysAgo(today, age[0], age[1], 20),
  }));
}

function memosOf(context: SeedContext, manager: Person, seller: Person): EntityBase[] {
  const { id, today, tenant } = context;
  return deskOf(tenant.edition).tasks.map(([list, title, description, dueInDays, done], number) => {
    // Goes round in threes: task 0 to the manager, 1 to both, 2 to the seller, 3 to the manager
    // again.
    const users = number % 3 === 1 ? [manager._id, seller._id] : [number % 3 ? seller._id : manager._id];
    // The manager made the task and must be able to read it even when it is the seller's; the set
    // removes the double where the manager is already among the users.
    const group = [...new Set([...users, manager._id])];
    // The start lies three days before today or before the due day, whichever is earlier: due in 5
    // days gives 3 days ago, due 4 days ago gives 7 days ago. The manager must have a store.
    return {
      _id: id('memo', number),
      title,
      description,
      tags: [list],
      done: done ?? false,
      duedate: daysFrom(today, dueInDays, 18),
      usersRef: users,
      creatorRef: manager._id,
      ...(done ? { ownerRef: seller._id } : {}),
      locationRef: manager.store!._id,
      group,
      _acl: { groups: { r: group, w: [] }, creator: manager._id },
      _ect: daysFrom(today, Math.min(dueInDays, 0) - 3, 10 + number),
    };
  });
}

function contactsOf(context: SeedContext, store: Store, owner: Person): EntityBase[] {
  const { id, today, tenant } = context;
  const brand = brandOf(tenant.edition);
  // Every store gets the same people, so the store's number is part of id and phone: contact 2 of
  // store 3 asks for number 532, and ten contacts fit before the next store's numbers begin. In
  // the address, partners replaces the first word of the domain, and the last replace takes spaces
  // and hyphens out of the whole.
  return deskOf(tenant.edition).contacts.map(([firstName, lastName, company, note, tag], number) => ({
    _id: id('contact', store.number, number),
    firstName,
    lastName,
    email: plainText(`${firstName}.${lastName}@${tenant.domain.replace(/^\w+/, 'partners')}`).replace(/[^\w.@]/g, ''),
    telephone: brand.phone(500 + store.number * 10 + number),
    company,
    note,
    tags: [tag],
    sendFinishedEmail: false,
    locationRef: store._id,
    ownerRef: owner._id,
    _acl: { groups: { r: [store.groupId, organisationOf(context).officeGroupId], w: [] }, creator: owner._id },
    _ect: daysFrom(today, -200 - number),
  }));
}

function notesOf(context: SeedContext, store: Store, owner: Person): EntityBase[] {
  const { id, today, tenant } = context;
  // Each store has dice of its own, so the dates of its notes do not depend on how many stores
  // come before it.
  const dice = new Dice(`notes/${store._id}`);
  // The draw of 1 to 60 is negated, so notes lie in the past. The store is named by id and
  // collection together.
  return deskOf(tenant.edition).notes.map((text, number) => ({
    _id: id('note', store.number, number),
    text,
    tags: [],
    notableRef: store._id,
    notableType: 'locations',
    ownerRef: owner._id,
    _acl: { groups: { r: [store.groupId, organisationOf(context).officeGroupId], w: [] }, creator: owner._id },
    _ect: daysFrom(today, -Math.round(dice.between(1, 60)), 14),
  }));
}
