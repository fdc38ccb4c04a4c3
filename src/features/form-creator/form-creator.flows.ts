/** Opens the form creator for campaigns, templates and datasets, and shows previews of forms. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { isDeepEqual } from '@helpers/objects';
import { readSubtitles, srtToVtt } from '@helpers/subtitles';
import { translateKey } from '@helpers/texts';
import { CreatorMenuOption } from '@forms/creator/creator-options';
import type { FormPage } from '@forms/engine/form-options';
import type { CustomModel } from '@models/custom-model.model';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { FormDefinition, FormSlide } from '@models/form-definition/definition';
import type { MissionDescription } from '@models/mission-description.model';
import { MissionDescriptionTodo } from '@models/mission-description-todo.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { SharingFlows } from '@shell/dialogs/sharing.flows';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import type { CreatorCloseResult } from './form-creator.page';

type Campaign = MissionDescription;
/**
 * Null when the form for tasks ends without a saved campaign.
 */
type Closed = { data?: CreatorCloseResult } | null;

interface CreatorOpening {
  missionDescription: FormDefinition;
  collectionName?: string;
  prefixTitle?: string;
  options?: CreatorMenuOption[];
  isTranslator?: boolean;
  preventAutonaming?: boolean;
}

const { formula, blocks, logic, scoring, translate, workflow } = CreatorMenuOption;

