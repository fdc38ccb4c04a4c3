/*
 * Describes a stored record that links a working time to its owner, with no form fields declared
 * here.
 */
import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** The working time of a user. */
@Model({ className: 'Timesheet', collectionName: 'timesheets', icon: 'time', ...query() })
export class Timesheet extends Entity {
  ownerRef?: string;
  timer?: { startDate?: string | Date; diff?: number };
}
