/** Copies, archives, pauses and resumes campaigns, saves them as templates, and reminds people of them. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import type { ProgressEmitter } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { FormCreatorService } from '@core/services/form-creator.service';
import { MissionDescriptionsService } from '@core/services/missions/missiondescriptions.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { formatDate } from '@helpers/dates';
import { FormFieldType } from '@helpers/field-types';
import { newObjectId } from '@helpers/ids';
import { escapeMarkup } from '@helpers/markup';
import { deepCopy } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { traitsOf } from '@models/form-definition/campaign-types';
import { extractTranslationKeys } from '@models/form-definition/texts';
import { type TranslationEntry, beginAnew, markAsCopy, renewTranslationKeys } from '@models/form-definition/translations';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { FormDynamicDialogOptions } from '@shell/dialogs/form-dialog-options';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { nextTimeOf } from './campaign-sections';

type Campaigns = MissionDescription[];
/**
 * The least that `change` and `confirm` need of a record, so that campaigns and missions can share
 * them.
 */
type Named = { _id: string; title?: string; location?: { title?: string } };
/**
 * The actual change on the server. It gets the ids alone and reports how far it is through the
 * emitter that feeds the toast.
 */
type Work = (ids: string[], progress: ProgressEmitter) => Promise<unknown>;

/** A template has no people and no dates. */
// prettier-ignore
const NOT_IN_TEMPLATE = [
  'archived', 'campaignStats', 'editorsRef', 'publishersRef', 'viewersRef', 'duedate', 'validFrom', 'validUntil', 'scheduled',
  'notifyScheduledDate',
  // Fields for the place of a lesson in its course
  'plansRef', 'section', 'sectionUid', 'order', 'orderInSection',
] as const;
/**
 * The collection that archived campaigns are brought back from. Archiving names the normal
 * collection instead.
 */
const ARCHIVE = 'missiondescription_archive';
/**
 * Used to build the keys of texts, so a new kind needs its own texts for each verb: PAUSE and
 * MISSION give PAUSEMISSION, PAUSINGMISSION and PAUSEMISSIONCONFIRM.
 */
type Kind = 'CAMPAIGN' | 'MISSION' | 'BOARD';
/** Boards have texts of their own: they are archived with their cards. */
const kindOf = (campaigns?: Campaigns | null): Kind => (campaigns?.every(({ type }) => type === 'kanban') ? 'BOARD' : 'CAMPAIGN');
/**
 * Its keys are the verbs that `change` accepts, its values the start of the message shown while
 * the work runs.
 */
const DOING = { ARCHIVE: 'ARCHIVING', UNARCHIVE: 'UNARCHIVING', PAUSE: 'PAUSING', RESUME: 'RESUMING' };

/**
 * Takes the dates of the tasks out of the copy of a to-do campaign, and with `ofList` that of their list: they are long past. In a campaign
 * that comes again they say how long each round takes.
 */
function forgetDates(copy: MissionDescription, ofList = false): void {
  // Deletes in place, so it must be given a copy and never the original campaign.
  const { todo, recurrenceType } = copy;
  // Anything that is not a to-do campaign, or that comes again, keeps its dates.
  if (!todo || recurrenceType === 'recurring') return;
  for (const task of (todo['values'] ?? []) as { duedate?: unknown }[]) delete task.duedate;
  // saveCopy calls this without `ofList` for each copy, so a plain clone loses only the dates of
  // its tasks. Templates, and campaigns made from them, call it again to lose the dates of the
  // list as well.
  if (!ofList) return;
  for (const name of ['duedate', 'reminderdate']) delete todo[name];
  delete copy.duedate;
}

/**
 * Two private paths carry most of the work. Copies run through `copy` and `saveCopy`, where a
 * callback adapts the copy to its use before it is saved. Archiving, pausing and their opposites
 * run through `change`, which asks, shows progress and reports errors. The service keeps no
 * records: what it changes are the objects it is given.
 */
