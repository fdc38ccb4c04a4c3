/** How the tenant is doing: what the web's home page shows. Each procedure counts only what its caller may read. */
import type { EntityBase } from './wire';

/** Back from now. The period before is as long. */
export type HomePeriod = '30days' | '6months' | '1year';

export interface HomeQuestion {
  period: HomePeriod;
  /** Where the reader lives, such as "Europe/Paris": there begin the days and months. */
  timezone?: string;
  /** So many people or records beside the figures. */
  limit?: number;
}

/** Days for "30days", else months. */
interface Bucket {
  startDate: Date | string;
}

export interface ActiveUsers {
  totalActiveUserCurrentPeriod: number;
  /** Per cent of the period before; missing when nothing was there. */
  totalActiveUserDiffPercent?: number;
  totalUserCount: number;
  rolesCurrentPeriod: { _id: string; count: number }[];
  activeUserByBucket: (Bucket & { userCount: number })[];
}

export type MissionKind = 'mission' | 'service' | 'visit' | 'poll' | 'todo' | 'pollfeed';

export interface OperationExcellence {
  totalMissionsCurrentPeriod: number;
  totalMissionsPreviousPeriod: number;
  totalMissionsDiffPercent?: number;
  missionTypesCurrentPeriod: { type: MissionKind; count: number }[];
  missionTypeCountByBucket: (Bucket & { type: MissionKind; count: number })[];
  lastModifiedCampaigns: EntityBase[];
}

export type Learning = Record<'battlesCount' | 'lessonsCount' | 'questionsCount' | 'answersCount', number>;

export interface CollaborativeLearning {
  collaborativeLearningCurrentPeriod: Learning;
  collaborativeLearningPreviousPeriod: Learning;
  totalCollaborativeLearningDiffPercent?: number;
  collaborativeLearningByBucket: (Learning & { _id: Date | string })[];
  recentCourses: EntityBase[];
}

export type Engagement = Record<'likeCount' | 'commentCount' | 'feedCount', number>;

export interface EmployeeEngagement {
  engagementCountCurrentPeriod: Engagement;
  engagementCountPreviousPeriod: Engagement;
  engagementCountDiffPercent?: number;
  engagementCountByBucket: (Engagement & { _id: Date | string })[];
  /** With `stats`: what each of them has written, liked and read. */
  topUsersWithNames: EntityBase[];
}

export interface HomeProcedures {
  getHomeActiveUsersData: { params: HomeQuestion; data: ActiveUsers };
  getHomeOperationExcellenceData: { params: HomeQuestion; data: OperationExcellence };
  getHomeCollaborativeLearningData: { params: HomeQuestion; data: CollaborativeLearning };
  getHomeEmployeeEngagementData: { params: HomeQuestion; data: EmployeeEngagement };
}
