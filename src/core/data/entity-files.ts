/** Where records hold files that are not yet sent. */
import { getAtPath, setAtPath } from '@design-system/foundation/helpers/objects';

/**
 * Where answers of forms hold files, below the name of the field: the value, the edited picture, drawings, and the same for
 * pictures in lists.
 */
const ANSWER_PLACES = ['.value', '.edit', '.value.fieldValue', '.value.fieldExtra.edit', '.drawings'];
/** Lists that run beside a list of pictures: entry n holds the edited picture and the drawings of picture n. */
const COMPANIONS = ['.extraData', '.value.fieldExtra'];

type IsLocalFile = (value: unknown) => boolean;

/** The paths of local files, such as "photos.value[0]", in the order in which they are sent. */
export function localFilePaths(entity: object, isLocalFile: IsLocalFile, suffixes: readonly string[] = ANSWER_PLACES): string[] {
  const paths = new Set<string>();
  const look = (path: string): void => {
    if (isLocalFile(valueAt(entity, path))) paths.add(path);
  };
  for (const name of Object.keys(entity)) {
    const value = (entity as Record<string, unknown>)[name];
    if (Array.isArray(value)) value.forEach((_, index) => look(`${name}[${index}]`));
    else look(name);
    for (const suffix of suffixes.filter(Boolean)) {
      const answer = valueAt(entity, name + suffix);
      if (!Array.isArray(answer)) {
        look(name + suffix);
        continue;
      }
      for (const companion of COMPANIONS) {
        answer.forEach((_, index) => {
          look(`${name}${suffix}[${index}]`);
          look(`${name}${companion}[${index}].edit`);
          look(`${name}${companion}[${index}].drawings`);
        });
      }
    }
  }
  // A to-do field may have a photo for each of its tasks.
  const tasks = valueAt(entity, 'todo.values');
  if (Array.isArray(tasks)) tasks.forEach((_, index) => look(`todo.values[${index}].imageData`));
  return [...paths];
}

const dotted = (path: string): string => path.replace(/\[(\d+)\]/g, '.$1');

export const valueAt = (record: object, path: string): unknown => getAtPath(record, dotted(path));

export const setValueAt = (record: object, path: string, value: unknown): void => setAtPath(record, dotted(path), value);
