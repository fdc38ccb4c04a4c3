/** Adds and renames the scorings of a form, and gives points to many fields at once. */
import { Injectable, inject } from '@angular/core';
import type { CreatorDraft } from '@forms/creator/creator-draft';
import type { Scoring } from '@models/form-definition/definition';
import { freeTitle, placeNewScoring } from '@models/form-definition/scorings';
import { UtilsService } from '@shell/utils/utils.service';
import { OpenForm } from '../open-form';
import { ScoringSetup } from '../scoring-setup';

/**
 * Each handler asks for the change in a dialog and then gives the draft a whole new list of
 * scorings. The handlers stop without a draft or an answer, and the list in the draft is not
 * altered in place.
 */
@Injectable()
export class ScoringSection {
  private readonly form = inject(OpenForm);
  private readonly utils = inject(UtilsService);
  private readonly setup = inject(ScoringSetup);

  async onNew(): Promise<void> {
    const draft = this.form.draft();
    const added = draft && (await this.utils.showScoring(draft.scoring));
    // The empty selectedFields comes last, so it wins over anything the dialog returned under that
    // name.
    if (added) draft.setScoring(placeNewScoring(draft.scoring, { ...added, selectedFields: [] })[0]);
  }

  async onEdit({ detail }: Event & { detail?: { scoring: Scoring } }): Promise<void> {
    const draft = this.form.draft();
    const changed = draft && detail && (await this.utils.showScoring(draft.scoring, detail.scoring));
    if (!changed) return;
    // The edited scoring is left out, so its own present title is not among those that freeTitle
    // has to avoid.
    const others = draft.scoring.filter((scoring) => scoring !== detail.scoring);
    // Members that the dialog does not return keep their old values.
    replace(draft, detail.scoring, { ...detail.scoring, ...changed, title: freeTitle(changed.title, others) });
  }

  async onQuickSetup({ detail }: Event & { detail?: { scoringIndex: number } }): Promise<void> {
    const draft = this.form.draft();
    const scoring = detail && draft?.scoring[detail.scoringIndex];
    const changed = scoring && (await this.setup.ask(scoring, draft.slides));
    if (changed) replace(draft, scoring, changed);
  }
}

/**
 * Compares by identity: the scoring must be the very object from draft.scoring, since a copy would
 * match nothing. The order of the list stays.
 */
const replace = (draft: CreatorDraft, scoring: Scoring, changed: Scoring): void =>
  draft.setScoring(draft.scoring.map((each) => (each === scoring ? changed : each)));
