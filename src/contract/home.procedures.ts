/** How the tenant is doing: the figures of the web's home page. Each procedure counts only what its caller may read. */
import type { EntityBase } from './wire';
import { takes } from './takes';

/** The time up to now that the figures cover. They are compared with the equally long period before. */
export type HomePeriod = '30days' | '6months' | '1year';

export interface HomeQuestion {
  period: HomePeriod;
  /** The reader's time zone, such as "Europe/Paris", in which days and months begin. */
  timezone?: string;
  /** How many people or records are listed beside the figures. */
  limit?: number;
}

/** One bar of a chart: a day for "30days", else a month. */
interface Bucket {
  startDate: Date | string;
}

export interface ActiveUsers {
  totalActiveUserCurrentPeriod: number;
  /** The change against the period before, in percent; missing when there was no active user then. */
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
  /** The most active users; `stats` says how much each of them has written, liked and read. */
  topUsersWithNames: EntityBase[];
}

const question = takes({ period: 'text', timezone: 'text?', limit: 'number?' }).with<HomeQuestion>();

export const homeProcedures = {
  getHomeActiveUsersData: question.answers<ActiveUsers>(),
  getHomeOperationExcellenceData: question.answers<OperationExcellence>(),
  getHomeCollaborativeLearningData: question.answers<CollaborativeLearning>(),
  getHomeEmployeeEngagementData: question.answers<EmployeeEngagement>(),
};
