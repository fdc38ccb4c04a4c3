/** Sends the answers of missions by e-mail, and prints them. */
import { Injectable, inject } from '@angular/core';
import { FilesService } from '@core/data/files.service';
import { runtime } from '@core/platform/runtime';
import { MissionPapersService } from '@core/services/missions/mission-papers.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { EmailReport } from '@models/email-report.model';
import type { Mission } from '@models/mission.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { type Many, countOfMany, idsOfMany, withCount } from '@shell/lists/list-choice';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { MissionOutcome } from './mission-outcome';

@Injectable({ providedIn: 'root' })
export class ReportFlows {
  private readonly utils = inject(UtilsService);
  private readonly missions = inject(MissionsService);
  private readonly papers = inject(MissionPapersService);
  private readonly files = inject(FilesService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly outcome = inject(MissionOutcome);

  /**
   * A field with an arrow function keeps its `this` when it is handed on as a callback. It wraps
   * the mission in a list, so one and many take the same way.
   */
  sendMissionEmail = (mission: Mission) => this.sendMissionsEmail([mission]);

  async sendMissionsEmail(missions: Many<Mission>): Promise<void> {
    // The number has to be known before the form opens, because it is part of the title.
    const title = withCount('EMAIL', await countOfMany(missions));
    const options = { collectionName: EmailReport, title, saveText: 'ZUVEXASEND', noTenant: true };
    // The ids are collected only when this callback runs, not when the form opens. Without entered
    // addresses `to` is an empty list.
    const sent = await this.formThenSave.open({ data: {}, options }, async ({ emails, comment }, _, newId) => {
      const [ids, to] = [await idsOfMany(missions), (emails ?? []) as string[]];
      return firstValueFrom(this.missions.sendResults(ids, newId(), to, comment as string | undefined));
    });
    // No result from the form means that nothing was sent, so there is nothing to report.
    if (!sent) return;
    const { count, done, refused } = sent;
    // The total is made of both lists: 3 done and 2 refused are reported as 2 of 5.
    if (refused.length) await this.outcome.showRefusedBy(refused, done.length + refused.length);
    // If nothing was sent and some were refused, the user has just read why, and a message of
    // success would contradict it. With a `count` above zero both messages appear, one after the
    // other.
    if (!count && refused.length) return;
    const message = this.translate.get('EMAILREPORTSEND', { count, smart_count: count });
    await this.dialog.toast({ message, position: 'top', closable: true, closeButtonText: 'ZUVEXAOK' });
  }

  sendMissionPDF = (mission: Mission) => this.sendMissionsPDF([mission]);

  /** Creates one document for all missions. Phones open it, the web downloads it. */
  async sendMissionsPDF(missions: Mission[]): Promise<void> {
    // Taken out of `this` for short names; the methods are still called on their services.
    const { papers, utils } = this;
    const [first] = missions;
    // An empty list ends here, before any loader is shown.
    if (!first) return;
    const ids = missions.map(({ _id }) => _id);
    // One mission gives the document its own file name, several share a translated general name.
    const name = missions.length === 1 ? papers.getFilename(first) : this.translate.get('MISSIONS');
    // The first mission decides for the whole document, even if the others have a different
    // setting. Without a description this is undefined.
    const orientation = (first.description as { pdfOrientation?: string } | undefined)?.pdfOrientation;
    // `attempt` encloses the loader, so it also receives errors from creating or opening the
    // document.
    return utils.attempt(async () => {
      await utils.whileLoading(async () => {
        // Only the native way adds the `.pdf` ending here; `downloadPdf` gets the bare name.
        if (!runtime.native) return papers.downloadPdf(ids, name, orientation);
        await this.files.openBlob(await papers.getPdf(ids, name, orientation), `${name}.pdf`, 'application/pdf');
      });
    });
  }
}
