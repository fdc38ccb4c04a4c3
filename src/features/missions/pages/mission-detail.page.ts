/** A mission, poll or request before it is done: the user can start it, go on with it, keep it for offline use, or give it back. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, Input, computed, inject, output, signal } from '@angular/core';
import { isOfflineId } from '@core/data/offline-id';
import { orWithoutNetwork } from '@core/data/failures';
import { changedTwice, openedNow, questionsIn } from '@core/services/missions/answer-changes';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { formatDistanceKm } from '@helpers/format';
import '@design-system/foundation/components/zux-loader';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { FormFieldType } from '@helpers/field-types';
import { getDistance } from '@helpers/distance';
import type { FormSlide } from '@models/form-definition/definition';
import { workflowProgress } from '@models/form-definition/workflow';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import { CommentedFrameComponent } from '@shell/comments/commented-frame.component';
import '@design-system/foundation/components/zux-icon-button';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import '../elements/zux-mission-detail';
import type { ScoreEntry } from '../elements/zux-mission-score';
import { scoreEntriesOf, withCharts, withValues } from '../mission-scores';
import { MissionPage } from './mission.base';
import { MissionResultsPageComponent } from './mission-results.page';
import { oneOf } from '@models/filters';

/**
 * What the user chose on the page. These are not the states handed to `bookMission`: `onBook`
 * translates "download" and "continue" first.
 */
type Answer = 'start' | 'continue' | 'unbook' | 'download' | 'book';
/**
 * Types that are missing here, and a page without a mission, get the title "MISSION".
 */
const TITLES: Record<string, string> = { service: 'REQUEST', poll: 'ZUVEXAPOLL' };
/**
 * Milliseconds between the finished booking and the closing of the page.
 */
const BEFORE_CLOSING = 300;

/**
 * The result of the check of the place. `distance` is in metres. With `noPosition` it is 0 and
 * means nothing, and the user has already seen an alert about it.
 */
interface Nearness {
  valid: boolean;
  distance: number;
  noPosition: boolean;
}
/**
 * Stands for "nothing speaks against it", also where no check applies. Its distance is not a
 * measured one.
 */
const NEAR: Nearness = { valid: true, distance: 0, noPosition: false };

