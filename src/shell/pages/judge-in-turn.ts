/** Opens missions that wait for validation one after another: when one is validated or rejected, the next one opens. */
import type { Mission } from '@models/mission.model';
import type { AppGridComponent } from '../lists/app-grid.component';
import type { UtilsService } from '../utils/utils.service';

/** `show` opens a mission and resolves when it is closed. Closing a mission without a decision returns to the list. */
export async function judgeInTurn(
  { missionValidationChanged$ }: Pick<UtilsService, 'missionValidationChanged$'>,
  first: Mission,
  list: AppGridComponent,
  show: (mission: Mission) => Promise<unknown>,
): Promise<void> {
  for (let mission: Mission | undefined = first; mission;) {
    const { _id }: Mission = mission;
    const place: number = list.data.findIndex((row) => row._id === _id);
    let isJudged = false;
    const verdicts = missionValidationChanged$.subscribe((judged) => (isJudged ||= judged._id === _id));
    await show(mission).finally(() => verdicts.unsubscribe());
    mission = isJudged ? await nextOf(list, mission, place) : undefined;
  }
}

/** The mission that has taken the place of the last one. At the end of the list, the first one that was skipped. */
async function nextOf(list: AppGridComponent, judged: Mission, place: number): Promise<Mission | undefined> {
  // Perhaps the next one opens before the list has been read again.
  list.remove(judged);
  if (!list.data[place]) await list.filled;
  return list.data[place] ?? list.data[0];
}
