/** Lets learners challenge colleagues to a battle, and play it. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { type BattleUsersWithStats, BattlesService } from '@core/services/learning/battles.service';
import { CoursesService } from '@core/services/learning/courses.service';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { pictureOf } from '@design-system/cards/entries/record-parts';
import { FormFieldType } from '@helpers/field-types';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import { translateStoredText } from '@helpers/text';
import type { FormField } from '@models';
import type { BattleListEntry } from '@models/battle.model';
import type { Course } from '@models/course.model';
import { is, oneOf } from '@models/filters';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom, map, switchMap } from 'rxjs';
import { LearningUtilsService } from '../learning-utils.service';

/**
 * The values of the form for a new battle. Opponent and course are ids, because both fields are
 * set to `idOnly`.
 */
interface Challenge {
  opponentRef: string;
  planRef: string;
  battlePoints?: number | null;
}

/**
 * A battle in one of these states cannot be played. `ENDED` is narrower and decides which part of
 * the list opens: a declined or waiting battle is not playable but still leads to the requests.
 */
const OVER = ['declined', 'waiting', 'won', 'lost', 'deleted'];
const ENDED = ['won', 'lost'];
const QUIZZES = ['quizz', 'timedquizz', 'confidencequiz'];
/**
 * Proposed as the stake if the user has that many points.
 */
const USUAL_STAKE = 10;

/**
 * Creating a battle leads straight into playing it: `showCreateBattleForm` calls `challenge`,
 * which calls `playBattle`, which ends in `showBattleLessonForm` if the battle can be played.
 * `playBattle` is also an entry of its own for battles that exist already.
 */
