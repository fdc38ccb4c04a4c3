/** The public page of a store or aisle: its own texts, which campaigns are done there, and when they were done. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { SafeHtmlPipe } from '@core/ui/safe-html.pipe';
import '@design-system/charts/zux-chart';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { formatDate, relativeTimeFromNow, subtractFromDate } from '@helpers/dates';
import { formatNumber } from '@helpers/format';
import { translateStoredText } from '@helpers/text';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import '@design-system/widgets/zux-tag';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import type { MissionDescription } from '@models/mission-description.model';
import { UtilsService } from '@shell/utils/utils.service';
import { is } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { type Check, historyCards } from './history-cards';

/** A store, or an aisle. */
export interface ExternalPlace {
  _id: string;
  title?: string;
  /** The name that customers know, where the title is a code. */
  publicTitle?: string;
  /** Texts with markup, before and after the history. */
  externalInfo?: string;
  externalInfoAfter?: string;
  /** Whether visitors can open the results. */
  externalAllowDetail?: boolean;
}

/**
 * The number of rows shown before the visitor asks for more.
 */
const FIRST = 5;

/**
 * `getPublicHistory` passes its inputs by name, as `externalEntity`, `missions` and
 * `missiondescriptions`. Renaming one here means renaming it there too, and the loose input types
 * would not necessarily reveal a mismatch.
 */
@Component({
  selector: 'app-missions-viewer-external',
  imports: [SafeHtmlPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './store-history.page.html',
  styleUrl: './store-history.page.css',
})
export class AppMissionsViewerExternalComponent {
  readonly externalEntity = input.required<ExternalPlace>();
  /** The newest first. */
  readonly missions = input<Check[]>([]);
  /**
   * Serves both the cards and the lookup of the campaign for a single row.
   */
  readonly missiondescriptions = input<MissionDescription[]>([]);

  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly translate = inject(TranslateService);
  protected readonly isWeb = inject(CoreConfigService).isWeb();
  /**
   * Stays empty until the constructor's request for the logo has been answered, so the first
   * display must do without it.
   */
  protected readonly logo = signal('');
  protected readonly showMore = signal(false);
  /**
   * True from the click on a row until the attempt has ended, so a second click in between does
   * nothing.
   */
  protected readonly isOpening = signal(false);
  /**
   * Angular templates reach only members of the class, so imported functions and constants are
   * made available as fields.
   */
  protected readonly textOf = translateStoredText;
  protected readonly first = FIRST;
  protected readonly numberOf = formatNumber;
  protected readonly sinceOf = (date: string): string => relativeTimeFromNow(date);

  /**
   * The value of `version()` is not used. Reading it makes this computed depend on it, so the
   * cards, whose chart titles are translated, are built again when it changes.
   */
  protected readonly cards = computed(() => {
    this.translate.version();
    return historyCards(this.missiondescriptions(), this.missions());
  });
  /**
   * The fractions let a part of the next slide show. A single card takes nearly the whole width
   * with 1.1; otherwise it is 2.3 on the web and 1.3 elsewhere.
   */
  protected readonly slidesOptions = computed(() => ({
    slidesPerView: this.cards().length === 1 ? 1.1 : this.isWeb ? 2.3 : 1.3,
    spaceBetween: 10,
    slidesOffsetBefore: 0,
    slidesOffsetAfter: 15,
    autoplay: false,
  }));
  /**
   * With 8 missions this gives the 5 newest, and all 8 once `showMore` is true. It relies on the
   * order of the input and does not sort.
   */
  protected readonly filteredMissions = computed(() => (this.showMore() ? this.missions() : this.missions().slice(0, FIRST)));
  /**
   * Spares a search through the list for each row. If an id occurs twice, the later campaign wins
   * here, while `historyCards` keeps the first.
   */
  private readonly campaigns = computed(() => new Map(this.missiondescriptions().map((campaign) => [campaign._id, campaign])));

  constructor() {
    void this.utils.getAppLogo().then((logo) => this.logo.set(logo));
  }

  /**
   * Gives an empty object if the campaign is not in the list, for example because it is not open
   * to visitors. The caller can then read its fields without a check.
   */
  protected campaignOf({ descriptionRef }: Check): Partial<MissionDescription> {
    return this.campaigns().get(descriptionRef ?? '') ?? {};
  }

  /** Such as "Today, 14:10". */
  protected dayOf({ finishedDate }: Check): string {
    // Days are compared as formatted text, so the time of day plays no part. A mission done on 9
    // March at 14:10 and read on 10 March gives the word for yesterday and the time; one from 1
    // March keeps its date. The current day is read on each call.
    const day = formatDate(finishedDate, 'L');
    const yesterday = formatDate(subtractFromDate(new Date(), 'day', 1), 'L');
    const key = day === formatDate(new Date(), 'L') ? 'TODAY' : day === yesterday ? 'YESTERDAY' : '';
    return `${key ? this.translate.get(key) : day}, ${formatDate(finishedDate, 'LT')}`;
  }

  protected onToggleShowMore(): void {
    this.showMore.update((isShown) => !isShown);
  }

  /** Loads the answers only when a visitor opens them. */
  protected async onMissionSelect({ _id, descriptionRef }: Check): Promise<void> {
    // Checks the permission of the place before anything is requested, and ignores clicks while
    // another mission is being opened.
    if (!this.externalEntity().externalAllowDetail || this.isOpening()) return;
    this.isOpening.set(true);
    try {
      // The three requests run side by side. The last gives a list of at most one entry, so `data`
      // is undefined if no answers are stored.
      const [mission, description, [data]] = await Promise.all([
        firstValueFrom(this.broker.getById<Mission>('missions', _id)),
        firstValueFrom(this.broker.getById<MissionDescription>('missiondescriptions', descriptionRef ?? '')),
        firstValueFrom(
          this.broker.getAll<MissionData>({
            collectionName: 'missiondatas',
            filters: [[is('missionRef', 'eq', _id)]],
            limit: 1,
            noCount: true,
          }),
        ),
      ]);
      // If one part is missing, the error goes to the catch below, and the visitor sees the same
      // kind of message as for a failed request.
      if (!mission || !description || !data) throw new Error('The results are gone');
      // The description was loaded on its own and is put on a copy of the mission here.
      await this.utils.showMissionResult({ mission: { ...mission, description }, isPreview: true, data, hideComments: true });
    } catch (error) {
      await this.utils.showGenericError(error);
    } finally {
      // Runs after success and failure alike. Without it, one failed attempt would block every
      // later click.
      this.isOpening.set(false);
    }
  }
}
