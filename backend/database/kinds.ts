/** The records of the collections that the backend uses most. They are the client's models, so that both sides name fields alike. */
import type { QueueStatus } from '@contract/waitlist';
import type { Course } from '@models/course.model';
import type { Dashboard } from '@models/dashboard.model';
import type { Feed } from '@models/feed.model';
import type { Group } from '@models/group.model';
import type { Location } from '@models/location.model';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { Photo } from '@models/photo.model';
import type { Plan } from '@models/plan.model';
import type { User } from '@models/user.model';

/**
 * Copies the public fields of a model, optional ones staying optional, into one plain object type.
 * Private and protected members of a class drop out, so a record read from disk fits without being
 * an instance.
 */
type FieldsOf<Model> = { [Name in keyof Model]: Model[Name] };

/** Fields that only the backend knows. */
interface Further {
  locations: Partial<QueueStatus>;
  missiondescriptions: { recurrence?: unknown; pollHideResults?: boolean };
  /**
   * Each of these is optional, as older or simpler records need not have them; code that reads one
   * has to cope with `undefined`.
   */
  missions: {
    price?: number;
    pausedStatus?: string;
    pausedDate?: Date;
    isPausedAlone?: boolean;
    isStoreClosed?: boolean;
    isUncounted?: boolean;
    publishOnUsers?: boolean;
    submissionIds?: string[];
  };
  photos: { fingerprint?: string };
  user: { roles?: string[]; paypalEmail?: string; locationsRef?: string[]; managerGroups?: string[] };
}

/**
 * Maps the name of a collection to the type of its records, so the keys have to be spelled exactly
 * as the collections are, `user` in the singular included.
 */
export interface Kinds {
  courses: FieldsOf<Course>;
  dashboards: FieldsOf<Dashboard>;
  feeds: FieldsOf<Feed>;
  groups: FieldsOf<Group>;
  /**
   * A field that stands in both types must suit both: a string here and a number there would leave
   * `never`.
   */
  locations: FieldsOf<Location & Further['locations']>;
  missiondatas: FieldsOf<MissionData>;
  missiondescriptions: FieldsOf<MissionDescription & Further['missiondescriptions']>;
  missions: FieldsOf<Mission & Further['missions']>;
  photos: FieldsOf<Photo & Further['photos']>;
  plans: FieldsOf<Plan>;
  user: FieldsOf<User & Further['user']>;
}
