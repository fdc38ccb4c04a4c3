import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** The answer of an image analysis that was too long for its message. */
@Model({ className: 'AlgorithmResult', collectionName: 'algorithmResults', ...query() })
export class AlgorithmResult extends Entity {
  results?: Record<string, unknown>;
}
