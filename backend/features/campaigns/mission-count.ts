import type { EntityBase } from '@contract/wire';
import type { Database } from '../../backend';
import { instantOf } from '../../query/values';
import type { Work } from '../../work/turns';
import type { MissionTally } from './mission-tally';

/** For so long after a change a listener may still hear of it. */
const HEARD_MS = 60_000;

/** Counts the missions of a campaign one by one, while others work on them. */
export class MissionCount {
  private readonly counted = new Set<string>();
  /** Missions that have changed since the count began. They are counted at its end. */
  private readonly changed = new Set<string>();
  private readonly counting: Work<void>;

  /** `heard` takes the missions that were counted just after a change: whoever hears of it later must not count them again. */
  constructor(
    private readonly database: Database,
    private readonly campaign: EntityBase,
    readonly tally: MissionTally,
    private readonly heard: WeakSet<EntityBase>,
  ) {
    const { _id: descriptionRef, _tenantRef: tenantId } = campaign;
    this.counting = database.collection('missions').each({ descriptionRef }, tenantId, (mission) => {
      if (this.changed.has(mission._id)) return;
      this.counted.add(mission._id);
      this.count(mission);
    });
  }

  /** Answers false when all are counted. */
  countNext(): boolean {
    if (!this.counting.next().done) return true;
    for (const id of this.changed) {
      const mission = this.database.collection('missions').get(id);
      if (mission) this.count(mission);
    }
    return false;
  }

  onChange(before: EntityBase | undefined, after: EntityBase | undefined): void {
    const { _id } = (after ?? before)!;
    if (before && !this.changed.has(_id) && this.counted.has(_id)) this.tally.count(before, -1);
    this.changed.add(_id);
  }

  private count(mission: EntityBase): void {
    if (mission['descriptionRef'] !== this.campaign._id) return;
    if ((instantOf(mission._lmt) ?? 0) > Date.now() - HEARD_MS) this.heard.add(mission);
    this.tally.count(mission);
  }
}
