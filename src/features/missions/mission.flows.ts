/** Opens the right page for each mission, and lets managers correct, approve and reject finished ones. */
import { Injectable, type Type, inject } from '@angular/core';
import type { GetAllOptions } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { isCreatedOffline } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService, type Decision, type Verdict } from '@core/services/missions/missions.service';
import { NetworkService } from '@core/services/network.service';
import { UsersService } from '@core/services/users.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { runtime } from '@core/platform/runtime';
import { asAnswered } from '@forms/rules/computed-fields';
import type { ConditionSession } from '@helpers/conditions/condition-list';
import { sessionAt } from '@helpers/conditions/session-placeholders';
import { modalAnimations } from '@helpers/modal-animation';
import { deepCopy } from '@helpers/objects';
import { type Filters, NO_TODOS_FROM_ANSWERS, is } from '@models/filters';
import type { FormSlide } from '@models/form-definition/definition';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import { MissionReject } from '@models/mission-reject.model';
import { MissionValidate } from '@models/mission-validate.model';
import type { FormDynamicDialogOptions } from '@shell/dialogs/form-dialog-options';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { type Many, countOfMany, withCount } from '@shell/lists/list-choice';
import { serverErrorOf } from '@shell/utils/outcome.flows';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { slidesAsAnswered, slidesFor } from './answered-form';
import { MissionOutcome } from './mission-outcome';
import { MissionSubmissions } from './submission/mission-submissions.service';

/**
 * How a page is opened. `open` hands most of this to the dialog, with `modalClass` as its
 * `cssClass`; `hasIcon` and `entityCommentId` become inputs of the page instead.
 */
interface PagePlace {
  hasIcon?: boolean;
  host?: Element | null;
  /** With "quickview" the page opens at the side. */
  modalClass?: string;
  entityCommentId?: string;
  showBackdrop?: boolean;
  scrollTop?: number;
}

export interface MissionDetailRequest extends PagePlace {
  mission?: Mission | null;
}

/**
 * `isPreview`, `data` and `hideComments` reach the results page alone. For a to-do,
 * `showMissionResult` drops them.
 */
export interface MissionResultRequest extends MissionDetailRequest {
  isPreview?: boolean;
  /** Answers that are shown instead of the stored ones. */
  data?: object;
  hideComments?: boolean;
}

/**
 * Apart from `data`, these are options of the dialog and are passed on as they are. The backdrop
 * is shown unless `showBackdrop` is false.
 */
export interface MissionFormRequest extends Pick<PagePlace, 'host' | 'showBackdrop' | 'scrollTop'> {
  /** The inputs of the page. */
  data: object;
  cssClass?: string;
  enterAnimation?: string;
  leaveAnimation?: string;
  isDevice?: boolean;
}

/**
 * One condition of a filter. Filters are lists of alternatives: the conditions inside one inner
 * list must all hold, and one matching inner list is enough.
 */
type Condition = { field: string; operator: { _id: string }; value: unknown };

/**
 * The page methods choose a page by type and status and open it through `open` or
 * `showMissionFormComponent`. The decisions follow another path: a form is shown, its answers are
 * saved, and an event in `utils` then announces the changed mission. Methods that open something
 * by an id first read the mission and then go through `showMissionDetail`, so its choice of page
 * holds for them too.
 */
@Injectable({ providedIn: 'root' })
export class MissionFlows {
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly missions = inject(MissionsService);
  private readonly users = inject(UsersService);
  private readonly missionDatas = inject(MissiondatasService);
  private readonly tracking = inject(EventTrackingService);
  private readonly submissions = inject(MissionSubmissions);
  private readonly outcome = inject(MissionOutcome);
  private readonly formThenSave = inject(FormThenSave);
  private readonly network = inject(NetworkService);

  // Pages

