/*
 * Checks which source wins: participantStatus goes before the lists, decline before maybe, and
 * whoever is in no list, or has no id, counts as not answered.
 */
import { participationBadge } from './participation';

it.each([
  [{ participantStatus: 'maybe', eventInfo: { join: [{ _id: 'a' }] } }, 'a', 'ZUVEXAMAYBE'],
  [{ eventInfo: { maybe: [{ _id: 'a' }], decline: [{ _id: 'a' }] } }, 'a', 'ZUVEXADECLINED'],
  [{ eventInfo: { join: [{ _id: 'a' }] } }, 'b', 'ZUVEXANOTANSWERED'],
  [{ eventInfo: { join: [{ _id: 'a' }] } }, undefined, 'ZUVEXANOTANSWERED'],
])('tells from %o for %s: %s', (event, userId, title) => {
  expect(participationBadge(event, userId).title).toBe(title);
});
