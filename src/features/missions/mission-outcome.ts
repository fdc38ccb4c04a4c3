/** Tells the user about the progress of sending missions, and about the result. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import type { ManyMissions } from '@contract/mission.procedures';
import type { EntityBase } from '@contract/wire';
import { isCutOff } from '@core/data/failures';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { labelled } from '@helpers/format';
import { translateStoredText } from '@helpers/text';
import type { Mission } from '@models/mission.model';
import { type Many, idsOfMany } from '@shell/lists/list-choice';
import { serverErrorOf } from '@shell/utils/outcome.flows';
import type { MissionEnd } from '@shell/utils/event-hub';
import { UtilsService } from '@shell/utils/utils.service';
import { type Observable, firstValueFrom } from 'rxjs';

/** Texts that explain errors, by the key that the caller gives or by the name of the error. */
export const EXPLAINED: Partial<Record<string, string>> = {
  QUIZZNOTVALID: 'QUIZZSAVEDERROR',
  NOT_FOUND_ERR: 'MISSIONPHOTONOTFOUNDERROR',
  AuthorizationRequired: 'MISSIONNOTALLOWED',
};

/** What happens to a mission after its answers were sent. */
export const END_OF = { finish: 'finished', review: 'inReview', part: 'partDone' } as const;

export interface Refused {
  mission: Mission;
  error: unknown;
}

@Injectable({ providedIn: 'root' })
export class MissionOutcome {
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);

  /** `_mission` is not used: callers pass it. */
  showMissionSavingError(_mission: Mission | null | undefined, error: unknown, key?: string): Promise<true | null> {
    return this.dialog.alert('ERROR', [this.explain(error, key)], 'rejected', 'danger');
  }

  /** Shows which of several missions were refused, each with its reason. */
  async showRefused(refused: readonly Refused[], total: number): Promise<void> {
    const done = total > 1 ? [this.translate.get('SOMEREFUSED', { done: total - refused.length, total })] : [];
    const lines = refused.map(({ mission: { title = '', location, address }, error }) => {
      const place = location?.title ?? address;
      return labelled([translateStoredText(title), place].filter(Boolean).join(', '), this.explain(error, 'UNKNOWN_ERROR'));
    });
    await this.dialog.alert('ERROR', [...done, ...lines], 'rejected', 'danger');
  }

  /** Handles many missions in one call. Shows and returns those that were refused. */
  async ofMany(
    message: string,
    missions: Many<Mission>,
    act: (ids: string[]) => Observable<ManyMissions>,
    announce: (mission: Mission) => void,
  ): Promise<Mission[]> {
    const ids = await idsOfMany(missions);
    const { done, refused } = await this.withProgress(message, () => firstValueFrom(act(ids)), false);
    for (const mission of done) announce(mission);
    if (refused.length) await this.showRefusedBy(refused, ids.length);
    return refused.map(({ mission }) => mission);
  }

  /** The same for missions that the backend has refused in a call for many. */
  showRefusedBy(refused: ManyMissions['refused'], total: number): Promise<void> {
    return this.showRefused(
      refused.map(({ mission, error }) => ({ mission, error: { error: { error } } })),
      total,
    );
  }

  private explain(error: unknown, key?: string): string {
    const { name, message } = serverErrorOf(error);
    const explained = Object.entries(EXPLAINED).find(([reason]) => [key, name, message].includes(reason))?.[1];
    // Names without a text are not meant for users.
    const known = name && this.translate.hasKey(name) ? name : undefined;
    const otherwise = key && isCutOff(error) ? 'NOTSENTOFFLINE' : (key ?? 'MISSIONSAVEDERROR');
    if (key === 'MISSIONBOOKEDERROR') return this.translate.get(known ?? otherwise);
    return this.translate.get(explained ?? known ?? message ?? otherwise);
  }

  async showMissionSavingSuccess(_mission: Mission, key: string): Promise<void> {
    // In a slow network, lists would otherwise offer the mission for some seconds more.
    this.utils.readAgain$.emit({ place: document.body, isOld: false, isClosing: true });
    await this.dialog.alert(null, [this.translate.polyglot(key)], 'check', 'app-color');
  }

  /** Announces the end of a mission. Polls and requests have events of their own. */
  announceEnd(mission: Mission, outcome: MissionEnd['outcome']): void {
    const { missionFinished$, pollFinished$, serviceFinished$ } = this.utils;
    const item = mission as Mission & EntityBase;
    (mission.type === 'poll' ? pollFinished$ : missionFinished$).emit({ item, outcome });
    if (mission.type === 'service') serviceFinished$.emit(item);
  }

  /** Announces that the answers wait on this device. */
  announceWaiting(mission: Mission, message: string): void {
    this.tell(message);
    this.utils.missionFinishedOffline$.emit(mission as Mission & EntityBase);
  }

  tell(text: string): void {
    const message = this.translate.get(text);
    void this.dialog.toast({ message, position: 'top', closable: false, closeButtonText: 'ZUVEXAOK' });
  }

  /** Shows a message until the work has ended, with a bar for its progress unless it is a single call. */
  async withProgress<T>(message: string, work: (progress: EventEmitter<number>) => Promise<T>, hasSteps = true): Promise<T> {
    const progress = new EventEmitter<number>();
    const progressEvent = hasSteps ? progress : undefined;
    const options = { message, position: 'top', duration: 0, showBackdrop: true, closable: false, progressEvent };
    const toast = await this.dialog.createToast(options);
    try {
      return await work(progress);
    } finally {
      await toast.dismiss();
    }
  }
}
