/** The base of a mission's form: its pages, the answers so far and the progress. What the user types is kept on the device. */
import { Directive, Input, type OnInit, ViewChild, inject, signal } from '@angular/core';
import { orWithoutNetwork } from '@core/data/failures';
import { isOfflineId } from '@core/data/offline-id';
import { ANSWERS_CHANGED, SUGGESTED, changedTwice, openedNow, questionsIn } from '@core/services/missions/answer-changes';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { MissionKeeper, isCreatedOffline, missionKey } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService } from '@core/services/missions/missions.service';
import type { Position } from '@core/services/position';
import { TenantTexts } from '@core/services/tenant-texts';
import { VersionService } from '@core/services/version.service';
import { sessionAt } from '@helpers/conditions/session-placeholders';
import { deepCopy, isEmptyValue } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { asWritten } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { FormData, FormPage, FormType } from '@forms/engine/form-options';
import { applyComputedFields, asAnswered } from '@forms/rules/computed-fields';
import { calculateScoring, hasScoring } from '@forms/rules/scoring';
import type { FormDefinition, WorkflowStep } from '@models/form-definition/definition';
import { answersAsNow, choicesNow } from '@models/form-definition/same-answers';
import { openParts, stepFor } from '@models/form-definition/workflow-place';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import { BasePage } from '@shell/pages/base.page';
import { askBeforeUnload } from '@shell/pages/unsaved-work';
import { Subject, firstValueFrom, merge, throttleTime } from 'rxjs';
import type { ScoreEntry } from '../elements/zux-mission-score';
import { scoreEntriesOf, withValues } from '../mission-scores';
import { MissionSubmissions } from '../submission/mission-submissions.service';
import { RequestPlace } from './request-place';
import type { EntityBase } from '@contract/wire';

/** Milliseconds between two savings on the device. Should the page get lost, the user loses no more than this. */
const BETWEEN_KEEPING = 500;

@Directive()
export abstract class MissionFormBase extends BasePage implements OnInit {
  @Input() mission?: Mission;
  @Input() missionDescription?: MissionDescription;
  /** "service" for new requests and those that were not sent yet, "mission" for everything else. */
  @Input() mode: 'mission' | 'service' = 'mission';
  /** Whether the pages of the form have to be loaded first. */
  @Input() loadSlides = false;
  @Input() locationRef?: string;
  @Input() aisleRef?: string;
  @Input() showRecap = false;
  @Input() hideClose = false;
  @Input() hasIcon = false;
  @Input() disableSync = false;
  @Input() showSummaryIcon = false;

  @ViewChild(AppFormDynamicComponent) protected form?: AppFormDynamicComponent;

  protected readonly isInit = signal(false);
  protected readonly isDirty = signal(false);
  protected readonly isSavingMission = signal(false);
  protected readonly charts = signal<ScoreEntry[]>([]);
  /** What the conditions of this form ask about, such as the store. Other open forms may be for other stores. */
  protected formSession = sessionAt(null);
  protected slides: FormPage[] = [];
  protected data: FormData = {};
  /** The answers as they were stored when the form was opened. Others may have changed theirs since. */
  protected opened: object | null = null;
  protected history?: FormData[];
  protected progress?: { value?: number };
  protected formType: FormType = 'mission';
  protected hasWorkflow = false;
  protected showPreview = false;
  protected isSharingMode = false;
  /** Whether the user can do nothing at the current step of the workflow. */
  protected isReadonly = false;
  protected currentWorkflowStep?: WorkflowStep;
  protected startDate = Date.now();
  protected pausedDuration = 0;

  protected readonly missions = inject(MissionsService);
  protected readonly missionDatas = inject(MissiondatasService);
  protected readonly keeper = inject(MissionKeeper);
  protected readonly creator = inject(MissionCreatorService);
  protected readonly submissions = inject(MissionSubmissions);
  private readonly texts = inject(TenantTexts);
  private readonly version = inject(VersionService);
  private readonly place = inject(RequestPlace);
  private readonly typed$ = new Subject<void>();
  private readonly advanced$ = new Subject<void>();
  private pausedAt = 0;
  private letGo?: Awaited<ReturnType<MissionSubmissions['openForm']>>;
  /** Set once the user has changed something: answers that wait to be sent wait for him from then on. */
  protected heldBack?: Promise<void>;
  /** Whether the form has begun with answers that were typed before the client ended, and are nowhere else. */
  private isRestored = false;
  /** The mission that was closed last, and the page of its form that was open. */
  private static lastLeft?: { key: string; page: number | null };