  /** The order of these checks matters: a finished to-do is still shown as a to-do. */
  async showMissionDetail({ mission, hasIcon = true, ...place }: MissionDetailRequest): Promise<unknown> {
    // Without a mission nothing opens and no message is shown. `showMissionDetailById` tells the
    // user itself when it finds none.
    if (!mission) return undefined;
    const { type, status, description: missionDescription, locationRef } = mission;
    if (type === 'todo') {
      return this.open('MissionTodoPageComponent', { mission, hasIcon, entityCommentId: place.entityCommentId }, place);
    }
    // A card is changed on its board alone, also while it is in the backlog.
    if (type === 'kanban') return this.showMissionResult({ mission, hasIcon, ...place });
    // A request created offline opens as its form, filled from the `mission` object given here,
    // and not as a results or detail page.
    if (type === 'service' && isCreatedOffline(mission._id)) {
      const data = { missionDescription, mode: 'service', locationRef, mission, loadSlides: true, closeIcon: 'close', hasIcon };
      const { modalClass: cssClass, host, showBackdrop, scrollTop } = place;
      return this.showMissionFormComponent({ data, cssClass, host, showBackdrop, scrollTop, ...animationsOf(cssClass) });
    }
    if (status === 'finished' || this.missions.isToReview(mission)) return this.showMissionResult({ mission, hasIcon, ...place });
    // By now to-dos and cards have been dealt with, so they open even when archived. Other
    // archived missions open nothing, silently.
    if (status === 'archived') return undefined;
    // Tracked only on this last path: opening a to-do, a card, an offline request or a result does
    // not count as viewing the description.
    this.tracking.trackMissionEvent('missionDescription', mission);
    return this.open('MissionDetailPageComponent', { mission, hasIcon, entityCommentId: place.entityCommentId }, place);
  }

  /** `modalClass` is that of `showMissionDetail`. If the mission is paused or does not exist any more, the user is told so. */
  async showMissionDetailById(
    id: string,
    modalClass?: string,
    host?: Element | null,
    entityCommentId?: string,
  ): Promise<unknown> {
    const include = ['description', 'location', 'owner', 'creator', 'aisle'];
    try {
      const mission = await firstValueFrom(this.broker.getById<Mission>('missions', id, ['*'], include));
      // Checked here as well, because `showMissionDetail` would return without a word. To-dos and
      // cards are left out since they have a page in this status too.
      if (mission?.status === 'archived' && mission.type !== 'todo' && mission.type !== 'kanban')
        return await this.outcome.showMissionSavingError(null, null, 'MISSIONPAUSED');
      // The `await` keeps a failure while opening inside this `try`, so it is shown as an error
      // like a failed reading.
      if (mission) return await this.showMissionDetail({ mission, modalClass, host, entityCommentId });
    } catch (error) {
      return this.utils.showGenericError(error);
    }
    // Reached when the reading succeeded but gave no mission.
    return this.outcome.showMissionSavingError(null, null, 'MISSIONDOESNOTEXIST');
  }

  async showMissionResult(request: MissionResultRequest): Promise<unknown> {
    const { mission, isPreview, data, hideComments, hasIcon = true, entityCommentId, ...place } = request;
    // Callers can ask for the result of a to-do, but it has no results page and gets its own page
    // here too.
    const isTodo = mission?.type === 'todo';
    const given = { mission, hasIcon, entityCommentId };
    return isTodo
      ? this.open('MissionTodoPageComponent', given, place)
      : this.open('MissionResultsPageComponent', { ...given, isPreview, data, hideComments }, place);
  }

  async showMissionFormComponent({ data, showBackdrop = true, ...modal }: MissionFormRequest): Promise<unknown> {
    const component = await this.pageNamed('MissionFormPageComponent');
    // The user may press "Start" while the page of the mission is still opening.
    return this.dialog.modal({ component, data, showBackdrop, ignoreLoading: true, ...modal });
  }

