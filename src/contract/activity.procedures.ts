import { takes } from './takes';

/** How many people did something ("like", "view") with a record. */
export interface EntityStatRow {
  _id: { _id: string; action: string };
  count: number;
  /** The caller, if he is one of them, and the latest others. */
  users: string[];
}

/** What people do with a record without changing it: they like it, have seen it, take part in it. */
export const activityProcedures = {
  /**
   * Stores one activity for each person, record and action; "unlike" takes "like" back, and so on. Answers how many people
   * have now done the action (for "unlike": how many still like the record).
   */
  performEntityAction: takes({
    /** "like", "unlike", "view", "bookmark", "join", "decline", "maybe" … */
    actionType: 'text',
    entityRef: 'text',
    /** The name of the record's collection; for comments and answers the singular name. */
    entityName: 'text',
    /** When the person last read the record, as ISO text. */
    lastread: 'date?',
  }).answers<number>(),
  /** For records of any collection: who likes, has seen, has read and has bookmarked them. Actions that nobody did are missing. */
  getEntityStats: takes({ ids: 'texts' }).answers<EntityStatRow[]>(),
};