  constructor() {
    super();
    // The answers are on the device already, but for those of the last moment and in open dialogs.
    askBeforeUnload(
      () => false,
      async () => Boolean(this.session.userId) && (await this.isUnsaved()) && this.onUpdateCache(),
    );
  }

  override ngOnInit(): void {
    super.ngOnInit();
    const pauses = throttleTime<void>(BETWEEN_KEEPING, undefined, { leading: false, trailing: true });
    // Not with every letter, because that would slow down typing.
    this.addSubscription(this.typed$.pipe(pauses), () => this.isDirty.set(true));
    this.addSubscription(merge(this.typed$, this.advanced$).pipe(pauses), () => this.onUpdateCache());
    this.addSubscription(this.utils.pause$, () => (this.pausedAt = Date.now()));
    this.addSubscription(this.utils.resume$, () => {
      if (this.pausedAt) this.pausedDuration += Date.now() - this.pausedAt;
      this.pausedAt = 0;
      this.form?.resume();
    });
    this.initForm().catch(async (error: unknown) => {
      this.log.error('The form of a mission does not open.', error);
      await this.utils.showGenericError(error);
      await this.onClose();
    });
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    void this.letGo?.();
    const { session, mission, missionDescription } = this;
    if (session.selectedLocation === this.formSession.selectedLocation) session.selectedLocation = null;
    // At its next start the client only opens missions that were open when it ended.
    if (mission && session.selectedMission?._id === mission._id) {
      MissionFormBase.lastLeft = { key: missionKey(mission), page: session.selectedMissionPage };
      session.selectedMission = null;
    }
    if (this.mode === 'service' && session.selectedMissionDescription?._id === missionDescription?._id)
      session.selectedMissionDescription = null;
  }

  protected get title(): string {
    return this.mission?.title || this.missionDescription?.title || '';
  }

  protected get answers(): Partial<MissionData> {
    return this.data;
  }

  abstract onClose(result?: unknown): Promise<void>;

  async initForm(): Promise<void> {
    this.session.selectedLocation = null;
    if (this.mission?._id) {
      this.letGo = await this.submissions.openForm(this.mission);
      // The user may have closed the form instead of waiting for that.
      if (this.isDestroyed) return this.letGo?.();
      if (!this.letGo) {
        await this.keeper.cleanupMissionCache(this.mission);
        return this.giveUp('MISSIONSENTALREADY');
      }
    }
    if (this.loadSlides && this.mission?._id) await this.loadMission(this.mission);
    const definition = this.mode === 'service' ? this.missionDescription : this.mission?.description;
    if (!definition?.slides) return this.giveUp(this.network.isOffline() ? 'MISSIONFORMMISSING' : 'MISSIONDOESNOTEXIST');
    const { versionmin } = (this.mode === 'service' ? definition : this.mission) as Mission;
    if (versionmin && !this.version.isCurrentVersionHigherThan(versionmin)) return this.giveUp('MISSIONBOOKVERSION');
    if (this.mode === 'service') await this.initFormService(definition);
    else if (!(await this.initFormMission(this.mission as Mission))) return this.onClose();
    if (!this.isDestroyed) this.isInit.set(true);
  }

  /** The message waits until the page has opened: before that, the page could not close either. */
  private async giveUp(reason: string): Promise<void> {
    await this.dialog.alert('ERROR', this.translate.get(reason), 'rejected', 'danger');
    await this.onClose();
  }

  private async loadMission(mission: Mission): Promise<void> {
    const loaded = await firstValueFrom(this.missions.getWithSlides(mission));
    this.mission = loaded;
    if (this.mode === 'service') this.missionDescription = loaded.description as MissionDescription;
  }

