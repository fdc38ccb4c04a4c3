/** Decides who does a mission, and when. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { MissionCreatorService } from '@core/services/missions/creation/mission-creator.service';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissionsService } from '@core/services/missions/missions.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { DateInput } from '@helpers/dates';
import type { Filters } from '@models';
import { is, oneOf } from '@models/filters';
import type { Mission } from '@models/mission.model';
import type { User } from '@models/user.model';
import type { Many } from '@shell/lists/list-choice';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { MissionOutcome } from './mission-outcome';
import { MissionSubmissions } from './submission/mission-submissions.service';

/**
 * Shared by the toasts for one and for several missions. Each caller spreads it and adds its own
 * `message`.
 */
const TOAST = { cssClass: 'app-color', position: 'top', duration: 4000, closable: true, closeButtonText: 'ZUVEXAOK' };

@Injectable({ providedIn: 'root' })
export class PlanningFlows {
  private readonly utils = inject(UtilsService);
  private readonly missions = inject(MissionsService);
  private readonly session = inject(SessionService);
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly outcome = inject(MissionOutcome);
  private readonly keeper = inject(MissionKeeper);
  private readonly submissions = inject(MissionSubmissions);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly missionCreator = inject(MissionCreatorService);

  /** Null if the user chooses nobody. Undefined after an error, which the user has seen. */
  async assignMission(mission: Mission): Promise<{ data: Mission } | null | undefined> {
    // The store of the mission wins over the store of the user. If neither has one, the choice is
    // not limited by store.
    const store = mission.locationRef ?? this.session.user?.locationRef;
    // Both conditions go into one inner list. A mission with a store and two roles gives two
    // conditions, one `is` and one `oneOf`; a mission without roles gives no role condition, since
    // an empty list would be no useful limit.
    const filters: Filters = [
      [...(store ? [is('locationRef', 'inq', [store])] : []), ...(mission.roles?.length ? [oneOf('role', mission.roles)] : [])],
    ];
    const picked = await this.utils.showUserSelection({ saveText: 'ASSIGN', filters });
    const user = picked?.data as User | undefined;
    if (!user) return null;
    try {
      const answer = await firstValueFrom(this.missions.assign(mission, user));
      // Fields of the answer win over those of the mission that was passed in. Listeners get this
      // merged copy, while the caller gets the answer as it came.
      const assigned = { ...mission, ...answer.data };
      // Polls are announced on a stream of their own, so a listener that wants both kinds must
      // subscribe to both.
      (mission.type === 'poll' ? this.utils.pollBooked$ : this.utils.missionBooked$).emit(assigned);
      await this.utils.showResultDialog('ASSIGN', 'ASSIGNSUCCESS', true);
      return answer;
    } catch (error) {
      await this.outcome.showMissionSavingError(mission, error, 'UNKNOWN_ERROR');
      return undefined;
    }
  }

  /** Null if the user chooses no date, or after an error: the mission then keeps its date. */
  async scheduleMission(mission: Mission): Promise<Mission | null> {
    const date = await this.showScheduleModal(mission.duedate);
    if (!date) return null;
    try {
      const scheduled = await this.schedule(mission, date);
      // Not awaited: the caller gets the mission at once, while the toast may still be open.
      void this.tellScheduled(scheduled);
      // Uses the date that the user chose, not one read from the answer. It is not awaited either,
      // so the question about the calendar does not hold up the caller.
      if (this.coreConfig.isNativeMobile()) void this.offerCalendar(scheduled, new Date(date));
      return scheduled;
    } catch (error) {
      await this.outcome.showMissionSavingError(mission, error, 'UNKNOWN_ERROR');
      return null;
    }
  }

