/*
 * Checks that questions survive the way from the author's tables to the values for playing and
 * back. The shared samples run through `handleComplexLessonValues` and `missingTables` in both
 * directions, and their right answers through `isAnswerCorrect`. The single cases after them cover
 * blank entries, repetitions, opinions without a right order, and incomplete cards. The converter
 * writes into the field that it gets, so samples are copied before each conversion.
 */
import { isAnswerCorrect } from '@helpers/conditions/quiz-answers';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy, isEmptyValue } from '@helpers/objects';
import type { FormField } from './definition';
import { handleComplexLessonValues, missingTables, prepareLessonCreatorSlides } from './lesson-questions';
import { questionSamples } from '@design-system/testing/question-samples';

const T = FormFieldType;
/**
 * `complexAnswer` stays because, despite its prefix, it belongs to the values for playing.
 */
const withoutTables = (field: FormField): FormField =>
  Object.fromEntries(Object.entries(field).filter(([name]) => !name.startsWith('complex') || name === 'complexAnswer')) as never;

describe.each(questionSamples)('$what', ({ field, answers }) => {
  it('opens and closes without a change', () => {
    expect(handleComplexLessonValues(deepCopy(field))).toEqual(field);
    // Must also work when only the converted form was stored, without the author's tables.
    const played = withoutTables(field);
    // The result also contains the rebuilt tables, so only the played members are compared.
    expect(handleComplexLessonValues(Object.assign(deepCopy(played), missingTables(played)))).toMatchObject(played);
  });

  it.runIf(answers.length)('knows right from wrong', () => {
    // Pairs, categories and cards have their right answer in `complexAnswer` and leave `answer`
    // empty.
    const expected = isEmptyValue(field.answer) ? field.complexAnswer : field.answer;
    expect(answers.map(([answer]) => isAnswerCorrect(answer, expected, field))).toEqual(answers.map(([, isRight]) => isRight));
  });
});

const convert = (field: Partial<FormField>): FormField => handleComplexLessonValues({ name: 'f', ...field });

it('A ranking of opinions gets no right order when its title is changed', () => {
  const opinion = { type: T.ranking, values: ['Bread', 'Milk'] };
  // Opening turns the values into the rows Bread and Milk. As they equal the stored values and
  // there is no answer, the converter returns nothing.
  const opened = Object.assign({ name: 'f', ...opinion }, missingTables({ name: 'f', ...opinion }));
  expect(isEmptyValue(convert({ ...opened, title: 'What sells best?' }).answer)).toBe(true);
});

it('Marked words that touch their neighbours are found, and mixed with the others', () => {
  const { answer, values } = convert({
    type: T.missingword,
    complexSentence: 'New cheese goes to the((back)), the oldest to the ((front)).',
    complexMissingWordValues: [['side'], [''], ['front']],
  });
  // The right words follow the order of their marks in the sentence. "front" from the table is
  // dropped as a repetition, and the blank row too.
  expect(answer).toEqual(['back', 'front']);
  expect([...(values ?? [])].sort()).toEqual(['back', 'front', 'side']);
});

it('Empty entries never reach those who answer, and the order does not tell what is right', () => {
  // The name of the field is part of the key for mixing, so eight names can give eight different
  // orders.
  const lists = Array.from({ length: 8 }, (_, number) =>
    convert({
      name: `f${number}`,
      type: T.select,
      complexSelectValues: [
        ['right', ''],
        ['a', 'b', '', 'c', 'a'],
      ],
    }),
  );
  for (const { values, answer } of lists) {
    expect(answer).toEqual(['right']);
    expect([...(values ?? [])].sort()).toEqual(['a', 'b', 'c', 'right']);
  }
  expect(new Set(lists.map(({ values }) => (values as unknown[]).indexOf('right'))).size).toBeGreaterThan(1);
});

it('A stored lesson is edited as one page of required fields', () => {
  const pages = [
    { items: [{ name: 'a', type: T.selectbuttons, values: ['x', 'y'], answer: ['y'] }] },
    { items: [{ name: 'b', type: T.image, image: { _downloadURL: 'b.jpg' }, imagesCarousel: ['c.jpg'] }, { name: 'c' }] },
  ] as never;
  // "y" is the right answer, which leaves "x" as the only wrong one. The picture of "b" moves to
  // the front of its carousel.
  expect(prepareLessonCreatorSlides(pages)).toMatchObject([
    {
      title: 'placeholder',
      items: [
        { name: 'a', type: T.select, required: true, complexSelectValues: [['y'], ['x']] },
        { name: 'b', required: true, imagesCarousel: ['b.jpg', 'c.jpg'] },
        { name: 'c', required: true },
      ],
    },
  ]);
});

it('Cards that lack their picture or their text are offered, as the right answer names them', () => {
  const [whole, pictureless, textless] = [
    { text: 'Full', file: 'full.jpg' },
    { text: 'Open', file: '' },
    { text: ' ', file: 'x.jpg' },
  ];
  const cards = {
    type: T.swipecards,
    swipeMode: 'textimage',
    complexSwipeCardValues: [
      [whole, {}],
      [pictureless, textless],
    ],
  };
  const { complexAnswer, images, values } = handleComplexLessonValues({ name: 'cards', ...cards } as never);
  // The empty card is dropped. A blank text doesn't count, so the third card is named by its
  // picture.
  expect(complexAnswer).toEqual([['Full'], ['Open', 'x.jpg']]);
  expect(images?.map(({ _filename }) => _filename).sort()).toEqual(['Full', 'Open', 'x.jpg']);
  expect([...(values ?? [])].sort()).toEqual(['Full', 'Open', 'x.jpg']);
  const stored = missingTables({ name: 'cards', type: T.swipecards, swipeMode: 'textimage', complexAnswer, images } as never);
  // A name that equals the picture's address comes back as an empty text, not as a label.
  expect(stored).toMatchObject({ complexSwipeCardValues: [[whole], [pictureless, { text: '', file: 'x.jpg' }]] });
});
