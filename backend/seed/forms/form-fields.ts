/** Fields of the demo forms, and the answers that people would give to them. */
import type { Dice } from '../dice';
import type { DrawingKind } from '../drawings/drawing-names';

export interface FieldPlan {
  title: string;
  type: string;
  required?: boolean;
  /** What the demo pictures show, and between which numbers people answer; neither is part of the form. */
  shows?: DrawingKind;
  likely?: [low: number, high: number];
  [setting: string]: unknown;
}

export interface FormField extends FieldPlan {
  name: string;
}

export const inForm = ({ shows: _shows, likely: _likely, ...field }: FormField): FormField => field;

/** Words to the left are the likely answers. */
export const choice = (title: string, ...values: string[]): FieldPlan => ({
  title,
  type: 'selectbuttons',
  values,
  required: true,
  category: 'select',
});
export const several = (title: string, ...values: string[]): FieldPlan => ({
  title,
  type: 'selectmulti',
  values,
  multiple: true,
  category: 'select',
});
export const number = (title: string, ...likely: [low: number, high: number]): FieldPlan => ({
  title,
  type: 'number',
  likely,
  category: 'text',
});
export const rating = (title: string): FieldPlan => ({ title, type: 'starrating', max: 5, category: 'select' });
export const text = (title: string, placeholder = ''): FieldPlan => ({
  title,
  type: 'textarea',
  placeholder,
  category: 'text',
});
export const photos = (title: string, description: string, shows: DrawingKind): FieldPlan => ({
  title,
  description,
  type: 'multiphotos',
  required: true,
  multiple: true,
  allowLibrary: true,
  maxPhotos: 5,
  category: 'multimedia',
  shows,
});

const REMARKS = [
  'All in place since this morning.',
  'Two items were missing, ordered again.',
  'Customers asked for it at once.',
  'The poster frame is broken, please send a new one.',
  'We moved it next to the till, it sells better there.',
  'Done before opening.',
  'Could not finish the top shelf, the ladder is away.',
];

/** The value of one answer; `picture` gives the address of a drawing. */
export function answerTo(field: FormField, dice: Dice, picture: (kind: DrawingKind) => string): unknown {
  const values = (field['values'] as string[] | undefined) ?? [];
  switch (field.type) {
    case 'selectbuttons':
      return dice.roll() < 0.7 ? values[0] : dice.pick(values);
    case 'selectmulti':
      return values.filter(() => dice.roll() < 0.5);
    case 'number':
      return Math.round(dice.between(...(field.likely ?? [0, 10])));
    case 'starrating':
      return dice.pick([3, 4, 4, 5, 5]);
    case 'multiphotos':
      return Array.from({ length: 1 + Math.floor(dice.roll() * 3) }, () => picture(field.shows ?? 'shelf'));
    default:
      return dice.roll() < 0.6 ? dice.pick(REMARKS) : undefined;
  }
}
