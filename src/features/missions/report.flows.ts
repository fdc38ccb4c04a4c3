/** Sends what was answered to people by mail. */
import { Injectable, inject } from '@angular/core';
import { MissionsService } from '@core/services/missions/missions.service';
import { TranslateService } from '@core/services/translate.service';
import { EmailReport } from '@models/email-report.model';
import type { Mission } from '@models/mission.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class ReportFlows {
  private readonly utils = inject(UtilsService);
  private readonly missions = inject(MissionsService);
  private readonly translate = inject(TranslateService);
  private readonly formThenSave = inject(FormThenSave);

  sendMissionEmail = (mission: Mission) => this.sendMissionsEmail([mission]);

  async sendMissionsEmail(missions: Mission[]): Promise<void> {
    const options = { collectionName: EmailReport, title: 'EMAIL', saveText: 'ZUVEXASEND', noTenant: true };
    const count = await this.formThenSave.open({ data: {}, options }, async ({ emails, comment }) => {
      const to = (emails ?? []) as string[];
      const sending = missions.map(({ _id }) => firstValueFrom(this.missions.sendResult(_id, to, comment as string | undefined)));
      return (await Promise.all(sending)).reduce((sum, sent) => sum + sent, 0);
    });
    if (count === null) return;
    await this.utils.showResultDialog('EMAIL', this.translate.get('EMAILREPORTSEND', { count }), true);
  }
}