  /** Answers false when the user does not want to open it. */
  private async initFormMission(mission: Mission): Promise<boolean> {
    const description = mission.description as MissionDescription;
    this.formSession = { ...sessionAt(null), selectedMission: mission };
    this.enterStore(mission.location as EntityBase | undefined);
    if (!(await this.initData(mission))) return false;
    this.progress = await firstValueFrom(this.keeper.getMissionProgressFromCache<{ value?: number }>(mission._id));
    if (mission.isService) this.data = { ...mission.serviceData, ...this.data };
    await this.sayAsForm(description);
    this.slides = deepCopy(description.slides) as FormPage[];
    if (description.hasWorkflow) {
      this.formType = 'workflow';
      this.hasWorkflow = true;
      this.showRecap = false;
      this.currentWorkflowStep =
        stepFor(mission, description.workflow?.steps, this.creator.workflowActor(mission)) ?? lostStep(mission);
      const step = this.currentWorkflowStep;
      this.isReadonly = step?.type === 'parallel' && openParts(step, mission.workflowState).some(Boolean);
    } else {
      this.showPreview = this.missions.isPreviewable(mission);
      // The author of the request has already answered these pages.
      for (const page of this.slides)
        if (page.service) page.items = page.items.map((item) => ({ ...asAnswered(item), readonly: true }));
    }
    if (!this.isQuickview()) this.select(mission);
    const { userId } = this.session;
    this.isSharingMode = mission.ownerRef !== userId && mission.sharedWithUsersRef?.includes(userId ?? '') === true;
    const pages = this.isSharingMode ? pagesFor(mission, this.session.userId) : this.slides;
    // A form with one page needs no summary.
    this.showRecap &&= pages.length > 1;
    this.initScoring(description);
    void this.findPlace();
    return true;
  }

  /** Where the answers are given. The device looks for it while people answer, as it may take long in a store. */
  protected async findPlace(): Promise<Position | null> {
    const isWanted = this.mode === 'mission' && !this.hasWorkflow && this.mission?.type !== 'poll' && !this.network.isOffline();
    return isWanted ? this.geoloc.getLocation(this.isNativeMobile, false).catch(() => null) : null;
  }

  /** Opens the form on the page where the user has left it, if it was the last one that he has closed. */
  private select(mission: Mission): void {
    const { session } = this;
    const key = missionKey(mission);
    const { lastLeft } = MissionFormBase;
    MissionFormBase.lastLeft = undefined;
    // The client may have ended while the mission was open.
    const isOpenStill = session.selectedMission && missionKey(session.selectedMission as Mission) === key;
    if (!isOpenStill) session.selectedMissionPage = lastLeft?.key === key ? lastLeft.page : null;
    session.selectedMission = mission as EntityBase;
  }