  /** Gives all missions the same date. Returns those that were refused, after telling the user why. Null if he chooses no date. */
  async scheduleMissions(missions: Many<Mission>): Promise<Mission[] | null> {
    // Proposes the current moment, whatever dates the missions have now.
    const date = await this.showScheduleModal(new Date());
    if (!date) return null;
    const scheduled: Mission[] = [];
    // The last callback fills `scheduled` while `ofMany` runs, so the list must be read only after
    // this await.
    const refused = await this.outcome.ofMany(
      'UPDATING',
      missions,
      (ids) => this.missions.scheduleMany(ids, new Date(date)),
      (mission) => scheduled.push(mission),
    );
    // `scheduleMany` is called directly and not through `schedule`, so the event for each mission
    // has to be sent here.
    for (const mission of scheduled) this.utils.missionScheduled$.emit(mission);
    // If every mission was refused there is no message of success. With 5 missions and 2 of them
    // refused, `count` is 3 if the other 3 reached the callback.
    if (scheduled.length) {
      const message = this.translate.get('SCHEDULEMULTIPLESUCCESS', { count: scheduled.length, smart_count: scheduled.length });
      void this.dialog.toast({ ...TOAST, message });
    }
    return refused;
  }

  /** True if the request was deleted. */
  async deleteService(request: Mission): Promise<boolean> {
    // A draft gets the question about deleting, any other request the question about unbooking.
    const isDraft = request.status === 'draft';
    const question = isDraft
      ? { header: 'DELETE', message: this.translate.get('DELETEALLCONFIRM', { total: 1 }) }
      : { header: 'UNBOOK', message: 'UNBOOKSERVICECONFIRM' };
    if (!(await this.dialog.confirm({ ...question, cssClass: 'danger' }))) return false;
    // Either condition is enough to take the local way: such a request is dropped with
    // `dropDraft`, and `unbook` is not called for it.
    const isHereOnly = isDraft || this.missions.isBookedOffline(request._id);
    // The two steps run one after the other. If `forget` fails, the cache is left as it is and the
    // error ends in the catch below.
    const dropDraft = async (): Promise<void> => {
      await this.submissions.forget(request);
      await this.keeper.cleanupMissionCache(request);
    };
    // `firstValueFrom` rejects when a stream completes without a value. The default value makes
    // such an empty answer count as success.
    const unbook = () => firstValueFrom<unknown, undefined>(this.missions.unbook(request), { defaultValue: undefined });
    try {
      await this.utils.whileLoading<unknown>(isHereOnly ? dropDraft : unbook);
      // Sent for both ways, but only after the work has succeeded, so listeners do not drop a
      // request that is still booked.
      this.utils.serviceUnbooked$.emit(request);
      return true;
    } catch (error) {
      await this.outcome.showMissionSavingError(request, error, 'UNKNOWN_ERROR');
      return false;
    }
  }

  /**
   * Merges the answer over the mission and announces the result. Errors pass through to
   * `scheduleMission`, which shows them, and then no event is sent.
   */
  private async schedule(mission: Mission, date: DateInput): Promise<Mission> {
    const scheduled = { ...mission, ...(await firstValueFrom(this.missions.schedule(mission, new Date(date)))) };
    this.utils.missionScheduled$.emit(scheduled);
    return scheduled;
  }

  /**
   * Loads the page only when it is needed, and proposes the current moment if there is no date
   * yet. Closing without a choice gives no data, so callers test for any empty result and not just
   * for null.
   */
  private async showScheduleModal(date?: DateInput | null): Promise<DateInput | null | undefined> {
    const { AppSchedulePageComponent: component } = await import('./schedule.page');
    const closed = await this.dialog.modal<DateInput>({
      component,
      data: { date: date ?? new Date(), height: 'small' },
    });
    return closed?.data;
  }

  /** The message has a button that opens the mission, because it may have left the list. */
  private async tellScheduled(mission: Mission): Promise<void> {
    // Waits until the toast is closed. Only a closing that carries `data` opens the mission.
    const closed = await this.dialog.toast({ ...TOAST, message: 'SCHEDULESUCCESS' });
    if (closed?.data) await this.utils.showMissionDetail({ mission });
  }

  /**
   * The calendar entry is made only after the user has agreed.
   */
  private async offerCalendar(mission: Mission, start: Date): Promise<void> {
    const question = { header: 'CALENDAR', message: 'ADDMISSIONTOCALENDARCONFIRM', icon: 'calendar' };
    if (await this.dialog.confirm(question)) await this.missionCreator.createCalendarFromMission(mission, start);
  }
}
