import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** The present state of an editor, for the preview on another device. */
@Model({ className: 'MirrorData', collectionName: 'mirrordata', ...query() })
export class MirrorData extends Entity {
  value?: Record<string, unknown>;
}