  /** Opens the form of a mission whose pages have been loaded. */
  showMissionForm(mission: Mission): Promise<unknown> {
    const data = { mission, mode: 'mission', closeIcon: 'close', isModal: true, showSummaryIcon: true, showRecap: true };
    // Slides along the Y axis, unlike the pages from `open`, which use the default X.
    return this.showMissionFormComponent({ data, cssClass: 'fullscreen', ...animationsOf(undefined, 'Y') });
  }

  /** Opens the mission again that was open when the client ended, as happens when small phones open the camera. */
  async reopenMission(): Promise<boolean> {
    // Tried in order: a to-do or offline request opens without asking the backend, another mission
    // only if it is still booked, and last the form of a request that was begun. A mission that is
    // no longer booked falls through to that form. True means that an opening was started, not
    // that it has ended, since none is awaited.
    const { selectedMission, selectedMissionDescription } = this.session;
    const [mission, form] = [selectedMission as Mission | null, selectedMissionDescription as MissionDescription | null];
    if (mission?.type === 'todo' || (mission?.type === 'service' && isCreatedOffline(mission._id)))
      void this.showMissionDetail({ mission });
    else if (mission && (await this.isStillBooked(mission))) void this.utils.bookMission('start', mission);
    else if (form?.type === 'service') {
      const { locationRef, aisleRef } = this.session.requestPlace ?? {};
      void this.utils.afterShowServiceCreate(form, locationRef, aisleRef);
    } else return false;
    return true;
  }

  /** The mission may have been sent just before the client ended, or by others since. */
  private async isStillBooked({ _id, status }: Mission): Promise<boolean> {
    // The stored status is checked first, so a mission that was not booked costs no call.
    if (status !== 'booked') return false;
    const now = await firstValueFrom(this.broker.getById<Mission>('missions', _id, ['status'])).catch(() => null);
    // A failed reading or an empty answer counts as still booked, so the user can go on with his
    // answers without a network. Only a status that was read and differs from `booked` says no.
    return !now || now.status === 'booked';
  }

  async showMissionDetailByMissionDescription(
    descriptionId: string,
    extraFilter?: Condition,
    host?: Element | null,
  ): Promise<unknown> {
    // To-dos that follow from answers are only meant when somebody is told of one.
    const ofCampaign = [is('descriptionRef', 'eq', descriptionId), extraFilter ?? NO_TODOS_FROM_ANSWERS];
    // The campaign's conditions go into each alternative. With the alternatives [a] and [b], the
    // query is [campaign, extra, a] or [campaign, extra, b]. As an inner list of their own they
    // would let in missions that meet neither a nor b.
    const find = (meant: Filters) => {
      const filters = meant.map((conditions) => [...ofCampaign, ...conditions]);
      return this.findFirst({ filters, sorts: [{ colId: '_lmt', sort: 'desc' }] });
    };
    // The sets are tried one after the other, and the first with a match wins, even if a later set
    // holds a mission that changed more recently. Within a set the latest `_lmt` decides.
    for (const meant of this.missions.getMeantFilters()) {
      const mission = await find(meant);
      // A booked mission gives way to one that matches its later filters, if there is one. For
      // other statuses the second query is skipped.
      const later = mission?.status === 'booked' ? await find(this.missions.getLaterFilters(mission)) : undefined;
      if (mission) return this.showMissionDetail({ mission: later ?? mission, host });
    }
    // Without a network it may exist, and only be missing on this device.
    const reason = this.network.isOffline() ? 'NOTSENTOFFLINE' : 'MISSIONDOESNOTEXIST';
    return this.outcome.showMissionSavingError(null, null, reason);
  }

  async showPollDetailByMissionDescription(
    descriptionId: string,
    extraCondition?: Condition,
    host?: Element | null,
  ): Promise<unknown> {
    // The campaign narrows each poll alternative, while `extraCondition` is added as an
    // alternative of its own. Two poll alternatives thus become three, and a mission that meets
    // the extra condition alone can be found.
    const polls = this.missions.getPollFilters();
    const filters = polls.map((alternative) => [...alternative, is('descriptionRef', 'eq', descriptionId)]);
    if (extraCondition) filters.push([extraCondition]);
    const mission = await this.findFirst({ filters, sorts: this.missions.getPollSorts() });
    // If nothing is found, the result is undefined and the user gets no message, unlike in
    // `showMissionDetailByMissionDescription`.
    return mission && this.showMissionDetail({ mission, host });
  }

