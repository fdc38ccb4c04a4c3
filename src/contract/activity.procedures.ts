/** What people do with a record without changing it: they like it, have seen it, take part in it. */
export interface ActivityProcedures {
  /**
   * Kept once for each person, record and action. "unlike" takes "like" back, and so on. Answers how many people have done so
   * now, with "unlike" how many still do.
   */
  performEntityAction: {
    params: {
      /** "like", "unlike", "view", "bookmark", "join", "decline", "maybe" … */
      actionType: string;
      entityRef: string;
      /** The collection of the record, in the singular for comments and answers. */
      entityName: string;
      /** When the person last read the record, as ISO text. */
      lastread?: string;
    };
    data: number;
  };
}
