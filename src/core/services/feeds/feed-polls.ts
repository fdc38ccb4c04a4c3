/** Answers the poll of a post: each person has one answer, unless the poll takes several. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { SessionService } from '@core/session/session.service';
import type { Feed } from '@models/feed.model';
import { is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';
import { FeedPushes } from './feed-pushes';

/** The form of the poll was archived or deleted, while its post still exists. */
export class PollIsOver extends Error {}

@Injectable({ providedIn: 'root' })
export class FeedPolls {
  private readonly broker = inject(BrokerService);
  private readonly keeper = inject(MissionKeeper);
  private readonly session = inject(SessionService);
  private readonly pushes = inject(FeedPushes);

  /**
   * Opens the poll of a post, or the user's answer to it. `openForm` tells whether the user has sent the form. Answers true
   * when there is a new answer.
   */
  async showFeedPoll(
    post: Feed,
    setLoading: (isLoading: boolean) => void,
    showAnswer: (mission: Mission) => unknown,
    openForm: (mission: Mission) => Promise<boolean>,
  ): Promise<boolean> {
    setLoading(true);
    let mission: Mission;
    try {
      const form = await firstValueFrom(
        this.broker.getById<MissionDescription>('missiondescriptions', String(post.pollRef), ['*']),
      );
      if (!form) throw new PollIsOver();
      const known = await this.getAnswers(form._id);
      const takesMore = (form as { allowMultiple?: boolean }).allowMultiple === true;
      // The next answer does not wait for the last one, which may still be on its way.
      const kept = takesMore ? await this.keeper.getAllMissionsFromCache() : [];
      const isOnItsWay = (id: string) => kept.some(({ _id, status }) => _id === id && status === 'pending');
      const open = known.find(({ _id, status }) => status !== 'finished' && !isOnItsWay(_id));
      mission = { ...(open ?? (takesMore ? undefined : known[0]) ?? (await this.begin(form))), description: form } as Mission;
    } finally {
      setLoading(false);
    }
    if (mission.status === 'finished') {
      showAnswer(mission);
      return false;
    }
    if (!(await openForm(mission))) return false;
    this.pushes.tellOfAnswer(post);
    return true;
  }

  private async getAnswers(descriptionRef: string): Promise<Mission[]> {
    // To-dos that follow from answers belong to the same form.
    const filters = [
      [is('type', 'eq', 'poll'), is('descriptionRef', 'eq', descriptionRef), is('ownerRef', 'eq', this.session.userId)],
    ];
    const own = { collectionName: 'missions', filters, fields: ['*'], limit: -1, orNone: true };
    return firstValueFrom(this.broker.getAll<Mission>({ ...own, noCount: true }));
  }

  private begin({
    _id,
    title,
    _tenantRef,
    skipValidation,
    group,
  }: MissionDescription & { skipValidation?: boolean }): Promise<Mission> {
    const mission: Partial<Mission> = {
      ...({ title, type: 'poll', isFeed: true, skipValidation, descriptionRef: _id, _tenantRef } as Partial<Mission>),
      status: 'booked',
      ownerRef: this.session.userId ?? undefined,
    };
    this.broker.setAcl(mission, group, false, 'missions');
    return firstValueFrom(this.broker.create('missions', mission));
  }
}
