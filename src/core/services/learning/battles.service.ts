/** Battles between colleagues: lists of the user's battles, figures, and what the backend does with them. */
import { Injectable, inject } from '@angular/core';
import type { ParamsOf } from '@contract/procedures';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import type { PagedResult } from '@core/data/broker-options';
import { ProceduresService } from '@core/data/procedures.service';
import { SessionService } from '@core/session/session.service';
import type { Battle, BattleListEntry } from '@models/battle.model';
import type { Course } from '@models/course.model';
import { type FilterField, is, oneOf } from '@models/filters';
import type { User } from '@models/user.model';
import { type Observable, type OperatorFunction, map, mergeMap } from 'rxjs';
import type { CourseLessonEntry } from './lesson-entries';
import { BATTLE_TYPES, notBattleFilter } from './plan-filters';

export enum BattleType {
  CLASSIC = 'battle',
}

/** The states that are counted; withdrawn battles are not. */
const COUNTED = ['accepted', 'declined', 'toplay', 'waiting', 'lost', 'pending', 'won'] as const;

/** How many battles somebody has in each state. */
export type BattleStats = { _id: string } & Record<(typeof COUNTED)[number], number>;

/**
 * Only the id is certain. Code that reads a name or a picture of a player has to cope with its
 * absence.
 */
type Player = Pick<User, '_id'> & Partial<User>;
/**
 * `battleStats` is undefined, not a row of zeros, for a player without a counted battle.
 */
export type BattlePlayer = Player & { battleStats?: BattleStats };
export interface BattleUsersWithStats {
  user: BattlePlayer;
  opponent: BattlePlayer;
}

/**
 * The cast switches off type checking for the stages, so a misspelt operator or field shows up
 * only when the query runs.
 */
const stages = (...list: object[]): PipelineStage[] => list as PipelineStage[];

/**
 * A battle is read from the `courses` collection, where each record is one player's side of it:
 * `ownerRef` is that player and `planRef` ties the record to the plan. Lists, single reads and the
 * answers of the procedures all pass through `mapBattleListEntry`, so a change there reaches each
 * of them.
 */
@Injectable({ providedIn: 'root' })
export class BattlesService {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly session = inject(SessionService);

  /**
   * These two values are not read from a record. `mapBattleListEntry` derives them by comparing
   * its owner with its creator.
   */
  readonly CHALLENGE_INCOMING = 'incoming';
  readonly CHALLENGE_OUTGOINT = 'outgoing';
  readonly STATUS_ACCEPTED = 'accepted';
  readonly STATUS_PENDING = 'pending';
  readonly STATUS_TOPLAY = 'toplay';
  readonly STATUS_DECLINED = 'declined';
  readonly STATUS_WAITING = 'waiting';
  readonly STATUS_WON = 'won';
  readonly STATUS_LOST = 'lost';
  /**
   * This state is missing from `COUNTED`, so `getBattleStats` leaves such battles out.
   */
  readonly STATUS_DELETED = 'deleted';

  // Conditions

  readonly getNotBattleFilter = notBattleFilter;
  /**
   * Without a type the filter accepts each of `BATTLE_TYPES`, which is what `getBattle` relies on.
   */
  battleFilter(type?: BattleType): FilterField {
    return type ? is('type', 'eq', type) : oneOf('type', BATTLE_TYPES);
  }
  coursePlanFilter(planId: string): FilterField {
    return is('planRef', 'eq', planId);
  }
  /**
   * A list matches any of its owners; a single id, or null, is compared for equality.
   */
  courseOwnerFilter(owners: string | null | readonly string[]): FilterField {
    return Array.isArray(owners) ? oneOf('ownerRef', owners) : is('ownerRef', 'eq', owners);
  }
  courseBattleStatusFilter(statuses: readonly string[]): FilterField {
    return oneOf('battleStatus', statuses);
  }
  battleDescriptionPlansFilter(planIds: readonly string[]): FilterField {
    return oneOf('plansRef', planIds);
  }
  timeSort() {
    return { colId: '_lmt', sort: 'desc' as const };
  }
  orderSort() {
    return { colId: 'order', sort: 'asc' as const };
  }

  // The user's battles

