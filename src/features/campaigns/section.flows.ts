/** Forms for the settings of a campaign, one for each part. Only fields that the form shows are saved, since others may change the rest. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { updateCampaignKanban } from '@core/services/missions/creation/default-form';
import { MissionsService } from '@core/services/missions/missions.service';
import { StoredTexts } from '@core/services/stored-texts';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import type { RecurrenceValue } from '@helpers/recurrence';
import type { FormPage, FormQuestion } from '@forms/engine/form-options';
import { formState } from '@forms/rules/form-state';
import { translateStoredText } from '@helpers/text';
import { ModelRegistry } from '@models';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import { MissionDescriptionAudience } from '@models/mission-description-audience.model';
import { MissionDescriptionAudienceMultiple } from '@models/mission-description-audience-multiple.model';
import { MissionDescriptionCreate } from '@models/mission-description-create.model';
import { MissionDescriptionPeople } from '@models/mission-description-people.model';
import { MissionDescriptionReport } from '@models/mission-description-report.model';
import { MissionDescriptionSchedule } from '@models/mission-description-schedule.model';
import type { ModelClass } from '@models/model-metadata';
import { FormThenSave, PartlySaved } from '@shell/dialogs/form-then-save';
import type { FormDynamicDialogOptions } from '@shell/dialogs/form-dialog-options';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

/**
 * Forms may have fields that the model does not know, so other names are allowed, with values of
 * unknown type.
 */
type Answers = Partial<MissionDescription> & Record<string, unknown>;
type Campaign = MissionDescription;
type Adapt = (field: FormQuestion) => FormQuestion;
type Transform = (pages: FormPage[]) => FormPage[];

/** These are printed unless the author switches them off. */
const PRINTED = ['pdfShowMissionInformation', 'pdfShowMissionScoring', 'pdfShowMissionFieldInstructions', 'pdfShowMissionAudit'];
const FULL = { modalCssClass: 'fullscreen' };
const WIDTH = 552;

/**
 * Most forms here go through edit, which works out the visible fields, opens the form, looks for
 * changes by others and saves through store. Changing several campaigns and making a new one use
 * FormThenSave directly, and previews save nothing.
 */