@Component({
  selector: 'mission-detail-page',
  imports: [CommentedFrameComponent, MissionResultsPageComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './mission-detail.page.html',
  styleUrl: './mission-form.page.css',
})
export class MissionDetailPageComponent extends MissionPage {
  /**
   * Writes to the signal from which the title, the rights and the menu are computed, so they
   * follow. `initSlides` later replaces this mission with the loaded one.
   */
  @Input({ required: true }) set mission(mission: Mission) {
    this.shown.set(mission);
  }
  /** "location-mission-detail" if the page is part of another page. */
  @Input() mode?: string;
  @Input() hasIcon?: boolean;
  /**
   * Emitted instead of closing when the page is embedded, so that the surrounding page can react.
   */
  readonly missionDetailClosed = output<true>();

  /**
   * Becomes true once the first load has succeeded in all its parts. Loading again after coming
   * back does not reset it.
   */
  protected readonly isInit = signal(false);
  protected readonly isSavedOffline = signal(false);
  protected readonly numbers = signal({ questions: 0, photos: 0, slides: 0 });
  /**
   * The pages that the author of a request has answered, with the products of their catalogue
   * fields filled in.
   */
  protected readonly serviceSlides = signal<FormSlide[]>([]);
  protected readonly progress = signal<{ value?: number } | undefined>(undefined);
  protected readonly charts = signal<ScoreEntry[]>([]);
  protected readonly networkScore = signal<number | undefined>(undefined);

  private readonly missions = inject(MissionsService);
  private readonly keeper = inject(MissionKeeper);
  private readonly missionDatas = inject(MissiondatasService);
  /**
   * Set while `onBook` runs. It blocks a second answer, and keeps `onBack` from reading the
   * mission again in the middle of a booking.
   */
  private isBooking = false;

  protected readonly pageTitle = computed(() => TITLES[this.shown()?.type ?? ''] ?? 'MISSION');
  /**
   * Without a mission, all three rights are false.
   */
  protected readonly rights = computed(() => {
    const mission = this.shown();
    return {
      isBookable: Boolean(mission && this.missions.isBookable(mission)),
      isUnbookable: Boolean(mission && this.missions.isUnbookable(mission)),
      canParticipate: Boolean(mission && this.missions.canParticipate(mission)),
    };
  });
  /** Whether the answers of earlier steps of the workflow are shown below. */
  protected readonly hasEarlierSteps = computed(() => Boolean(this.shown()?.hasWorkflow && this.shown()?.workflowState));
  readonly moreActions = computed(() => this.actionsFor(this.shown()));

  override ngOnInit(): void {
    super.ngOnInit();
    const mission = this.shown();
    if (!mission) return;
    const { autoRenewOnBooking, status, _id } = mission as Mission & { autoRenewOnBooking?: boolean };
    // Booking such a mission creates one of the user's own, so this one has no comments.
    this.initComments(!(autoRenewOnBooking && !status) && !isOfflineId(_id));
    // The catch stands before the last step, so the wanted comments open even if loading failed.
    // The timeout puts that off until the current work is done.
    void this.load(mission)
      .catch((error: unknown) => this.utils.showGenericError(error))
      .then(() => setTimeout(() => this.openWantedComments()));
  }

  /** Somebody else may have booked the mission meanwhile. */
  protected override onBack({ isOld }: Back): void {
    const mission = this.shown();
    const failed = (error: unknown): void => this.log.error('A mission was not read again.', error);
    // Reads again only if the page reports that it is old. A booking under way changes the mission
    // itself, so it must not be overtaken by this.
    if (!isOld || !mission || this.isBooking) return;
    // A mission that has its pages would not be read.
    firstValueFrom(this.missions.getWithSlides({ ...mission, description: undefined }))
      .then((found) => found.description && this.load({ ...found, refusal: mission.refusal }))
      .catch(failed);
  }

  /**
   * Checks the place if needed, books, and closes the page. With a limit of 500 m, a "start" from
   * 1200 m away becomes a mere "book": the mission is reserved, then the alert tells the distance,
   * then the page closes.
   */
  protected async onBook(answer: Answer): Promise<void> {
    const mission = this.shown();
    if (!mission || this.isBooking) return;
    this.isBooking = true;
    this.setLoading(true);
    try {
      // Builds the name of the event from the answer: "unbook" becomes "missionUnbook".
      const event = `mission${answer[0].toUpperCase()}${answer.slice(1)}` as Parameters<
        typeof this.eventTracking.trackMissionEvent
      >[0];
      this.eventTracking.trackMissionEvent(event, mission);
      // Booking, giving back and downloading are possible from anywhere, so they skip the check.
      const { valid, distance, noPosition } = answer === 'start' || answer === 'continue' ? await this.checkGeofencing() : NEAR;
      // The mission is booked already, so there is nothing to reserve for a user who is still too
      // far away. Without a position, `checkGeofencing` has shown its own alert, and a second one
      // would be wrong.
      const isOnTheWay = !valid && answer === 'continue' && mission.status === 'booked';
      if (isOnTheWay) return noPosition ? undefined : await this.showGeofencingAlert(distance);
      const isFar = !valid && answer === 'start';
      // "download" and a "start" from too far away both only book. "continue" opens the form like
      // "start". "book", "unbook" and a "start" nearby stay as they are.
      const state = answer === 'download' || isFar ? 'book' : answer === 'continue' ? 'start' : answer;
      // The form opens over this page, and the page closes after it.
      const booking = this.utils.bookMission(state, mission);
      // The booking is not awaited before this line, because the loading state would otherwise
      // remain while the form is open.
      if (state === 'start') this.setLoading(false);
      // Only this means that it is done: a closed message answers null.
      if ((await booking) !== undefined) return;
      if (isFar && !noPosition) await this.showGeofencingAlert(distance);
      // Comes after the booking has succeeded, so a cancelled download leaves the kept answers
      // untouched.
      if (answer === 'download' && mission.hasWorkflow) await this.keepAnswers(mission);
      await new Promise((resolve) => setTimeout(resolve, BEFORE_CLOSING));
      await this.close();
      if (answer === 'download') {
        void this.dialog.toast({ message: 'KEPTOFFLINEMISSION', icon: 'check', position: 'top', closable: false });
      }
    } finally {
      // Runs on the early returns and on errors too, or the page would accept no further answer.
      this.isBooking = false;
      this.setLoading(false);
    }
  }

  /**
   * An embedded page has nothing of its own to close, so it only tells its host.
   */
  override async close(): Promise<void> {
    if (this.mode === 'location-mission-detail') this.missionDetailClosed.emit(true);
    else await super.close();
  }

  protected onShowQRCode(): void {
    void this.utils.showQRCode(`mode=mission&id=${this.shown()?._id}`);
  }

  /**
   * Builds the menu for the mission as it is shown now. Since `moreActions` computes it from the
   * signal, a handler that sets `shown` also renews the menu.
   */
  private actionsFor(mission?: Mission): ButtonConfig[] {
    if (!mission) return [];
    const { missions, utils } = this;
    // Gives a list of one entry or of none, so that the spreads below leave no gaps for hidden
    // actions.
    const offer = (text: string, description: string, icon: string, isVisible: boolean, handler: () => unknown) =>
      isVisible ? [menuEntry(text, icon, handler, { description: this.translate.get(description) })] : [];
    const isAssignable = Boolean(utils.getPermissions().canAssign) && missions.isAssignable(mission);
    const isOwn = mission.status === 'booked' && mission.ownerRef === this.session.userId;
    // A link for others needs a connection and a mission that has more than an offline id.
    const isKnown = !this.isOffline() && !isOfflineId(mission._id);
    const isForOthers = mission.type === 'mission' && !mission.hasWorkflow && isKnown && (isAssignable || isOwn);
    const isDeletable = mission.type === 'service' && missions.isDeletable(mission);
    return [
      ...offer('PREVIEW', 'PREVIEWDESCRIPTION', 'eye', missions.isPreviewable(mission), () => utils.showMissionPreview(mission)),
      ...offer('ASSIGN', 'MISSIONASSIGNDESCRIPTION', 'assign', isAssignable, async () => {
        const assigned = await utils.assignMission(mission);
        // Lays the changed fields over the mission, while scheduling below replaces it as a whole.
        if (assigned) this.shown.set({ ...mission, ...assigned.data });
      }),
      ...offer('SCHEDULE', 'MISSIONSCHEDULEDESCRIPTION', 'alarm', missions.isSchedulable(mission), async () => {
        const scheduled = await utils.scheduleMission(mission);
        if (scheduled?._id) this.shown.set(scheduled);
      }),
      ...offer('LINKTOFILLIN', 'LINKTOFILLINDESCRIPTION', 'link', isForOthers, () => utils.showMissionLink(mission, true)),
      ...offer('DELETE', 'MISSIONDELETEDESCRIPTION', 'delete', isDeletable, async () => {
        // The page stays open if the deletion did not take place.
        if (await utils.deleteService(mission)) await this.close();
      }),
    ];
  }

  /**
   * Fills the page, at the start and again when `onBack` has found a newer mission. The parts run
   * side by side and work on the given mission instead of waiting for each other's result. If one
   * of them rejects, `isInit` is not set and the caller handles the error.
   */
  private async load(mission: Mission): Promise<void> {
    const { descriptionRef } = mission;
    // Without a reference to a campaign nothing can be kept, and the mission counts as not saved.
    const kept = descriptionRef ? firstValueFrom(this.keeper.getMissionDescriptionFromCache(descriptionRef)) : undefined;
    this.isSavedOffline.set(Boolean(await kept));
    const parts = [
      this.initSlides(mission),
      this.initProgress(mission),
      this.initCharts(mission),
      this.initTranslations(mission),
    ];
    await Promise.all(parts);
    this.isInit.set(true);
  }

  /** The texts of the campaign may have changed since the client was started. */
  private async initTranslations({ descriptionRef }: Mission): Promise<void> {
    // A failure is only logged, because a rejection here would make the whole load fail over
    // texts.
    if (!descriptionRef || this.network.isOffline()) return;
    const failed = (error: unknown): void => this.log.error('The texts of the campaign are not known.', error);
    await this.utils.syncTranslations(true, null, false, [descriptionRef]).catch(failed);
  }

  private async initSlides(mission: Mission): Promise<void> {
    const loaded = await firstValueFrom(this.missions.getWithSlides(mission));
    // The refusal is taken from the mission that was passed in, whatever the loaded one holds.
    this.shown.set({ ...loaded, refusal: mission.refusal });
    this.numbers.set(this.missions.getMissionNumbers(loaded));
    // Without answers from the author of a request there is nothing to show, so the list stays
    // empty.
    const slides = (loaded.description?.slides ?? []).filter(({ service }) => service && loaded.serviceData);
    this.serviceSlides.set(await Promise.all(slides.map((slide) => this.withProducts(slide, loaded.serviceData ?? {}))));
  }

  /** Loads the products that the author of the request has chosen, or the whole catalogue if he has chosen none. */
  private async withProducts(slide: FormSlide, answers: Record<string, unknown>): Promise<FormSlide> {
    const load = async (field: FormField): Promise<FormField> => {
      if (field.type !== FormFieldType.catalog) return field;
      // The value may be missing, one product or a list. Nothing gives [], a product p gives [p],
      // and [p, q] stays [p, q], because `flat` removes one level.
      const chosen = [(answers[field.name] as { value?: unknown } | undefined)?.value ?? []].flat() as { _id?: string }[];
      const filter = chosen.length
        ? oneOf(
            '_id',
            chosen.map((product) => product._id),
          )
        : { field: 'catalogRef', operator: { _id: 'eq' }, value: (field as { catalog?: unknown }).catalog };
      const sorts = [{ colId: 'title', sort: 'asc' as const }];
      // Reads at most 10,000 products, sorted by title.
      const query = {
        collectionName: 'products',
        filters: [[filter]],
        sorts,
        skip: 0,
        limit: 10_000,
        noCount: true as const,
        orNone: true,
      };
      return { ...field, products: await firstValueFrom(this.broker.getAll(query)) } as FormField;
    };
    // Works on copies, so the slides of the loaded mission keep their fields unchanged. The order
    // of the items is preserved, and a slide without items gets an empty list.
    return { ...slide, items: await Promise.all((slide.items ?? []).map(load)) } as FormSlide;
  }

  private async initProgress(mission: Mission): Promise<void> {
    // The progress of a workflow follows from the mission itself, so the device is not asked.
    if (mission.hasWorkflow) return this.progress.set(workflowProgress(mission));
    const kept = await firstValueFrom(this.keeper.getMissionProgressFromCache<{ value?: number }>(mission._id));
    // If the mission was begun on another device, the backend knows the progress.
    this.progress.set(kept ?? mission.progress);
  }

  /** Loads the last score of the store. If that fails, the user can still do the mission. */
  private async initCharts(mission: Mission): Promise<void> {
    // Earlier scores come from the backend, which cannot be asked offline and does not know an
    // offline id.
    if (this.network.isOffline() || isOfflineId(mission._id)) return;
    // The two calls fail separately: without the campaign the earlier mission's own score can
    // still be shown, but without an earlier mission there is nothing to show.
    const [previous, description] = await Promise.all([
      this.missions.getPreviousMission(mission).catch(() => undefined),
      this.getScoredCampaign(mission).catch(() => undefined),
    ]);
    if (!previous) return;
    // Scores without a value are dropped here, so that an empty list means that the fallback is
    // needed. A score of 0 stays.
    const scores = withValues(scoreEntriesOf(description?.scoring), previous).filter(({ score }) => score.value !== undefined);
    // The campaign may have lost its scorings since.
    const own = previous.score ? [{ score: { ...previous.score, isActive: true } }] : [];
    this.charts.set(withCharts(scores.length ? scores : own, { ...mission, description }));
    // Not awaited, so a slow answer does not delay `isInit`, and an error leaves the rest of the
    // charts in place.
    this.missions.getNetworkAverageScore(mission).subscribe({
      next: (score) => this.networkScore.set(score),
      error: (error: unknown) => this.log.error('The score of the other stores is not known.', error),
    });
  }

  /** Missions only contain a part of their campaign. */
  private async getScoredCampaign({ description, descriptionRef }: Mission): Promise<Mission['description']> {
    // Saves a request if the mission already brings its scorings, or if there is no campaign to
    // ask for.
    if (description?.scoring?.length || !descriptionRef) return description;
    const campaign = await firstValueFrom(
      this.broker.getById<NonNullable<typeof description>>('missiondescriptions', descriptionRef).pipe(orWithoutNetwork(null)),
    );
    // Without a network the campaign is null, and the part inside the mission has to do.
    return campaign ?? description;
  }

  /** Some missions can only be done near their place. */
  async checkGeofencing(): Promise<Nearness> {
    const mission = this.shown();
    const { _geoloc, description, location } = mission ?? {};
    // Despite its name, this is the greatest distance allowed, in metres. Missing means 0, which
    // is no limit.
    const most = Number((description as { distanceMin?: number } | undefined)?.distanceMin ?? 0);
    // Written as `!(most > 0)` so that a value that is not a number also counts as no limit. A
    // place known only by its town is too vague to measure against.
    if (!_geoloc || !(most > 0) || location?.isPlacedByTown) return NEAR;
    // A refused or failed lookup becomes null and is treated as "no position" below, so it does
    // not end in a generic error.
    const position = await this.geoloc.getLocation(true, false).catch(() => null);
    if (!position) {
      await this.dialog.alert('GEOFENCINGERROR', this.translate.get('GEOFENCINGERRORNOPOSITIONDESCRIPTION'), 'cross', 'danger');
      return { valid: false, distance: 0, noPosition: true };
    }
    // The mission stores the longitude first, but `getDistance` takes the latitude first. Swapping
    // them would give wrong distances without an error.
    const [longitude, latitude] = _geoloc;
    // Turns kilometres into metres: 1.2 km becomes 1200, which is too far for a limit of 500.
    // Exactly 500 would still be near.
    const distance = 1000 * getDistance(latitude, longitude, position.latitude, position.longitude);
    return distance > most ? { valid: false, distance, noPosition: false } : NEAR;
  }

  private async showGeofencingAlert(distance: number): Promise<void> {
    // 850.4 becomes "850 m", while 1500 is formatted as 1.5 kilometres.
    const far = distance < 1000 ? `${Math.round(distance)} m` : formatDistanceKm(distance / 1000);
    const text = this.translate.get('GEOFENCINGERRORDESCRIPTION', { distance: far });
    await this.dialog.alert('GEOFENCINGERROR', text, 'cross', 'danger');
  }

  /** Keeps the answers of earlier steps for the form. What the user has typed there and not sent stays. */
  private async keepAnswers(mission: Mission): Promise<void> {
    const { keeper, missionDatas } = this;
    // Without a network this is null, and the answers on the device stay as they are.
    const stored = await firstValueFrom(this.missions.getData(mission._id).pipe(orWithoutNetwork(null)));
    if (!stored) return;
    const kept: Partial<MissionData> = (await firstValueFrom(keeper.getMissionDataFromCache(mission._id))) ?? {};
    // The answers as they were when the form was last opened here. Comparing with them shows which
    // side has changed an answer since.
    const known = await keeper.getOpenedAnswers(mission._id, stored);
    // As long as the form was never opened here, nothing was typed.
    const opened = known === undefined ? kept : known;
    // Merges the stored answers with those of this device, using the opened ones as the common
    // starting point.
    await keeper.addMissionDataToCache(mission, missionDatas.mergeMissionData(stored, kept, opened));
    // Finds the questions that were changed both here and in the backend. It has to use `kept` and
    // `opened` from before the merge, because the merged answers no longer show who changed what.
    const twice = changedTwice(kept, stored, opened, questionsIn(mission.description));
    // The new starting point must be kept together with the merged answers. With the old one, the
    // form would compare against outdated answers when it opens and take changes from elsewhere
    // for the user's own.
    await keeper.keepOpenedAnswers(mission._id, openedNow(stored, opened, twice));
  }
}
