/** Posts with their comments, and who has seen and liked them. */
import type { EntityBase } from '@contract/wire';
import type { Seed } from '../backend';
import { fileAddress } from '../media/addresses';
import { brandOf } from './brands';
import { Dice } from './dice';
import { drawingName } from './drawings/drawing-names';
import { organisationOf } from './organisation';
import { postsOf } from './texts/posts';
import { daysAgo } from './times';

export const seed: Seed = (context) => {
  const { tenant, id, today } = context;
  const { signIns, people, companyGroupId, regionGroupId } = organisationOf(context);
  const colour = brandOf(tenant.edition).colour.slice(1).toLowerCase();
  const readers = people.slice(0, 120);
  const feeds: EntityBase[] = [];
  const feedsComments: EntityBase[] = [];
  const activity: EntityBase[] = [];

  postsOf(tenant.edition).forEach((post, number) => {
    const dice = new Dice(`${tenant.domain}/post${number}`);
    const author = signIns[post.by];
    const home = author.store?.groupId;
    const group = post.to === 'region' ? regionGroupId(author.region!) : post.to === 'store' ? home! : companyGroupId;
    const date = daysAgo(today, post.age[0], post.age[1], 10 + number);
    const _id = id('post', number);
    const _acl = { groups: { r: [group], w: [] }, creator: author._id };
    feeds.push({
      _id,
      userRef: author._id,
      description: post.text,
      group: [group],
      language: 'all',
      userLanguage: 'en',
      sticky: post.sticky ?? false,
      validated: true,
      postType: 'postnow',
      date,
      startDate: date,
      ...(post.days && { showCalendar: true, endDate: new Date(date.getTime() + post.days * 86_400_000) }),
      requireReadReceipts: post.confirm ?? false,
      photosSrc: (post.pictures ?? []).map(([kind, word]) => fileAddress(tenant._id, `${drawingName(kind, colour, word)}.jpg`)),
      mentions: [],
      tags: post.tags ?? [],
      _acl,
      _ect: date,
    });
    const { comments = [] } = post;
    // Nobody has written tomorrow's yet.
    const pause = Math.min(37 * 60_000, (today.getTime() - date.getTime()) / (comments.length + 1));
    comments.forEach((text, at) => {
      const written = new Date(date.getTime() + (at + 1) * pause);
      feedsComments.push({
        _id: id('comment', number, at),
        feedRef: _id,
        userRef: at === 2 ? author._id : dice.pick(readers)._id,
        text,
        date: written,
        userLanguage: 'en',
        mentions: [],
        comments: [],
        _acl,
        _ect: written,
      });
    });
    for (const reader of readers) {
      const interest = dice.roll();
      const actions = [interest < 0.6 && 'view', interest < 0.2 && 'like', post.confirm && interest < 0.45 && 'read'];
      for (const action of actions) {
        if (!action || reader.job === 'store' || reader === signIns.seller) continue;
        activity.push({
          _id: id('activity', number, reader.number, action),
          action,
          entityName: 'feeds',
          entityRef: _id,
          userRef: reader._id,
          _acl,
          _ect: date,
        });
      }
    }
  });
  return { feeds, feedsComments, activity };
};
