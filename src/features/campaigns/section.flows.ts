/** The settings of a campaign, a dialog for each part. Only what the dialog shows is written. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { BrokerService } from '@core/data/broker.service';
import { generateUniqueId } from '@design-system/foundation/helpers/ids';
import type { MissionDescription } from '@models/mission-description.model';
import { MissionDescriptionAudience } from '@models/mission-description-audience.model';
import { MissionDescriptionCreate } from '@models/mission-description-create.model';
import { MissionDescriptionReport } from '@models/mission-description-report.model';
import { MissionDescriptionSchedule } from '@models/mission-description-schedule.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import type { FormDialogOptions } from '@shell/dialogs/form-dialog-options';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

type Answers = Partial<MissionDescription> & Record<string, unknown>;

// prettier-ignore
const FIELDS = {
  settings: ['title', 'text', 'uniqueKeyPrefix', 'language', 'icon', 'color', 'processIcon', 'tags', 'isExternal', 'skipLocation', 'forceAisle', 'aislesTags'],
  audience: ['storesQuery', 'roles'],
  schedule: ['recurrenceType', 'recurrence', 'validFrom', 'hasDuedate', 'duedate'],
  report: [
    'pdfShowMissionInformation', 'pdfShowMissionScoring', 'pdfShowMissionFieldInstructions', 'pdfShowMissionAudit',
    'pdfShowMissionPhotosInAppendix', 'pdfHeaderPhoto', 'pdfOrientation', 'disableLocationNotificationemail', 'notificationemail',
  ],
};

@Injectable({ providedIn: 'root' })
export class SectionFlows {
  private readonly utils = inject(UtilsService);
  private readonly translate = inject(TranslateService);
  private readonly session = inject(SessionService);
  private readonly broker = inject(BrokerService);
  private readonly formThenSave = inject(FormThenSave);

  showCampaignSettings = (campaign: MissionDescription) =>
    this.edit(campaign, FIELDS.settings, { collectionName: MissionDescriptionCreate, title: 'CAMPAIGN' });

  showCampaignAudience = (campaign: MissionDescription) =>
    this.edit(
      campaign,
      FIELDS.audience,
      { collectionName: MissionDescriptionAudience, title: 'CAMPAIGNEDITORAUDIENCE', showWizard: true },
      (answers) => (answers.roles?.length ? answers : { ...answers, roles: null }),
    );

  showCampaignReport(campaign: MissionDescription): Promise<MissionDescription | null> {
    const shown = Object.fromEntries(FIELDS.report.slice(0, 4).map((name) => [name, true]));
    const options = { collectionName: MissionDescriptionReport, title: 'CAMPAIGNEDITORREPORT' };
    return this.edit({ ...shown, ...campaign }, FIELDS.report, options);
  }

  showCampaignSchedule(campaign: MissionDescription): Promise<MissionDescription | null> {
    const data = { ...campaign, ...(campaign.duedate && { hasDuedate: true }) };
    const options = { collectionName: MissionDescriptionSchedule, title: 'CAMPAIGNEDITORSCHEDULE' };
    return this.edit(data, FIELDS.schedule, options, (answers) => {
      const { recurrenceType } = answers;
      // A poll that comes back may be answered again.
      return campaign.type === 'poll' && recurrenceType !== 'oneoff'
        ? { ...answers, allowMultiple: true, autoRenew: recurrenceType === 'permanent' }
        : answers;
    });
  }

  /** A campaign with one empty page. */
  showCampaignTypeCreate(type: string): Promise<MissionDescription | null> {
    const { userId } = this.session;
    const options = { collectionName: MissionDescriptionCreate, title: 'CAMPAIGN', noTenant: true };
    const page = { _id: generateUniqueId(), title: this.translate.get('FORMCREATORPAGEDEFAULTTITLE'), items: [] };
    return this.formThenSave.open({ data: { type, language: 'all' }, options }, async (answers) => {
      const campaign = { ...answers, type, slides: [page], creatorRef: userId, ownerRef: userId, recurrenceType: 'oneoff' };
      return (await firstValueFrom(this.broker.save('missiondescriptions', campaign))) as unknown as MissionDescription;
    });
  }

  private async edit(
    campaign: MissionDescription,
    names: readonly string[],
    options: FormDialogOptions,
    prepare = (answers: Answers): Answers => answers,
  ): Promise<MissionDescription | null> {
    const data = Object.fromEntries(['type', ...names].map((name) => [name, (campaign as unknown as Answers)[name]]));
    const changed = await this.formThenSave.open({ data, options: { noTenant: true, ...options } }, async (answers) => {
      const prepared = prepare(answers as Answers);
      const own = Object.fromEntries(names.map((name) => [name, prepared[name] ?? null]));
      const more = Object.fromEntries(Object.entries(prepared).filter(([name]) => ['allowMultiple', 'autoRenew'].includes(name)));
      return firstValueFrom(this.broker.patch('missiondescriptions', { _id: campaign._id, ...own, ...more }));
    });
    if (!changed) return null;
    const saved = { ...campaign, ...(changed as object) };
    this.utils.campaignEdited$.emit(saved as EntityBase);
    return saved;
  }
}