  /** The user's record of a battle. The stream stays empty when there is none. */
  getBattle(planId: string): Observable<BattleListEntry> {
    // The owner belongs in the filter because a plan can have a record for each player, and the
    // mapping below expects the user's own.
    const own = [this.battleFilter(), this.coursePlanFilter(planId), this.courseOwnerFilter(this.session.userId)];
    return this.broker
      .getAll<Course>({ collectionName: 'courses', include: ['opponent', 'plan'], filters: [own], limit: 1 })
      .pipe(mergeMap(({ data }) => data.slice(0, 1).map((side) => this.mapBattleListEntry(side))));
  }

  /**
   * Expects a record that belongs to the signed-in user: `user` is filled from the session, not
   * from `ownerRef`. A record whose owner also created it is an outgoing challenge, any other an
   * incoming one.
   */
  mapBattleListEntry(side: Course): BattleListEntry {
    const { plan, planRef, opponent, battleResults = [] } = side;
    const { userId } = this.session;
    // The background is either an address as plain text or an object that carries it in
    // `_downloadURL`; both end up in `courseImage`.
    const background = plan?.background as string | { _downloadURL?: string } | null | undefined;
    // The opponent's result is the first one not owned by the user. With results of 5 for the user
    // and 3 for the other, `opponentScore` is 3. Without such a result, score and duration are 0,
    // and `hasOpponentPlayed` tells this apart from a real score of 0.
    const theirs = battleResults.find(({ ownerRef }) => ownerRef !== userId);
    return {
      _id: side._id,
      planId: planRef,
      user: { ...this.session.user, _id: userId ?? '' } as Player,
      opponent,
      courseName: plan?.title,
      points: plan?.battlePoints,
      courseImage: typeof background === 'string' ? background : background?._downloadURL,
      battleChallenge: side.ownerRef === side.creatorRef ? this.CHALLENGE_OUTGOINT : this.CHALLENGE_INCOMING,
      battleStatus: side.battleStatus,
      questions: side.battleQuestions,
      score: side.battleScore,
      userDuration: side.battleDuration,
      opponentScore: theirs?.score ?? 0,
      opponentDuration: theirs?.duration ?? 0,
      hasOpponentPlayed: Boolean(theirs),
    };
  }

  /** Turns the rows of a list of courses into battles. */
  transformChallenger() {
    // Spreading the page first keeps its other properties, while the rows are replaced one for one
    // in the same order.
    return (page: PagedResult<Course>): PagedResult<BattleListEntry> => ({
      ...page,
      data: page.data.map((side) => this.mapBattleListEntry(side)),
    });
  }

  // Figures

  /** One row for each of these people who has had a battle. */
  getBattleStats(userIds: string | null | readonly string[] = this.session.userId): Observable<BattleStats[]> {
    // Adds 1 for each record in the given state and 0 for the others. Three records with `won`,
    // `won` and `lost` give `won: 2`, `lost: 1` and 0 for the remaining states.
    const count = (status: string): object => ({ $sum: { $cond: [{ $eq: ['$battleStatus', status] }, 1, 0] } });
    // Builds one counter for each entry of `COUNTED`, so a state added there is counted, filtered
    // for and typed without a change here.
    const counts = Object.fromEntries(COUNTED.map((status) => [status, count(status)]));
    return this.broker
      .aggregateQuery<BattleStats>({
        collectionName: 'courses',
        filters: [[this.courseOwnerFilter(userIds), this.courseBattleStatusFilter(COUNTED)]],
        aggregateOptions: stages({ $group: { _id: '$ownerRef', ...counts } }),
        includeCount: false,
      })
      .pipe(this.mapBattleStats());
  }

  /**
   * Turns a null answer into an empty list, so that `mapBattleUsersWithStats` can search the rows
   * without a check.
   */
  mapBattleStats(): OperatorFunction<BattleStats[] | null, BattleStats[]> {
    return map((rows) => rows ?? []);
  }

