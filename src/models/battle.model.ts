import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { Field, Model, Searchable } from './decorators';
import type { FormSlide } from './form-definition/definition';
import { Entity } from './shared/entity';
import { query } from './shared/relations';
import type { User } from './user.model';

/** The questions of a battle. Its stake stands in its `Plan`, each player's side in a `Course`. */
@Model({ className: 'Battle', collectionName: 'battledescriptions', icon: 'battle', ...query() })
export class Battle extends Entity {
  @Searchable('Battle')
  @Field('Battle', { type: FormFieldType.text, required: true, filterable: true, sortable: true })
  title?: string;

  slides?: FormSlide[];
  plansRef?: string[];
  order?: number;
  group?: string[];
}

type Player = Pick<User, '_id'> & Partial<User>;

/** A battle as its lists, cards and result show it: from the side of the user. */
export interface BattleListEntry {
  /** Of the user's side. */
  _id: string;
  planId?: string;
  user: Player;
  opponent?: Player;
  courseName?: string;
  courseImage?: string;
  battleChallenge: 'outgoing' | 'incoming';
  battleStatus?: string;
  /** At stake, for each of the two. */
  points?: number;
  score?: number;
  questions?: number;
  opponentScore: number;
  /** In seconds. */
  userDuration?: number;
  opponentDuration: number;
  /** The opponent's result is there. */
  hasOpponentPlayed: boolean;
}
