/**
 * Adds to the posts of a page what is stored elsewhere: likes, views, who has read them, the latest comment, and the user's
 * own answer to the poll.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityStatRow } from '@contract/activity.procedures';
import type { LiveVideoDetail } from '@contract/live';
import type { EntityBase, PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import type { Feed } from '@models/feed.model';
import type { FeedComment } from '@models/feed-comment.model';
import { is, oneOf } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { ActivityService } from '../activity.service';
import { statsOf } from '../entity-stats';
import { BroadcastsService } from '../live/broadcasts.service';
import { LogService } from '../log.service';
import { NetworkService } from '../network.service';

interface FeedPage {
  data?: Feed[];
  count?: number;
}

/** The latest comment of a post, and how many there are. */
interface CommentRow {
  /**
   * The id of the post, not of the comment, because the rows are grouped by `feedRef`.
   */
  _id: string;
  comment: FeedComment;
  count: number;
}

/**
 * The order matters: `$first` takes the first document of each group, which is the newest only
 * because the sort comes before. The lookup follows the grouping, so authors are fetched for one
 * comment per post and not for all of them.
 */
const LATEST_COMMENTS: PipelineStage[] = [
  { $sort: { date: -1 } },
  { $group: { _id: '$feedRef', comment: { $first: '$$ROOT' }, count: { $sum: 1 } } },
  { $lookup: { from: 'user', localField: 'comment.userRef', foreignField: '_id', as: 'user' } },
];