  /** Adds to both players how many battles they have had in each state. */
  mapBattleUsersWithStats(user: Player, opponent: Player): OperatorFunction<BattleStats[], BattleUsersWithStats> {
    return map((rows) => {
      // Rows are matched by id, so their order does not matter, and the player is copied rather
      // than changed.
      const withStats = (player: Player): BattlePlayer => ({
        ...player,
        battleStats: rows.find(({ _id }) => _id === player._id),
      });
      return { user: withStats(user), opponent: withStats(opponent) };
    });
  }

  /** The points that somebody can stake: those earned in courses, and what battles have brought or are holding. */
  getBettablePoints(userId = this.session.userId): Observable<number> {
    // The stages depend on their order: grouping makes the user's id the `_id`, by which the
    // transactions are then joined, and the last stage adds both sums. Courses with 40 and 60.4
    // points and transactions of -20 and 5 give 85.4, rounded to 85. When no course passes the
    // filter there is no row, and the result is 0.
    return this.broker
      .aggregateQuery<{ bettablePoints: number }>({
        collectionName: 'courses',
        filters: [[is('ownerRef', 'inq', [userId]), notBattleFilter()]],
        aggregateOptions: stages(
          { $group: { _id: '$ownerRef', earnedPoints: { $sum: '$earnedPoints' } } },
          { $lookup: { from: 'pointtransactions', localField: '_id', foreignField: 'userRef', as: 'transactions' } },
          { $project: { bettablePoints: { $add: ['$earnedPoints', { $sum: '$transactions.amount' }] } } },
        ),
        includeCount: false,
      })
      .pipe(map((rows) => Math.round(rows?.[0]?.bettablePoints ?? 0)));
  }

  // Playing

  /** The questions of a battle, as a lesson against the clock. */
  getBattleCourseLessons({ plan, ...course }: Course): Observable<CourseLessonEntry[]> {
    // `plan` is split from the rest of the course because a lesson entry carries the two side by
    // side.
    return this.broker
      .getAll<Battle>({
        collectionName: 'battledescriptions',
        filters: [[this.battleDescriptionPlansFilter([plan?._id ?? ''])]],
        sorts: [this.orderSort()],
        skip: 0,
        limit: -1,
      })
      .pipe(
        map(({ data }) =>
          data.map((questions) => {
            // The fixed values come after the spread and so win over fields of the same name. That
            // includes `order`: the stored order survives only as the position in the list, which
            // `orderSort` has set.
            const description = {
              ...questions,
              type: 'lesson',
              quizz: true,
              quizzMode: 'LIVEANSWERS',
              order: 1,
              language: 'all',
              lessonType: 'battlequiz',
              duration: 2,
              timerEnabled: true,
              title: '',
              section: '',
              text: '',
            };
            // The lesson has no id of its own; it shares that of its battle description, so both
            // references lead to the same record.
            const lesson = { _id: questions._id, descriptionRef: questions._id, description, points: 0 };
            return { ...lesson, plan, planRef: plan?._id, course, courseRef: course._id } as CourseLessonEntry;
          }),
        ),
      );
  }

  /** Answers the battle with its new status. */
  changeBattleStatus({ _id }: Pick<BattleListEntry, '_id'>, status: string): Observable<BattleListEntry> {
    // `courseId` is the id of the user's record, whereas `saveBattleResult` below identifies the
    // battle by its plan.
    const changed = this.procedures.call('changeBattleStatus', { courseId: _id, status });
    return changed.pipe(map((side) => this.mapBattleListEntry(side as Course)));
  }

  /** Sends the answers of a battle, which the backend marks itself. Answers the changed battle. */
  saveBattleResult(planId: string, score: number, duration: number, answers: object = {}): Observable<BattleListEntry> {
    // The answers are copied into a new object, and leaving them out sends an empty one.
    const saved = this.procedures.call('saveBattleResult', { planId, score, duration, answers: { ...answers } });
    return saved.pipe(map((side) => this.mapBattleListEntry(side as Course)));
  }

  /** `planRef` is the course whose questions are used. */
  create(challenge: ParamsOf<'battleCreate'>): Observable<BattleListEntry> {
    // The challenge goes to the backend unchanged, and the record that comes back is mapped like
    // any other side.
    const created = this.procedures.call('battleCreate', challenge);
    return created.pipe(map((side) => this.mapBattleListEntry(side as Course)));
  }
}
