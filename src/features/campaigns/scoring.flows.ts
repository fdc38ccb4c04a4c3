/** Forms for the scorings of a campaign, which turn answers into points. One scoring is the main one, others can be added. */
import { Injectable, inject } from '@angular/core';
import { runtime } from '@core/platform/runtime';
import { DialogService } from '@core/ui/dialog.service';
import type { FormPage } from '@forms/engine/form-options';
import type { Scoring } from '@models/form-definition/definition';
import { ScoringForm } from '@models/scoring.model';
import { UtilsService } from '@shell/utils/utils.service';

@Injectable({ providedIn: 'root' })
export class ScoringFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);

  /** Lets the user change a scoring or make a new one. */
  async showScoring(scorings: readonly Scoring[], scoring?: Scoring | null): Promise<Scoring | undefined> {
    const hasOther = !scoring?.isActive && scorings.some(({ isActive }) => isActive);
    const answer = await this.utils.showFormDynamic({
      data: scoring ?? (hasOther ? { isActive: false } : {}),
      options: {
        collectionName: ScoringForm,
        title: 'ADDNEWSCORING',
        noTenant: true,
        height: runtime.layout === 'web' ? 'medium' : 'large',
        ...(hasOther && { slidesTransform: withoutPrimary }),
      },
      formExtraOptions: {
        // Scores are stored under the title, which must not contain such signs.
        saveValidateFn: (save, { title }) =>
          /[.\n\r]/.test(String(title)) ? this.dialog.alert('ERROR', 'SCORINGTITLEHELP', 'rejected', 'danger') : save(),
      },
    });
    const answers = answer?.data as Scoring | null | undefined;
    return answers ? { ...answers, ...(hasOther && { isActive: false }) } : undefined;
  }
}

const withoutPrimary = (pages: FormPage[]): FormPage[] =>
  pages.map((page) => ({
    ...page,
    items: page.items.map((field) => {
      const isFirst = (field.values?.[0] as { title?: string } | undefined)?.title === 'PRIMARYSCORING';
      return field.name === 'isActive' && isFirst ? { ...field, values: field.values?.slice(1) } : field;
    }),
  }));
