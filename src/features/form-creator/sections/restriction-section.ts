/** Restrictions: which stores and users see a page or a field. */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import { generateUniqueId } from '@helpers/ids';
import { conditionsOf } from '@models/form-definition/conditions';
import type { FormCondition } from '@models/form-definition/definition';
import type { FormDialogAction } from '@shell/dialogs/form-dialog-options';
import { UtilsService } from '@shell/utils/utils.service';
import { OpenForm } from '../open-form';

/**
 * Asks for a new or changed condition in a dialog and passes the result to the open draft, which
 * attaches it or puts the change in place. When a condition is opened from a page, the dialog also
 * offers actions that copy or detach it. Those work directly on the creator's logic and not
 * through the dialog's answer.
 */
interface RestrictionEdit {
  condition: FormCondition;
  slideIndex?: number;
}

interface RestrictionRequest {
  type: string;
  name?: string;
  pageIndex?: number;
}

@Injectable()
export class RestrictionSection {
  private readonly form = inject(OpenForm);
  private readonly utils = inject(UtilsService);
  private readonly translate = inject(TranslateService);

  async onNew({ detail }: Event & { detail?: RestrictionRequest }): Promise<void> {
    const draft = this.form.draft();
    if (!draft || !detail) return;
    // The default stands in for undefined only, so a given index of 0 still means the first page.
    const { type, name, pageIndex = draft.pageIndex } = detail;
    // With two restrictions in the draft, the suggested title ends in 3.
    const title = `${this.translate.get('RESTRICTION')} ${draft.restrictions.length + 1}`;
    const condition = await this.ask('NEW', { _id: generateUniqueId(), type, title, operator: 'in' });
    if (condition) draft.attach(condition, { slideIndex: pageIndex, name });
  }

  async onEdit({ detail }: Event & { detail?: RestrictionEdit }): Promise<void> {
    const condition = detail && (await this.ask('EDIT', detail.condition, this.actionsOf(detail)));
    if (condition) this.form.draft()?.changeCondition(condition);
  }

  /** The restriction of a page can be copied to fields and other pages, and removed from the page. */
  private actionsOf({ condition, slideIndex }: RestrictionEdit): FormDialogAction[] {
    const creator = this.form.creator();
    // Compared with undefined because slideIndex 0 is a valid page.
    if (!creator || slideIndex === undefined) return [];
    const action = (text: string, icon: string, handler: () => unknown): FormDialogAction => ({
      text: () => this.translate.get(text),
      icon: () => icon,
      handler,
    });
    return [
      action('DUPLICATEONBLOCK', 'field', () => creator.logic.add(condition.type, condition)),
      action('DUPLICATEONPAGE', 'pages', () => creator.logic.add(condition.type, condition, true)),
      action('DELETE', 'delete', async () => {
        // Awaited, so that the next line looks at the page after the removal. The handler then
        // resolves to true if the condition is still there and to false if it is gone.
        await creator.logic.detach(condition._id ?? '', { slideIndex });
        return conditionsOf(creator.draft.slides[slideIndex]).some(({ _id }) => _id === condition._id);
      }),
    ];
  }

  private async ask(
    way: 'NEW' | 'EDIT',
    condition: FormCondition,
    secondaryActions: FormDialogAction[] = [],
  ): Promise<FormCondition | undefined> {
    // The type also picks the dialog's title: 'NEW' and 'tags' give NEWTAGSCONDITION.
    const { type } = condition;
    const answer = await this.utils.showFormDynamic({
      data: condition,
      options: {
        collectionName: 'RestrictionForm',
        title: `${way}${type.toUpperCase()}CONDITION`,
        height: 'medium',
        noTenant: true,
        secondaryActions,
      },
    });
    if (!answer?.data) return undefined;
    const { title, operator, tags, group } = answer.data as Partial<FormCondition>;
    // Entries may be objects or plain ids: { _id: 'a' } and 'b' become 'a' and 'b'. A list that is
    // undefined becomes empty.
    const ids = (list: unknown[] = []) => list.map((entry) => (entry as { _id?: string } | null)?._id ?? (entry as string));
    // Starts from the given condition to keep its _id and type. Only the list that fits the type
    // is taken from the answer.
    return { ...condition, title, operator, ...(type === 'tags' ? { tags: ids(tags) } : { group: ids(group) }) };
  }
}
