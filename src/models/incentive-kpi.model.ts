import type { IncentiveParticipantType } from '@design-system/foundation/helpers/incentive-types';
import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** Sales that a participant reported for an incentive: one product and period. */
@Model({ className: 'IncentiveKpi', collectionName: 'incentivesKpi', icon: 'incentives', ...query() })
export class IncentiveKpi extends Entity {
  incentiveRef!: string;
  participantRef!: string;
  participantType?: IncentiveParticipantType;
  /** Who reported them. */
  ownerRef?: string;
  productRef?: string;
  startDate?: string;
  endDate?: string;
  /** What counts: `count` times `weight`, or times `price`. */
  value!: number;
  count?: number;
  weight?: number;
  price?: number;
}
