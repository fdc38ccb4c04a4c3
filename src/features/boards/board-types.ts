/*
 * The shapes of boards, columns and cards that this feature shares. Boards and cards add fields of
 * their own to stored models.
 */
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { User } from '@models/user.model';

export interface KanbanColumn {
  _id: string;
  title: string;
  color?: string;
}

export interface BacklogGroup {
  id: string;
  name: string;
}

export type Board = MissionDescription & {
  backlogGroups?: BacklogGroup[];
  users?: (User & { isOnline?: boolean })[];
};

export type KanbanCard = MissionData & {
  kanbanColumnId?: string;
  backlogGroup?: string | null;
  /** Set once somebody has moved the card within the backlog. */
  backlogPlace?: number;
  title?: string;
  /**
   * Required here, since the page reads the id and title of the mission without checking that
   * there is one.
   */
  mission: Mission;
};
