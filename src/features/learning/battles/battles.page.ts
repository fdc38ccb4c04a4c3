/** The battles of the user: those that wait for an answer or for the opponent, and those that have ended. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  type ElementRef,
  type OnInit,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import type { PagedResult } from '@core/data/broker-options';
import { type BattleStats, BattlesService } from '@core/services/learning/battles.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/battles/zux-battle-user-stats';
import { pictureOf } from '@design-system/cards/entries/record-parts';
import '@design-system/foundation/components/zux-button';
import { escapeMarkup } from '@helpers/markup';
import { translateStoredText } from '@helpers/text';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { GridColumn } from '@grid/rows/columns';
import type { BattleListEntry } from '@models/battle.model';
import type { Course } from '@models/course.model';
import type { User } from '@models/user.model';
import { BasePage, type TabChange, type PullEvent } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { type LiveList, LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import { LearningUtilsService } from '../learning-utils.service';
import { answersOf, buttonCells, starred } from './battle-cells';

interface StatusChange {
  item: BattleListEntry;
  status: string;
}

const TABS = {
  // Also battles that the user has started or accepted, but not played yet.
  requests: ['pending', 'toplay', 'accepted'],
  waiting: ['waiting'],
  history: ['won', 'lost'],
};
type Tab = keyof typeof TABS;

const QUESTIONS: Partial<Record<string, string>> = { toplay: 'ACCEPTBATTLE', declined: 'DECLINEBATTLE', deleted: 'DELETEBATTLE' };

/** The columns beside the opponent, on the desktop. */
const COLUMNS: GridColumn[] = [
  {
    title: 'COURSE',
    width: 240,
    getValue: ({ courseName }: BattleListEntry) => escapeMarkup(translateStoredText(courseName ?? '')),
  },
  { title: 'REWARDS', width: 120, getValue: ({ points }: BattleListEntry) => starred(points) },
];
const ANSWERS: GridColumn = {
  title: 'ANSWERS',
  width: 200,
  getValue: ({ questions = 0, score = 0 }: BattleListEntry) => answersOf(questions, score),
};