@Injectable({ providedIn: 'root' })
export class FeedDecoration {
  private readonly activity = inject(ActivityService);
  private readonly broadcasts = inject(BroadcastsService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly log = inject(LogService);

  /** For lists: adds these details to the posts of a page, if there is a network. */
  readonly transform = async <Page extends FeedPage | Feed[]>(page: Page): Promise<Page> => {
    // Takes a bare list as well as a page, and a missing page counts as empty. When there is
    // nothing to add, the very same object is returned.
    const posts = Array.isArray(page) ? page : (page?.data ?? []);
    if (!posts.length || this.network.isOffline()) return page;
    const decorated = await this.decorate(posts);
    return (Array.isArray(page) ? decorated : { ...page, data: decorated }) as Page;
  };

  /**
   * Reads the five sources at once and joins them to the posts by id. The result keeps the order
   * of the posts and consists of new objects.
   */
  async decorate(posts: readonly Feed[]): Promise<Feed[]> {
    const ids = posts.map(({ _id }) => _id);
    // Returning an empty list inside `flatMap` drops posts without a poll id, so the poll queries
    // get strings only.
    const polls = posts.flatMap(({ pollRef }) => (typeof pollRef === 'string' ? pollRef : []));
    // When some figures can't be read, the posts are shown without them.
    const orNone = <Row>(rows: Promise<Row[]>): Promise<Row[]> =>
      rows.catch((error: unknown) => {
        this.log.error('Figures of posts could not be read.', error);
        return [];
      });
    const filmed = posts.flatMap(({ broadcast }) => broadcast?._id ?? []);
    // Each request handles its own failure; otherwise a single one would reject `Promise.all` and
    // lose the other figures. Comments and videos become undefined instead of an empty list, which
    // keeps "could not be read" apart from "there are none".
    const [stats, comments, answered, over, videos] = await Promise.all([
      orNone(firstValueFrom(this.activity.getEntityStats(ids))),
      this.getFirstComment(ids).catch(() => undefined),
      orNone(this.getAnsweredPolls(polls)),
      orNone(this.getPollsThatAreOver(polls)),
      this.broadcasts.getDetails(filmed).catch(() => undefined),
    ]);
    // If the comments were read and a post has no row, `comments && 0` gives 0. If the read
    // failed, it gives undefined, and so does `commentsCount`.
    return posts.map((post) => {
      // When the comments can't be read, nobody knows whether there are any.
      const { comment: firstComment, count: commentsCount = comments && 0 } = comments?.find(({ _id }) => _id === post._id) ?? {};
      // A failed poll query has left an empty list, so the mark is then false: the poll counts as
      // unanswered and still open.
      const [pollIsAnswered, pollIsOver] = [answered, over].map((found) => found.includes(String(post.pollRef)));
      return {
        ...this.withStats(post, stats),
        firstComment,
        commentsCount,
        ...(post.pollRef && { pollIsAnswered, pollIsOver }),
        ...this.withVideo(post, videos),
      };
    });
  }

  /**
   * Without a broadcast or without the details this is not an object with fields, so spreading it
   * changes nothing and the post keeps its broadcast as it was.
   */
  private withVideo({ broadcast }: Feed, videos?: Map<string, LiveVideoDetail>): Pick<Feed, 'broadcast'> | undefined {
    return broadcast && videos && { broadcast: { ...broadcast, bambuserPayload: videos.get(broadcast._id) } };
  }

  /**
   * Takes out the stored poll fields first, so that old values do not survive; `decorate` sets
   * `pollIsAnswered` anew. The zeros stand before `statsOf` because that supplies a count just for
   * actions that have a row: five views replace `viewsCount` 0 with 5.
   */
  withStats(post: Feed, stats: readonly EntityStatRow[]): Feed {
    const { pollChartDefinition: _, pollChartConfig: __, pollIsAnswered: ___, ...plain } = post;
    const readers = stats.find((row) => row._id._id === post._id && row._id.action === 'read')?.users ?? [];
    return {
      ...(plain as Feed),
      viewsCount: 0,
      readsCount: 0,
      ...statsOf(post._id, stats, this.session.userId),
      readReceipts: readers.map((userId) => ({ userId, read: true })),
    };
  }

  /**
   * Posts without comments have no row in the answer. A failure is passed on to the caller, and
   * `decorate` catches it.
   */
  async getFirstComment(ids: readonly string[]): Promise<CommentRow[]> {
    const rows = await firstValueFrom(
      this.broker.aggregateQuery<CommentRow & { user?: EntityBase[] }>({
        collectionName: 'feedsComments',
        filters: [[oneOf('feedRef', ids)]],
        includeCount: false,
        aggregateOptions: LATEST_COMMENTS,
      }),
    );
    // The lookup yields a list of users beside the comment. Its first entry is moved into the
    // comment, and stays undefined when the author was not found.
    return rows.map(({ user, ...row }) => ({ ...row, comment: { ...row.comment, user: user?.[0] as FeedComment['user'] } }));
  }

  private async getAnsweredPolls(polls: readonly string[]): Promise<string[]> {
    if (!polls.length) return [];
    const isAnswer = [is('type', 'eq', 'poll'), is('status', 'eq', 'finished')];
    // All conditions stand in one group, so an answer counts if it is finished, belongs to this
    // user and is for one of these polls.
    const mine = [...isAnswer, oneOf('descriptionRef', polls), is('ownerRef', 'eq', this.session.userId)];
    const options = { collectionName: 'missions', filters: [mine], fields: ['_id', 'descriptionRef'], limit: -1 };
    const answers = this.broker.getAll<EntityBase & { descriptionRef: string }>({ ...options, noCount: true });
    return (await firstValueFrom(answers)).map(({ descriptionRef }) => descriptionRef);
  }

  /** The polls that were archived or deleted: nobody answers them any more. */
  private async getPollsThatAreOver(polls: readonly string[]): Promise<string[]> {
    // Finds them by their absence: of the polls p1 and p2, if only the form of p1 comes back, p2
    // is over. A failed query must therefore reject and not answer an empty list, or every poll
    // would seem to be over.
    if (!polls.length) return [];
    const options = { collectionName: 'missiondescriptions', filters: [[oneOf('_id', polls)]], fields: ['_id'], limit: -1 };
    const forms = await firstValueFrom(this.broker.getAll<EntityBase>({ ...options, noCount: true }));
    const there = new Set(forms.map(({ _id }) => _id));
    return polls.filter((id) => !there.has(id));
  }
}
