/** Adds pages and changes their titles. */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import type { FormSlide } from '@models/form-definition/definition';
import { UtilsService } from '@shell/utils/utils.service';
import { OpenForm } from '../open-form';

/**
 * Both handlers take the page's index from the event's detail and open the same dialog. A new page
 * goes to the creator, which inserts it at that index; an edit is written into the slide of the
 * open draft and then committed. A dismissed dialog changes nothing.
 */
@Injectable()
export class PageSection {
  private readonly form = inject(OpenForm);
  private readonly utils = inject(UtilsService);
  private readonly translate = inject(TranslateService);

  async onNew({ detail: index = 0 }: Event & { detail?: number }): Promise<void> {
    // The suggested title counts from one, so index 2 ends in 3.
    const page = await this.ask('NEWPAGE', { title: `${this.translate.get('ZUVEXAPAGE')} ${index + 1}` });
    if (page) this.form.creator()?.insertPage(page, index);
  }

  async onSettings({ detail: index = 0 }: Event & { detail?: number }): Promise<void> {
    const draft = this.form.draft();
    const page = draft?.slides[index];
    if (!draft || !page) return;
    const { title, description, service } = page;
    const answer = await this.ask(title ?? '', { title, description, service });
    if (!answer) return;
    // The page object itself is changed, so its other members stay. A missing title keeps the old
    // one, but a missing description or service clears it.
    Object.assign(page, { title: answer.title ?? title, description: answer.description ?? '', service: answer.service });
    draft.commit();
  }

  private async ask(title: string, page: Partial<FormSlide>): Promise<Partial<FormSlide> | undefined> {
    const { type, hasWorkflow } = this.form.draft()?.form ?? {};
    const answer = await this.utils.showFormDynamic({
      data: { ...page, type, hasWorkflow },
      options: { collectionName: 'Slide', title, saveText: 'ZUVEXAOK', height: 'medium', noTenant: true },
      topLeftIcon: 'close',
    });
    if (!answer?.data) return undefined;
    // Picks three members, as type and hasWorkflow were lent to the dialog and don't belong to the
    // page.
    const { title: named, description, service } = answer.data as Partial<FormSlide>;
    return { title: named, description, service };
  }
}