@Component({
  selector: 'battles-page',
  host: { class: 'page single-column' },
  imports: [FullscreenButtonComponent, LiveListComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @if (isWeb || showHeader()) {
      <app-page-header [isClosable]="isModal()" [closeIcon]="closeIcon()" (closed)="onClose()">
        @if (isWeb && !isModal()) {
          <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
        }
        {{ 'BATTLES' | translate }}
        @if (isWeb) {
          <zux-button #create slot="end" color="app-color" (click)="onPlusButtonClicked($event)">
            {{ 'CREATENEW' | translate }}
          </zux-button>
        } @else {
          <zux-icon-button slot="end" icon="plus" text="CREATENEW" (click)="onPlusButtonClicked()" />
        }
      </app-page-header>
    }
    <div class="top-container">
      @if (!lacksFigures()) {
        <zux-battle-user-stats
          class="battle-page"
          [class.web]="isWeb"
          [user]="currentUser"
          [points]="battlePoints()"
          [victories]="battleStats()?.won ?? 0"
          [defeats]="battleStats()?.lost ?? 0"
        />
      }
      <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
    </div>
    <zux-ion-content class="page-body">
      @if (!isWeb) {
        <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
      }
      @for (list of shown(); track list.name) {
        <app-live-list [list]="list" (changeStatus)="onChangeStatus($event.detail)" (play)="onPlay($event.detail)" />
      }
    </zux-ion-content>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    .top-container {
      border-block-end: var(--border-width-01) solid var(--line);
      background: var(--surface);
    }
    zux-tabs {
      padding-inline: var(--spacing-16);
    }
    zux-tabs.web {
      padding-inline: var(--spacing-24);
    }
    zux-ion-content {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class BattlesPageComponent extends BasePage implements OnInit {
  /** False where the page is a tab of the courses. */
  readonly showHeader = input(true);

  protected readonly isWeb = this.coreConfig.isWeb();
  /** In narrow windows battles are cards, as on the phone: the buttons at the end of a table's rows would be out of sight. */
  private readonly hasTable = this.isWeb && innerWidth >= 1280;
  private readonly battles = inject(BattlesService);
  private readonly learningUtils = inject(LearningUtilsService);
  private readonly list = viewChild(LiveListComponent);
  private readonly create = viewChild<ElementRef<HTMLElement>>('create');

  protected readonly battleStats = signal<BattleStats | undefined>(undefined);
  /** Whether the statistics could not be loaded: then the page does not show zeros, which would be wrong. */
  protected readonly lacksFigures = signal(false);
  private hasFigures = false;
  protected readonly battlePoints = signal(0);
  protected readonly shown = computed(() => [this.listOf((this.selectedTab()?.value ?? 'requests') as Tab)]);

  override ngOnInit(): void {
    super.ngOnInit();
    this.tabs.set(Object.keys(TABS).map((value) => ({ title: this.translate.get(value.toUpperCase()), value })));
    this.setActiveTab(this.wantedPart);
    this.addSubscription(this.learningUtils.currentUserUpdated$, () => void this.refresh());
    void this.readFigures();
  }

  protected override onNetworkChange(): void {
    super.onNetworkChange();
    if (!this.isOffline()) void this.readFigures();
  }

  protected onTab(event: TabChange): void {
    this.onTabSelected(event);
    void this.readFigures();
  }

  /** The tab with the battle for which the page was opened. */
  private get wantedPart(): string {
    return (this.getQueryParams()['part'] as string | undefined) ?? 'requests';
  }

  protected override onLedHere(): void {
    this.setActiveTab(this.wantedPart);
    super.onLedHere();
  }

  protected override onBack(back: Back): void {
    super.onBack(back);
    if (back.isOld) void this.readFigures();
  }

  protected onPull({ target }: PullEvent): void {
    void this.onPullToRefresh({ refresh: () => this.refresh() }, target);
  }

  private async refresh(): Promise<void> {
    await Promise.allSettled([this.readFigures(), this.list()?.refresh()]);
  }

  private async readFigures(): Promise<void> {
    // The user has seen the new battles now, so their badge is removed.
    this.utils.clearInAppBadge(['courses', 'battle']).catch((error: unknown) => this.log.error('The badge stays.', error));
    try {
      const [points, [stats]] = await Promise.all([
        firstValueFrom(this.battles.getBettablePoints()),
        firstValueFrom(this.battles.getBattleStats()),
      ]);
      this.battlePoints.set(points);
      this.battleStats.set(stats);
      this.hasFigures = true;
      this.lacksFigures.set(false);
    } catch (error) {
      this.log.error('The figures of the battles did not come.', error);
      this.lacksFigures.set(!this.hasFigures);
    }
  }

  private listOf(name: Tab): LiveList & { name: string } {
    const { battles, hasTable } = this;
    const own = [battles.battleFilter(), battles.courseOwnerFilter(this.session.userId)];
    const isHistory = name === 'history';
    return {
      name,
      settings: {
        collectionName: 'courses',
        entityType: 'courses',
        modelInclude: ['opponent', 'plan'],
        isOnlineOnly: true,
        filters: [[...own, battles.courseBattleStatusFilter(TABS[name])]],
        sorts: [battles.timeSort()],
        mapTransform: this.toRows(),
        emptyState: 'battle',
        emptyStateDescription: 'EMPTYBATTLES',
        showSearch: false,
        forceHideSearch: true,
        editable: false,
        extraClass: 'battles',
        ...(hasTable
          ? {
              displayType: 'card-battle',
              columns: [...COLUMNS, name === 'requests' ? this.answerButtons() : ANSWERS],
              mainColumnHeader: 'BATTLES',
              hideTotal: true,
            }
          : {
              displayType: isHistory ? 'card-battle-history' : 'card-battle',
              hideToolbar: true,
              hideTotal: true,
              ...(!this.isWeb && name === 'requests' && { heading: 'REQUESTS', forceHeading: true, hideHeadingIfEmpty: true }),
            }),
      },
      ...(isHistory && { onSelected: (entry: BattleListEntry) => this.onHistoryItemSelect(entry) }),
    };
  }

  /** Rows of the table only show the opponent; the table has columns for the rest. */
  private toRows() {
    const toEntries = this.battles.transformChallenger();
    return (page: PagedResult<Course>) => {
      const entries = toEntries(page);
      return this.hasTable
        ? { ...entries, data: entries.data.map((entry) => ({ ...entry, extraClasses: 'grid-cell' })) }
        : entries;
    };
  }

  /** The buttons with which the user answers a request. */
  private answerButtons(): GridColumn {
    const turn = (text: string, item: BattleListEntry, status: string, isMain = false) => ({
      text,
      isMain,
      handler: () => this.onChangeStatus({ item, status }),
    });
    const play = (item: BattleListEntry) => ({ text: 'ZUVEXAPLAY', isMain: true, handler: () => this.onPlay(item) });
    return buttonCells((item) => {
      if (item.battleStatus === 'pending') {
        return [turn('BATTLEREJECT', item, 'declined'), turn('BATTLEACCEPT', item, 'toplay', true)];
      }
      const canWithdraw = item.battleStatus === 'accepted' && !item.hasOpponentPlayed;
      return [...(canWithdraw ? [turn('DELETEREQUEST', item, 'deleted')] : []), play(item)];
    });
  }

  async onChangeStatus({ item, status }: StatusChange): Promise<void> {
    if (await this.learningUtils.isBattleOffline()) return;
    const question = QUESTIONS[status];
    const params = { name: getUserName(item.opponent), points: item.points ?? 0, smart_count: item.points ?? 0 };
    const message = question && escapeMarkup(this.translate.get(question, params));
    if (!(await this.battleAlert(message, item.opponent, status !== this.battles.STATUS_TOPLAY))) return;
    await this.actOnce(async () => {
      const changed = await firstValueFrom(this.battles.changeBattleStatus(item, status));
      if (status === this.battles.STATUS_TOPLAY) await this.play(changed);
    }, item._id);
    await this.refresh();
  }

  async onPlay(battle: BattleListEntry): Promise<void> {
    if (await this.learningUtils.isBattleOffline()) return;
    await this.actOnce(() => this.play(battle), battle._id);
    await this.refresh();
  }

  private async play(battle: BattleListEntry): Promise<void> {
    await this.utils.playBattle(battle, this.isModal() ? [this.closeModal()] : []);
  }

  private async battleAlert(message: string | undefined, opponent?: Partial<User>, isDanger = false): Promise<boolean> {
    if (!message) return true;
    const cssClass = isDanger ? 'battle-alert danger' : 'battle-alert';
    const options = { header: 'SAVEBATTLE', message, cssClass, img: pictureOf(opponent?.imageData) };
    return (await this.dialog.confirm(options)) === true;
  }

  private async onHistoryItemSelect(entry: BattleListEntry): Promise<void> {
    await this.learningUtils.showBattleResult(entry);
  }

  onPlusButtonClicked(event?: Event): void {
    void this.learningUtils.showNewBattleActionSheet(this.create()?.nativeElement, event);
  }

  protected onClose(): void {
    void this.closeModal();
  }
}

/** First and last name, or else the username. */
function getUserName({ firstName, lastName, username }: Partial<User> = {}): string {
  return [firstName, lastName].filter(Boolean).join(' ').trim() || username || '';
}
