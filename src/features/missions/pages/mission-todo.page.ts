/** A to-do with its tasks and comments. Its owner ticks off the tasks, and others follow. */
import { NgTemplateOutlet } from '@angular/common';
import { CUSTOM_ELEMENTS_SCHEMA, Component, Input, computed, inject } from '@angular/core';
import { todoChannel } from '@contract/realtime';
import { MissionsService } from '@core/services/missions/missions.service';
import { TodosService } from '@core/services/missions/todos.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { FormFieldType } from '@helpers/field-types';
import { newObjectId } from '@helpers/ids';
import '@design-system/widgets/zux-ion-content';
import { todoPages } from '@forms/todos/todo-pages';
import type { TodoTaskEntry } from '@forms/todos/todo-tasks';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import { todoProgress } from '@models/shared/todo-progress';
import { CommentedFrameComponent } from '@shell/comments/commented-frame.component';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom, merge } from 'rxjs';
import '../elements/zux-mission-detail';
import '../elements/zux-mission-todo';
import { MissionPage } from './mission.base';
import { peopleActions } from './people-actions';
import type { EntityBase } from '@contract/wire';

type Verdict = 'validateMission' | 'rejectMission';

/**
 * Height in pixels up to which the dialog for new tasks takes a larger share: 0.8 of the height at
 * 568, 0.66 from 569 on.
 */
const LOW_WINDOW = 568;
/** The backend leaves out what is empty: a to-do that is open to all again has no owner. */
const NOBODYS = { ownerRef: undefined, owner: undefined, status: undefined };

