/**
 * What is stored beside answers: the place, drawings and tags of photos, recognised figures and prices, and the people
 * mentioned in texts.
 */
import { type PlaceholderSession, currentSession } from '@helpers/conditions/session-placeholders';
import { FormFieldType } from '@helpers/field-types';
import { getDistance } from '@helpers/distance';
import { getAtPath, isEmptyValue, setAtPath } from '@helpers/objects';
import { storedNotes, withoutNotes } from '@helpers/stored-notes';
import type { FormData, FormQuestion } from './form-options';

type Extra = Record<string, unknown>;
type Position = [longitude: number, latitude: number];

/** What the recognition returns for a photo field. Missing members change nothing. */
export interface PhotoResult {
  value?: unknown;
  extraData?: Extra;
  imageRecognitionResults?: unknown;
  priceRecognitionResults?: unknown;
}

const { photo, multiphotos, video, catalog, pricecheck, textarea } = FormFieldType;
export const isPhotoField = ({ type }: FormQuestion): boolean => type === photo || type === multiphotos;
const hasSeveral = ({ type, multiple }: FormQuestion): boolean => type === multiphotos || Boolean(multiple);

const isRecord = (value: unknown): value is Extra => Object.prototype.toString.call(value) === '[object Object]';
const isPosition = (value: unknown): value is Position => Array.isArray(value) && value.length === 2;

export function getExtraData(
  field: FormQuestion,
  data: FormData,
  current: FormData,
  session = currentSession(),
): Extra | undefined {
  const extra = readExtraData(field, data, current);
  const here = formPosition(current, session);
  if (!extra || !here) return extra;
  const distanceTo = (place: unknown): number | null =>
    isPosition(place) ? getDistance(place[1], place[0], here[1], here[0]) : null;
  const places = extra['_geoloc'];
  if (!hasSeveral(field)) return isPosition(places) ? { ...extra, distance: distanceTo(places) } : extra;
  return Array.isArray(places) && places.length ? { ...extra, distance: places.map(distanceTo) } : extra;
}

function readExtraData(field: FormQuestion, data: FormData, current: FormData): Extra | undefined {
  const own = getAtPath(current, field.name);
  if (field.type === pricecheck)
    return isRecord(own) && own['perfs'] ? { perfs: own['perfs'], titles: own['titles'] } : undefined;
  if (field.type === catalog)
    return isRecord(own) && own['prices'] ? { prices: own['prices'], titles: own['titles'] } : undefined;
  if (field.type === video) return isRecord(own) ? { _geoloc: own['_geoloc'] } : undefined;
  if (field.type === textarea) return isRecord(own) && own['mentions'] ? { mentions: own['mentions'] } : undefined;
  if (!isPhotoField(field)) return undefined;
  if (isRecord(own) && isRecord(own['extraData'])) return own['extraData'];
  const entry = getAtPath(data, field.name);
  if (!isRecord(entry)) return getAtPath<Extra>(current, besideOf(field));
  const { stitch, tags, _geoloc, imageRecognitionResults, priceRecognitionResults } = entry;
  const { drawings, annotations } = storedNotes(entry);
  return {
    ...(drawings ? { drawings } : {}),
    annotations,
    ...(stitch ? { stitch } : {}),
    tags,
    _geoloc,
    imageRecognitionResults,
    priceRecognitionResults,
  };
}

/** The place where the form is filled in: the stored position, else that of its store. */
function formPosition(data: FormData, { selectedLocation }: PlaceholderSession): Position | undefined {
  const places = [data['_geolocSave'], getAtPath(data, 'location._geoloc'), selectedLocation?.['_geoloc']];
  return places.find(isPosition);
}

/** Where records, whose answers are plain values, have the notes on a photo. */
export const besideOf = ({ extraDataFieldName, name }: FormQuestion): string => extraDataFieldName ?? `${name}Notes`;

/** Stores extra data with an answer, or beside it. With `isAll` the data replace the former ones, else they are added. */
export function storeExtraData(field: FormQuestion, extra: Extra, data: FormData, suffix: string, isAll = false): void {
  if (!suffix) {
    const mayHaveNotes = field.extraDataFieldName || field.allowAnnotate || field.saveGeoloc || !isEmptyValue(field.tags);
    if (mayHaveNotes) setAtPath(data, besideOf(field), extra);
    return;
  }
  const entry = getAtPath(data, field.name);
  const before = isRecord(entry) ? entry : {};
  if (hasSeveral(field)) {
    setAtPath(data, field.name, {
      ...before,
      extraData: isAll && isPhotoField(field) ? extra : mergePhotos(before['extraData'], extra),
    });
    return;
  }
  const { drawings, annotations, ...others } = { ...storedNotes(before), ...extra };
  const notes = { ...(drawings ? { edit: drawings } : {}), ...(annotations ? { texts: annotations } : {}) };
  setAtPath(data, field.name, { ...withoutNotes(before), ...others, ...notes });
}

/** Adds extra data to that of each photo; the keys are the indexes of the photos. */
function mergePhotos(before: unknown, added: Extra): Extra {
  const merged: Extra = isRecord(before) ? { ...before } : {};
  for (const [key, value] of Object.entries(added)) {
    merged[key] = /^\d+$/.test(key) && isRecord(value) && isRecord(merged[key]) ? { ...merged[key], ...value } : value;
  }
  return merged;
}
