/*
 * Checks how the scores stored in a scoring become highest scores and totals, and how they turn
 * into pairs and back. A table of fields with their scores runs through computeScoringTotals, and
 * the later tests cover the round trip, the choice of the main scoring, free titles and the names
 * of score properties. The scorings are plain objects built in place, with f as the scored field.
 */
import { FormFieldType as T } from '@helpers/field-types';
import type { FormField } from '../form-field';
import type { ScoredField, Scoring } from './definition';
import {
  computeScoreValuePairs,
  computeScoringTotals,
  isNotApplicableScore,
  scoreKey,
  scorePairsToScoringEntry,
  scoringCategoryOf,
} from './scoring';
import { freeTitle, withPrimary } from './scorings';

const options = ['A', 'B', 'C'];
const scores = { fA: 2, fB: 3, fC: -1337 };

/**
 * Choices that allow several answers add up their scores, 2 + 3 = 5, while a single choice takes
 * the greatest, 3; -1337 is left out of both. Numbers multiply the points by the greatest answer,
 * 2 × 10 = 20. Stars without a maximum count five, and with buttons one step is taken off: 5 × 1 -
 * 1 = 4.
 */
const highest: [what: string, field: Partial<FormField>, scores: Record<string, unknown>, highest: number | null][] = [
  ['several choices', { type: T.selectmulti, values: options }, scores, 5],
  ['one choice', { type: T.select, values: options }, scores, 3],
  ['a choice that allows several', { type: T.selectimage, multiple: true, values: options }, scores, 5],
  ['only options that are still offered', { type: T.select, values: ['A'] }, scores, 2],
  ['options with dots', { type: T.select, values: ['1.5.2'] }, { f1_5_2: 7 }, 7],
  ['an option called value', { type: T.select, values: ['value'] }, { fvalue_: 7 }, 7],
  ['a feedback by its levels', { type: T.feedback }, { f1: 0, f3: 4 }, 4],
  ['points for each unit', { type: T.number, max: 10 }, { f: 2 }, 20],
  ['a number without end', { type: T.number }, { f: 2 }, null],
  ['five stars', { type: T.starrating }, { f: 2 }, 10],
  ['stars as buttons, which begin at 0', { type: T.starrating, useButtons: true }, { f: 1 }, 4],
  ['an answer', { type: T.text }, { fvalue: { 'value/true': 5, 'novalue/false': 0, visible: 5 } }, 5],
  ['an answer that does not count', { type: T.text }, { fvalue: { 'value/true': -1337, 'novalue/false': 0 } }, 0],
];

it.each(highest)('The highest score counts %s', (_, field, members, expected) => {
  // computeScoringTotals writes into the scoring it gets, so the spread keeps these changes out of
  // the scores that several rows share.
  const scoring: Scoring = { selectedFields: [{ name: 'f', ...field } as ScoredField], ...members };
  expect(computeScoringTotals(scoring).total).toBe(expected);
});

it('A percentage needs no end of its numbers', () => {
  const field: ScoredField = { name: 'f', type: T.number };
  // Without isPercentage, the same field would make the total null.
  expect(computeScoringTotals({ selectedFields: [field], isPercentage: true, f: 2 })).toMatchObject({ total: 0, fvalue: {} });
});

it('Scores come back as the pairs that they were made of', () => {
  const stored: [type: T, scoring: Scoring][] = [
    [T.select, { f1_5: 3, fB: 0, fvalue: { visible: 3 } }],
    [T.number, { f: 2, fvalue: { visible: 20 } }],
    [T.photo, { fvalue: { 'value/true': 5, 'novalue/false': -1337, visible: 5 } }],
  ];
  for (const [type, scoring] of stored) {
    const category = scoringCategoryOf({ type });
    // The name of another field begins with this field's name.
    const all = { ...scoring, selectedFields: [{ name: 'f' }, { name: 'field' }], fieldA: 9, fieldvalue: { visible: 9 } };
    // If selectedFields did not name the other field, fieldA would come back for the choice as an
    // option "ieldA" with 9 points.
    expect(scorePairsToScoringEntry(computeScoreValuePairs(all, 'f', category), category)).toEqual(scoring);
  }
});

it('One scoring counts, whether its author has marked it or not', () => {
  const marks = (...isActive: (boolean | undefined)[]) =>
    withPrimary(isActive.map((mark) => ({ isActive: mark }))).map((scoring) => scoring.isActive);
  // Without any mark the first scoring counts, and of two marked ones only the earlier stays
  // active.
  expect([marks(undefined, false), marks(false, true, true), marks()]).toEqual([[true, false], [false, true, false], []]);
  expect(freeTitle('Score', [{ title: 'Score' }, { title: 'Score 2' }])).toBe('Score 3');
});

it('Only whole multiples of the mark leave an answer out', () => {
  // -2674 is twice -1337; 1337 and 0 fail because the score must be below zero.
  expect([-1337, -2674, -1336, 1337, 0].map(isNotApplicableScore)).toEqual([true, true, false, false, false]);
  expect(scoreKey('f', 1.5)).toBe('f1_5');
});