@Component({
  selector: 'mission-todo-page',
  imports: [CommentedFrameComponent, NgTemplateOutlet, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './mission-todo.page.html',
  styleUrls: ['./mission.base.css', './mission-todo.page.css'],
  host: { '[class.web]': 'isWeb', '[class.pdf]': 'isPdf' },
})
export class MissionTodoPageComponent extends MissionPage {
  @Input({ required: true }) set mission(mission: Mission) {
    this.shown.set(mission);
  }
  @Input() isPdf = false;
  /** Whether the page stands beside a list. Comments then open over the to-do. */
  @Input() isRightPanel = false;
  @Input() hasIcon = false;
  @Input() hideComments = false;

  protected readonly slidesTodo = todoPages('Todo');
  protected readonly slidesTodoTask = todoPages('TodoTask');
  protected readonly extraActions = peopleActions(this.injector);
  /**
   * Follows the tasks on the page, so it moves as soon as one is ticked and not when the change is
   * stored.
   */
  protected readonly progress = computed(() => ({ value: todoProgress(this.tasksOf(this.shown())) }));
  protected readonly readonly = computed(() => this.isPdf || !this.missions.isTickable(this.shown() as Mission));
  protected readonly isBookable = computed(() => this.missions.isBookable(this.shown() as Mission));
  private readonly missions = inject(MissionsService);
  private readonly todos = inject(TodosService);
  private readonly realtime = inject(RealtimeService);
  /** How many changes are still being stored. Meanwhile the page is newer than what the backend sends. */
  private waiting = 0;
  /**
   * Counts every change made since the page was opened and is not lowered again. load compares it
   * to notice a change that began and ended during its request.
   */
  private changes = 0;

  private readonly isToValidate = computed(() => !this.isPdf && this.missions.isToValidate(this.shown() as Mission));
  private readonly isJudged = computed(() => typeof this.shown()?.validated === 'boolean');
  protected readonly asksForVerdict = computed(() => this.isToValidate() && !this.isJudged());
  readonly moreActions = computed(() => this.getMoreActions(this.shown()));

  override ngOnInit(): void {
    super.ngOnInit();
    const mission = this.shown();
    if (!mission) return;
    this.initComments(!this.hideComments && !this.isPdf);
    // The printing service waits for this. What can't be read is left out there.
    if (this.isPdf) return void this.readAgain(mission).then(() => Object.assign(window, { isPdfReady: true }));
    // Not reached in print, which has returned above without listening to anything. ngOnDestroy
    // takes the selection back.
    this.session.selectedMission = mission as EntityBase;
    // Reads again on news about this to-do, and also when messages may have been missed.
    const news = merge(this.realtime.join(todoChannel(mission._id)), this.realtime.missed$);
    // Listens before the first load begins, so a change that arrives during it leads to another
    // read.
    this.addSubscription(news, () => this.readAgain(mission));
    void this.load(mission).then(() => setTimeout(() => this.openWantedComments()));
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    // Another to-do may have been selected since, and its selection must stay.
    if (this.session.selectedMission?._id === this.shown()?._id) this.session.selectedMission = null;
  }

  protected override onBack({ isOld }: Back): void {
    const mission = this.shown();
    // Somebody may have ticked tasks while the page stood in the background, but a print keeps
    // what it has.
    if (isOld && mission && !this.isPdf) this.readAgain(mission);
  }

  protected async judge(verdict: Verdict): Promise<void> {
    // Without a stored verdict the page stays open.
    if (await this.utils[verdict](this.shown() as Mission)) await this.close();
  }

  async onAddTasks(): Promise<void> {
    const answer = await this.utils.showFormDynamic({
      data: {},
      options: {
        title: 'ADDTASKS',
        noTenant: true,
        half: true,
        coeffHalf: innerHeight <= LOW_WINDOW ? 0.8 : 0.66,
        formDefinition: [{ name: 'todo', type: FormFieldType.todolist, hideLabel: true, hideHeader: true } as FormField],
        enterAnimation: this.utils.getModalAnimation('Enter', 'Y'),
        leaveAnimation: this.utils.getModalAnimation('Leave', 'Y'),
      },
    });
    // A cancelled dialog gives no data, which becomes an empty list that add ignores.
    this.add((answer?.data?.['todo'] as { values?: TodoTaskEntry[] } | undefined)?.values ?? []);
  }

  async onImportTasks(): Promise<void> {
    // Accepts one to-do, a list or nothing, and makes a list of each.
    const chosen = [(await this.utils.showTodoImportTasks())?.data ?? []].flat() as Mission[];
    const earlier = chosen.flatMap((todo) => this.tasksOf(todo));
    this.add(await this.utils.cleanUpTask(earlier, this.shown()?.locationRef));
  }

  /** The backend knows new tasks by their ids when they arrive a second time. */
  private add(tasks: TodoTaskEntry[]): void {
    // The new id is written after the spread, so it replaces the one that an imported task brings
    // from its earlier to-do.
    const added = tasks.map((task) => ({ ...task, _id: newObjectId() }));
    // The complete list is passed on, old tasks first, because onUpdate replaces the list and does
    // not append to it.
    if (added.length) void this.onUpdate([...this.tasksOf(this.shown()), ...added]);
  }

  /** Shows a change at once, and stores it afterwards. */
  protected async onUpdate(values: TodoTaskEntry[]): Promise<void> {
    // Stays the state before the change, since take builds new objects; saveTasks gets both.
    const before = this.shown();
    if (!before) return;
    this.take(values);
    // Both counters are raised before the first await, so that no read can slip in between showing
    // and storing.
    this.waiting++;
    this.changes++;
    try {
      const saved = await this.todos.saveTasks(before, values);
      // Only the last answer is shown. With two quick ticks waiting is 2: the first answer lowers
      // it to 1 and is dropped, as it lacks the second tick; the second lowers it to 0 and is
      // merged.
      if (--this.waiting) return;
      this.shown.update((mission) => ({ ...(mission as Mission), ...saved }));
      this.utils.todoUpdated$.emit(this.shown());
    } catch (error) {
      // Lowered before readAgain, which does nothing while a change is waiting. If no other one
      // is, the stored tasks then replace the change that failed.
      this.waiting--;
      this.log.error('A task is not saved', error);
      await this.utils.showGenericError(error);
      await this.readAgain(before);
    }
  }

  private getMoreActions(mission?: Mission): ButtonConfig[] {
    if (!mission || this.isPdf) return [];
    const { originalMissionId, creatorRef, status } = mission;
    // The creator can add tasks until the to-do is finished, whoever owns it.
    const isOwn = status !== 'finished' && creatorRef === this.session.userId;
    // The first verdict is asked for on the page. Afterwards both verdicts are offered here, so
    // that it can be changed.
    const isJudged = this.isToValidate() && this.isJudged();
    const action = (isVisible: unknown, text: string, icon: string, handler: () => unknown, cssClass = 'app-color') =>
      isVisible ? [menuEntry(text, icon, handler, { cssClass })] : [];
    return [
      ...action(isOwn, 'ADDTASKS', 'plus', () => this.onAddTasks()),
      ...action(isOwn, 'IMPORTFROMEXISTINGTODO', 'download', () => this.onImportTasks()),
      ...action(originalMissionId, 'VIEWMISSION', 'eye', () => this.utils.showMissionDetailById(String(originalMissionId)), ''),
      ...action(isJudged, 'REJECT', 'cross', () => this.judge('rejectMission'), 'danger'),
      ...action(isJudged, 'VALIDATE', 'check', () => this.judge('validateMission')),
    ];
  }

  /**
   * To-dos without tasks, and a missing mission, give an empty list.
   */
  private tasksOf(mission?: Mission): TodoTaskEntry[] {
    return (mission?.todo?.['values'] ?? []) as TodoTaskEntry[];
  }

  /** The user has not asked for this, so a failure is not shown. */
  private async readAgain(mission: Mission): Promise<void> {
    // While a change is being stored, news is skipped: the answer to the last change brings the
    // page up to date.
    if (!this.waiting) await this.load(mission).catch((error: unknown) => this.log.error('A to-do was not read.', error));
  }

  /** Lists only contain a part of the to-do. */
  private async load({ _id }: Mission): Promise<void> {
    // Example: the count is 3 when the request starts, and a tick raises it to 4. The response may
    // be older than the tick, so it is dropped, even if the tick has been stored meanwhile and
    // waiting is 0 again.
    const { changes } = this;
    const found = this.broker.getById<Mission>('missions', _id, ['*'], ['location', 'owner', 'creator']);
    const mission = await firstValueFrom(found);
    // The order of the merge matters: what is known stays, owner and status are cleared, and the
    // record puts them back if it has them.
    if (mission && changes === this.changes && !this.waiting)
      this.shown.update((known) => ({ ...(known as Mission), ...NOBODYS, ...mission }));
  }

  private take(values: TodoTaskEntry[]): void {
    this.shown.update((mission) => mission && { ...mission, todo: { ...mission.todo, values } });
  }
}
