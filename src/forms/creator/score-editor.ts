/** Edits the scores of one question: a number for each of its answers, or none when the answer does not count. */
import { html, nothing } from 'lit';
import { iconButton } from '@design-system/foundation/fields/icon-button';
import { isBooleanField } from '@helpers/conditions/field-kinds';
import { NOT_APPLICABLE } from '@helpers/conditions/field-value';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { FormFieldType } from '@helpers/field-types';
import { css } from '@design-system/foundation/theme/css';
import type { FormField, Scoring } from '@models/form-definition/definition';
import { nameOfOption, optionText, optionsOf } from '@models/form-definition/options';
import {
  type ScorePair,
  computeScoreValuePairs,
  encodeScoringValue,
  greatestAnswerOf,
  isChoiceCategory,
  isNotApplicableScore,
  scoreFromPairs,
  scoreKey,
  scoreKeysOf,
  scorePairsToScoringEntry,
  scoringCategoryOf,
} from '@models/form-definition/scoring';
import { removeField, scoredFieldOf } from '@models/form-definition/scorings';
import { ScoringCategory } from '@models/shared/field-catalogue';

const { noScoring, numberRating, presence } = ScoringCategory;
/**
 * Each row holds the key under which the score is kept, the text for presence in general and the
 * text for a yes/no question. The first column ties into stored scores, so changing it would cut
 * them off from their answers.
 */
const PRESENCE = [
  ['value/true', 'VALUE/TRUE', 'ZUVEXAYES'],
  ['novalue/false', 'NOVALUE/FALSE', 'ZUVEXANO'],
] as const;

/** The answers that can have a score, each with its text. */
function scoredValues(field: FormField, category: ScoringCategory): [value: string, text: string][] {
  if (category === presence) {
    // "No" is an answer, too, but has the points of the second line.
    const isYesOrNo = isBooleanField(field);
    return PRESENCE.map(([value, text, yesOrNo]) => [value, translateKey(isYesOrNo ? yesOrNo : text)]);
  }
  // A number or rating has one line, whatever the answer: the points for each unit.
  if (category === numberRating) return [['value', translateKey('POINTSFOREACH')]];
  const options = optionsOf(field);
  // The encoded option text serves as the key and the option's name is what the author sees, so
  // the two may differ.
  return options.map((option) => [String(encodeScoringValue(optionText(option), true)), nameOfOption(option, options)]);
}

/**
 * Gives one pair for each answer that can have a score, in the order of the lines on screen, with
 * null where the scoring holds none. Both sides go through scoreKey before they are compared, so a
 * stored value matches even if it is written differently, as long as its key is the same.
 */
export function scoresOf(scoring: Scoring, field: FormField): ScorePair[] {
  const category = scoringCategoryOf(field);
  const { scoreValuePairs } = computeScoreValuePairs(scoring, field.name, category);
  return scoredValues(field, category).map(([value]) => ({
    value,
    score: scoreValuePairs.find((pair) => scoreKey('', pair.value) === scoreKey('', value))?.score ?? null,
  }));
}

/**
 * The scoring with a changed score for one answer. A question that has only zeros does not count in the scoring, but the
 * zeros stay in their fields as the author typed them.
 */
export function withScore(scoring: Scoring, field: FormField, value: string, score: number | null): Scoring {
  // Leaves the given scoring as it is and returns a new one. The question's full set of pairs is
  // rebuilt from the old scoring first, so changing one answer keeps the scores of the rest.
  const category = scoringCategoryOf(field);
  const pairs = scoresOf(scoring, field).map((pair) => (pair.value === value ? { value, score } : pair));
  const others = (scoring.selectedFields ?? []).filter(({ name }) => name !== field.name);
  // The copy has to come before the deletions below, which would otherwise strip keys from the
  // caller's scoring.
  const changed: Scoring = { ...scoring, selectedFields: others };
  // Old entries go first, so that nothing of the earlier scores remains if the new entry does not
  // write the same keys.
  for (const key of scoreKeysOf(changed, field.name)) delete changed[key];
  // With no score left, the question keeps neither entries nor a place among the selected fields.
  if (pairs.every((pair) => isEmptyValue(pair.score))) return changed;
  // Options matter for the maximum of choice questions alone; the other categories pass an empty
  // list.
  const options = isChoiceCategory(category) ? optionsOf(field) : [];
  const maxScore = scoreFromPairs(pairs, category, greatestAnswerOf(field), options);
  // The order of the spreads matters: the new entry overrides the copy, and selectedFields comes
  // last. Scores of 0 and null keep the entry but leave the question out of selectedFields; 0 and
  // 3 put it in. An edited question moves to the end of that list.
  return {
    ...changed,
    ...scorePairsToScoringEntry({ fieldName: field.name, scoreValuePairs: pairs, maxScore }, category),
    selectedFields: pairs.some((pair) => pair.score) ? [...others, scoredFieldOf(field)] : others,
  };
}

