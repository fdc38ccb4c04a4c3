/** Answers, and rows of datasets, in which some values are worked out from others. */
import type { EntityBase } from '@contract/wire';
import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import { deepCopy } from '@helpers/objects';
import { applyComputedFields, asAnswered } from '@forms/rules/computed-fields';
import type { FormField, FormSlide } from '@models/form-definition/definition';
import type { Database, EntityInput } from '../backend';
import { languageOf, sayIn } from '../outbox/dictionary';
import { storedAs } from '../rights/places';

const isWorkedOut = ({ isComputed, type }: FormField): boolean => isComputed === true || type === FormFieldType.formula;

/** Calculates anew what is worked out from other answers or repeats one. What depends on who has answered stays. */
export function calculateAnew<Answers extends EntityInput>(
  database: Database,
  form: EntityBase,
  answers: Answers,
  suffix = '',
  isAsked = (_name: string) => true,
): Answers {
  const pages = (form['slides'] ?? []) as FormSlide[];
  if (!getSlideFields<FormField>(pages).some(isWorkedOut)) return answers;
  const slides = pages.map((page) => ({
    ...page,
    items: (page.items ?? []).map((item) =>
      isAsked(item.name) ? asAnswered(item) : { ...item, isComputed: false, formula: undefined },
    ),
  }));
  const calculated = deepCopy(answers);
  const { _tenantRef, _acl }: Partial<EntityBase> = answers;
  const shown = sayIn(database, _tenantRef, languageOf(database, _acl?.creator ?? ''));
  void applyComputedFields(slides, calculated, suffix, { words: { written: sayIn(database, _tenantRef), shown } });
  return calculated;
}

/** The dataset of a row, which may be in the archive. */
export const datasetOf = (database: Database, { custommodelRef: id }: EntityInput): EntityBase | undefined =>
  storedAs(database, 'custommodels', String(id));