@Injectable({ providedIn: 'root' })
export class CampaignFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly formCreator = inject(FormCreatorService);
  private readonly missiondescriptions = inject(MissionDescriptionsService);
  private readonly formThenSave = inject(FormThenSave);

  /**
   * This and the following are arrow functions in fields, so they keep their `this` when passed on
   * as plain functions. Each gives the records when done, null when there were none, and undefined
   * when the user declined or the change failed.
   */
  archiveCampaign = (campaigns?: Campaigns | null) =>
    this.change(campaigns, kindOf(campaigns), 'ARCHIVE', (ids, progress) =>
      this.broker.archiveMany('missiondescriptions', ids, progress),
    );
  /**
   * Before it asks, the question also mentions recurring campaigns that will go out again, see
   * goingOn.
   */
  unarchiveCampaign = (campaigns?: Campaigns | null) =>
    this.change(campaigns, kindOf(campaigns), 'UNARCHIVE', (ids, progress) => this.broker.unarchiveMany(ARCHIVE, ids, progress));
  /**
   * `pause` and `resume` are handed over without their object and called as plain functions, so
   * they must work without a `this` from the call.
   */
  pauseCampaign = (campaigns?: Campaigns | null) => this.switch(campaigns, 'PAUSE', this.missiondescriptions.pause);
  resumeCampaign = (campaigns?: Campaigns | null) => this.switch(campaigns, 'RESUME', this.missiondescriptions.resume);

  /**
   * Missions go straight to `change`: unlike pausing a campaign, this announces nothing on
   * campaignEdited$.
   */
  archiveMission = (missions?: Mission[] | null) =>
    this.change(missions, 'MISSION', 'ARCHIVE', (ids, progress) => this.broker.archiveMany('missions', ids, progress));
  unarchiveMission = (missions?: Mission[] | null) =>
    this.change(missions, 'MISSION', 'UNARCHIVE', (ids, progress) =>
      this.broker.unarchiveMany('missions_archive', ids, progress),
    );
  pauseMission = (missions?: Mission[] | null) =>
    this.change(missions, 'MISSION', 'PAUSE', this.missiondescriptions.pauseMissions);
  resumeMission = (missions?: Mission[] | null) =>
    this.change(missions, 'MISSION', 'RESUME', this.missiondescriptions.resumeMissions);

  /** For lists whose rows came without figures. Each campaign is asked for only once. */
  async updateCampaignsStats(campaigns: Campaigns, grid?: { refreshCells(): unknown } | null): Promise<void> {
    const asked = campaigns.filter(({ campaignStats }) => !campaignStats);
    if (!asked.length) return;
    // The empty object marks a campaign as asked for. A second call that comes before the answer
    // finds it and skips the campaign.
    for (const campaign of asked) campaign.campaignStats = {};
    try {
      const found = await firstValueFrom(this.missiondescriptions.getStats(asked.map(({ _id }) => _id)));
      const byId = new Map(found.map(({ _id, campaignStats }) => [_id, campaignStats]));
      // A campaign missing from the answer keeps its empty object, so it is not asked for again.
      for (const campaign of asked) campaign.campaignStats = byId.get(campaign._id) ?? campaign.campaignStats;
      // The figures were written into the existing row objects, so the grid is told to draw its
      // cells again.
      grid?.refreshCells();
    } catch (error) {
      // Takes the marks away after a failure, so that the next call asks for these campaigns
      // again.
      for (const campaign of asked) delete campaign.campaignStats;
      throw error;
    }
  }

  async cloneCampaigns(campaigns: Campaigns): Promise<Campaigns | null> {
    // Null means that nothing was copied, either because the list was empty or because the user
    // declined.
    if (!campaigns.length || !(await this.confirm('CLONE', campaigns))) return null;
    const withEditors =
      ({ editorsRef = [], creatorRef }: MissionDescription) =>
      (copy: MissionDescription) => {
        // The creator of the original becomes an editor of the clone, and the user is left out,
        // being its creator now. With editors a and b, creator c and user b, the clone gets a and
        // c.
        const editors = new Set([...editorsRef, ...(creatorRef ? [creatorRef] : [])]);
        copy.editorsRef = [...editors].filter((id) => id !== this.session.userId);
      };
    // The copies are made side by side. If one fails, the whole call fails, though others may
    // already be saved. The name mark has to be asked for with `true`, because a copy with a
    // callback goes without it by default.
    return Promise.all(campaigns.map((campaign) => this.copy(campaign, 'missiondescriptions', withEditors(campaign), true)));
  }

  saveCampaignAsTemplate(campaign: MissionDescription): Promise<MissionDescription> {
    // Runs after saveCopy has set its defaults, so the empty `editorsRef` set there is removed
    // again along with the rest.
    return this.copy(campaign, 'missiondescriptiontemplates', (template) => {
      for (const name of NOT_IN_TEMPLATE) delete (template as unknown as Record<string, unknown>)[name];
      forgetDates(template, true);
      const { userId } = this.session;
      // Its groups would read it, too. Templates of lessons are shared.
      if (template.type !== 'lesson') delete template.group;
      // Only the user can read the template and no group can write to it.
      const _acl = { groups: { r: [userId], w: [] }, creator: userId };
      Object.assign(template, { _acl, active: true, recurring: false });
    });
  }

  /** With texts of its own: what is rewritten in the copy leaves the template as it is. */
  duplicateTemplate(template: MissionDescription): Promise<MissionDescription> {
    // Runs after beginAnew, so the copy ends up with the state of its template whatever was set
    // before.
    const keepState = (copy: MissionDescription): void => void Object.assign(copy, { active: template.active });
    return this.copy(template, 'missiondescriptiontemplates', keepState, true);
  }

  /** Makes a campaign with the form of a template. */
  createFromTemplate(template: MissionDescription): Promise<MissionDescription> {
    // The access rights of the template are dropped, as they were made for its owner and not for a
    // campaign.
    return this.copy(template, 'missiondescriptions', (campaign) => {
      delete campaign._acl;
      forgetDates(campaign, true);
      // A campaign without stores, such as a poll, is for its groups, so it keeps those of the template. All others get the
      // user's groups.
      if (traitsOf(campaign).hasStores || !campaign.group?.length) campaign.group = this.session.getCreationGroups();
    });
  }

  /** Copies the pages of a campaign into a template, with texts of their own. Nothing when the user chooses no campaign. */
  async copyTemplateSlides(template: MissionDescription): Promise<MissionDescription | undefined> {
    const { type, lessonType } = template as MissionDescription & { lessonType?: string };
    // Without a value there is no filter at all, so a template that has no lesson type accepts
    // campaigns with any.
    const is = (field: string, value?: string) => (value ? [{ field, operator: { _id: 'eq' }, value }] : []);
    const answer = await this.utils.showEntityGrid({
      collectionName: 'missiondescriptions',
      title: this.translate.get(type?.toUpperCase() ?? 'CAMPAIGNS'),
      readonly: true,
      multiple: false,
      keepSelection: true,
      required: true,
      displayType: 'card-grid',
      fields: ['_id', 'title', 'slides', 'languages', 'baseLanguage'],
      filters: [[...is('type', type), ...is('lessonType', lessonType)]],
      advancedFiltersFields: ['aislesTags', 'type', 'lessonType'].map((name) => ({ name, filterable: false })),
    });
    // The answer may hold one record or an array of them, and flat() makes both a list. A closed
    // dialog gives undefined.
    const chosen = [answer?.data].flat()[0] as MissionDescription | undefined;
    // A campaign without pages ends here too, before anything is written, so the template keeps
    // the pages it has.
    if (!chosen?.slides?.length) return undefined;
    // The keys are renewed in this deep copy. The chosen campaign, which the grid may still show,
    // keeps the keys that its own texts are stored under.
    const { slides, languages, baseLanguage } = deepCopy(chosen);
    const texts = renewTranslationKeys({ slides }, await this.translationsOf(chosen), baseLanguage ?? 'en');
    const own = texts.map((entry) => ({ ...entry, missionDescriptionRef: template._id }));
    // The texts are saved before the pages that refer to them. If this fails, the template has not
    // been touched yet.
    if (own.length) await this.formCreator.saveAllTranslations(own);
    const changes = { slides, languages, baseLanguage };
    await firstValueFrom(this.broker.upsert('missiondescriptiontemplates', { _id: template._id, ...changes }));
    // A new object: the template passed in is not changed, so the caller has to use the result.
    return { ...template, ...changes };
  }

  /** Reminds people who still have something to do. */
  async remindCampaign(campaign: MissionDescription): Promise<void> {
    // The people are looked up first, since without any there is no point in a form. The same list
    // later feeds the button that shows who will be reminded.
    const userIds = await firstValueFrom(this.missiondescriptions.getReminderUserIds(campaign._id));
    if (!userIds.length) return void (await this.dialog.alert('REMINDER', 'REMINDERNOUSERFOUND', 'check', 'app-color'));
    const earlier = await firstValueFrom(this.missiondescriptions.getReminders(campaign._id));
    // The lines are joined as markup below, so the name of the sender is escaped to be shown as
    // text.
    const lines = earlier.map(({ date, sender }) => `${formatDate(date, 'L LT')} - ${escapeMarkup(sender)}`);
    const heading = `<b>${this.translate.get('LASTNOTIFICATIONSENT')}</b>`;
    const form: FormDynamicDialogOptions = {
      data: { mode: 'allnotification' },
      options: {
        title: 'REMINDER',
        saveText: 'ZUVEXASEND',
        noTenant: true,
        height: 'medium',
        formDefinition: [
          {
            name: 'mode',
            title: 'SENDAS',
            type: FormFieldType.select,
            required: true,
            translate: true,
            values: ['email', 'notification', 'allnotification'],
          },
          { name: 'comment', title: 'COMMENT', type: FormFieldType.textarea },
          ...(lines.length
            ? [{ name: 'earlier', type: FormFieldType.information, value: [heading, ...lines].join('<br/>') }]
            : []),
        ],
        footerButtons: [
          {
            text: () => this.translate.get('USERSPREVIEWCOUNT', { smart_count: userIds.length }),
            icon: () => 'eye',
            fill: () => 'outline',
            isDisabled: () => false,
            handler: () => this.utils.showUsersReadonly({ userIds }),
          },
        ],
      },
    };
    // Sending is the save step of the form.
    const sent = await this.formThenSave.open(form, ({ mode, comment }: { mode: string; comment?: string }, _, newId) =>
      this.missiondescriptions.remind(campaign, newId(), mode, comment),
    );
    // No result means that nothing was sent, so no success is reported.
    if (!sent) return;
    // With both channels one person can be counted in each, so the numbers are not added: 10 by
    // notification and 7 by mail are reported as 10.
    const count = Math.max(sent.pushRecipients, sent.mailRecipients);
    await this.utils.showResultDialog('REMINDER', this.translate.get('REMINDERSENT', { smart_count: count }), true);
  }

  /** Makes a copy with texts of its own, so that changes in it do not change the original. */
  private async copy(
    source: MissionDescription,
    collectionName: string,
    prepare?: (copy: MissionDescription) => void,
    isNamedCopy = !prepare,
  ): Promise<MissionDescription> {
    // `isNamedCopy` defaults to true only without a callback. Callers that adapt the copy and
    // still want it marked must say so.
    return this.utils.whileLoading(() => this.saveCopy(source, collectionName, isNamedCopy, prepare));
  }

  private async saveCopy(
    source: MissionDescription,
    collectionName: string,
    isNamedCopy: boolean,
    prepare?: (copy: MissionDescription) => void,
  ): Promise<MissionDescription> {
    const { userId, user } = this.session;
    // Everything below writes into this object, at any depth, so the source must be copied in full
    // first.
    const copy = deepCopy(source) as Partial<MissionDescription> & MissionDescription;
    beginAnew(copy);
    forgetDates(copy);
    Object.assign(copy, { creatorRef: userId, creator: user, editorsRef: [] });
    // Conditions for lookups on the server are stored as text.
    for (const field of (copy.slides ?? []).flatMap(({ items }) => items) as { computationWhere?: unknown }[])
      if (field.computationWhere && typeof field.computationWhere !== 'string')
        field.computationWhere = JSON.stringify(field.computationWhere);
    // Read from the source, because the copy is about to get new keys under which nothing is
    // stored yet.
    const translations = await this.translationsOf(source);
    const renewed = renewTranslationKeys(copy, translations, source.baseLanguage ?? 'en');
    // Goes before the title, or is empty for a copy that should not be recognizable as one.
    const mark = isNamedCopy ? `${this.translate.get('ZUVEXACOPY')}: ` : '';
    markAsCopy(copy, renewed, mark);
    // Comes after all defaults, so the callback has the last word on any field except the id,
    // which is set next.
    prepare?.(copy);
    // The id is made here and not by the server, because the texts must point to it and the
    // clean-up below must find the record even when no answer came back.
    const _id = (copy._id = newObjectId());
    try {
      const saved = await firstValueFrom(this.broker.upsert(collectionName, copy, undefined, false, true));
      const own = renewed.map((entry) => ({ ...entry, missionDescriptionRef: _id }));
      if (own.length) await this.formCreator.saveAllTranslations(own);
      // Fields that the server returned win over those of the copy.
      return { ...copy, ...saved };
    } catch (error) {
      // Without its texts the copy would be unreadable, so it is deleted, also when only an answer was lost.
      await firstValueFrom(this.broker.delete(collectionName, _id)).catch(() => undefined);
      // A failed deletion is swallowed above, so the caller learns of the error that started it.
      throw error;
    }
  }

  private async translationsOf(source: MissionDescription): Promise<TranslationEntry[]> {
    // Texts are normally found by the record they belong to. If none point to this one, they are
    // searched by the keys used in it, as when it shares the texts of another. Without keys no
    // second request is made.
    const own = await this.formCreator.getAllTranslations('eq', 'missionDescriptionRef', source._id);
    if (own.data.length) return own.data;
    const keys = extractTranslationKeys(source).map(({ key }) => key);
    return keys.length ? (await this.formCreator.getAllTranslations('inq', 'key', keys)).data : [];
  }

  /**
   * Tells the rest of the app about each campaign that was changed. A paused campaign is one with
   * `archived` set, so PAUSE writes true and RESUME false into the given records. When nothing was
   * changed the loop has nothing to do.
   */
  private async switch(campaigns: Campaigns | null | undefined, verb: 'PAUSE' | 'RESUME', work: Work) {
    const changed = await this.change(campaigns, 'CAMPAIGN', verb, work);
    for (const campaign of changed ?? [])
      this.utils.campaignEdited$.emit(Object.assign(campaign, { archived: verb === 'PAUSE' }));
    return changed;
  }

  /** Asks the user, then changes the records. Nothing when he declines, or when the change fails and he has been told. */
  private async change<Item extends Named>(
    records: Item[] | null | undefined,
    kind: Kind,
    verb: keyof typeof DOING,
    work: Work,
  ): Promise<Item[] | null | undefined> {
    // Null here and undefined below are both falsy, so callers that only want to know whether
    // something changed can test the result.
    if (!records?.length) return null;
    if (!(await this.confirm(verb, records, kind))) return undefined;
    const progress = new EventEmitter<number>();
    // With no duration and no way to close it, the toast stays until it is dismissed here, which
    // is why both the success and the failure path do so.
    const options = { message: DOING[verb] + kind, position: 'top', duration: 0, showBackdrop: true, closable: false };
    const toast = await this.dialog.createToast({ ...options, progressEvent: progress });
    try {
      await work(
        records.map(({ _id }) => _id),
        progress,
      );
    } catch (error) {
      // The toast goes first, so that it does not claim the work is still running beside the
      // error.
      await toast.dismiss();
      await this.utils.showGenericError(error);
      return undefined;
    }
    await toast.dismiss();
    return records;
  }

  /** Says when campaigns that come again go out next: somebody may only want to read their results. */
  private goingOn(campaigns: Partial<MissionDescription>[]): string[] {
    // Campaigns without a next time drop out, and the rest are sorted with the earliest first. Of
    // three campaigns, two going out on the 10th and the 3rd give a count of 2 and the date of the
    // 3rd.
    const dates = campaigns.flatMap((campaign) => nextTimeOf(campaign) ?? []).sort((a, b) => +a - +b);
    return dates.length
      ? [this.translate.get('CAMPAIGNGOESON', { smart_count: dates.length, date: formatDate(dates[0], 'L') })]
      : [];
  }

  /**
   * Takes its title from the first record, so the list must not be empty; the callers check that.
   */
  private async confirm(verb: string, records: Named[], kind = 'CAMPAIGN'): Promise<boolean> {
    // All missions of a campaign have its title, so the question also names the store.
    const [{ title: name, location }] = records;
    const title = [name, location?.title].flatMap((text) => (text ? translateStoredText(text) : [])).join(', ');
    // Three missions to archive give ARCHIVEMISSIONSCONFIRM, a single one ARCHIVEMISSIONCONFIRM.
    // The header uses the singular key in both cases.
    const key = `${verb}${kind}${records.length > 1 ? 'S' : ''}CONFIRM`;
    const message = [
      this.translate.get(key, { title, count: records.length }),
      ...(verb === 'UNARCHIVE' ? this.goingOn(records) : []),
    ];
    // Anything but a plain true, such as a dialog closed without an answer, counts as declined.
    return (await this.dialog.confirm({ header: this.translate.get(verb + kind), message })) === true;
  }
}
