/**
 * Somebody deletes photos, for instance because of a face. They also leave the answers to which they belong: otherwise the next correction of the
 * answers would bring them back.
 */
import type { EntityBase } from '@contract/wire';
import { type CaptureExtraData, type CaptureValue, removePhotos } from '@media/capture/photo-answer';
import type { BackendModule, Database } from '../../backend';
import { archiveName } from '../../database/names';
import { isObject } from '../../query/paths';

export const photosModule: BackendModule = {
  name: 'photos',
  start({ database }) {
    for (const name of ['photos', archiveName('photos')])
      database.onChange(name, ({ before, after, by }) =>
        before && !after && by.operation === 'delete' ? leaveAnswers(database, before, by.userId) : undefined,
      );
  },
};

async function leaveAnswers(database: Database, photo: EntityBase, userId?: string): Promise<void> {
  const { missiondataRef, missionRef, name, _tenantRef } = photo;
  const answers = database.collection('missiondatas').get(String(missiondataRef));
  const mission = database.collection('missions').get(String(missionRef));
  const left = answers && withoutPhoto(answers, photo);
  if (!left || left === answers) return;
  // What was asked for in a request stands in its mission, too.
  const asked = mission?.['serviceData'];
  const serviceData = isObject(asked) ? withoutPhoto(asked, photo) : asked;
  // The others of the same question move up.
  const places = new Map([valueOf(left, name)].flat().map((value, at) => [value, at]));
  const moved = database
    .collection('photos')
    .find({ missionRef: String(missionRef) }, _tenantRef)
    .flatMap((row) => {
      const multiIndex = row['name'] === name && row['isMulti'] === true ? places.get(row['value']) : undefined;
      return multiIndex === undefined || multiIndex === row['multiIndex'] ? [] : { ...row, multiIndex };
    });
  const missions = serviceData === asked ? [] : [{ ...mission!, serviceData }];
  await database.putTogether({ missiondatas: [left], photos: moved, missions }, { userId, operation: 'deletePhoto' });
}

const valueOf = (answers: object, name: unknown): unknown =>
  ((answers as Record<string, unknown>)[String(name)] as { value?: unknown } | undefined)?.value;

/** The answers without this photo, and without what was noted on it. */
function withoutPhoto<Answers extends object>(answers: Answers, { name, value: gone }: EntityBase): Answers {
  const answer = (answers as Record<string, unknown>)[String(name)];
  // People who judge missions also make photos by hand. Without an address, one could name anything of the answers, such as their readers.
  if (!isObject(answer) || !gone) return answers;
  const { fieldType, comments, value, extraData } = answer;
  if (value === gone) return { ...answers, [String(name)]: { fieldType, comments, value: null } };
  const at = Array.isArray(value) ? value.indexOf(gone) : -1;
  if (at < 0) return answers;
  const left = removePhotos({ multiple: true, value: value as CaptureValue, extraData: extraData as CaptureExtraData }, [at]);
  return { ...answers, [String(name)]: { ...answer, value: left.value, extraData: left.extraData } };
}