/**
 * The grid has three columns: answer text, number, checkbox. Each answer therefore has to render
 * exactly three cells, or the following rows shift; notes span the full width instead.
 */
export const scoreEditorStyles = css`
  .scores {
    display: grid;
    grid-template-columns: minmax(0, 1fr) 6rem auto;
    align-items: center;
    gap: var(--spacing-08) var(--spacing-16);
    padding: 0 var(--spacing-16) var(--spacing-16);
  }
  .scores input[type='number'] {
    width: 100%;
    height: 2.25rem;
    padding: 0 var(--spacing-08);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    color: inherit;
    font: inherit;
  }
  .scores input:disabled {
    opacity: 0.5;
  }
  .scores label {
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
  }
  .scores .all {
    grid-column: 1 / -1;
    margin: 0;
    color: var(--ink-soft);
  }
  .clear {
    color: var(--danger-ink);
  }
`;

/**
 * Receives the whole new scoring, not just the edited score.
 */
type Change = (scoring: Scoring) => unknown;

export function renderScores(scoring: Scoring, field: FormField, change: Change) {
  const category = scoringCategoryOf(field);
  const note = (key: string) => html`
    <div class="scores"><p class="all">${translateKey(key)}</p></div>
  `;
  if (category === noScoring) return note('SCORINGNOTSUPPORTED');
  // The loose comparison covers both null and undefined, while a maximum of 0 counts as set. Star
  // ratings are never treated as open-ended, even without a maximum of their own.
  const isOpenEnded = category === numberRating && field.type !== FormFieldType.starrating && field.max == null;
  // A percentage needs a greatest possible score, which points for each unit of an unlimited
  // number cannot give.
  if (scoring.isPercentage && isOpenEnded) return note('NOMAX');
  const values = scoredValues(field, category);
  if (!values.length) return note('MISSINGVALUEFORSCORING');
  const scores = new Map(scoresOf(scoring, field).map(({ value, score }) => [value, score]));
  const set = (value: string, score: number | null): unknown => change(withScore(scoring, field, value, score));
  // Emptying the number stores null, while typing 0 stores the number 0, so "no score" and "zero
  // points" stay apart. Ticking the checkbox replaces the number with the marker and disables its
  // input; unticking gives null, so the earlier number does not come back. Number ratings have no
  // checkbox and fill the third cell with an empty span.
  return html`
    <div class="scores">
      ${values.map(([value, text]) => {
        const score = scores.get(value) ?? null;
        const isLeftOut = isNotApplicableScore(score);
        return html`
          <span>${text}</span>
          <input
            type="number"
            aria-label=${`${translateKey('SCORES')}: ${text}`}
            placeholder=${translateKey('ADDVALUE')}
            ?disabled=${isLeftOut}
            .value=${score === null || isLeftOut ? '' : String(score)}
            @change=${({ target }: Event) => {
              const { value: typed } = target as HTMLInputElement;
              set(value, typed === '' ? null : Number(typed));
            }}
          />
          ${
            category === numberRating
              ? html`
                  <span></span>
                `
              : html`
                  <label>
                    <input
                      type="checkbox"
                      .checked=${isLeftOut}
                      @change=${({ target }: Event) => set(value, (target as HTMLInputElement).checked ? NOT_APPLICABLE : null)}
                    />
                    N/A
                  </label>
                `
          }
        `;
      })}
    </div>
  `;
}

/**
 * Appears just for questions listed in selectedFields, so one whose scores are all 0 has no such
 * button.
 */
export const renderClearScores = (scoring: Scoring, field: FormField, change: Change) =>
  scoring.selectedFields?.some(({ name }) => name === field.name)
    ? iconButton({
        icon: 'rubber',
        label: translateKey('CLEARSCORES'),
        cssClass: 'clear',
        // removeField gets a shallow copy, so top-level keys it sets or deletes do not alter the
        // scoring on display.
        action: () => change(removeField({ ...scoring }, field.name)),
      })
    : nothing;
