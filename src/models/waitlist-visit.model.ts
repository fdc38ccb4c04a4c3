import { ExtendModel, Model } from './decorators';
import { part, query } from './shared/relations';
import { WaitlistVisitCreate } from './waitlist-visit-create.model';

/** A customer's place in the queue of a store, or a booked visit. */
@ExtendModel({ extendedClass: 'WaitlistVisit', baseClass: 'WaitlistVisitCreate' })
@Model({
  className: 'WaitlistVisit',
  collectionName: 'waitlistZuvexaVisits',
  icon: 'virtual-queuing',
  ...query(part('location', ['_id', 'title', 'publicTitle', 'address'])),
})
export class WaitlistVisit extends WaitlistVisitCreate {
  /** "CANCELLED" marks a cancelled visit. */
  tags?: string[];
  customerRef?: string;
  customerProp?: { callJoined?: boolean; [property: string]: unknown };
  language?: string;
  messages?: { type: string; state?: string; created: string }[];

  // What the customer was told when he joined the queue, and what is true now
  position?: number;
  estWaitDuration?: number;
  originalPosition?: number;
  originalEstWaitDuration?: number;

  /** The id of the cart for a shopping call. */
  violetId?: string;
}
