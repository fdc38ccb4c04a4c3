import { Injectable, inject } from '@angular/core';
import type { PhotosZipRequest } from '@contract/photo.procedures';
import type { PipelineStage } from '@contract/wire';
import { ProceduresService } from '@core/data/procedures.service';
import { deepCopy, isDeepEqual, isEmptyValue } from '@design-system/foundation/helpers/objects';
import { storedNotes } from '@design-system/foundation/helpers/stored-notes';
import type { FormField } from '@models/form-field';
import type { MissionAnswer, MissionData } from '@models/mission-data.model';
import type { Photo } from '@models/photo.model';
import type { Observable } from 'rxjs';
import { markersOfMissions } from './mission-markers';

type Answers = Record<string, unknown>;

/** Belongs to the record of the earlier mission, or would be done twice. */
const NOT_CARRIED = ['tasks', 'originalFieldName'];

/** What a photo names, and where it is. */
const JOINED = [
  ['missiondescription', 'missiondescriptions'],
  ['location', 'locations'],
  ['user', 'user'],
];

/** Reads answers to missions. Scores come from `forms/rules/scoring`. */
@Injectable({ providedIn: 'root' })
export class MissiondatasService {
  readonly getMarkers = markersOfMissions;
  private readonly procedures = inject(ProceduresService);

  /** Answers when the work has begun. The server tells on the channel how far it is, and where the archive lies. */
  downloadPhotosZip(
    query: PhotosZipRequest['query'],
    fields: string[][],
    options: PhotosZipRequest['options'],
    channel: string,
  ): Observable<{ accepted: true }> {
    return this.procedures.call('downloadPhotosZip', { query, fields, options, channel });
  }

  /** For a list of photos: those that are there more than once, the same ones next to each other. */
  getPhotoDuplicateOptions() {
    const options = (skip: number, limit: number): PipelineStage[] => [
      { $group: { _id: { $ifNull: ['$fingerprint', '$value'] }, photos: { $push: '$$ROOT' }, count: { $sum: 1 } } },
      { $match: { count: { $gt: 1 } } },
      { $sort: { count: -1, _id: 1 } },
      { $unwind: '$photos' },
      { $replaceRoot: { newRoot: '$photos' } },
      ...(limit ? [{ $skip: skip }, { $limit: limit }] : []),
      ...JOINED.flatMap(([name, from]) => [
        { $lookup: { from, localField: `${name}Ref`, foreignField: '_id', as: name } },
        { $unwind: { path: `$${name}`, preserveNullAndEmptyArrays: true } },
      ]),
    ];
    return { options, transform: null };
  }

  /** One record for each photo among the answers to the fields. */
  extractPhotos(fields: readonly FormField[], answers: object): Photo[] {
    return fields.flatMap(({ name, title, type }) => {
      const answer = (answers as Answers)[name] as MissionAnswer | undefined;
      if (!answer?.value || !['photo', 'multiphotos'].includes(type ?? '')) return [];
      const { value, comments, extraData } = answer;
      const { _id: missiondataRef, missionRef, missiondescriptionRef, locationRef, userRef } = answers as MissionData;
      const common = { name, title, comments, missiondataRef, missionRef, missiondescriptionRef, locationRef, userRef };
      if (!Array.isArray(value)) return { ...common, value, ...storedNotes(answer) } as Photo;
      return value.flatMap((each, multiIndex) =>
        each
          ? ({
              ...common,
              ...(extraData?.[multiIndex] as object),
              value: each as string,
              isMulti: true,
              multiIndex,
            } as Photo)
          : [],
      );
    });
  }

  /** What later steps read: each answer says of which type its field is. */
  updateDataFieldType(answers: object, fields: readonly FormField[]): void {
    for (const { name, type } of fields) {
      const answer = (answers as Answers)[name] as MissionAnswer | undefined;
      if (answer && typeof answer === 'object') answer.fieldType = type;
    }
  }

  /** Earlier answers as a new mission may begin with them: those of the given fields. */
  cleanupOriginalData(original: object, names: readonly string[]): Answers {
    return Object.fromEntries(
      names.flatMap((name) => {
        const answer = (original as Answers)[name];
        if (!answer || typeof answer !== 'object') return [];
        const kept = Object.entries(answer).filter(([member]) => !NOT_CARRIED.includes(member));
        return [[name, deepCopy(Object.fromEntries(kept))]];
      }),
    );
  }

  /**
   * The answers of two people in one record: what was changed here since it was opened, and all else as it is stored by now.
   * Without `opened` everything that stands in `own` counts as changed. What was typed and erased again is no answer.
   */
  mergeMissionData<T extends object>(stored: T | null | undefined, own: T, opened?: object | null): T {
    const changed = Object.entries(this.changedAnswers(own, opened)).filter(
      ([name, answer]) => opened === undefined || !isOpen(answer) || !isOpen((opened as Answers | null)?.[name]),
    );
    return { ...stored, ...Object.fromEntries(changed) } as T;
  }

  changedAnswers<T extends object>(own: T, opened?: object | null): Partial<T> {
    return Object.fromEntries(
      Object.entries(own).filter(([name, answer]) => !isDeepEqual(answer, (opened as Answers | null)?.[name])),
    ) as Partial<T>;
  }
}

const isOpen = (answer: unknown): boolean =>
  isEmptyValue(answer) ||
  (typeof answer === 'object' && Object.entries(answer).every(([name, value]) => name === 'fieldType' || isEmptyValue(value)));
