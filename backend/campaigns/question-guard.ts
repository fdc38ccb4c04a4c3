/** What the questions of a form do with the rights of whoever answers them, their author must be allowed to do himself. */
import { hasPermission } from '@contract/permissions';
import type { Caller, Database, EntityInput } from '../backend';
import { forbidden } from '../errors';
import { findForm } from '../missions/mission-form';
import { isObject } from '../query/paths';
import type { Entry } from '../records/entry';
import { partsOf } from '../records/parts';
import { readTest } from '../rights/rights';

interface Reach {
  /** People get courses by the answers. */
  givesCourses?: boolean;
  /** A dataset or a campaign, by its name or its id: answers are looked up there, or go there as rows. */
  sources?: unknown[];
}

function reachOf(question: Record<string, unknown>): Reach {
  const { type, collectionName, computationRemoteField: remote } = question;
  const source = isObject(remote) && remote['selectedDescription'];
  const { _id, name } = (source || {}) as { _id?: unknown; name?: unknown };
  const sources = [...(source ? [_id ?? null] : []), ...[name, type === 'table' && collectionName].filter(Boolean)];
  return { ...(type === 'planassign' && { givesCourses: true }), ...(sources.length && { sources }) };
}

/** As texts, so that what a form has had is known again. */
const reachesOf = (form: EntityInput | undefined): string[] => partsOf(form).map((part) => JSON.stringify(reachOf(part)));

export function guardQuestions({ database, caller, record, before }: Entry): void {
  if (caller.isAdmin) return;
  const known = new Set(reachesOf(before));
  for (const text of new Set(reachesOf(record).filter((reach) => !known.has(reach)))) {
    const { givesCourses, sources = [] } = JSON.parse(text) as Reach;
    if (givesCourses && !hasPermission(caller.roles, 'canAskWhoLearns'))
      throw forbidden('Only who gives people courses asks who should learn something');
    // What is no text could mean any of them.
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