  showUserMissions(userId: string): Promise<unknown> {
    return this.utils.showEntityGrid({
      collectionName: 'missions',
      title: 'MISSIONS',
      displayType: 'card-list',
      entityType: 'missions',
      multiple: false,
      showSearch: true,
      showFilters: true,
      hideSave: true,
      closeOnSelection: false,
      filters: [[is('ownerRef', 'inq', [userId]), is('status', 'inq', ['finished'])]],
      sorts: this.missions.getMissionFinishedSorts(),
      // The grid stays open behind the page, as `closeOnSelection` is false, so the user can look
      // at several missions in turn.
      itemHandler: (mission: Mission) => this.showMissionDetail({ mission }),
      ...modalAnimations('Y'),
    } as Parameters<UtilsService['showEntityGrid']>[0]);
  }

  // Decisions

  /** Lets the user correct answers. */
  async editMissionData(
    mission: Mission,
    data: Partial<MissionData>,
    description: MissionDescription,
    slides: FormSlide[],
  ): Promise<MissionData | undefined> {
    // Restrictions are worked out for the owner of the mission, not for the manager who corrects
    // it. Otherwise the form could show other questions than the owner had.
    const session = await this.sessionOf(mission, description);
    const formSession = sessionAt(session.selectedLocation);
    const shown = slidesFor(slidesAsAnswered(slides, data), session).map((page) => ({
      ...page,
      items: page.items.map(asAnswered),
    }));
    const options = { title: mission.title, suffix: '.value', slides: shown, formSession };
    // Copied before the form opens, because `saveAnswers` compares the answers with this state.
    // Without a copy, a change made inside `data` would be in both and would not count as changed.
    const opened = deepCopy(data);
    const saved = await this.formThenSave.open({ data, options }, (answers: MissionData) =>
      this.saveAnswers(mission, answers, opened, description),
    );
    // A form that is closed without saving gives null, which becomes undefined here.
    return saved ?? undefined;
  }

  /** The user's store, groups and roles, on which restrictions depend. If his account is gone, those of the signed-in user count. */
  private async sessionOf(mission: Mission, description: MissionDescription): Promise<ConditionSession> {
    const { locationRef, ownerRef, location } = mission;
    const { groups, roles, tenant } = this.session;
    // Store and owner are read at the same time. A mission without `locationRef` or `ownerRef`
    // skips that reading, and `orWithoutNetwork` supplies null or an empty list as the substitute.
    // The store then falls back to the `location` that the mission carries.
    const [store, [owner]] = await Promise.all([
      locationRef ? firstValueFrom(this.broker.getById('locations', locationRef, ['*']).pipe(orWithoutNetwork(null))) : undefined,
      ownerRef ? firstValueFrom(this.users.getUsersByIds([ownerRef]).pipe(orWithoutNetwork([]))) : [],
    ]);
    // Undefined when no owner was found. Groups and roles then fall back separately through `??`,
    // so an owner with an empty list of roles keeps it and does not get those of the signed-in
    // user.
    const own = owner as { _acl?: { groups: { r: string[] } }; roles?: string[] } | undefined;
    return {
      selectedLocation: (store ?? location) as ConditionSession['selectedLocation'],
      tenant: tenant as ConditionSession['tenant'],
      groups: own?._acl?.groups.r ?? groups,
      roles: own?.roles ?? roles,
      selectedMissionDescription: description,
    };
  }