@Injectable({ providedIn: 'root' })
export class BattleFlows {
  private readonly battles = inject(BattlesService);
  private readonly courses = inject(CoursesService);
  private readonly broker = inject(BrokerService);
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly translate = inject(TranslateService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly learningUtils = inject(LearningUtilsService);
  private readonly formThenSave = inject(FormThenSave);

  /** Opens the list of the user's battles. On the phone it is a tab of the courses. */
  async showBattles(planId?: string): Promise<void> {
    // A battle that cannot be loaded must not keep the list from opening, so the error is dropped
    // and the requests are shown.
    const battle = planId ? await firstValueFrom(this.battles.getBattle(planId)).catch(() => undefined) : undefined;
    // 'won' and 'lost' lead to the history. Other states, an unknown battle and a missing id lead
    // to the requests.
    const queryParams = { part: ENDED.includes(battle?.battleStatus ?? '') ? 'history' : 'requests' };
    const isWeb = this.coreConfig.isWeb();
    this.utils.goTo$.emit(
      isWeb ? { path: 'battles', queryParams } : { path: 'courses', queryParams: { ...queryParams, activeTab: 'battles' } },
    );
  }

  /** `waitFor`: must be done before the battle opens, such as the closing of the current page. */
  async playBattle(battle: BattleListEntry, waitFor: readonly Promise<unknown>[] = []): Promise<true> {
    const { planId, user, opponent } = battle;
    // The plan and both players are needed for the requests below. Checked first, so that a bad
    // entry shows no loading message.
    if (!planId || !user?._id || !opponent?._id) throw new Error('This is no battle');
    // The result is true here too. It does not tell whether a lesson was opened.
    if (await this.learningUtils.isBattleOffline()) return true;
    // Not awaited, so that loading starts at once.
    void this.dialog.createToast({
      message: 'BATTLELOADING',
      duration: 1000,
      icon: 'refresh',
      iconColor: 'app-color',
      cssClass: 'app-color',
      closable: true,
      closeButtonText: this.translate.get('ZUVEXAOK'),
    });
    // Runs when `firstValueFrom` subscribes below. A battle is played with its first lesson;
    // without lessons the value is undefined, which ends in 'BATTLEPLAYERROR'.
    const lesson$ = this.courses.getByPlanId(planId).pipe(
      switchMap((course) => {
        if (!course) throw new Error('The user has no part in this battle');
        return this.battles.getBattleCourseLessons(course);
      }),
      map(([first]) => first),
    );
    const players$ = this.battles
      .getBattleStats([user._id, opponent._id])
      .pipe(this.battles.mapBattleUsersWithStats(user, opponent));
    // The requests run side by side, and the first one that fails makes the whole method reject.
    // The battle is loaded again because the given entry may come from an old list, and its state
    // may have changed since. `waitFor` is part of the group, so the lesson cannot open before
    // those promises are done.
    const [now, points, lesson, players] = await Promise.all([
      firstValueFrom(this.battles.getBattle(planId)),
      firstValueFrom(this.battles.getBettablePoints()),
      firstValueFrom(lesson$),
      firstValueFrom(players$),
      // The battle may have texts that this device has not loaded yet.
      this.utils.syncTranslations(),
      ...waitFor,
    ]);
    // The order matters: a battle that is over is refused before the points are looked at, so
    // nobody is asked to decline it. Only an incoming challenge is checked for points.
    if (OVER.includes(now.battleStatus ?? '')) await this.tellFailure('BATTLENOTAVAILABLE');
    // The stake of this battle is subtracted from `points` already. So if the sum is negative, the user has too few points for it.
    else if (battle.battleChallenge === this.battles.CHALLENGE_INCOMING && points + (battle.points ?? 0) < 0) {
      // Example: with -10 points and 4 points in the entry the sum is -6, so declining is offered.
      // With 10 in the entry the sum is 0 and the battle opens.
      await this.offerToDecline(now);
    } else if (lesson) await this.showBattleLessonForm(lesson, players);
    else await this.tellFailure('BATTLEPLAYERROR');
    return true;
  }

  async showBattleLessonForm(
    lesson: CourseLessonEntry,
    battleUsersWithStats: BattleUsersWithStats,
  ): Promise<DismissDetail | null> {
    const { LessonFormPageComponent: component } = await import('../lessons/lesson-form.page');
    // Awaited before the modal is created, since the page gets the resumed state as `begun`.
    const begun = await this.learningUtils.resumeLesson(lesson);
    // Waits until other dialogs are out of the way, so that the lesson does not compete with one
    // that is still closing.
    await this.dialog.whenFree();
    return this.dialog.modal({
      component,
      data: { lesson, begun, battleUsersWithStats, closeIcon: 'close', learningUtils: this.learningUtils },
      ...(this.coreConfig.isWeb() && { cssClass: 'fullscreen' }),
      ...modalAnimations('Y'),
    });
  }

  /** Asks for the opponent, the course and the stake. The user then plays first. Returns the battle, or null if none was created. */
  async showCreateBattleForm(): Promise<BattleListEntry | null> {
    if (await this.learningUtils.isBattleOffline()) return null;
    try {
      // The `await` is needed: without it a rejection would pass by the `catch` and reach the
      // caller.
      return await this.challenge();
    } catch (error) {
      await this.utils.showGenericError(error);
      return null;
    }
  }

  private async challenge(): Promise<BattleListEntry | null> {
    // Loaded together before the form opens, because its fields depend on all three.
    const [courses, learners, points] = await this.utils.whileLoading(() =>
      Promise.all([
        this.coursesWithQuizzes(),
        firstValueFrom(this.authentication.getUsersFromPermissions(['academy'], true)),
        firstValueFrom(this.battles.getBettablePoints()),
      ]),
    );
    // Without a course that has a quiz there is nothing to choose, so the form is not opened at
    // all.
    if (!courses.length) {
      await this.dialog.alert('NEWBATTLE', 'BATTLENOCOURSE', 'courses', 'app-color');
      return null;
    }
    // The proposed stake lies between 0 and the points the user can bet: 25 points give 10, 4
    // points give 4, and -3 points give 0.
    const form = {
      data: { battlePoints: Math.max(0, Math.min(USUAL_STAKE, points)) },
      options: {
        formDefinition: this.challengeFields(courses, learners, points),
        title: 'NEWBATTLE',
        height: 'small' as const,
        saveText: 'CHALLENGE',
        noTenant: true,
      },
    };
    // An empty stake is sent as 0, and `Number` turns a typed text into a number.
    const battle = await this.formThenSave.open(form, ({ opponentRef, planRef, battlePoints }: Challenge, _, newId) =>
      this.battles.create({ challengeId: newId(), opponentRef, planRef, battlePoints: Number(battlePoints ?? 0) }),
    );
    if (!battle) return null;
    // The battle is in the list of requests, even if the user does not play it now.
    this.learningUtils.currentUserUpdated$.emit(true);
    // Awaited, so the battle is returned after the lesson was opened and dismissed or could not be
    // played.
    await this.playBattle(battle);
    return battle;
  }

  /**
   * The opponents are looked up in the user collection, limited to the learners without the user
   * himself. The courses are handed over as local values. The stake goes from 0 to the user's
   * points; if these are negative, minimum and maximum are both 0 and the help text also says 0.
   */
  private challengeFields(courses: readonly Course[], learners: readonly string[], points: number): FormField[] {
    const stake = this.translate.get('BATTLESTAKEHELP', { smart_count: Math.max(0, points) });
    return [
      {
        name: 'opponentRef',
        title: 'OPPONENT',
        type: FormFieldType.autocomplete,
        collectionName: 'user',
        icon: 'user',
        idOnly: true,
        required: true,
        clearable: false,
        filters: [
          [
            oneOf(
              '_id',
              learners.filter((id) => id !== this.session.userId),
            ),
          ],
        ],
      },
      {
        name: 'planRef',
        title: 'BATTLECOURSE',
        type: FormFieldType.autocomplete,
        icon: 'courses',
        isLocal: true,
        idOnly: true,
        required: true,
        clearable: false,
        values: courses.map(({ planRef, plan }) => ({ _id: planRef, title: translateStoredText(plan?.title ?? '') })),
      },
      {
        name: 'battlePoints',
        title: 'BATTLESTAKE',
        type: FormFieldType.number,
        icon: 'star',
        required: true,
        min: 0,
        max: Math.max(0, points),
        step: 1,
        help: stake,
        showHelpBeneathTitle: true,
      },
    ] as FormField[];
  }

  /**
   * Narrows down in three steps: the user's own courses that are not battles, then those with a
   * usable plan, then those whose plan has a quiz.
   */
  private async coursesWithQuizzes(): Promise<Course[]> {
    const own = [is('ownerRef', 'eq', this.session.userId), this.battles.getNotBattleFilter()];
    const { data } = await firstValueFrom(this.courses.getAll({ filters: [own], include: ['plan'], limit: -1 }));
    // A plan counts as active unless `isActive` is false, so a plan without the flag stays in. A
    // course whose plan was not included drops out.
    const courses = data.filter(({ plan }) => plan && plan.isActive !== false && plan.archived !== true);
    const ids = courses.flatMap(({ planRef }) => planRef ?? []);
    // Saves a request that would have no plan to look for.
    if (!ids.length) return [];
    // Asked for all plans at once and not course by course. One lesson can belong to several
    // plans, hence the list in `plansRef`.
    const quizzes = await firstValueFrom(
      this.broker.getAll<{ plansRef?: string[] }>({
        collectionName: 'missiondescriptions',
        fields: ['_id', 'plansRef'],
        limit: -1,
        noCount: true,
        filters: [[oneOf('plansRef', ids), oneOf('lessonType', QUIZZES)]],
      }),
    );
    // May also hold plans that the user has no course for. That does no harm, because the result
    // is filtered from his courses.
    const playable = new Set(quizzes.flatMap(({ plansRef = [] }) => plansRef));
    return courses.filter(({ planRef = '' }) => playable.has(planRef));
  }

  /**
   * Gets the freshly loaded battle, so the change of state starts from the current record. If the
   * user does not confirm, the battle stays as it is and can be opened again later.
   */
  private async offerToDecline(battle: BattleListEntry): Promise<void> {
    const isDeclined = await this.dialog.confirm({
      message: `${this.translate.get('NOPOINTTOBET')} ${this.translate.get('REJECTREQUEST')}`,
      cssClass: 'battle-alert',
      img: pictureOf(battle.opponent?.imageData),
    });
    if (isDeclined) await firstValueFrom(this.battles.changeBattleStatus(battle, this.battles.STATUS_DECLINED));
  }

  /**
   * For failures that are an expected outcome and not an exception: the user sees a short message
   * and `playBattle` still returns normally.
   */
  private async tellFailure(message: string): Promise<void> {
    await this.dialog.createToast({
      message,
      duration: 2000,
      icon: 'close',
      iconColor: 'danger',
      cssClass: 'danger',
      closable: true,
      closeButtonText: this.translate.get('ZUVEXAOK'),
    });
  }
}