  /**
   * The user's changes on this device, and all other answers as the backend has them now. If an answer was changed here and elsewhere,
   * he chooses. Answers false when he closes the question: then nothing has changed.
   */
  private async initData(mission: Mission): Promise<boolean> {
    const { _id } = mission;
    const readKept = () => firstValueFrom(this.keeper.getMissionDataFromCache(_id));
    const readHistory = () => firstValueFrom(this.keeper.getMissionHistoryFromCache(_id));
    let [kept, history] = await Promise.all([readKept(), readHistory()]);
    // Until the backend has given him a mission that he has booked without a network, the answers may be a colleague's.
    const mayBeOthers =
      isOfflineId(_id) && !this.network.isOffline() && !mission.workflowHistory?.length && mission.refusal !== ANSWERS_CHANGED;
    const found = mayBeOthers ? null : await firstValueFrom(this.missions.getData(_id).pipe(orWithoutNetwork(undefined)));
    const isOffline = this.network.isOffline();
    const isUnread = isOffline || mayBeOthers;
    const opened = await this.keeper.getOpenedAnswers(_id, found);
    if (!found && !history && mission.status === 'booked') {
      const lacksEarlier = !kept || Object.keys(opened ?? {}).join() === SUGGESTED;
      await this.missions
        .beginHere(mission, kept, lacksEarlier)
        .catch((error: unknown) => this.log.error('Earlier answers do not load', error));
      [kept, history] = await Promise.all([readKept(), readHistory()]);
    }
    // Answers with which the form has begun without a connection are only suggestions. Stored answers replace them, except
    // for those that were changed since.
    const suggested = opened === undefined ? { ...kept, [SUGGESTED]: true } : opened && SUGGESTED in opened ? opened : undefined;
    // The copy of the device may be older than the answers with which the form was opened.
    const stored = isUnread && !suggested ? opened : found;
    const before = suggested ?? opened;
    const twice = changedTwice(kept ?? {}, stored, before, questionsIn(mission.description));
    const choice = twice.length && !isOffline ? await this.askWhichAnswers(twice) : 'own';
    if (!choice) return false;
    this.history = history as FormData[] | undefined;
    const isAnswered = Boolean(mission.workflowHistory?.length || mission.republishedWithAnswers);
    if (found === undefined && (!isOffline || (isAnswered && isEmptyValue(kept) && !stored)))
      void this.dialog.toast({ message: 'ANSWERSOFTHISDEVICE', icon: 'offline', closable: true });
    if (stored === undefined) {
      this.opened = null;
      this.data = { ...kept } as FormData;
      if (opened === undefined) await this.keeper.keepOpenedAnswers(_id, suggested ?? null);
      return true;
    }
    const own: FormData = { ...kept };
    if (choice === 'stored') for (const { name } of twice) delete own[name];
    this.opened = deepCopy(openedNow(stored, before, isUnread ? twice : []));
    const merged = this.missionDatas.mergeMissionData<object>(stored, own, before);
    this.data = { ...(suggested && own), ...merged } as FormData;
    // Both are kept, or the older answers of this device would count as changed the next time.
    if (kept) await this.keeper.addMissionDataToCache(mission, this.answers);
    // As long as the backend was not asked, nothing is known of a draft whose reply got lost, and the note of it stays.
    if (!isUnread || opened === undefined || (suggested && found))
      await this.keeper.keepOpenedAnswers(_id, this.opened ?? (kept && suggested) ?? null);
    return true;
  }

  private async askWhichAnswers(questions: readonly FormField[]): Promise<'own' | 'stored' | undefined> {
    const isOwn = await this.dialog.confirm({
      header: 'ANSWEREDTWICE',
      message: [
        this.translate.get('ANSWEREDTWICEDESCRIPTION'),
        ...questions.map(({ title, name }) => translateStoredText(title) || name),
      ],
      acceptText: 'TAKEMINE',
      cancelText: 'KEEPSTORED',
    });
    return isOwn === null ? undefined : isOwn ? 'own' : 'stored';
  }

  /** Takes in what was changed elsewhere while the form was open. Answers false when the form has closed instead. */
  protected async joinChanges(mission: Mission): Promise<boolean> {
    await this.onUpdateCache();
    const { data } = this;
    if (!(await this.initData({ ...mission, refusal: ANSWERS_CHANGED }))) {
      await this.onClose();
      return false;
    }
    await this.sayAsForm(mission.description as MissionDescription);
    for (const name of Object.keys(data)) if (!(name in this.data)) delete data[name];
    this.data = Object.assign(data, this.data);
    await this.form?.refresh();
    return true;
  }

  /** The form may have been translated since the answers were kept, so chosen options get its present words. */
  private async sayAsForm(description: MissionDescription): Promise<void> {
    await this.texts.know(description, this.data, this.opened);
    const choices = choicesNow(description as FormDefinition, asWritten);
    this.data = answersAsNow(this.data, choices);
    this.opened &&= answersAsNow(this.opened, choices);
  }

  /** Updates the open form with answers that others have stored. The user's own changes stay, but for those that he has just `sent`. */
  protected async takeStored(mission: Mission, stored: Partial<MissionData>, sent?: object): Promise<void> {
    const opened = { ...this.opened, ...sent };
    const twice = sent ? [] : changedTwice(this.data, stored, opened, questionsIn(mission.description));
    Object.assign(this.data, this.missionDatas.mergeMissionData<object>(stored, this.data, opened));
    this.opened = deepCopy(openedNow<object>(stored, opened, twice));
    await this.form?.refresh();
    await this.onUpdateCache();
    await this.keeper.keepOpenedAnswers(mission._id, this.opened, sent && null);
  }

