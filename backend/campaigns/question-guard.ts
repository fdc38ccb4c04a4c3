/** Questions of a form act with the rights of whoever answers them. What they do, their author must be allowed to do himself. */
import { hasPermission } from '@contract/permissions';
import type { Caller, Database, EntityInput } from '../backend';
import { forbidden } from '../errors';
import { findForm } from '../missions/mission-form';
import { isObject } from '../query/paths';
import type { Entry } from '../records/entry';
import { partsOf } from '../records/parts';
import { readTest } from '../rights/rights';

interface Reach {
  /** The answers give people courses. */
  givesCourses?: boolean;
  /** Datasets or campaigns, by name or id, in which answers are looked up, or to which they are added as rows. */
  sources?: unknown[];
}

function reachOf(question: Record<string, unknown>): Reach {
  const { type, collectionName, computationRemoteField: remote } = question;
  const source = isObject(remote) && remote['selectedDescription'];
  const { _id, name } = (source || {}) as { _id?: unknown; name?: unknown };
  const sources = [...(source ? [_id ?? null] : []), ...[name, type === 'table' && collectionName].filter(Boolean)];
  return { ...(type === 'planassign' && { givesCourses: true }), ...(sources.length && { sources }) };
}

/** What each part of a form does, as texts, so that what the form did before is recognised. */
const reachesOf = (form: EntityInput | undefined): string[] => partsOf(form).map((part) => JSON.stringify(reachOf(part)));

export function guardQuestions({ database, caller, record, before }: Entry): void {
  if (caller.isAdmin) return;
  const known = new Set(reachesOf(before));
  for (const text of new Set(reachesOf(record).filter((reach) => !known.has(reach)))) {
    const { givesCourses, sources = [] } = JSON.parse(text) as Reach;
    if (givesCourses && !hasPermission(caller.roles, 'canAskWhoLearns'))
      throw forbidden('Only who gives people courses asks who should learn something');
    // Anything but a text could mean any dataset.
    if (!sources.every((source) => typeof source === 'string' && mayUse(database, caller, source)))
      throw forbidden('A form looks up and fills only what its author may read');
  }
}

function mayUse(database: Database, caller: Caller, source: string): boolean {
  const campaign = findForm(database, source);
  const datasets = database.collection('custommodels').find({ or: [{ _id: source }, { name: source }] }, caller.tenantId);
  return (
    datasets.every(readTest(database, caller, 'custommodels')) &&
    (!campaign ||
      (hasPermission(caller.roles, 'canViewCampaigns') && readTest(database, caller, 'missiondescriptions')(campaign)))
  );
}
