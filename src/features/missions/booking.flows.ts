/** Books missions, starts them and gives them back: one, several, or all missions of a journey. */
import { MissionSubmissions } from './submission/mission-submissions.service';
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { NetworkService } from '@core/services/network.service';
import { MissionKeeper, isBookedOffline } from '@core/services/missions/mission-keeper';
import { MissionsService } from '@core/services/missions/missions.service';
import { TranslateService } from '@core/services/translate.service';
import { VersionService } from '@core/services/version.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { is, oneOf } from '@models/filters';
import type { Location } from '@models/location.model';
import type { Mission } from '@models/mission.model';
import { MissionBookMultiple } from '@models/mission-book-multiple.model';
import type { FormDynamicDialogOptions } from '@shell/dialogs/form-dialog-options';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { type Many, countOfMany, recordsOfMany } from '@shell/lists/list-choice';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { MissionOutcome, type Refused } from './mission-outcome';

/**
 * 'start' books like 'book' and then opens the form of the mission.
 */
export type BookingState = 'book' | 'start' | 'unbook';
/** Nothing after a success. With any other answer the current page stays open. */
export type BookingAnswer = undefined | null | true | 'cancel';

/**
 * The largest number of missions that one journey reads and books; the query has no second page.
 */
const MOST_OF_JOURNEY = 1000;
/**
 * A missing list counts as an empty one.
 */
const idsOf = (records?: { _id: string }[] | null): string[] => (records ?? []).map(({ _id }) => _id);

/**
 * Single missions, journeys and choices made offline all go through `book` or `giveBack`, which
 * throw on failure. The public methods decide how a failure is shown: at once for one mission,
 * collected for several. Lists learn of the changes through the events in `UtilsService`.
 */
