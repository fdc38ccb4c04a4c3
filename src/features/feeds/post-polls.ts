/** Shows the results of polls to users who may see them. They are loaded after the posts, which do not wait for them. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { NoConnection } from '@core/data/failures';
import { FeedPolls, PollIsOver } from '@core/services/feeds/feed-polls';
import { FeedsService } from '@core/services/feeds/feeds.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TenantTexts } from '@core/services/tenant-texts';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { ChartPoint } from '@design-system/charts/chart-options';
import { themeColorValue } from '@helpers/colors';
import { translateStoredText } from '@helpers/text';
import type { Feed } from '@models/feed.model';
import { is } from '@models/filters';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class PostPolls {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly log = inject(LogService);
  private readonly feedPolls = inject(FeedPolls);
  private readonly feeds = inject(FeedsService);
  private readonly texts = inject(TenantTexts);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);

  /** Loads the chart of each poll and announces the changed post. The author of a poll sees the results without having answered. */
  async showResults(posts: readonly Feed[]): Promise<void> {
    const isShown = (post: Feed) => post.pollIsAnswered || (post.pollRef && post.userRef === this.session.userId);
    const asking = posts.filter((post) => isShown(post) && !post.pollChartDefinition && this.maySeeResults(post));
    for (const post of asking) {
      const item = await this.withForm(post)
        .then((whole) => this.updatePollChart(whole))
        .catch((error: unknown) => this.log.error('A poll has no chart.', error));
      if (!item?.pollChartDefinition || !(post.pollIsAnswered || item.pollTotal)) continue;
      // Everything else of the post may have changed while its chart was loading.
      const { _id, poll, pollChartDefinition, pollChartConfig, pollTotal, pollBarTotal } = item;
      const chart = { poll, pollChartDefinition, pollChartConfig, pollTotal, pollBarTotal };
      this.utils.feedUpsert$.emit({ item: { _id, ...chart }, updateOnly: true });
    }
  }

  /** Lets the user answer the poll, or shows his answer. Afterwards the post shows the results. */
  async showFeedPoll(post: Feed): Promise<void> {
    const openForm = async (mission: Mission): Promise<boolean> => {
      const closed = (await this.utils.showMissionForm(mission)) as { data?: unknown } | null;
      return Boolean(closed?.data);
    };
    const setLoading = (isLoading: boolean): void => this.utils.loading$.emit(isLoading);
    const showAnswer = (mission: Mission) => this.utils.showMissionDetail({ mission });
    try {
      // The device does not have his answer, and a second one would be refused.
      if (post.pollIsAnswered && this.network.isOffline()) throw new NoConnection('missions');
      const isNew = await this.feedPolls.showFeedPoll(post, setLoading, showAnswer, openForm);
      if (!isNew && post.pollIsAnswered) return;
      // Without a new answer here, the user may have answered on another device.
      const [answered] = isNew ? [{ ...post, pollIsAnswered: true }] : [await this.feeds.getTransformedFeed(post)];
      // His answer counts even if the chart does not come: after an error he would answer again.
      const withoutChart = (error: unknown): Feed => (this.log.error('A poll has no chart.', error), answered);
      const item = answered.pollIsAnswered ? await this.updatePollChart(answered).catch(withoutChart) : answered;
      this.utils.feedUpsert$.emit({ item, updateOnly: true });
    } catch (error) {
      if (error instanceof PollIsOver) await this.dialog.alert('POLL', 'POLLISOVER', 'info', 'app-color');
      else await this.utils.showGenericError(error);
    }
  }

  /** Adds the chart of the results, with the user's own answer outlined. Polls without countable answers stay as they are. */
  async updatePollChart(post: Feed): Promise<Feed> {
    if (this.network.isOffline()) return post;
    await this.texts.know(post);
    const form = post.poll as { _id?: string; slides?: { items?: FormField[] }[] } | undefined;
    const field = form?.slides?.[0]?.items?.find(({ name }) => name === 'answer');
    if (!field || !post.pollRef || !this.maySeeResults(post)) return post;
    const [{ definition, config }, own] = await Promise.all([
      this.utils.getAnswerChart({ _id: post.pollRef }, field),
      this.getOwnAnswer(post.pollRef),
    ]);
    const counted = config.series.flatMap(({ data }) => data as ChartPoint[]);
    const points = withUnchosen(counted, field);
    for (const point of points) {
      if (own && point.name === own) Object.assign(point, { borderColor: themeColorValue('app-color'), borderWidth: 1 });
    }
    return {
      ...post,
      pollChartDefinition: { ...definition, title: translateStoredText(post.pollTitle) ?? '' },
      pollChartConfig: { ...config, series: [{ ...config.series[0], data: points }] },
      pollTotal: points.reduce((sum, { y }) => sum + (y ?? 0), 0),
      pollBarTotal: points.length,
    };
  }

  /** A post that was just saved comes without the questions of its poll. */
  private async withForm(post: Feed): Promise<Feed> {
    if (post.poll) return post;
    const stored = await firstValueFrom(this.broker.getById<Feed>('feeds', post._id));
    return { ...post, poll: stored?.poll };
  }

  private maySeeResults({ pollIsLong, pollHideResults, userRef }: Feed): boolean {
    const isTrusted = userRef === this.session.userId || this.authentication.hasRoles(['admin', 'clientadmin']);
    return !pollIsLong && (!pollHideResults || isTrusted);
  }

  private async getOwnAnswer(form: string): Promise<string | undefined> {
    const filters = [[is('missiondescriptionRef', 'eq', form), is('userRef', 'eq', this.session.userId)]];
    const answers = this.broker.getAll<EntityBase & { answer?: { value?: string } }>({
      collectionName: 'missiondatas',
      filters,
      limit: 1,
      noCount: true,
    });
    const [answer] = await firstValueFrom(answers);
    return translateStoredText(answer?.answer?.value) ?? undefined;
  }
}

/** Shows the answers in the order of the poll, also those that nobody has chosen. */
function withUnchosen(counted: ChartPoint[], { values = [] }: FormField): ChartPoint[] {
  const offered = (values as (string | { title?: string; value?: string })[]).map((value) =>
    translateStoredText(typeof value === 'string' ? value : (value.title ?? value.value)),
  );
  const known = offered.flatMap((name) => (name ? [counted.find((point) => point.name === name) ?? { name, y: 0 }] : []));
  return [...known, ...counted.filter((point) => !known.includes(point))];
}
