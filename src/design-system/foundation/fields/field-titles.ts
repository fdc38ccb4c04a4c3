/** The texts around a field: its title, its description, and the line that says what to do. */
import type { FormField } from '@models/form-field';
import { FormFieldType } from '@helpers/field-types';
import type { FileRecord } from '@helpers/file-types';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { hasText, translateKey } from '@helpers/texts';

/** A field as the frame around it needs it. Pages with a single input give only the title. */
export interface FramedField extends Partial<FormField> {
  hideTooltip?: boolean;
  allowComments?: boolean;
  allowTask?: boolean;
  /** The user may remove the field from the form. */
  removable?: boolean;
  /** A file that belongs to the question. */
  document?: FileRecord | null;
}

const MEDIA: unknown[] = [
  FormFieldType.photo,
  FormFieldType.multiphotos,
  FormFieldType.image,
  FormFieldType.carousel,
  FormFieldType.video,
];
const SWITCHES: unknown[] = [FormFieldType.checkbox, FormFieldType.toggle];
const GAMES = new Map<unknown, string>([
  [FormFieldType.missingword, 'DRAGINTOGAPS'],
  [FormFieldType.categorizewords, 'DRAGINTOGROUPS'],
  [FormFieldType.connect, 'TAPPAIRS'],
  [FormFieldType.imagetagging, 'DRAGONTODOTS'],
]);
const INSTRUCTED: unknown[] = [
  FormFieldType.number,
  FormFieldType.selectmulti,
  FormFieldType.ranking,
  FormFieldType.feedback,
  FormFieldType.plan,
  ...GAMES.keys(),
];
/** In lessons these questions say how to answer them. */
const INSTRUCTED_IN_LESSONS: unknown[] = [FormFieldType.select, FormFieldType.radio, FormFieldType.selectimage];

export const isMediaField = ({ type }: FramedField): boolean => MEDIA.includes(type);
/** A switch that stands at "off" counts as not answered. Where a lesson has a right answer, people choose between yes and no instead. */
export const isYesOrNo = ({ type, answer }: FramedField): boolean => SWITCHES.includes(type) && !isEmptyValue(answer);
export const isSwitchField = (field: FramedField): boolean => SWITCHES.includes(field.type) && !isYesOrNo(field);
/** Fields with a help text or a unit of their own need no further instruction. */
export const hasInstructions = ({ type, helpBeneath, textSuffix }: FramedField, isLesson: boolean): boolean =>
  !helpBeneath && !textSuffix && (INSTRUCTED.includes(type) || (isLesson && INSTRUCTED_IN_LESSONS.includes(type)));

/** Says how to answer the field. With `finished`, the answer stands already. */
export function getFieldDefaultInstructions({ type, min, max, multiple }: FramedField, finished = false): string {
  switch (type) {
    case FormFieldType.selectmulti:
      return translateKey('SELECTALLAPPLY');
    case FormFieldType.number:
      return numberInstructions(min, max);
    case FormFieldType.ranking:
      return translateKey('RANKITEMS');
    case FormFieldType.feedback:
      return translateKey('SELECTFEEDBACK');
    case FormFieldType.plan:
      return translateKey(finished ? 'COURSEFROMMISSIONFINISHED' : 'FINISHCOURSEFROMMISSION');
    default:
      return translateKey(GAMES.get(type) ?? (multiple ? 'SELECTALLAPPLY' : 'SELECTONE'));
  }
}

/** Says which numbers the field accepts; 0 is a limit, too. */
export function numberInstructions(min: unknown, max: unknown): string {
  const [low, high] = [min, max].map((bound) => !isEmptyValue(bound) && Number.isFinite(Number(bound)));
  if (low && high) return translateKey('TYPENUMBERBETWEEN', { min, max });
  if (low) return translateKey('TYPENUMBERGREATERTHAN', { min });
  return high ? translateKey('TYPENUMBERLOWERTHAN', { max }) : translateKey('TYPENUMBER');
}

/** A text of a field as it is shown. Those of models are text keys; a question that its author has called "PLAN" keeps this title. */
export const fieldText = (text = '', isAuthored = false): string => translateStoredText(isAuthored ? text : translateKey(text));

/** The title as it is shown; a field without one shows its name. */
export const titleOf = ({ title, name }: FramedField, isAuthored = false): string =>
  title ? fieldText(title, isAuthored) : translateKey((name ?? '').toUpperCase());

/** The help text of the field, else the text that belongs to the field's title. */
export function helpOf({ help, title }: FramedField): string {
  if (help) return translateStoredText(translateKey(help));
  const key = `${title ?? ''}HELP`;
  return title && hasText(key) ? translateKey(key) : '';
}