  /** If the mission is shared, somebody else may have answered the next page. */
  protected async onSlideChanged(): Promise<void> {
    const { mission } = this;
    if (!mission?.sharedWith?.length || this.network.isOffline() || this.isSavingMission()) return;
    const stored = await firstValueFrom(this.missions.getData(mission._id)).catch(() => null);
    if (stored && !this.isDestroyed && !this.isSavingMission()) await this.takeStored(mission, stored);
  }

  private async initFormService(description: MissionDescription): Promise<void> {
    const isNew = !this.mission?._id || isOfflineId(this.mission._id);
    const pages = deepCopy(description.slides ?? []) as FormPage[];
    this.hasWorkflow = description.hasWorkflow === true;
    this.slides = this.hasWorkflow ? pages : pages.filter(({ service }) => service);
    if (this.hasWorkflow) {
      this.formType = 'workflow';
      this.showRecap = false;
      if (isNew) this.currentWorkflowStep = description.workflow?.steps[0];
    }
    const unsent = await this.getUnsentRequest();
    this.data = deepCopy(unsent ?? this.mission?.serviceData ?? {});
    this.isRestored = !isEmptyValue(unsent);
    // At its next start on a phone, the client opens this draft again, and not a new request.
    if (this.mission) this.select(this.mission);
    await this.sayAsForm(description);
    this.session.selectedMissionDescription = description as EntityBase;
    this.session.requestPlace = { locationRef: this.locationRef, aisleRef: this.aisleRef };
    this.formSession = { ...sessionAt(null), selectedMission: this.mission };
    const { skipLocation, forceAisle, aislesTags } = description as MissionDescription & {
      skipLocation?: boolean;
      forceAisle?: boolean;
      aislesTags?: string[];
    };
    if (!skipLocation) {
      const given = { locationRef: this.locationRef, aisleRef: this.aisleRef, forceAisle: forceAisle === true, aislesTags };
      await this.place.ask(this.slides, this.data, given, (store) => this.enterStore(store));
    }
  }

  /** Changes the session instead of replacing it, so that the conditions of the open form use the new store at once. */
  private enterStore(store: EntityBase | null = null): void {
    this.formSession.selectedLocation = store;
    this.session.selectedLocation = store;
  }

  /**
   * Answers in a new request are kept under the id of its form, as the request has no id before it is sent. Those in a draft
   * are kept under the id of the draft.
   */
  private get unsentId(): string {
    return this.mission?._id ?? this.missionDescription?._id ?? '';
  }

  private async getUnsentRequest(): Promise<FormData | undefined> {
    const unsent = this.session.selectedMissionDescriptionData as { _id: string; data?: FormData } | null;
    if (unsent?._id === this.unsentId) return unsent.data;
    return (await firstValueFrom(this.keeper.getMissionDataFromCache(this.unsentId))) as FormData | undefined;
  }

  protected async forgetUnsentRequest(): Promise<void> {
    this.session.selectedMissionDescriptionData = null;
    await firstValueFrom(this.keeper.removeMissionDataFromCache(this.unsentId));
  }

  private initScoring({ scoring }: MissionDescription): void {
    this.charts.set(scoreEntriesOf(scoring).filter(({ score }) => score.isLive || score.isActive));
    this.updateScoring();
  }

  updateScoring(): void {
    const { mission } = this;
    if (!mission || !hasScoring(mission.description)) return;
    const scored = { ...mission } as Parameters<typeof calculateScoring>[0] & Mission;
    calculateScoring(scored, this.answers, this.formSession);
    this.charts.update((charts) => withValues(charts, scored));
  }

  protected onDataChanged(data: FormData): void {
    this.data = data;
    this.typed$.next();
  }

  protected onProgressChanged(progress: { value: number }): void {
    this.progress = progress;
    this.advanced$.next();
  }

  /** Whether something would be lost if the form was closed and forgotten. */
  protected async isUnsaved(): Promise<boolean> {
    return this.isRestored || (await this.form?.isDirty()) === true;
  }

