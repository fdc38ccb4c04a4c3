/** Where records hold files that are not yet sent. */
import { getAtPath, setAtPath } from '@design-system/foundation/helpers/objects';

/** Below an answer of a form: its value, an edited picture, a drawing, and the same of further pictures. */
const ANSWER_PLACES = ['.value', '.edit', '.value.fieldValue', '.value.fieldExtra.edit', '.drawings'];
/** Lists beside a list of pictures, with what belongs to each of them. */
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
  // Each task of a to-do has its photo.
  const tasks = valueAt(entity, 'todo.values');
  if (Array.isArray(tasks)) tasks.forEach((_, index) => look(`todo.values[${index}].imageData`));
  return [...paths];
}

const dotted = (path: string): string => path.replace(/\[(\d+)\]/g, '.$1');

export const valueAt = (record: object, path: string): unknown => getAtPath(record, dotted(path));

export const setValueAt = (record: object, path: string, value: unknown): void => setAtPath(record, dotted(path), value);
