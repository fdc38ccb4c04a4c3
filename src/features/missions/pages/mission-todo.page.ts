/** A to-do with its tasks, which its owner works through and others watch. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, Input, computed, inject, signal } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { MissionsService } from '@core/services/missions/missions.service';
import { RealtimeService } from '@core/services/realtime.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import { type TodoTaskEntry, todoProgress } from '@forms/todos/todo-tasks';
import '@forms/todos/zux-form-todo-single';
import type { Mission } from '@models/mission.model';
import { BasePage } from '@shell/pages/base.page';
import { firstValueFrom } from 'rxjs';
import '../elements/zux-mission-detail';

interface Update {
  values: TodoTaskEntry[];
  index: number;
}
type Verdict = 'validateMission' | 'rejectMission';

@Component({
  selector: 'mission-todo-page',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './mission-todo.page.html',
  styleUrl: './mission-todo.page.css',
})
export class MissionTodoPageComponent extends BasePage {
  @Input({ required: true }) set mission(mission: Mission) {
    this.shown.set(mission);
  }
  @Input() hasIcon?: boolean;

  protected readonly shown = signal<Mission | undefined>(undefined);
  protected readonly tasks = computed(() => (this.shown()?.todo?.['values'] ?? []) as TodoTaskEntry[]);
  protected readonly progress = computed(() => ({ value: todoProgress(this.tasks()) }));
  protected readonly readonly = computed(() => {
    const { ownerRef, status } = this.shown() ?? {};
    return status === 'finished' || Boolean(ownerRef && ownerRef !== this.session.userId);
  });
  private readonly missions = inject(MissionsService);
  private readonly realtime = inject(RealtimeService);
  /** One task is stored after the other. Until the last one is, what stands here is newer than what comes in. */
  private saving: Promise<unknown> = Promise.resolve();
  private waiting = 0;

  protected readonly isToValidate = computed(() => this.missions.isToValidate(this.shown() as Mission));
  protected readonly isJudged = computed(() => typeof this.shown()?.validated === 'boolean');
  protected readonly actions = computed(() => {
    const { originalMissionId } = this.shown() ?? {};
    const canChange = this.isToValidate() && this.isJudged();
    return [
      ...(originalMissionId
        ? [{ text: 'VIEWMISSION', icon: 'eye', handler: () => this.utils.showMissionDetailById(originalMissionId) }]
        : []),
      ...(canChange
        ? [
            { text: 'REJECT', icon: 'cross', cssClass: 'danger', handler: () => this.judge('rejectMission') },
            { text: 'VALIDATE', icon: 'check', handler: () => this.judge('validateMission') },
          ]
        : []),
    ].map((action) => ({ ...action, text: this.translate.get(action.text) }));
  });

  override ngOnInit(): void {
    super.ngOnInit();
    const mission = this.shown();
    if (!mission) return;
    this.session.selectedMission = mission as never;
    this.addSubscription(this.realtime.join(channelOf(mission)), (values) => {
      if (!this.waiting) this.take(values as TodoTaskEntry[]);
    });
    void this.load(mission);
  }

  protected close(): Promise<void> | void {
    return this.isQuickview() ? this.onCloseQuickview() : this.closeModal();
  }

  protected onShowMore(event: Event): void {
    void openActionSheet(this.actions(), '', {}, event.currentTarget as Element, event, 'below');
  }

  protected onShowUser(user: EntityBase): void {
    if (user._id && user._id !== this.session.userId) void this.utils.showEntityDetail('user', user, this.el.nativeElement);
  }

  /** What is marked stands there at once, and is stored behind it. */
  protected onUpdate({ values, index }: Update): void {
    this.take(values);
    this.waiting++;
    this.saving = this.saving
      .then(() => this.save(values[index] as TodoTaskEntry, index))
      .catch((error: unknown) => {
        this.waiting--;
        this.log.error('A task is not saved', error);
        return this.utils.showGenericError(error);
      });
  }

  protected async judge(verdict: Verdict): Promise<void> {
    const judged = await this.utils[verdict](this.shown() as Mission);
    if (judged) this.shown.update((mission) => ({ ...(mission as Mission), ...judged }));
  }

  /** Lists know less of it. */
  private async load({ _id }: Mission): Promise<void> {
    const found = this.broker.getById<Mission>('missions', _id, ['*'], ['location', 'owner', 'creator']);
    const mission = await firstValueFrom(found).catch(() => null);
    if (mission) this.shown.update((known) => ({ ...(known as Mission), ...mission }));
  }

  private take(values: TodoTaskEntry[]): void {
    this.shown.update((mission) => mission && { ...mission, todo: { ...mission.todo, values } });
  }

  /** Somebody else may have marked another task since. */
  private async save(task: TodoTaskEntry, index: number): Promise<void> {
    const mission = this.shown() as Mission;
    if (!this.network.isOffline()) await this.broker.uploadEntitiesFiles([task]);
    const stored = await firstValueFrom(this.broker.getById<Mission>('missions', mission._id, ['todo'])).catch(() => null);
    const known = (stored?.todo?.['values'] ?? []) as TodoTaskEntry[];
    const values = (known.length === this.tasks().length ? known : this.tasks()).with(index, task);
    const isDone = todoProgress(values) === 100;
    const changes = {
      ...{ _id: mission._id, todo: { ...mission.todo, values }, progress: { value: todoProgress(values) } },
      ...{ status: isDone ? 'finished' : null, finishedDate: isDone ? new Date() : null },
      // Nobody's to-do belongs to whoever begins with it.
      ...(!mission.ownerRef && { ownerRef: this.session.userId }),
      ...((isDone || !mission.ownerRef) && { ownerDisplayName: userDisplayName(this.session.user) }),
    };
    await firstValueFrom(this.broker.patch('missions', changes));
    if (--this.waiting === 0) this.shown.update((shown) => ({ ...(shown as Mission), ...(changes as unknown as Mission) }));
    this.realtime.publish(channelOf(mission), values);
    this.utils.todoUpdated$.emit(this.shown() as unknown as EntityBase);
  }
}

const channelOf = ({ _id }: Mission): string => `todo_${_id}`;