  private async saveAnswers(
    mission: Mission,
    answers: MissionData,
    opened: object,
    description: MissionDescription,
  ): Promise<MissionData> {
    // Only the answers that differ from the state at opening are sent.
    const changed = this.missionDatas.changedAnswers(answers, opened);
    const corrected = await this.submissions.correct({ ...mission, description }, changed);
    const { score, extraScores, validated } = corrected.mission as Mission;
    // Changes the caller's own object, so views that hold it have the new scores before the event
    // is emitted. If `correct` fails, this line is not reached: the mission stays as it was and
    // nothing is announced.
    Object.assign(mission, { description, score, extraScores, validated });
    this.utils.missionFinished$.emit({ item: mission, outcome: 'finished' });
    return { ...corrected.missiondata, missiondescription: description } as MissionData;
  }

  /**
   * With `keepLoader` the loading sign is not switched off at the end, which leaves that to the
   * caller.
   */
  validateMission(mission: Mission, keepLoader = false): Promise<Mission | null> {
    return this.judge(mission, 'validate', keepLoader);
  }

  rejectMission(mission: Mission): Promise<Mission | null> {
    return this.judge(mission, 'reject', false);
  }

  /**
   * Resolves to the missions that were refused: an empty list means that all were approved, null
   * that the user cancelled. `former` is handed on to `judgeMany` unchanged.
   */
  validateMissions(missions: Many<Mission>, former?: string): Promise<Mission[] | null> {
    return this.judgeAll(missions, 'validate', former);
  }

  rejectMissions(missions: Many<Mission>, former?: string): Promise<Mission[] | null> {
    return this.judgeAll(missions, 'reject', former);
  }

  showMissionSavingError(mission: Mission | null | undefined, error: unknown, key?: string): Promise<true | null> {
    return this.outcome.showMissionSavingError(mission, error, key);
  }

  showMissionSavingSuccess(mission: Mission, key: string): Promise<void> {
    return this.outcome.showMissionSavingSuccess(mission, key);
  }

  private async judge(mission: Mission, verdict: Decision, keepLoader: boolean): Promise<Mission | null> {
    const { loading$ } = this.utils;
    try {
      // A visit is judged at once with empty answers; other types get a form first. The `await`
      // matters here and below: without it, `finally` would switch off the loading sign while the
      // work is still going on.
      if (mission.type === 'visit') return await this.judgeOne(mission, verdict, {});
      return await this.formThenSave.open(await this.formOf(verdict, mission.type), (answers: Verdict) =>
        this.judgeOne(mission, verdict, answers),
      );
    } finally {
      if (!keepLoader) loading$.emit(false);
    }
  }

  /** Approves or rejects several missions. Returns those that were refused, or null if the user cancels. */
  private async judgeAll(missions: Many<Mission>, verdict: Decision, former?: string): Promise<Mission[] | null> {
    const message = verdict === 'validate' ? 'VALIDATINGMISSIONS' : 'REJECTINGMISSIONS';
    const form = await this.formOf(verdict);
    // The number of missions goes into the title, so it must be known before the form opens.
    const title = withCount(form.options?.title, await countOfMany(missions));
    // The missions are sent only after the form is confirmed. `ofMany` then announces those that
    // were done and shows the refused ones with their reasons.
    return this.formThenSave.open({ ...form, options: { ...form.options, title } }, (answers: Verdict) =>
      this.outcome.ofMany(
        message,
        missions,
        (ids) => this.missions.judgeMany(verdict, ids, answers, former),
        (mission) => this.announceVerdict(mission),
      ),
    );
  }

  /**
   * Describes the dialog for a verdict. `judgeAll` gives no `type`, as its missions may be of
   * several types, and the key is then left out of the data.
   */
  private async formOf(verdict: Decision, type?: string): Promise<FormDynamicDialogOptions> {
    const isWeb = runtime.layout === 'web';
    if (verdict === 'validate')
      return {
        options: { collectionName: MissionValidate, title: 'VALIDATE', height: isWeb ? 'small' : 'large', noTenant: true },
      };
    // Only the existence of a reason counts, so one id is read. If the reading fails, `hasReasons`
    // is true, and the rejection can go on.
    const filters = [[is('isReject', 'eq', true)]];
    const reading = this.broker.getAll({ collectionName: 'translations', filters, fields: ['_id'], limit: 1, noCount: true });
    const hasReasons = await firstValueFrom(reading).then(
      ({ length }) => length > 0,
      () => true,
    );
    return {
      data: { republishWithAnswers: true, republish: true, hasReasons, ...(type && { type }) },
      options: { collectionName: MissionReject, title: 'REJECT', height: isWeb ? 'medium' : 'large', noTenant: true },
    };
  }

