/** Gives people courses, and tells those who did not choose them. */
import type { EntityBase } from '@contract/wire';
import type { Backend } from '../../backend';
import { nameOfUser } from '../missions/mission-rights';
import { notify } from '../../outbox/notify';
import { textsIn } from '../../query/values';
import { eachOf, inTurns } from '../../work/turns';
import { newCourse, refreshed } from './courses';

export const hasCourse = ({ database }: Pick<Backend, 'database'>, plan: EntityBase, ownerRef: string): boolean =>
  database.collection('courses').find({ planRef: plan._id, ownerRef }, plan._tenantRef).length > 0;

/** Gives these people the courses, and answers the new ones. Whoever has a course already keeps it as it is. */
export async function enrol(
  backend: Backend,
  plans: readonly EntityBase[],
  userIds: readonly string[],
  creatorRef: string,
  callerId = creatorRef,
): Promise<EntityBase[]> {
  const { database, app } = backend;
  const all = database.collection('courses');
  const pairs = plans.flatMap((plan) => [...new Set(userIds)].map((userId) => ({ plan, userId })));
  const made = await inTurns(
    eachOf(pairs, ({ plan, userId }) =>
      hasCourse(backend, plan, userId) ? [] : { plan, course: newCourse(database, plan, userId, creatorRef) },
    ),
  );
  // In the meantime somebody may have taken the course himself, or it may have got another lesson.
  const courses = made.flat().flatMap(({ plan, course }) => {
    const now = database.collection('plans').get(plan._id);
    return all.get(course._id) ? [] : now === plan ? course : refreshed(database, course, now);
  });
  if (!courses.length) return [];
  const created = await all.put(courses, { userId: creatorRef, operation: 'enrol' });
  for (const plan of plans.filter(({ isActive }) => isActive !== false)) {
    const told = created.filter(
      ({ planRef, ownerRef }) => planRef === plan._id && ![creatorRef, callerId].includes(ownerRef as string),
    );
    const userIds = textsIn(told.map(({ ownerRef }) => ownerRef));
    if (userIds.length) tell(backend, plan, userIds, creatorRef).catch((error: unknown) => app.log.error(error));
  }
  return created;
}

/** Enrols the members of the groups, in the name of whoever made the course. */
export async function enrolGroups(backend: Backend, plan: EntityBase, groups: readonly string[]): Promise<EntityBase[]> {
  const userIds = backend.accounts.usersOfGroups(plan._tenantRef ?? '', groups);
  return enrol(backend, [plan], userIds, creatorOf(plan));
}

/** Gives people the courses that come by themselves with their groups. Answers how many these are. */
export async function enrolByGroups(backend: Backend, tenantId: string, userIds: readonly string[]): Promise<number> {
  let count = 0;
  const colleagues = userIds.filter((id) => backend.database.collection('user').get(id)?._tenantRef === tenantId);
  for (const plan of backend.database.collection('plans').all(tenantId)) {
    const groups = plan['isActive'] === false ? [] : textsIn(plan['autoAssignmentGroups']);
    if (!groups.length) continue;
    const meant = colleagues.filter((id) =>
      backend.accounts.callerOfUser(id, tenantId)?.groups.some((group) => groups.includes(group)),
    );
    count += (await enrol(backend, [plan], meant, creatorOf(plan))).length;
  }
  return count;
}

export const creatorOf = (plan: EntityBase): string => String(plan._acl?.creator ?? plan['ownerRef'] ?? '');

function tell(backend: Backend, plan: EntityBase, userIds: string[], senderId: string): Promise<unknown> {
  const { background, title } = plan;
  const picture = typeof background === 'string' ? background : (background as { _downloadURL?: string } | null)?._downloadURL;
  const sender = backend.database.collection('user').get(senderId);
  // Courses outlive the people who made them.
  const company = backend.database.collection('tenants').get(plan._tenantRef ?? '');
  return notify(backend, {
    tenantId: plan._tenantRef ?? '',
    userIds,
    senderId,
    params: { user_firstname: sender?.['firstName'] || nameOfUser(sender) || company?.['title'], title },
    notification: {
      mode: 'notification',
      title: '%NEWCOURSETITLE%',
      body: '%NEWCOURSEBODY%',
      important: true,
      data: { type: 'NEWCOURSE', entityType: 'plans', entityId: plan._id, sentDate: new Date() },
      pendingBadgePath: 'pendingBadges.courses.ongoing',
      notificationOptions: {
        ios_badgeType: 'Increase',
        ios_badgeCount: 1,
        ...(picture && { ios_attachments: { 0: picture }, big_picture: picture }),
      },
      useServerTranslations: true,
    },
  });
}