@Injectable({ providedIn: 'root' })
export class BookingFlows {
  private readonly submissions = inject(MissionSubmissions);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly broker = inject(BrokerService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly version = inject(VersionService);
  private readonly missions = inject(MissionsService);
  private readonly keeper = inject(MissionKeeper);
  private readonly outcome = inject(MissionOutcome);
  private readonly forms = inject(FormThenSave);

  /**
   * Errors from booking and giving back become the answer of `showMissionSavingError`, so they
   * don't reach the caller. A missing state is thrown before the `try` and does. If `withAnswers`
   * is left out, the user may be asked about an audit.
   */
  async bookMission(state: BookingState, mission: Mission, withAnswers?: boolean): Promise<BookingAnswer> {
    if (!state) throw new Error('no state');
    try {
      return state === 'unbook' ? await this.unbook(mission) : await this.book(mission, state === 'start', withAnswers);
    } catch (error) {
      return this.outcome.showMissionSavingError(mission, error, 'MISSIONBOOKEDERROR');
    }
  }

  /** Returns the missions that were refused, or nothing if the user cancels. */
  async bookMissions(state: 'book' | 'unbook', chosen?: Many<Mission> | null): Promise<Mission[] | undefined> {
    // An empty choice ends like a cancelled one, without a dialog.
    const count = chosen ? await countOfMany(chosen) : 0;
    if (!chosen || !count) return undefined;
    const isBooking = state !== 'unbook';
    const message = this.translate.get(isBooking ? 'BOOKMULTIPLECONFIRM' : 'UNBOOKMULTIPLECONFIRM', {
      smart_count: count,
    });
    if (
      !(await this.dialog.confirm({
        header: this.translate.get(isBooking ? 'ZUVEXABOOK' : 'UNBOOK'),
        message,
        cssClass: isBooking ? '' : 'danger',
      }))
    )
      return undefined;
    // Online, bookings are sent together by their ids. Giving back, and booking without a network,
    // goes mission by mission below. Here the mission stands for its own booked record, as
    // `bookEmit` gets it twice; with equal ids it does not take a poll out of the lists.
    if (isBooking && !this.network.isOffline()) {
      return this.outcome.ofMany(
        'BOOKINGMISSIONS',
        chosen,
        (ids) => this.missions.bookMany(ids),
        (mission) => this.bookEmit(mission, mission),
      );
    }
    // A refusal is noted and the loop goes on, so one failing mission does not hold up those after
    // it.
    const refused: Refused[] = [];
    for (const mission of await recordsOfMany(chosen)) {
      try {
        if (isBooking) this.bookEmit(mission, await firstValueFrom(this.missions.book(mission)));
        else await this.giveBack(mission);
      } catch (error) {
        refused.push({ mission, error });
      }
    }
    if (refused.length) await this.outcome.showRefused(refused, count);
    return refused.map(({ mission }) => mission);
  }

  /** Books all open missions of the stores that the user chooses. */
  async bookMultipleMissions(location?: Location | null): Promise<void> {
    const form: FormDynamicDialogOptions = {
      data: { locations: location ? [location] : null },
      options: {
        collectionName: MissionBookMultiple,
        saveText: 'ZUVEXABOOK',
        title: 'BOOKYOURJOURNEY',
        noTenant: true,
        footerButtons: [
          {
            text: () => this.translate.get('VIEWMISSIONS'),
            icon: () => 'eye',
            fill: () => 'outline',
            // Without a store there is no journey to show, so the button waits for the first one.
            isDisabled: (data) => !(data['locations'] as unknown[] | null)?.length,
            handler: (data) => this.showBookMultipleMissions(data as MissionBookMultiple),
          },
        ],
      },
    };
    // Turns the chosen stores and descriptions into the missions to be booked. Nothing is booked
    // yet: the number found is first shown for confirmation.
    const missions = await this.forms.open(form, async (chosen: MissionBookMultiple) => {
      const query = { collectionName: 'missions', filters: this.getBookMultipleMissionsFilters(chosen), sorts: null, skip: 0 };
      return (await firstValueFrom(this.broker.getAll<Mission>({ ...query, limit: MOST_OF_JOURNEY }))).data;
    });
    if (!missions?.length) return;
    const message = this.translate.get('BOOKMISSIONSCONFIRM', { smart_count: missions.length });
    if (!(await this.dialog.confirm({ header: this.translate.get('BOOKMISSIONS'), message }))) return;
    const hasAudit = missions.some(({ description }) => isAudit(description));
    // Asked once for the whole journey. Since the result is always true or false,
    // `fetchPreviousMission` does not ask again for each audit.
    const withAnswers = hasAudit && (await this.askForAnswers());
    const results: unknown[] = [];
    const refused: Refused[] = [];
    await this.outcome.withProgress('BOOKINGMISSIONS', async (progress) => {
      for (const mission of missions) {
        // Notes the error and returns null, so that a refused mission still adds an entry to
        // `results`. The progress therefore reaches 100 even after refusals: with 4 missions, the
        // third entry gives 75.
        const refuse = (error: unknown): null => (refused.push({ mission, error }), null);
        // Calls `book` rather than `bookMission`, which would show every error by itself in the
        // middle of the progress.
        results.push(await this.book(mission, false, withAnswers).catch(refuse));
        progress.emit((100 * results.length) / missions.length);
      }
    });
    this.utils.missionBookMultiple$.emit(results);
    if (refused.length) await this.outcome.showRefused(refused, missions.length);
  }

  /** Shows the missions that would be booked for the journey. */
  showBookMultipleMissions(journey: MissionBookMultiple): Promise<unknown> {
    return this.utils.showEntityGrid({
      collectionName: 'missions',
      title: 'MISSIONS',
      filters: this.getBookMultipleMissionsFilters(journey),
      multiple: false,
      hideSave: true,
      closeOnSelection: false,
      showSearch: true,
    });
  }

  /**
   * Used both for the preview and for the booking, so that the user sees the missions he would
   * book. Without descriptions that filter is left out and every description fits. The null beside
   * the user's id and role lets missions through that are not tied to an owner or a role.
   */
  getBookMultipleMissionsFilters({ locations, descriptions }: MissionBookMultiple) {
    const role = this.session.user?.['role'] as string | undefined;
    return [
      [
        oneOf('locationRef', idsOf(locations)),
        ...(descriptions?.length ? [oneOf('descriptionRef', idsOf(descriptions))] : []),
        is('status', 'nin', ['finished', 'archived', 'scheduled', 'booked']),
        is('ownerRef', 'inq', [this.session.userId, null]),
        is('roles', 'inq', [role, null]),
        is('type', 'inq', ['mission']),
        // Missions with a workflow are left out: their steps say whose turn it is.
        is('hasWorkflow', 'neq', true),
      ],
    ];
  }

  /** Lets the user start an audit with the answers of the last one, if he wants to. */
  async fetchPreviousMission(mission: Mission, withAnswers?: boolean): Promise<Mission> {
    // A mission that was sent back already knows the former mission.
    const former = mission.originalId ? undefined : this.missions.getPreviousMission(mission, false);
    // If the network breaks meanwhile, the mission begins as it does without one.
    const orNone = (error: unknown): undefined => {
      // Online, the error is a real one and ends the booking. Offline, the result is undefined, as
      // if there were no former mission.
      if (!this.network.isOffline()) throw error;
    };
    // Writes to the mission that was passed in. An id that is already there is kept, and nothing
    // is awaited.
    mission.originalId ??= (await former?.catch(orNone))?._id;
    if (isAudit(mission.description)) {
      // The caller's choice comes first, then the one stored with the mission. The user is asked
      // only if neither is set and there is a former mission to take answers from.
      const isWanted = withAnswers ?? mission.republishedWithAnswers ?? (mission.originalId ? await this.askForAnswers() : false);
      if (isWanted) mission.republishedWithAnswers = true;
    }
    return mission;
  }

  async unbookConfirm(_mission: Mission): Promise<boolean> {
    const [header, message] = [this.translate.get('UNBOOK'), this.translate.get('UNBOOKCONFIRM')];
    return (await this.dialog.confirm({ header, message, cssClass: 'danger' })) === true;
  }

  /**
   * `mission` is the record as the lists show it, `booked` the one that came of it. If poll 'p1'
   * becomes mission 'm1' and allows one answer, 'p1' is removed first and 'm1' announced after it.
   * With `allowMultiple`, or with an id made offline, 'p1' stays.
   */
  bookEmit(mission: Mission, booked: Mission): void {
    const { missionBooked$, pollBooked$, serviceBooked$ } = this.utils;
    const event = mission.type === 'poll' ? pollBooked$ : mission.type === 'service' ? serviceBooked$ : missionBooked$;
    // Booking a poll creates a mission of the user's own. If he can only answer it once, the poll itself leaves the lists.
    const takesOne = mission.type === 'poll' && (booked.description as { allowMultiple?: boolean } | undefined)?.allowMultiple !== true; // prettier-ignore
    if (takesOne && !isBookedOffline(booked._id) && booked._id !== mission._id) this.unbookEmit(mission, null);
    event.emit(booked);
  }

  /** Without `result` the mission is removed from all lists. */
  unbookEmit(mission: Mission, result: unknown): void {
    const { missionUnbooked$, pollUnbooked$, serviceUnbooked$ } = this.utils;
    // Without a result, the mission itself tells the lists which entry is meant.
    const item = (result as Mission | null) ?? mission;
    // A result with an `_id` replaces the entry; any other, such as null or an empty object,
    // removes it. Events for services carry the item alone, without this flag.
    if (mission.type === 'service') serviceUnbooked$.emit(item);
    else (mission.type === 'poll' ? pollUnbooked$ : missionUnbooked$).emit({ item, remove: !(result as Mission | null)?._id });
  }

  private async unbook(mission: Mission): Promise<BookingAnswer> {
    // 'cancel' keeps the page open, whereas undefined reports success.
    if (!(await this.unbookConfirm(mission))) return 'cancel';
    await this.giveBack(mission);
    return undefined;
  }

  private async giveBack(mission: Mission): Promise<void> {
    const { _id, type } = mission;
    // Has to succeed before anything else happens. If it throws, the stored answers are kept and
    // no list is told of a change.
    const result = await firstValueFrom(this.missions.unbook(mission));
    // Answers that the backend has refused are not to be corrected any more.
    await this.submissions.forget(mission);
    // The id and type were taken before the calls, so the event names the right entry and goes to
    // the right lists even if the object has changed meanwhile.
    this.unbookEmit({ ...mission, _id, type } as Mission, result);
  }

  private async book(shown: Mission, starts: boolean, withAnswers?: boolean): Promise<BookingAnswer> {
    // Checked before anything is read or sent. The error is shaped so that it can be handled like
    // a refusal from the backend.
    if (shown.versionmin && !this.version.isCurrentVersionHigherThan(shown.versionmin)) throw tooOld();
    const isOffline = this.network.isOffline();
    // The list may show an older state than the user's own copy on the device.
    const own = await this.keeper.getOwnMission(shown);
    // The user's own copy wins when there is no network, when it is already pending, or when it
    // carries a refusal. In other cases the mission from the list is used.
    const mission = own && (isOffline || own.status === 'pending' || own.refusal) ? own : shown;
    const steps = mission.hasWorkflow ? mission.description?.workflow?.steps : undefined;
    // True if the current step of the workflow is a parallel one. Such a mission is neither booked
    // nor announced here, just read again.
    const isParallel = steps?.some(({ _id, type }) => _id === mission.workflowState?.['stepId'] && type === 'parallel') ?? false;
    // A booked mission counts as open again if it needs rebooking; a pending one never does.
    const isOpen = mission.status !== 'pending' && (mission.status !== 'booked' || mission.needsRebooking === true);
    // A mission that stays open can be done again while the answers of the last time are on their way.
    const isAgain =
      !own && (await this.submissions.waiting()).some(({ mission: { bookedFromRef } }) => bookedFromRef === shown._id);
    // A function, so that the request is made only in the branch that needs it. Offline it gives
    // back the mission as it is.
    const refreshed = () => (isOffline ? Promise.resolve(mission) : firstValueFrom(this.missions.getWithSlides(mission)));
    // Three cases: an open mission is booked, and online its predecessor is looked up first. A
    // pending one is used as it stands. Anything else, such as a booked mission without
    // `needsRebooking` or any parallel step, is refreshed.
    const booked =
      isOpen && !isParallel
        ? await firstValueFrom(
            this.missions.book(isOffline ? mission : await this.fetchPreviousMission(mission, withAnswers), isAgain),
          )
        : mission.status === 'pending' && !isParallel
          ? mission
          : await refreshed();
    if (booked?._id) {
      // The copy on the device is written before the event goes out, so that whoever reacts to the
      // event can already find it.
      await this.keeper.addMissionToCache(booked);
      const { description } = booked;
      // A description without slides is not stored, since no form could be shown from it.
      if (description?._id && description.slides?.length) await this.keeper.addMissionDescriptionToCache(description);
      // Passes `shown`, not `mission`, because the lists know the entry by the record they
      // displayed.
      if (!isParallel) this.bookEmit(shown, booked);
    }
    // Comes last, when the booking is stored and announced. The slides are fetched for the booked
    // record, which may have another id than the one shown.
    if (starts) await this.utils.showMissionForm(await firstValueFrom(this.missions.getWithSlides(booked)));
    return undefined;
  }

  private async askForAnswers(): Promise<boolean> {
    // The first key is the header, the second the message; the order matters.
    const [header, message] = ['AUDITREPUBLISH', 'AUDITREPUBLISHWITHANSWERS'].map((key) => this.translate.get(key));
    return (await this.dialog.confirm({ header, message })) === true;
  }
}

/** Has the same shape as refusals of the backend. */
const tooOld = () => Object.assign(new Error('The client is too old'), { error: { error: { name: 'MISSIONBOOKVERSION' } } });

/**
 * A missing description counts as no audit.
 */
const isAudit = (description: Mission['description']): boolean =>
  Boolean((description as { audit?: boolean } | null | undefined)?.audit);