  private async judgeOne(mission: Mission, verdict: Decision, answers: Verdict): Promise<Mission> {
    const { _id, location, validated } = mission;
    // The verdict is also the name of the method, `validate` or `reject`. The last argument is the
    // `validated` value this client knows, as text: a missing one becomes an empty string, false
    // becomes "false".
    const judging = this.missions[verdict](_id, answers, location, String(validated ?? ''));
    // On `MISSIONJUDGED` the fresh mission is copied into the caller's object, so a second attempt
    // sends the colleague's `validated`. The error is thrown on all the same, so the failed
    // verdict is not announced.
    const saved = await firstValueFrom(judging).catch(async (error: unknown) => {
      // Whoever saves again replaces the verdict of a colleague, and knows it.
      if (serverErrorOf(error).name === 'MISSIONJUDGED')
        Object.assign(mission, await firstValueFrom(this.broker.getById<Mission>('missions', _id)));
      throw error;
    });
    // Saved fields win over the old ones. The result is a new object; on success the caller's
    // mission is not changed, so callers must use what is returned or the event.
    const judged = { ...mission, ...saved };
    this.announceVerdict(judged);
    return judged;
  }

  /**
   * Visits have an event of their own. Listeners get the mission with its new values, not just its
   * id.
   */
  private announceVerdict(mission: Mission): void {
    const { visitValidationChanged$, missionValidationChanged$ } = this.utils;
    (mission.type === 'visit' ? visitValidationChanged$ : missionValidationChanged$).emit(mission);
  }

  /**
   * With a limit of one, the sorts decide which mission is found. No match gives undefined.
   */
  private async findFirst(query: Pick<GetAllOptions, 'filters' | 'sorts'>): Promise<Mission | undefined> {
    const found = this.broker.getAll<Mission>({ collectionName: 'missions', limit: 1, noCount: true, orNone: true, ...query });
    const [mission] = await firstValueFrom(found);
    return mission;
  }

  /**
   * The one way to the to-do, result and detail pages. `closeIcon` follows the layout and is set
   * after `given`, so it replaces one that was passed in.
   */
  private async open(name: string, given: object, place: Omit<PagePlace, 'hasIcon'>): Promise<unknown> {
    const { modalClass: cssClass, host, showBackdrop = true, scrollTop } = place;
    const component = await this.pageNamed(name);
    const closeIcon = runtime.layout === 'web' ? 'close' : 'left';
    const data = { ...given, closeIcon };
    return this.dialog.modal({ component, data, cssClass, host, showBackdrop, scrollTop, ...animationsOf(cssClass) });
  }

  private async pageNamed(name: string): Promise<Type<object>> {
    // Must come before the lookup, which is by name and does not wait: a page whose module is not
    // loaded yet could not be found.
    await this.utils.lazyLoadFromModule('@campaign');
    const component = UtilsService.getComponent(name);
    if (!component) throw new Error(`There is no page "${name}"`);
    return component;
  }
}

/**
 * Example: `animationsOf('quickview')` asks for axis X with both flags true,
 * `animationsOf(undefined, 'Y')` for axis Y with both false. Being a constant below the class, it
 * may be used inside methods, which run later, but not in field initialisers that run while this
 * module is loading.
 */
const animationsOf = (cssClass?: string, axis: 'X' | 'Y' = 'X') => {
  const isQuickview = Boolean(cssClass?.includes('quickview'));
  return {
    ...modalAnimations(axis, axis === 'X', isQuickview),
  };
};
