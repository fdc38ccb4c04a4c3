import { Model } from './decorators';
import { Entity } from './shared/entity';
import { query } from './shared/relations';

/** Rules and names that go with a recognition model; the id is "<model name>/<version>/<file name>". */
@Model({ className: 'DeepLearningFile', collectionName: 'deep_learning_json_files', ...query() })
export class DeepLearningFile extends Entity {
  content?: unknown;
}
