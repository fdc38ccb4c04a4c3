/** What the operator can do with whole companies: copy one into another, or move the dates of a demo to today. */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { type DemoResult, DemoService } from '@core/services/demo.service';
import { TranslateService } from '@core/services/translate.service';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models';
import { FormThenSave, NotAcceptable } from '@shell/dialogs/form-then-save';
import { AskCallTell } from '../ask-call-tell';

type Company = EntityBase & { title?: string };

/**
 * Ignores upper and lower case and spaces at the ends: " acme " equals "ACME". Two absent titles
 * are equal too, so callers check first that there is a title.
 */
export const isSameTitle = (one = '', other = ''): boolean => one.trim().toUpperCase() === other.trim().toUpperCase();

/**
 * The chosen value is used as a whole record, with its `_id` and title, and not as a mere id.
 */
const company = (name: string, title: string): FormField => ({
  name,
  title,
  type: FormFieldType.autocomplete,
  collectionName: 'tenants',
  required: true,
  icon: 'company',
});
const day = (name: string, title: string): FormField => ({ name, title, type: FormFieldType.date });

export function demoActions(): ButtonConfig[] {
  const demo = inject(DemoService);
  const forms = inject(FormThenSave);
  const translate = inject(TranslateService);
  const act = inject(AskCallTell);

  // The common course of both jobs: show the progress, then report success or failure. It catches
  // errors itself, so the handlers below need no `try`. The type of `work` is taken from `follow`,
  // so the two cannot drift apart.
  const run = async (doing: string, done: string, work: Parameters<typeof act.follow<DemoResult | undefined>>[1]) => {
    try {
      const { errors = [] } = (await act.follow(doing, work)) ?? {};
      // A job can finish and still list errors. Throwing here keeps the success message from
      // appearing and leads to the report below.
      if (errors.length) throw new Error('COMPANYJOBFAILED');
      await act.tellDone(done);
    } catch (error) {
      await act.tellError(error);
    }
  };

  /** The company that will be overwritten has to be named twice: it is chosen first, and then typed. */
  const clone = async (): Promise<void> => {
    const options = {
      title: 'CLONINGTENANT',
      saveText: 'COPY',
      noTenant: true,
      width: 560,
      height: 'large' as const,
      formDefinition: [
        company('from', 'COPYFROM'),
        company('to', 'COPYTO'),
        { name: 'typed', title: 'COPYTOTITLE', type: FormFieldType.text, required: true },
        day('startingDate', 'COPYSTARTINGDATE'),
        day('targetDate', 'COPYTARGETDATE'),
      ],
    };
    // The callback only checks the entries and hands them back; copying starts after the form has
    // answered. A refusal by `NotAcceptable` therefore comes before anything is overwritten.
    const chosen = await forms.open({ options }, async (entered: CopyForm) => {
      const { from, to, typed } = entered;
      if (from._id === to._id) throw new NotAcceptable(translate.get('COPYINTOITSELF'));
      // A target without a title is refused, because no typed text could confirm it.
      if (!to.title || !isSameTitle(typed, to.title)) throw new NotAcceptable(translate.get('COPYWRONGTITLE'));
      return entered;
    });
    if (!chosen) return;
    const { from, to, targetDate, startingDate } = chosen;
    // The target date goes before the starting date here, the reverse of their order in the form.
    // Either may be null, as neither field is required.
    await run('COPYINGTENANT', 'COPYTENANTDONE', (progress) =>
      demo.clone(from._id, to._id, dateOf(targetDate), dateOf(startingDate), progress),
    );
  };

  const shift = async (): Promise<void> => {
    const options = {
      title: 'SHIFTTENANTDATES',
      saveText: 'SHIFTDATES',
      noTenant: true,
      width: 480,
      height: 'medium' as const,
      formDefinition: [company('tenant', 'COMPANY'), { ...day('targetDate', 'SHIFTTARGETDATE'), required: true }],
    };
    // The form starts with the present moment as its target date, which can be changed before the
    // dates are shifted.
    const data = { targetDate: new Date().toISOString() };
    // There is nothing to check, so the entries are returned as they are, in the promise that a
    // save callback answers with.
    const chosen = await forms.open({ data, options }, (entered: ShiftForm) => Promise.resolve(entered));
    if (!chosen) return;
    await run('SHIFTINGTENANTDATES', 'SHIFTTENANTDATESDONE', (progress) =>
      demo.shiftDates(chosen.tenant._id, dateOf(chosen.targetDate), progress),
    );
  };

  return [menuEntry('CLONINGTENANT', 'pages', clone), menuEntry('SHIFTTENANTDATES', 'calendar', shift)];
}

/**
 * The keys have to match the names of the fields in the form of `clone`, since the entries are
 * read by them.
 */
interface CopyForm {
  from: Company;
  to: Company;
  typed: string;
  startingDate?: string;
  targetDate?: string;
}

interface ShiftForm {
  tenant: Company;
  targetDate?: string;
}

/**
 * An empty or absent text becomes null; `new Date` would make an invalid date of it.
 */
const dateOf = (text?: string): Date | null => (text ? new Date(text) : null);
