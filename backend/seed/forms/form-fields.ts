/** Fields of the demo forms, and the answers that people would give to them. */
import type { EntityBase } from '@contract/wire';
import type { FormCondition } from '@models/form-definition/definition';
import type { SeedContext } from '../../backend';
import type { Dice } from '../dice';
import type { DrawingKind } from '../drawings/drawing-names';
import type { Person, Store } from '../organisation';
import { seed as products } from '../products';
import { daysFrom } from '../times';

/** The situation in which somebody answers: who, where, and with which pictures. */
export interface Answering {
  context: SeedContext;
  dice: Dice;
  store: Store;
  worker: Person;
  language: string;
  /** How many rounds ago this was done. */
  round?: number;
  /** Answers the address of a drawing. */
  picture(kind: DrawingKind): string;
}

export interface FieldPlan {
  /** The field's name; made from its place in the form when missing. */
  name?: string;
  title: string;
  type: string;
  required?: boolean;
  /** What the demo pictures show, the range of likely numbers, and a fixed answer. None of these three is part of the form. */
  shows?: DrawingKind;
  likely?: [low: number, high: number];
  given?(answering: Answering): unknown;
  [setting: string]: unknown;
}

export interface FormField extends FieldPlan {
  name: string;
}

export const inForm = ({ shows: _shows, likely: _likely, given: _given, ...field }: FormField): FormField => field;

/** The words that come first are the likelier answers. */
export const choice = (title: string, ...values: string[]): FieldPlan => ({
  title,
  type: 'selectbuttons',
  values,
  required: true,
});
export const several = (title: string, ...values: string[]): FieldPlan => ({
  title,
  type: 'selectmulti',
  values,
  multiple: true,
});
export const number = (title: string, ...likely: [low: number, high: number]): FieldPlan => ({ title, type: 'number', likely });
export const rating = (title: string): FieldPlan => ({ title, type: 'starrating', max: 5 });
export const text = (title: string, description?: string): FieldPlan => ({
  title,
  type: 'textarea',
  ...(description && { description }),
});
export const photos = (title: string, description: string, shows: DrawingKind): FieldPlan => ({
  title,
  description,
  type: 'multiphotos',
  required: true,
  multiple: true,
  allowLibrary: true,
  allowAnnotate: true,
  maxPhotos: 5,
  shows,
});

/** Shows a field or a page when another field has one of the answers. */
export const when = ({ name, title, type, ...field }: FieldPlan & { name: string }, ...values: string[]): FormCondition => ({
  _id: `when-${name}-${values.join('-').toLowerCase().replace(/\W+/g, '-')}`,
  type: 'field',
  operator: 'in',
  field: { name, title, type, values: field['values'] } as FormCondition['field'],
  values,
});

const REMARKS: Record<string, string[]> = {
  en: [
    'All in place since this morning.',
    'Two items were missing, ordered again.',
    'Customers asked for it at once.',
    'The poster frame is broken, please send a new one.',
    'We moved it next to the till, it sells better there.',
    'Done before opening.',
    'Could not finish the top shelf, the ladder is away.',
  ],
  fr: [
    'Tout s’est bien passé.',
    'Il manque deux cartons, nous les cherchons encore.',
    'L’équipe du matin a tout préparé, merci à elle.',
    'Un scanner est en panne depuis lundi.',
    'À voir avec la région.',
  ],
};

export const personOf = ({ _id, firstName, lastName, username, email, imageData }: Person) => ({
  _id,
  firstName,
  lastName,
  username,
  email,
  imageData,
});

/** The value that somebody gives as an answer. */
export function answerTo(field: FormField, answering: Answering): unknown {
  const { context, dice, language, picture, worker } = answering;
  const values = (field['values'] as string[] | undefined) ?? [];
  if (field.given) return field.given(answering);
  switch (field.type) {
    case 'select':
    case 'selectbuttons':
      return dice.roll() < 0.7 ? values[0] : dice.pick(values);
    case 'selectmulti':
      return values.filter(() => dice.roll() < 0.5);
    case 'number':
    case 'numberpicker':
      return Math.round(dice.between(...(field.likely ?? [1, 9])));
    case 'date':
      return daysFrom(context.today, Math.round(dice.between(3, 30)), 0);
    case 'time':
      return daysFrom(context.today, 0, Math.round(dice.between(6, 21)));
    case 'user':
      return personOf(worker);
    case 'starrating':
      return dice.pick([3, 4, 4, 5, 5]);
    case 'toggle':
      return dice.roll() < 0.8;
    case 'multiphotos':
      return Array.from({ length: 1 + Math.floor(dice.roll() * 3) }, () => picture(field.shows ?? 'shelf'));
    case 'photo':
      return picture(field.shows ?? 'storefront');
    case 'text':
    case 'textarea':
      return field.required || dice.roll() < 0.6 ? dice.pick(REMARKS[language] ?? REMARKS['en']!) : undefined;
    case 'barcode':
      return dice.pick(productsOf(context))['reference'];
    case 'catalog':
      return basketOf(dice.pick(productsOf(context)), Math.round(dice.between(1, 6)));
    case 'prouductssales':
      return [soldOf(dice.pick(productsOf(context)), Math.round(dice.between(2, 12)))];
    default:
      return undefined;
  }
}

const productsOf = (context: SeedContext): EntityBase[] => products(context)['products'] ?? [];

const soldOf = ({ _id, title, price }: EntityBase, count: number) => ({
  productRef: _id,
  product: { _id, title, price },
  count,
  weight: 1,
  price,
  value: Math.round(100 * count * Number(price)) / 100,
});

const basketOf = ({ _id, price }: EntityBase, count: number) => ({ [_id]: count, total: count, price: count * Number(price) });
