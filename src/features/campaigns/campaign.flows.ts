/** The life of a campaign beside its publication: copied, kept as a template, paused, archived, followed up. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { FormCreatorService } from '@core/services/form-creator.service';
import { MissionDescriptionsService } from '@core/services/missions/missiondescriptions.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { escapeMarkup } from '@design-system/foundation/helpers/markup';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import { extractTranslationKeys } from '@models/form-definition/texts';
import { type TranslationEntry, renewTranslationKeys, translationKeyOf } from '@models/form-definition/translations';
import type { MissionDescription } from '@models/mission-description.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

type Campaigns = MissionDescription[];
type Work = (ids: string[], progress: ProgressEmitter) => Promise<unknown>;

/** A template has neither people nor dates. */
// prettier-ignore
const NOT_IN_TEMPLATE = [
  'archived', 'campaignStats', 'editorsRef', 'publishersRef', 'viewersRef', 'duedate', 'validFrom', 'validUntil', 'scheduled',
  'notifyScheduledDate',
] as const;
const ARCHIVE = 'missiondescription_archive';

@Injectable({ providedIn: 'root' })
export class CampaignFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly formCreator = inject(FormCreatorService);
  private readonly missiondescriptions = inject(MissionDescriptionsService);

  archiveCampaign = (campaigns: Campaigns) =>
    this.change(campaigns, 'ARCHIVE', 'ARCHIVING', (ids, progress) =>
      this.broker.archiveMany('missiondescriptions', ids, progress),
    );
  unarchiveCampaign = (campaigns: Campaigns) =>
    this.change(campaigns, 'UNARCHIVE', 'UNARCHIVING', (ids, progress) => this.broker.unarchiveMany(ARCHIVE, ids, progress));
  pauseCampaign = (campaigns: Campaigns) => this.change(campaigns, 'PAUSE', 'PAUSING', this.missiondescriptions.pause);
  resumeCampaign = (campaigns: Campaigns) => this.change(campaigns, 'RESUME', 'RESUMING', this.missiondescriptions.resume);

  async cloneCampaigns(campaigns: Campaigns): Promise<Campaigns | null> {
    if (!campaigns.length || !(await this.confirm('CLONE', campaigns))) return null;
    return Promise.all(campaigns.map((campaign) => this.copy(campaign, 'missiondescriptions')));
  }

  saveCampaignAsTemplate(campaign: MissionDescription): Promise<MissionDescription> {
    return this.copy(campaign, 'missiondescriptiontemplates', (template) => {
      for (const name of NOT_IN_TEMPLATE) delete template[name];
      const { userId } = this.session;
      const _acl = { groups: { r: [userId], w: [] }, creator: userId };
      Object.assign(template, { _acl, active: true, recurring: false });
    });
  }

  /** A new campaign with the form of a template. */
  createFromTemplate(template: MissionDescription): Promise<MissionDescription> {
    return this.copy(template, 'missiondescriptions', (campaign) => {
      delete campaign._acl;
    });
  }

  /** Reminds those who still have something to do. */
  async remindCampaign(campaign: MissionDescription): Promise<void> {
    const userIds = await firstValueFrom(this.missiondescriptions.getReminderUserIds(campaign._id));
    if (!userIds.length) return void (await this.dialog.alert('REMINDER', 'REMINDERNOUSERFOUND', 'check', 'app-color'));
    const answer = await this.utils.showFormDynamic({
      data: { mode: 'notification' },
      options: {
        ...{ title: 'REMINDER', saveText: 'ZUVEXASEND', noTenant: true, height: 'medium' },
        formDefinition: [
          {
            ...{ name: 'mode', title: 'SENDAS', type: FormFieldType.select, required: true, translate: true },
            values: ['email', 'notification', 'allnotification'],
          },
          { name: 'comment', title: 'COMMENT', type: FormFieldType.textarea, required: true },
        ],
      },
    });
    const { mode, comment } = (answer?.data ?? {}) as { mode?: string; comment?: string };
    if (!mode) return;
    const { pushRecipients, mailRecipients } = await firstValueFrom(
      this.missiondescriptions.remind(campaign, mode, comment ?? ''),
    );
    const count = Math.max(pushRecipients, mailRecipients);
    await this.utils.showResultDialog('REMINDER', this.translate.get('REMINDERSENT', { smart_count: count }), true);
  }

  /** Copies have texts of their own, so that nobody changes those of the original. */
  private async copy(
    source: MissionDescription,
    collectionName: string,
    prepare?: (copy: MissionDescription) => void,
  ): Promise<MissionDescription> {
    const { userId, user } = this.session;
    const copy = deepCopy(source) as Partial<MissionDescription> & MissionDescription;
    for (const name of ['_id', 'ownerRef', 'active', 'recurring', 'campaignStats', 'archived', '_ect', '_lmt'] as const)
      delete (copy as Partial<MissionDescription>)[name];
    Object.assign(copy, { creatorRef: userId, creator: user, publishedDate: undefined, nextPublicationDate: undefined });
    copy.editorsRef = [...new Set([...(copy.editorsRef ?? []), ...(source.creatorRef ? [source.creatorRef] : [])])].filter(
      (id) => id !== userId,
    );
    const translations = await this.translationsOf(source);
    const renewed = renewTranslationKeys(copy, translations, source.baseLanguage ?? 'en');
    const titleKey = translationKeyOf(copy.title);
    const prefix = `${this.translate.get('ZUVEXACOPY')}: `;
    const title = renewed.find(({ key }) => key === titleKey) as Record<string, unknown> | undefined;
    if (!prepare && title) {
      for (const language of ['value', ...(source.languages ?? []), source.baseLanguage ?? 'en'])
        if (typeof title[language] === 'string' && !title[language].startsWith(prefix))
          title[language] = prefix + title[language];
    } else if (!title) copy.title = (prepare ? '' : prefix) + this.translate.polyglot(source.title ?? '');
    prepare?.(copy);
    const saved = (await firstValueFrom(this.broker.save(collectionName, copy))) as unknown as MissionDescription;
    try {
      const own = renewed.map((entry) => ({ ...entry, missionDescriptionRef: saved._id }));
      if (own.length) await this.formCreator.saveAllTranslations(own);
    } catch (error) {
      // Without its texts nobody could read it.
      await firstValueFrom(this.broker.delete(collectionName, saved._id));
      throw error;
    }
    return { ...copy, ...saved };
  }

  private async translationsOf(source: MissionDescription): Promise<TranslationEntry[]> {
    const own = await this.formCreator.getAllTranslations('eq', 'missionDescriptionRef', source._id);
    if (own.data.length) return own.data;
    const keys = extractTranslationKeys(source).map(({ key }) => key);
    return keys.length ? (await this.formCreator.getAllTranslations('inq', 'key', keys)).data : [];
  }

  /** Nothing when the user declines, or when it failed, which is told. */
  private async change(
    campaigns: Campaigns | null | undefined,
    verb: string,
    doing: string,
    work: Work,
  ): Promise<Campaigns | null | undefined> {
    if (!campaigns?.length) return null;
    if (!(await this.confirm(verb, campaigns))) return undefined;
    const progress = new EventEmitter<number>();
    const options = { message: `${doing}CAMPAIGN`, position: 'top', duration: 0, showBackdrop: true, closable: false };
    const toast = await this.dialog.createToast({ ...options, progressEvent: progress });
    try {
      await work(
        campaigns.map(({ _id }) => _id),
        progress,
      );
      if (verb === 'PAUSE' || verb === 'RESUME')
        for (const campaign of campaigns)
          this.utils.campaignEdited$.emit(Object.assign(campaign, { archived: verb === 'PAUSE' }) as EntityBase);
      return campaigns;
    } catch (error) {
      await this.utils.showGenericError(error);
      return undefined;
    } finally {
      await toast.dismiss();
    }
  }

  private async confirm(verb: string, campaigns: Campaigns): Promise<boolean> {
    const title = this.translate.polyglot(campaigns[0].title ?? '');
    const key = `${verb}CAMPAIGN${campaigns.length > 1 ? 'S' : ''}CONFIRM`;
    const message = escapeMarkup(this.translate.get(key, { title, count: campaigns.length }));
    return (await this.dialog.confirm({ header: this.translate.get(`${verb}CAMPAIGN`), message })) === true;
  }
}
