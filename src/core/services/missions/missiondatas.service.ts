import { Injectable, inject } from '@angular/core';
import type { PhotosZipRequest } from '@contract/photos';
import type { PipelineStage } from '@contract/wire';
import { ProceduresService } from '@core/data/procedures.service';
import { auditTypeOf } from '@helpers/conditions/choices';
import { deepCopy, isDeepEqual } from '@helpers/objects';
import { storedNotes } from '@helpers/stored-notes';
import type { FormField } from '@models/form-field';
import type { MissionAnswer, MissionData } from '@models/mission-data.model';
import type { Photo } from '@models/photo.model';
import type { Observable } from 'rxjs';
import { isSame } from './answer-changes';
import { markersOfMissions } from './mission-markers';

type Answers = Record<string, unknown>;

/**
 * Members of earlier answers that a new mission does not take over: they belong to the record of the earlier one, or would
 * create the same to-dos again.
 */
const NOT_CARRIED = ['tasks', 'originalFieldName'];

/** Records to which a photo refers, and their collections. */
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

  /**
   * Starts to pack the photos and answers at once. The server reports its progress on the channel, and at the end the
   * address of the archive.
   */
  downloadPhotosZip(
    query: PhotosZipRequest['query'],
    fields: string[][],
    options: PhotosZipRequest['options'],
    channel: string,
  ): Observable<{ accepted: true }> {
    return this.procedures.call('downloadPhotosZip', { query, fields, options, channel });
  }

  /** Lists photos that exist more than once, with equal ones next to each other. */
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
      const { value, comments, extraData, tags } = answer;
      const { _id: missiondataRef, missionRef, missiondescriptionRef, locationRef, userRef } = answers as MissionData;
      const common = { name, title, comments, missiondataRef, missionRef, missiondescriptionRef, locationRef, userRef };
      if (!Array.isArray(value)) return { ...common, value, tags, ...storedNotes(answer) } as Photo;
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

  /** Notes in each answer the type of its field, which later steps need, and how it counts in an audit: the form may change. */
  updateDataFieldType(answers: object, fields: readonly FormField[]): void {
    for (const field of fields) {
      const answer = (answers as Answers)[field.name] as MissionAnswer | undefined;
      if (!answer || typeof answer !== 'object') continue;
      answer.fieldType = field.type;
      if (field.valuesType) answer.valueType = auditTypeOf(field, answer.value);
    }
  }

  /** The answers of an earlier mission with which a new one may begin: only those to the given fields, without the members in `left`. */
  cleanupOriginalData(original: object, names: readonly string[], left: readonly string[] = []): Answers {
    return Object.fromEntries(
      names.flatMap((name) => {
        const answer = (original as Answers)[name];
        if (!answer || typeof answer !== 'object') return [];
        const kept = Object.entries(answer).filter(([member]) => ![...NOT_CARRIED, ...left].includes(member));
        return [[name, deepCopy(Object.fromEntries(kept))]];
      }),
    );
  }

  /**
   * Joins the answers of two people: those that were changed here since the form was opened replace the stored ones, all
   * others stay as they are stored. Without `opened` all answers in `own` count as changed. A text that was typed and
   * deleted again is no change.
   */
  mergeMissionData<T extends object>(stored: T | null | undefined, own: T, opened?: object | null): T {
    const changed = Object.entries(this.changedAnswers(own, opened)).filter(
      ([name, answer]) => opened === undefined || !isSame(answer, (opened as Answers | null)?.[name]),
    );
    return { ...stored, ...Object.fromEntries(changed) } as T;
  }

  changedAnswers<T extends object>(own: T, opened?: object | null): Partial<T> {
    const isSame = (now: MissionAnswer | null, before: unknown): boolean =>
      // The client notes how an answer counts: that is no change by the user.
      isDeepEqual(now, before && typeof before === 'object' && now?.valueType ? { ...before, valueType: now.valueType } : before);
    return Object.fromEntries(
      Object.entries(own).filter(([name, answer]) => !isSame(answer as MissionAnswer, (opened as Answers | null)?.[name])),
    ) as Partial<T>;
  }
}
