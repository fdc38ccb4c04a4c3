import { FormFieldType } from '@helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormSlide } from './form-definition/definition';
import { Entity } from './shared/entity';
import { query } from './shared/relations';
import type { User } from './user.model';

/** The questions of a battle. The points at stake are in its `Plan`, and the result of each player is in a `Course`. */
@Model({ className: 'Battle', collectionName: 'battledescriptions', icon: 'battle', ...query() })
export class Battle extends Entity {
  @Searchable()
  @Field({ type: FormFieldType.text, required: true, filterable: true, sortable: true })
  title?: string;

  slides?: FormSlide[];
  plansRef?: string[];
  order?: number;
  group?: string[];
}

type Player = Pick<User, '_id'> & Partial<User>;

/** A battle from the user's point of view, for lists, cards and the result. */
export interface BattleListEntry {
  /** The id of the user's own `Course`. */
  _id: string;
  planId?: string;
  user: Player;
  opponent?: Player;
  courseName?: string;
  courseImage?: string;
  battleChallenge: 'outgoing' | 'incoming';
  battleStatus?: string;
  /** The points that each of the two can lose. */
  points?: number;
  score?: number;
  questions?: number;
  opponentScore: number;
  /** In seconds. */
  userDuration?: number;
  opponentDuration: number;
  /** Whether the opponent has played already. */
  hasOpponentPlayed: boolean;
}
