import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** Rules and names for a recognition model. The id is "<model name>/<version>/<file name>". */
@Model({ className: 'DeepLearningFile', collectionName: 'deep_learning_json_files', ...query() })
export class DeepLearningFile extends Entity {
  content?: unknown;
}
