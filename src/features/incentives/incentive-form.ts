/** In the form of an incentive, other answers decide who can take part: users or teams, and with which targets. */
import { IncentiveType } from '@helpers/incentive-types';
import type { FormData, FormPage, FormQuestion } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';

const DECISIVE = ['type', 'targets', 'partType'];

const rulesOf = ({ type, targets, partType }: FormData): object => ({
  partType,
  targets: type === IncentiveType.milestones ? (targets ?? []) : undefined,
});

/** `data` are the answers with which the form opens. After a failed save these are the ones that the user has given. */
export function followRules(pages: FormPage[], _isReadonly: boolean, data?: FormData | null): FormPage[] {
  // Pages without tabs only contain what every record has, such as its dates: the wizard leaves them out.
  const filledIn = pages.filter(({ items }) => items.some(({ tab }) => tab));
  const all = filledIn.map((page) => ({ ...page, items: page.items.map((field): FormQuestion => ({ ...field })) }));
  const fields = all.flatMap(({ items }) => items);
  const participants = fields.find(({ name }) => name === 'participants');
  if (!participants) return all;
  Object.assign(participants, rulesOf(data ?? {}));
  for (const field of fields.filter(({ name }) => DECISIVE.includes(name))) {
    field.onChange = (value: unknown, answers: FormData, _field: unknown, _pages: unknown, form: ZuxFormDynamic) => {
      Object.assign(participants, rulesOf({ ...answers, [field.name]: value }));
      // When the user changes between users and teams, the participants so far are removed.
      const isOther = field.name === 'partType';
      queueMicrotask(() => void form.forceFieldUpdate(participants, ...(isOther ? [[]] : [])));
    };
  }
  return all;
}
