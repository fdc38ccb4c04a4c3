/** What a user has done in the news, in stores or in courses: figures, the latest items, and what he has learnt. */
import {
  CUSTOM_ELEMENTS_SCHEMA,
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { type UserKpis, UserKpisService, type WorkTab } from '@core/services/learning/user-kpis.service';
import { recordsWritten$ } from '@core/data/written-records';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import type { ChartOptions } from '@design-system/charts/chart-options';
import '@design-system/charts/zux-chart';
import '@design-system/figures/zux-kpi-card';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { formatNumber } from '@helpers/format';
import { translateStoredText } from '@helpers/text';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/zux-tooltip';
import type { Course } from '@models/course.model';
import type { Feed } from '@models/feed.model';
import type { Mission } from '@models/mission.model';
import { type LiveList, LiveListComponent } from '../../pages/live-list.component';
import { UtilsService } from '../../utils/utils.service';
import { LearnerStripsComponent } from '../learner-strips.component';
import type { ShownUser } from './profile.component';
import { COUNTERS } from './profile-tabs';

/** The least number of competencies that a radar chart can show. */
const CORNERS = 3;
/** The collections from which this part is made. */
const SHOWN = ['feeds', 'missions', 'lessons', 'courses'];

/**
 * An effect reads the figures whenever the user's id, the tab or the connection changes. The
 * latest items, the courses and the chart are computed from that one signal, so they empty and
 * fill together. Written records only mark the figures as outdated; the new read waits for the
 * next readAgain$ event that concerns this element.
 */
@Component({
  selector: 'app-profile-activity',
  imports: [LearnerStripsComponent, LiveListComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './profile-activity.component.html',
  styleUrl: './profile-activity.component.css',
})
export class ProfileActivityComponent {
  readonly user = input.required<ShownUser>();
  readonly tab = input.required<WorkTab>();
  readonly personalView = input(false);
  readonly left = output<void>();

  private readonly service = inject(UserKpisService);
  private readonly utils = inject(UtilsService);
  private readonly translate = inject(TranslateService);
  private readonly log = inject(LogService);
  private readonly network = inject(NetworkService);
  /**
   * Undefined as long as the template has not rendered the strips.
   */
  private readonly strips = viewChild(LearnerStripsComponent);
  protected readonly isWeb = inject(CoreConfigService).isWeb();
  protected readonly isOffline = toSignal(this.network.connectionChange$, { initialValue: this.network.isOffline() });
  protected readonly figures = signal<UserKpis | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  /**
   * The number of the newest read. After waiting for its answer, a read may change the signals
   * only if it still has this number.
   */
  private reading = 0;

  /**
   * A computed value of its own, so that a new user object with the same id does not start another
   * read.
   */
  private readonly userId = computed(() => this.user()._id);
  protected readonly counters = computed(() => COUNTERS[this.tab()]);
  /** On the user's own page on the desktop, all courses are shown below. */
  protected readonly isWide = computed(() => this.isWeb && this.personalView());

  /**
   * Posts go before missions: with two posts and three missions only the posts are listed.
   * Undefined while the figures are missing or when both lists are empty.
   */
  protected readonly latest = computed((): LiveList | undefined => {
    const { posts, missions } = this.figures() ?? {};
    const shared = {
      heading: 'LASTACTIVITY',
      isLocal: true,
      hideTotal: true,
      multiple: false,
      editable: false,
      showSearch: false,
    };
    if (posts?.length) {
      return {
        settings: {
          ...shared,
          items: posts,
          entityType: 'feeds',
          displayType: 'card-feed',
          showSeeAll: true,
          // The id is read when the header is clicked, not when the list is computed.
          headerClickFn: () => this.utils.showUserFeed(this.userId()),
        },
        onSelected: (post: Feed) => this.utils.showEntityDetail('feeds', post),
      };
    }
    if (!missions?.length) return undefined;
    return {
      settings: {
        ...shared,
        items: missions,
        entityType: 'missions',
        displayType: 'card-list',
        isFramed: true,
        showSeeAll: true,
        headerClickFn: () => this.utils.showUserMissions(this.userId()),
      },
      onSelected: (mission: Mission) => this.utils.showEntityDetail('mission', mission),
    };
  });

  /**
   * Unlike the latest items, this gives a list even without courses, so that its empty state can
   * be shown.
   */
  protected readonly courses = computed((): LiveList => {
    const items = this.figures()?.learnt?.courses ?? [];
    return {
      settings: {
        heading: 'COURSES',
        items,
        isLocal: true,
        entityType: 'courses',
        displayType: 'card-course-row',
        editable: false,
        emptyState: 'courses',
      },
      // The strips decide what opens, so that a course behaves the same here as in them, including
      // the left event. Without rendered strips nothing happens.
      onSelected: (course: Course) => this.strips()?.onCourse(course),
    };
  });

  /**
   * Two categories make a bar chart and three a radar chart. Without categories there is no chart
   * at all.
   */
  protected readonly chart = computed((): ChartOptions | undefined => {
    const { categories = [], data = [] } = this.figures()?.competencies ?? {};
    if (!categories.length) return undefined;
    // Read only for the dependency: when the version changes, the names of the categories and of
    // the series are translated again.
    this.translate.version();
    return {
      chart: { type: categories.length < CORNERS ? 'bar' : 'radar', height: 300 },
      xAxis: { categories: categories.map((name) => translateStoredText(name)) },
      yAxis: { min: 0, max: 100 },
      legend: { enabled: false },
      tooltip: { formatter: ({ y }) => formatNumber(Math.round(y ?? 0)) },
      series: [{ name: this.translate.get('COMPETENCIES'), data, color: 'var(--app-color)' }],
    };
  });

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let isOutdated = false;
    // Once set, the mark stays until a repeated read clears it. A write to 'feeds' sets it, while
    // one to a collection outside SHOWN leaves it as it was.
    recordsWritten$.pipe(takeUntilDestroyed()).subscribe((name) => (isOutdated ||= SHOWN.includes(name)));
    this.utils.readAgain$.pipe(takeUntilDestroyed()).subscribe(({ place, isOld }) => {
      // An event for a place that does not contain this element returns before the mark is
      // cleared, so the next event for the right place still reads again.
      if (!(isOld || isOutdated) || !place.contains(element)) return;
      isOutdated = false;
      this.again();
    });
    effect(() => {
      const [userId, tab, isOffline] = [this.userId(), this.tab(), this.isOffline()];
      // The read runs synchronously up to its first await. Without untracked, signals that are
      // read on the way there would become dependencies of the effect and could start it again.
      untracked(() => void this.read(userId, tab, isOffline));
    });
  }

  /**
   * Repeats the read with the present values. It takes a new number, so an answer still under way
   * to an earlier read is dropped.
   */
  protected again(): void {
    void this.read(this.userId(), this.tab(), this.isOffline());
  }

  /** Reads the content of a tab. An answer that comes after the user has changed the tab is ignored. */
  private async read(userId: string, tab: WorkTab, isOffline: boolean): Promise<void> {
    // If read 1 for 'engage' is followed by read 2 for 'operate', the answer to read 1 finds the
    // counter at 2 and is ignored, whichever comes first.
    const number = ++this.reading;
    this.hasFailed.set(false);
    // Emptied before the wait, so that the figures of the former tab do not stand under the new
    // one in the meantime.
    this.figures.set(undefined);
    // The counter has already gone up, so an answer requested before the connection was lost is
    // dropped too. When the connection returns, the effect reads again.
    if (isOffline) return;
    try {
      const figures = await this.service.getKpis(userId, tab);
      if (number === this.reading) this.figures.set(figures);
    } catch (error) {
      this.log.error('What somebody has done did not come.', error);
      // The failure of an overtaken read is logged above but not shown, as it says nothing about
      // the present tab.
      if (number === this.reading) this.hasFailed.set(true);
    }
  }
}
