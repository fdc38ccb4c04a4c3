/** Gives points to the answers of many fields at once, by the texts of their options. */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import { labelled } from '@helpers/format';
import { isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import type { FormField, FormSlide, Scoring } from '@models/form-definition/definition';
import { nameOfOption, optionText, optionsOf } from '@models/form-definition/options';
import { type ScorePair, isChoiceCategory, scoringCategoryOf } from '@models/form-definition/scoring';
import { fieldsWithMatchingValues, scoredFieldOf, scoringFromQuickSetup } from '@models/form-definition/scorings';
import { UtilsService } from '@shell/utils/utils.service';

/**
 * Asks in three steps: for the pages to score, for the points of each option text found there, and
 * for a confirmation. The answers become a new scoring, and the given one is not changed. Fields
 * count only if their scoring category is a choice. Stopping at one of the steps yields undefined.
 */
const canQuickSetup = (field: FormField): boolean => isChoiceCategory(scoringCategoryOf(field));

/** Each option with the number of fields that have it. */
export function countOptionValues(fields: readonly FormField[]): Map<string, number> {
  // Two fields with Yes and No and a third with just Yes give Yes 3 and No 2. The set counts a
  // text once per field, even if two of its options differ only in blanks at the ends.
  const counts = new Map<string, number>();
  for (const field of fields) {
    for (const text of new Set(optionsOf(field).map((option) => optionText(option).trim()))) {
      counts.set(text, (counts.get(text) ?? 0) + 1);
    }
  }
  return counts;
}

/** What the author reads of an option. Pictures without a text have only numbers, which begin anew with each question. */
function nameIn(fields: readonly FormField[], text: string): string {
  // The first field with this text provides the name. If the name is just the text itself, it is
  // clear enough. Otherwise the title of the question is put with it.
  const field = fields.find((each) => optionsOf(each).some((option) => optionText(option).trim() === text));
  const name = nameOfOption(text, field ? optionsOf(field) : []);
  return name === translateStoredText(text) ? name : labelled(translateStoredText(field?.title ?? ''), name);
}

@Injectable({ providedIn: 'root' })
export class ScoringSetup {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);

  /** Returns the scoring with points for the chosen pages, or nothing if the author cancels. */
  async ask(scoring: Scoring, slides: readonly FormSlide[]): Promise<Scoring | undefined> {
    const title = translateStoredText(scoring.title ?? '');
    const pages = await this.askForPages(title, slides);
    // Choosing no page ends the setup just like cancelling.
    if (!pages?.length) return undefined;
    // The answers are indexes into `slides`, as `askForPages` uses the index as `_id`.
    const fields = pages.flatMap((page) => slides[page].items).filter(canQuickSetup);
    const pairs = await this.askForPoints(title, fields);
    if (!pairs?.length) return undefined;
    const question = { header: 'CONFIRM', message: 'SCORINGQUICKSETUPCONFIRM', cancelText: 'CANCEL', acceptText: 'ZUVEXAYES' };
    if (!(await this.dialog.confirm(question))) return undefined;
    const selectedFields = scoring.selectedFields ?? [];
    // The points are made from `all`, while only `added` is appended to the fields that were
    // selected before.
    const [added, all] = fieldsWithMatchingValues(slides, pages, pairs, selectedFields);
    // Later members win: the quick setup replaces what the scoring had, and the joined list of
    // fields replaces both.
    return { ...scoring, ...scoringFromQuickSetup(all, pairs), selectedFields: [...selectedFields, ...added.map(scoredFieldOf)] };
  }

  private async askForPages(title: string, slides: readonly FormSlide[]): Promise<number[] | undefined> {
    const page = this.translate.get('ZUVEXAPAGE');
    // The id counts from 0 and the title from 1: the page with the id 0 is offered as page 1.
    const values = slides.map((slide, _id) => ({
      _id,
      title: `${page} ${_id + 1} - ${translateStoredText(slide.title ?? '')}`,
    }));
    const choice = { type: FormFieldType.autocomplete, idOnly: true, isLocal: true, multiple: true, required: true, values };
    const answer = await this.utils.showFormDynamic({
      data: {},
      options: {
        title,
        saveText: 'ZUVEXANEXT',
        noTenant: true,
        formDefinition: [{ name: 'pages', title: 'PAGESTOSCORE', ...choice }],
      },
    });
    return answer?.data?.['pages'] as number[] | undefined;
  }

  private async askForPoints(title: string, scored: readonly FormField[]): Promise<ScorePair[] | undefined> {
    // The order of this list ties each number field to its option, so it must stay the same until
    // the answers are read below.
    const options = [...countOptionValues(scored)];
    // Options may contain any characters, also dots, so the fields are named by number.
    const fields = options.map(([option, count], index): FormField => ({
      name: `points${index}`,
      type: FormFieldType.number,
      initialCheckboxParams: { header: 'N/A' },
      title: `${nameIn(scored, option)} - ${count} ${this.translate.get('OCCURRENCES', { smart_count: count })}`,
    }));
    // Shown when the chosen pages have no options to score. The answer then yields no pairs, and
    // `ask` stops.
    const nothing = { name: 'none', type: FormFieldType.information, hideLabel: true, value: this.translate.get('NOQUICKSETUP') };
    const answer = await this.utils.showFormDynamic({
      data: {},
      options: { title, noTenant: true, formDefinition: fields.length ? fields : [nothing] },
    });
    const points = answer?.data;
    if (!points) return undefined;
    // An option left empty gets no pair. With Yes and No as options, 5 in `points0` and nothing in
    // `points1` give one pair: Yes with 5.
    return options.flatMap(([value], index) => {
      const score = points[`points${index}`];
      return isEmptyValue(score) ? [] : [{ value, score: Number(score) }];
    });
  }
}
