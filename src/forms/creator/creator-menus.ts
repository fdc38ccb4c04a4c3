/** The form creator's menus for choosing a question or page of the form as a target. */
import type { ButtonConfig } from '@helpers/actions';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { type FieldMenuOptions, buildFieldMenu } from '@models/form-definition/condition-menus';
import { conditionsOf } from '@models/form-definition/conditions';
import type { FormCondition, FormSlide } from '@models/form-definition/definition';
import type { FieldTarget } from './creator-draft';

const shown = (title?: string): string => translateStoredText(title ?? '');

const pageEntries = (slides: readonly FormSlide[]) =>
  slides.map(({ title, items }, index) => ({
    pageTitle: shown(title) || `${translateKey('ZUVEXAPAGE')} ${index + 1}`,
    pageItems: items.map((field) => ({
      itemId: field.name,
      itemTitle: shown(field.title),
      conditionIds: conditionsOf(field).map(({ _id }) => _id),
    })),
  }));

type Choose = (target: FieldTarget) => unknown;

const menuOf = (
  slides: readonly FormSlide[],
  choose: Choose,
  options: FieldMenuOptions,
  condition?: FormCondition,
): ButtonConfig[] =>
  buildFieldMenu(pageEntries(slides), condition, (slideIndex, _, name) => choose({ slideIndex, name }), options);

/** The places to which questions can be moved. */
export const moveMenu = (slides: readonly FormSlide[], names: Iterable<string>, choose: Choose): ButtonConfig[] =>
  menuOf(slides, choose, {
    selectedFields: [...names].map((name) => ({ name })),
    extraStartingItems: [
      { title: translateKey('MOVEFIELDSAFTER'), cssClass: 'no-hover', hideIfNoItems: true },
      { title: translateKey('MOVEFIELDSATBEGINNING'), cssClass: 'bottom-border', useHandler: true },
    ],
  });

/** The questions behind which copies can be put. */
export const copyMenu = (slides: readonly FormSlide[], choose: Choose): ButtonConfig[] =>
  menuOf(slides, choose, { selectedFields: [], emptySubmenuHandlerTitle: translateKey('ADDTOSTART') });

/** The questions that a condition can show. The one that it tests and those that it already shows are left out. */
export const dependantMenu = (slides: readonly FormSlide[], condition: FormCondition, choose: Choose): ButtonConfig[] =>
  menuOf(slides, choose, {}, condition);

export const dependantPageMenu = (slides: readonly FormSlide[], condition: FormCondition, choose: Choose): ButtonConfig[] =>
  pageEntries(slides).map(({ pageTitle }, slideIndex) => ({
    text: pageTitle,
    disabled: conditionsOf(slides[slideIndex]).some(({ _id }) => _id === condition._id),
    handler: () => choose({ slideIndex }),
  }));