  /** Keeps the answers on this device. This happens while the user types, so it finishes no inputs. */
  async onUpdateCache(): Promise<void> {
    const isUnsaved = this.isRestored || this.form?.hasChanges === true;
    if (this.mission && (this.heldBack || isUnsaved)) await (this.heldBack ??= this.submissions.holdBack(this.mission));
    if (this.mode === 'service') {
      if (!isUnsaved) return;
      this.session.selectedMissionDescriptionData = { _id: this.unsentId, data: this.data };
      await this.keeper.addMissionDataToCache({ _id: this.unsentId }, this.answers);
      this.session.requestPlace = null;
      return;
    }
    const { mission } = this;
    if (!mission) return;
    this.updateScoring();
    await this.keeper.addMissionDataToCache(mission, this.answers);
    if (this.progress) await this.keeper.addMissionProgressToCache(mission, this.progress);
  }

  /** The answers with the time that they took, and with the fields that are calculated from others. */
  protected async completed(): Promise<Partial<MissionData>> {
    const data = (await this.form?.getData()) ?? this.data;
    const now = Date.now();
    const spent = Math.max(0, now - this.startDate - this.pausedDuration) / 1000;
    data['_duration'] = Math.round(Number(data['_duration'] ?? 0) + spent);
    [this.startDate, this.pausedDuration] = [now, 0];
    await applyComputedFields(this.form?.pages ?? this.slides, data, '.value', this.formSession);
    this.data = data;
    return this.answers;
  }

  protected onShowMore(event: Event): void {
    const { mission } = this;
    const { location } = mission ?? {};
    const isSharable = (mission?.description as { sharable?: boolean } | undefined)?.sharable;
    const isOwn = mission?.ownerRef === this.session.userId;
    const buttons = [
      {
        text: 'SHOWSTOREPROFILE',
        description: 'SHOWSTOREPROFILEDESCRIPTION',
        icon: 'store',
        isVisible: Boolean(location?._id && this.utils.openerOf('locations')),
        handler: () => this.utils.showEntityDetail('locations', location, this.el.nativeElement, ['info', 'insights']),
      },
      {
        text: 'VIEWCOMMENTS',
        description: 'VIEWCOMMENTSFIELDDESCRIPTION',
        icon: 'comment',
        isVisible: Boolean(mission) && !isCreatedOffline(mission?._id),
        handler: () => mission && this.utils.showEntityComments('missions', mission._id, true),
      },
      {
        text: 'SHARE',
        description: 'SHAREMISSION',
        icon: 'share',
        isVisible: Boolean(isSharable && !this.network.isOffline() && isOwn && !isOfflineId(mission?._id)),
        handler: () => this.share(mission as Mission),
      },
    ]
      .filter(({ isVisible }) => isVisible)
      .map(({ text, description, icon, handler }) => ({
        text: this.translate.get(text),
        description: this.translate.get(description),
        icon,
        handler,
      }));
    void openActionSheet(buttons, '', {}, event.currentTarget as Element, event, 'below');
  }

  private async share(mission: Mission): Promise<void> {
    const shared = await this.utils.showMissionShare(mission);
    if (!shared) return;
    this.mission = { ...mission, ...shared };
    const count = shared.sharedWith?.length ?? 0;
    if (!count) return;
    const message = this.translate.get('SHAREDMISSIONSUCCESS', { smart_count: count });
    const look = { cssClass: 'app-color', icon: 'check', iconColor: 'app-color', closeButtonText: 'ZUVEXAOK' };
    void this.dialog.toast({ message, position: 'top', closable: true, ...look });
  }
}

/** The pages that the owner of the mission has shared with this user. */
const pagesFor = ({ sharedWith = [] }: Mission, userId: string | null): unknown[] =>
  sharedWith.filter(([user]) => user._id === userId).flatMap(([, pages]) => pages);

/** The current step, if it was deleted from the campaign since. The user can only end the mission there, without further answers. */
const lostStep = ({ workflowState }: Mission): WorkflowStep | undefined =>
  workflowState?.stepId
    ? { _id: workflowState.stepId, type: 'simple', globalPermission: 'readonly', actions: [{ type: 'submit' }] }
    : undefined;
