import type { IncentiveParticipantType } from '@helpers/incentive-types';
import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** Sales that a participant has reported for a challenge ("incentive"): one product in one period. */
@Model({ className: 'IncentiveKpi', collectionName: 'incentivesKpi', icon: 'incentives', ...query() })
export class IncentiveKpi extends Entity {
  incentiveRef!: string;
  participantRef!: string;
  participantType?: IncentiveParticipantType;
  /** The person who has reported the sales. */
  ownerRef?: string;
  productRef?: string;
  startDate?: string;
  endDate?: string;
  /** The result that counts: `count` times `weight`, or times `price`. */
  value!: number;
  count?: number;
  weight?: number;
  price?: number;
}
