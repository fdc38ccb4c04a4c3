/** In the form of an incentive the participants follow from its other answers: people or teams, and for which target. */
import { IncentiveType } from '@design-system/foundation/helpers/incentive-types';
import type { FormData, FormPage, FormQuestion } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';

const DECISIVE = ['type', 'targets', 'partType'];

const rulesOf = ({ type, targets, partType }: FormData): object => ({
  partType,
  targets: type === IncentiveType.milestones ? (targets ?? []) : undefined,
});

/** By the answers that it opens with, which are those of somebody when it comes back because they were not saved. */
export function followRules(pages: FormPage[], _isReadonly: boolean, data?: FormData | null): FormPage[] {
  // What every record has, such as its dates, is no page of a wizard.
  const filledIn = pages.filter(({ items }) => items.some(({ tab }) => tab));
  const all = filledIn.map((page) => ({ ...page, items: page.items.map((field): FormQuestion => ({ ...field })) }));
  const fields = all.flatMap(({ items }) => items);
  const participants = fields.find(({ name }) => name === 'participants');
  if (!participants) return all;
  Object.assign(participants, rulesOf(data ?? {}));
  for (const field of fields.filter(({ name }) => DECISIVE.includes(name))) {
    field.onChange = (value: unknown, answers: FormData, _field: unknown, _pages: unknown, form: ZuxFormDynamic) => {
      Object.assign(participants, rulesOf({ ...answers, [field.name]: value }));
      // People are no teams: nobody of them stays.
      const isOther = field.name === 'partType';
      queueMicrotask(() => void form.forceFieldUpdate(participants, ...(isOther ? [[]] : [])));
    };
  }
  return all;
}