@Injectable({ providedIn: 'root' })
export class SectionFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly broker = inject(BrokerService);
  private readonly missions = inject(MissionsService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly texts = inject(StoredTexts);

  async showCampaignSettings(campaign: Campaign): Promise<Campaign | null> {
    // The texts are opened for the form and closed again before saving: shown goes into the form
    // in place of the campaign's own values, and close gets the answers.
    const { shown, close } = await this.texts.open(campaign, ['title', 'text', 'successtext']);
    const options = { collectionName: MissionDescriptionCreate, title: 'CAMPAIGNSETTINGS', width: WIDTH };
    return this.edit(campaign, { data: shown, options }, async (answers) => {
      // close works on the object it is given, as its result is not used. The copy keeps the
      // answers of the form unchanged, for instance when saving fails and the form stays open.
      const stored = { ...answers };
      await close(stored);
      return stored;
    });
  }

  showCampaignEdit = (campaign: Campaign) => this.showCampaignSettings(campaign);

  showCampaignAudience(campaign: Campaign): Promise<Campaign | null> {
    const options = { collectionName: MissionDescriptionAudience, title: 'CAMPAIGNEDITORAUDIENCE', showWizard: true };
    return this.edit(campaign, { ...FULL, options }, forEverybody);
  }

  /** Who does the missions, who judges them, and what is paid. */
  showCampaignPeople(campaign: Campaign): Promise<Campaign | null> {
    const options = { collectionName: MissionDescriptionPeople, title: 'CAMPAIGNEDITORPEOPLE', width: WIDTH };
    return this.edit(campaign, { options }, forEverybody);
  }

  /** Changes the stores of several campaigns, one after the other. Those that are refused stay in the form. */
  showCampaignsAudience(campaigns: Campaign[]): Promise<Campaign[] | null> {
    const options = { collectionName: MissionDescriptionAudienceMultiple, title: 'CAMPAIGNEDITORAUDIENCE', showWizard: true };
    // Lives outside the callback, so it survives a failed attempt. If the third of 5 campaigns is
    // refused, 2 are in this list, and the next attempt starts with the third. Those already saved
    // keep the answers of the earlier attempt.
    const saved: Campaign[] = [];
    const form = { ...FULL, data: { type: 'mission' }, options: { noTenant: true, ...options } };
    // The type was put into the data for the form alone. It is taken out here so that it is not
    // written to the campaigns.
    return this.formThenSave.open<Campaign[], Answers>(form, async ({ type: _, ...answers }) => {
      const progressEvent = new EventEmitter<number>();
      const look = { position: 'top', duration: 0, showBackdrop: true, closable: false };
      const toast = await this.dialog.createToast({ message: 'UPDATING', progressEvent, ...look });
      try {
        for (const campaign of campaigns.slice(saved.length)) {
          // Awaited one by one, which keeps saved equal to the beginning of campaigns; the slice
          // above relies on that.
          saved.push(await this.store(campaign, answers));
          // After 2 of 5 campaigns the bar gets 40.
          progressEvent.emit((100 * saved.length) / campaigns.length);
        }
        return saved;
      } catch (error) {
        // Hands the answers back together with the cause, so the user can try again without
        // filling in the form anew.
        throw new PartlySaved(answers, error);
      } finally {
        await toast.dismiss();
      }
    });
  }

  showCampaignReport(campaign: Campaign): Promise<Campaign | null> {
    // Only a stored false switches a part off: undefined and null are shown as true, so a campaign
    // that never had this form starts with all four switched on.
    const shown = Object.fromEntries(PRINTED.map((name) => [name, (campaign as Answers)[name] !== false]));
    const options = { collectionName: MissionDescriptionReport, title: 'CAMPAIGNEDITORREPORT' };
    return this.edit(campaign, { ...FULL, data: shown, options });
  }

  async showCampaignSchedule(campaign: Campaign): Promise<Campaign | null> {
    const { shown, close } = await this.texts.open(campaign, ['notifyBody']);
    const isTodo = campaign.type === 'todo';
    const data = {
      ...shown,
      ...(campaign.duedate ? { hasDuedate: true } : {}),
      ...(isTodo && { recurrenceType: campaign.recurrenceType ?? 'oneoff' }),
      recurrence: withStart(campaign),
    };
    // Passed on in the options, so that the dialog and the visibility worked out in edit are based
    // on the same choices.
    const slidesTransform = (pages: FormPage[]) =>
      pages.map((page) => ({ ...page, items: page.items.map(this.scheduleFor(campaign)) }));
    const options = {
      collectionName: MissionDescriptionSchedule,
      title: 'CAMPAIGNEDITORSCHEDULE',
      slidesTransform,
      width: WIDTH,
    };
    return this.edit(campaign, { data, options }, async (given) => {
      const answers = { ...given };
      await close(answers);
      // For a poll, 'permanent' gives allowMultiple and autoRenew, 'recurring' gives allowMultiple
      // alone, and 'oneoff' gives neither. Other types keep their answers as they are.
      const { recurrenceType } = answers;
      // Only a poll that takes place again can be answered more than once.
      return campaign.type === 'poll'
        ? { ...answers, allowMultiple: recurrenceType !== 'oneoff', autoRenew: recurrenceType === 'permanent' }
        : answers;
    });
  }

  /** Makes a campaign with one page, or a board. */
  showCampaignTypeCreate(type: string): Promise<Campaign | null> {
    if (type === 'kanban') return this.utils.showBoardCreate();
    const { userId, user } = this.session;
    const options = { collectionName: MissionDescriptionCreate, title: 'CAMPAIGN', noTenant: true };
    // Used twice: as the first value in the form, and again when the user has emptied the field,
    // so that the campaign does not end up without groups.
    const group = this.session.getCreationGroups();
    return this.formThenSave.open<Campaign, Answers>(
      { data: { type, language: 'all', group }, options },
      async (answers, _, newId) => {
        // The answers are spread first, so the id, type, owner and recurrence set below win over
        // fields of the same name.
        const campaign: Answers & { _id: string } = {
          ...answers,
          _id: newId(),
          type,
          group: answers.group?.length ? answers.group : group,
          ownerRef: userId ?? undefined,
          recurrenceType: 'oneoff',
          // Opinions are neither right nor wrong, unless whoever asks for them says so.
          ...(type === 'poll' && { skipValidation: true }),
        };
        // Must run before the upsert: it changes the campaign in place, and its result is not
        // used.
        updateCampaignKanban(campaign, type, user);
        return await firstValueFrom(this.broker.upsert('missiondescriptions', campaign, undefined, false, true));
      },
    );
  }

  /** Shows the form as people will see it. Nothing that is filled in is sent. */
  async showCampaignPreview({ title = '', slides }: Pick<Campaign, 'title' | 'slides'>): Promise<void> {
    await this.utils.showFormDynamic({
      data: {},
      modalCssClass: 'fullscreen',
      options: {
        title: translateStoredText(title),
        slides,
        suffix: '.value',
        formType: 'mission',
        hideSaveButton: true,
        disableCloseAlert: true,
        noTenant: true,
      },
    });
  }

  async showMissionPreview(mission: Mission): Promise<void> {
    const { title, description } = await firstValueFrom(this.missions.getWithSlides(mission));
    // A mission without a description gives undefined slides.
    await this.showCampaignPreview({ title, slides: description?.slides });
  }

  private scheduleFor({ type, hasWorkflow }: Campaign & { hasWorkflow?: boolean }): Adapt {
    const isAdmin = this.authentication.isAdmin();
    return (field) => {
      // The choices are removed by position, which is only right for the full list of three. Other
      // fields, and a list of another length, are returned untouched.
      if (field.name !== 'recurrenceType' || field.values?.length !== 3) return field;
      // Only administrators make recurring polls, and a process is never permanent.
      const left = [...(type === 'poll' && !isAdmin ? [1] : []), ...(hasWorkflow ? [2] : [])];
      // For a poll and a user who is no administrator, position 1 goes and 0 and 2 stay. With a
      // workflow, position 2 goes. If both apply, only the first choice is left. The field is
      // copied, so the shared model keeps all three.
      return { ...field, values: field.values.filter((_, at) => !left.includes(at)) };
    };
  }

  /** Opens the form for a part and saves it. Fields that were hidden from the start are not changed. */
  private async edit(
    campaign: Campaign,
    form: FormDynamicDialogOptions & { options: { collectionName: ModelClass; slidesTransform?: Transform } },
    prepare: (answers: Answers) => Answers | Promise<Answers> = (answers) => answers,
  ): Promise<Campaign | null> {
    const { collectionName, slidesTransform = (pages: FormPage[]) => pages } = form.options;
    // Fields of the type information are left out, so they are neither compared with the stored
    // campaign nor cleared.
    const items = (ModelRegistry.getModel(collectionName)?.formFields ?? []).filter(
      ({ type }) => type !== FormFieldType.information,
    );
    const slides = slidesTransform([{ items }]);
    const names = [...new Set(slides.flatMap((page) => page.items.map(({ name }) => name)))];
    // The type and the state are added even if the form has no such field, because rules for
    // visibility may depend on them. They are taken out again before saving.
    const known = Object.fromEntries(['type', 'active', ...names].map((name) => [name, (campaign as Answers)[name]]));
    // Values prepared by the caller win over those of the campaign, for instance texts that were
    // opened for the form.
    const data = { ...known, ...form.data };
    const { fields } = formState({ slides }, data, this.session);
    // The names that are visible with the data at the opening. Only these may be cleared later; a
    // field that was hidden from the start is not in the answers for a reason the user never saw.
    const shown = slides.flatMap((page) => page.items.flatMap((field) => (fields.get(field.name)?.visible ? field.name : [])));
    const asked = { ...form, data, options: { noTenant: true, ...form.options } };
    return this.formThenSave.open<Campaign | null, Answers>(asked, async (answers) => {
      // Asked before prepare, which may itself save texts. After a refusal nothing has been
      // written.
      if (!(await this.mayReplace(campaign, names))) return null;
      const { type: _, active: __, ...changed } = await prepare(answers);
      // Fields that the form has hidden or emptied are cleared.
      const gone = shown.filter((name) => ((campaign as Answers)[name] ?? null) !== null);
      // The nulls come first, so given answers replace them. If price 5 and group ['a'] were shown
      // and the answers hold just group ['b'], the changes are price null and group ['b'].
      return this.store(campaign, { ...Object.fromEntries(gone.map((name) => [name, null])), ...changed });
    });
  }

  /** Asks before changes are overwritten that somebody else has made since the form was opened. */
  private async mayReplace(campaign: Campaign, names: readonly string[]): Promise<boolean> {
    // Reads the campaign afresh, limited to the fields of this form, so a change by others in
    // another part does not lead to a question.
    const stored = await firstValueFrom(this.broker.getById<Campaign>('missiondescriptions', campaign._id, [...names]));
    // The number of stores changes by itself, and does not count as a change.
    const withoutCount = (name: string, value: unknown) => (name === 'total' ? undefined : value);
    // Compares the values as text in the order of names, with undefined equal to null. The
    // replacer is called at each depth, so a storesQuery with total 12 equals one with total 15 if
    // the rest agrees. A Date equals its ISO string, as both are written alike.
    const partOf = (record: Campaign) =>
      JSON.stringify(
        names.map((name) => (record as Answers)[name] ?? null),
        withoutCount,
      );
    if (stored && partOf(stored) === partOf(campaign)) return true;
    // The loading sign is taken away first, since the user now has to answer a dialog.
    this.utils.loading$.emit(false);
    if (!stored) await this.dialog.alert('ERROR', 'CAMPAIGNISGONE', 'rejected', 'danger');
    return (
      !!stored &&
      (await this.dialog.confirm({ header: 'CAMPAIGNCHANGED', message: 'CAMPAIGNCHANGEDCONFIRM', cssClass: 'danger' })) === true
    );
  }

  private async store(campaign: Campaign, changes: Answers): Promise<Campaign> {
    // The _id stands last, so an answer of that name cannot direct the patch to another campaign.
    const stored = await firstValueFrom(this.broker.patch('missiondescriptions', { ...changes, _id: campaign._id }));
    // A new object is made and the given campaign stays unchanged. Values in the reply of the
    // server win over the changes that were sent.
    const saved = { ...campaign, ...changes, ...(stored as object) } as Campaign;
    // If 40 stores are chosen for a campaign that is not active, storesCount becomes 40. An active
    // campaign keeps its count.
    const total = saved.storesQuery?.total;
    // Lists show the chosen stores until the campaign is published, and then those that have got a mission.
    if (!saved.active && total !== undefined) saved.campaignStats = { ...saved.campaignStats, storesCount: total };
    this.utils.campaignEdited$.emit(saved as EntityBase);
    return saved;
  }
}

/** No role means everybody. */
const forEverybody = (answers: Answers): Answers => ({ ...answers, roles: answers.roles?.length ? answers.roles : null });

/** Older schedules have no start date: they began with their campaign. */
function withStart({ recurrence, validFrom, _ect }: Campaign & { recurrence?: RecurrenceValue | null }) {
  // Without options there is no rule that would need a start, so the value goes back as it is,
  // null and undefined included.
  if (!recurrence?.options) return recurrence;
  const { schedule, ...value } = recurrence;
  // A start with a date is kept. Otherwise validFrom is taken, and if that is missing too, _ect.
  const start = schedule?.start?.date ? schedule.start : { date: validFrom ?? _ect };
  // The end mode is just a default, which a stored schedule replaces, while start is spread last
  // and wins. A recurrence without any schedule gets both from here.
  return { ...value, schedule: { end: { mode: 'DYNAMIC' }, ...schedule, start } };
}
