import type { EntityBase } from './wire';

/** Who takes which course. Learners enrol themselves and leave again; others need the right to assign it. */
export interface LearningProcedures {
  /** One course for each plan and learner; those who have it already keep it, and are left out of the answer. */
  courseCreate: {
    /** `creatorRef` may also be the plan's creator, in whose name an invitation enrols. */
    params: { planIds: string[]; userIds: string[]; creatorRef?: string };
    data: EntityBase[];
  };
  /** Of these learners, or of the members of these groups who are in none of the plan's any more. Results stay. */
  courseDelete: {
    params: { planId: string; userIds?: string[]; groupIds?: string[] };
    data: { _id: string; users: { list: string[]; groups: string[] } };
  };
  /** The courses that the groups of these users bring; answers how many are new. */
  courseAutoCreate: { params: { userIds: string[] }; data: number };
}