@Injectable({ providedIn: 'root' })
export class FormCreatorFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly broker = inject(BrokerService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly sharing = inject(SharingFlows);
  private readonly datasets = inject(CustomModelsService);
  private readonly rights = inject(AuthenticationService);

  /**
   * The order of this list is fixed, and each condition only adds or leaves out its own entry. A
   * lesson whose traits have no results, for example, gets formula, blocks and translate. Scoring
   * also needs the role, and workflow the permission, so two users can get different lists for the
   * same campaign.
   */
  getFormCreatorOptions({ type = '' }: Pick<FormDefinition, 'type'>, translatorOnly = false): CreatorMenuOption[] {
    if (translatorOnly) return [translate];
    const { hasResults } = traitsOf({ type });
    return [
      ...[formula, blocks],
      ...(type === 'lesson' ? [] : [logic]),
      ...(hasResults && this.rights.hasRole('score') ? [scoring] : []),
      translate,
      ...(hasResults && this.utils.getPermissions().hasWorkflow ? [workflow] : []),
    ];
  }

  /** Reads the campaign anew: lists have no pages, and others may have changed the rest since. A user who may publish it, but is not its author, can only translate it. */
  async showFormCreator(
    campaign: Campaign,
    translatorOnly = this.sharing.getCampaignUserRole(campaign as EntityBase) === 'publisher',
  ): Promise<Closed> {
    const current = await firstValueFrom(this.broker.getById<Campaign>('missiondescriptions', campaign._id, ['*']));
    // What was just read wins over what the caller had. If the read gives nothing, the caller's
    // campaign is opened as it is; if it fails, the error reaches the caller and nothing opens.
    return this.showFormCreatorPipe({ ...campaign, ...current }, translatorOnly);
  }

  /** Translates a course with all its lessons. With `isTranslator` the user can only change the translations. */
  async showCourseTranslator(planId: string, isTranslator = false): Promise<void> {
    const { CourseTranslatorPageComponent: component } = await import('./translations/course-translator.page');
    const motion = { enterAnimation: 'fadeEnterAnimation', leaveAnimation: 'fadeLeaveAnimation' };
    await this.dialog.modal({ component, data: { planId, isTranslator }, cssClass: 'fullscreen', ...motion });
  }

  showFormCreatorPipe(campaign: Campaign, translatorOnly = false): Promise<Closed> {
    // Tasks are edited in a form of their own, not in the creator. There, a user who may only
    // translate gets a form that is read-only.
    if (campaign.type === 'todo') return this.showFormCreatorTodo(campaign, 'missiondescriptions', translatorOnly);
    // The title key follows from the type: "lesson" gives LESSONCREATOR, and a campaign without a
    // type gives CAMPAIGNCREATOR.
    return this.showFormCreatorModal({
      missionDescription: campaign as FormDefinition,
      prefixTitle: `${campaign.type?.toUpperCase() ?? 'CAMPAIGN'}CREATOR`,
      options: this.getFormCreatorOptions(campaign, translatorOnly),
      isTranslator: translatorOnly,
    });
  }

  showFormCreatorTemplate(template: Campaign): Promise<Closed> {
    if (template.type === 'todo') return this.showFormCreatorTodo(template, 'missiondescriptiontemplates');
    // The changed `active` is set on a copy, so the template of the caller keeps its own value.
    return this.showFormCreatorModal({
      // "Active" says that the template is offered. Nobody fills it in.
      missionDescription: { ...template, active: false } as FormDefinition,
      collectionName: 'missiondescriptiontemplates',
      options: this.getFormCreatorOptions(template),
    });
  }

  /**
   * Every store gets the same tasks. The settings of the campaign say which stores, and what it is called, so the form does not ask for
   * that. Whoever only publishes the campaign can read the tasks.
   */
  async showFormCreatorTodo(campaign: Campaign, collectionName = 'missiondescriptions', readonly = false): Promise<Closed> {
    const slidesTransform = (pages: FormPage[]) =>
      pages.map((page) => ({ ...page, items: page.items.filter(({ name }) => !['title', 'locations'].includes(name)) }));
    // Here `collectionName` is the model class that describes the form. The parameter of the same
    // name is the store that the broker reads and writes.
    const options = { collectionName: MissionDescriptionTodo, title: campaign.title, noTenant: true, slidesTransform, readonly };
    // Used twice: before the form opens and again on saving, to notice changes made in between. It
    // asks only for the two properties that are needed here.
    const read = () => firstValueFrom(this.broker.getById<Campaign>(collectionName, campaign._id, ['todo', 'active']));
    const { todo, active } = (await read()) ?? campaign;
    // "Active" says of a template that it is offered.
    const isOut = collectionName === 'missiondescriptions' && active;
    const saved = await this.formThenSave.open<Campaign | null, Pick<Campaign, 'todo'>>(
      { data: { todo, type: 'todo', active: isOut }, options },
      async (answers) => {
        // Compares the tasks stored now with those read at the start, not with the user's answers.
        // Missing and null tasks count as equal, so a campaign that never had tasks raises no
        // question. The question is only asked if there is a difference, and without consent null
        // is returned before anything is written.
        if (!isDeepEqual((await read())?.todo ?? null, todo ?? null) && !(await this.mayReplace())) return null;
        // Only the id and the tasks are sent, so older values of other settings in `campaign` do
        // not travel along.
        const changes = { _id: campaign._id, todo: answers.todo };
        await firstValueFrom(this.broker.upsert(collectionName, changes));
        return { ...campaign, ...changes };
      },
    );
    if (!saved) return null;
    // Templates are saved through this same method, but only campaigns are announced as edited.
    if (collectionName === 'missiondescriptions') this.utils.campaignEdited$.emit(saved);
    return { data: { missionDescription: saved as FormDefinition } };
  }

  /** Asks before tasks are overwritten that somebody else has changed since the form was opened. */
  private async mayReplace(): Promise<boolean> {
    // Ends the loading state first, because from here on the flow waits for the user.
    this.utils.loading$.emit(false);
    const question = { header: 'CAMPAIGNCHANGED', message: 'CAMPAIGNCHANGEDCONFIRM', cssClass: 'danger' };
    // Any result other than true, such as a dialog closed without an answer, counts as a no.
    return (await this.dialog.confirm(question)) === true;
  }

  /** Reads the dataset anew: others may have changed its fields since the page was opened. */
  async showFormCreatorCustomModel(known: CustomModel, prefixTitle = 'DATASETCREATOR'): Promise<Closed> {
    const reading = firstValueFrom(this.broker.getById<CustomModel>('custommodels', known._id, ['*']));
    // If the read fails, the null adds nothing to the spread and the creator opens with the known
    // dataset. `showFormCreator` has no such fallback.
    const dataset: CustomModel = { ...known, ...(await reading.catch(() => null)) };
    const { fields, slides } = dataset as CustomModel & { fields?: FormSlide['items'] | null; slides?: FormSlide[] };
    // Existing pages win over the flat list of fields. A dataset with three fields and no pages is
    // shown as one page with these three items; with neither, `slides` is passed on unchanged.
    const pages = slides?.length || !fields?.length ? slides : [{ title: translateKey('GENERAL'), items: fields }];
    // The fields are emptied in the copy for the creator, because the pages now carry them.
    // `dataset` itself keeps them for the registration below.
    const closed = await this.showFormCreatorModal({
      missionDescription: { ...dataset, slides: pages, fields: null, type: 'dataset' } as FormDefinition,
      collectionName: 'custommodels',
      prefixTitle,
      options: [formula, blocks, logic, translate],
      preventAutonaming: (dataset as { preventAutonaming?: boolean }).preventAutonaming,
    });
    // Runs after every closing, also without saving: then the spread adds nothing and the dataset
    // as read above is registered. Saved values come last, so they replace the ones read. Callers
    // get the result only once this is done.
    await this.datasets.registerModelForClient({ ...dataset, ...closed?.data?.savedStateFromFormCreator } as CustomModel);
    return closed;
  }

  private async showFormCreatorModal(data: CreatorOpening): Promise<Closed> {
    // Loaded on demand; the import at the top of the file takes only a type from this page.
    const { FormCreatorPageComponent } = await import('./form-creator.page');
    return this.dialog.modal<CreatorCloseResult>({
      component: FormCreatorPageComponent,
      data,
      cssClass: 'fullscreen',
      enterAnimation: 'fadeEnterAnimation',
      leaveAnimation: 'fadeLeaveAnimation',
    });
  }

  /** Shows the form in the picture of a device. */
  async showFormCreatorLivePreview(slides: FormSlide[], campaign: Campaign): Promise<void> {
    const { FormPreviewPageComponent } = await import('./form-preview.page');
    const { type, hasWorkflow, title, lessonType } = campaign as Campaign & { lessonType?: string };
    // The type goes before the workflow: a lesson that also has a workflow is previewed as
    // "form-creator-preview-lesson".
    const special = type === 'kanban' || type === 'lesson' ? type : hasWorkflow ? 'workflow' : undefined;
    await this.dialog.modal({
      component: FormPreviewPageComponent,
      data: {
        slides,
        missionDescriptionTitle: title,
        lessonType,
        selectedCampaign: campaign,
        formType: special ? `form-creator-preview-${special}` : 'form-creator-preview',
      },
      cssClass: 'fullscreen',
      enterAnimation: 'fadeEnterAnimation',
      leaveAnimation: 'fadeLeaveAnimation',
    });
  }

  /** The video player only knows one format of subtitles, so others are converted. */
  async createSubtitleFiles(file: File): Promise<EntityBase> {
    // The ending of the name decides, in upper or lower case, and not the content: "Intro.SRT" is
    // converted and stored as "Intro.vtt". A file with any other ending is uploaded unchanged.
    const isSrt = /\.srt$/i.test(file.name);
    const subtitles = isSrt
      ? new File([srtToVtt(await readSubtitles(file))], file.name.replace(/\.srt$/i, '.vtt'), { type: 'text/vtt' })
      : file;
    const groups = this.broker.getCurrentGroups();
    return firstValueFrom(this.broker.createFile('form-creator', subtitles, groups, { hideMobile: true }));
  }
}
