/** What was answered in a mission, for whoever has done it and for whoever judges it. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, Input, computed, inject, signal } from '@angular/core';
import { isOfflineId } from '@core/data/offline-id';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import { MissiondatasService } from '@core/services/missions/missiondatas.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import { userDisplayName } from '@design-system/foundation/helpers/text';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { FormData, FormPage } from '@forms/engine/form-options';
import { calculateScoring, hasScoring } from '@forms/rules/scoring';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import { BasePage } from '@shell/pages/base.page';
import { firstValueFrom } from 'rxjs';
import '../elements/zux-mission-heading';
import '../elements/zux-mission-score';
import type { ScoreEntry } from '../elements/zux-mission-score';
import '../elements/zux-workflow-state';

const WITH_ANSWERS = ['finished', 'archived'];

@Component({
  selector: 'mission-results-page',
  imports: [AppFormDynamicComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './mission-results.page.html',
  styleUrl: './mission-results.page.css',
  host: { '[class.web]': 'isWeb' },
})
export class MissionResultsPageComponent extends BasePage {
  @Input({ required: true }) set mission(mission: Mission) {
    this.shown.set(mission);
  }
  /** Answers to show in place of the stored ones. */
  @Input() data?: FormData | null;
  /** The mission is still being filled in. */
  @Input() isPreview = false;
  @Input() hideHeader = false;
  @Input() hasIcon?: boolean;

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly shown = signal<Mission | undefined>(undefined);
  protected readonly answers = signal<FormData | undefined>(undefined);
  protected readonly slides = signal<FormPage[]>([]);
  protected readonly charts = signal<ScoreEntry[]>([]);
  protected readonly networkScore = signal<number | undefined>(undefined);
  protected readonly isInit = signal(false);

  private readonly missions = inject(MissionsService);
  private readonly missionDatas = inject(MissiondatasService);
  private readonly keeper = inject(MissionKeeper);

  protected readonly canJudge = computed(() => {
    const mission = this.shown();
    return Boolean(mission && this.isInit() && !this.isPreview && this.missions.isToValidate(mission));
  });
  protected readonly ownerName = computed(() => {
    const { owner, ownerDisplayName } = this.shown() ?? {};
    return ownerDisplayName || userDisplayName(owner);
  });

  override ngOnInit(): void {
    super.ngOnInit();
    this.load().catch((error: unknown) => this.utils.showGenericError(error));
  }

  protected async judge(verdict: 'validateMission' | 'rejectMission'): Promise<void> {
    const mission = this.shown();
    if (!mission || this.isLoading()) return;
    this.setLoading(true);
    try {
      if (await this.utils[verdict](mission)) await this.closeModal();
    } catch (error) {
      await this.utils.showGenericError(error);
    } finally {
      this.setLoading(false);
    }
  }

  protected onGalleryOpened({ name, multiIndex = 0 }: { name: string; multiIndex?: number }): void {
    const mission = this.shown();
    const fields = this.slides().flatMap(({ items }) => items) as FormField[];
    const { owner: user, finishedDate: date, description: missiondescription } = mission ?? {};
    const photos = this.missionDatas
      .extractPhotos(fields, this.answers() ?? {})
      .map((photo) => ({ missiondescription, user, date, ...photo }));
    const index = photos.findIndex((photo) => photo.name === name && Number(photo['multiIndex' as never] ?? 0) === multiIndex);
    void this.utils.showSlidesMedia({ items: photos as Parameters<typeof this.utils.showSlidesMedia>[0]['items'], index: Math.max(0, index), canAnnotate: false });
  }

  protected onShowLocation(): void {
    const location = this.shown()?.location;
    if (location?._id) void this.utils.showEntityDetail('locations', location, this.el.nativeElement);
  }

  private async load(): Promise<void> {
    const given = this.shown();
    if (!given) return;
    const mission = await firstValueFrom(this.missions.getWithSlides(given));
    const answers = this.data ?? (await this.readAnswers(mission));
    if (this.isDestroyed) return;
    this.shown.set({ ...mission });
    this.answers.set((answers ?? {}) as FormData);
    const pages = deepCopy(mission.description?.slides ?? []) as FormPage[];
    for (const page of pages) page.items = page.items.filter(({ type, showInReport }) => type !== FormFieldType.information || showInReport);
    this.slides.set(pages.filter(({ items }) => items.length));
    this.initCharts(mission, answers);
    this.isInit.set(true);
  }

  private async readAnswers(mission: Mission): Promise<unknown> {
    const { _id, status = '', type, serviceData, needsRebooking, hasWorkflow } = mission;
    if (type === 'service' && status !== 'finished' && serviceData) return serviceData;
    const isStored = WITH_ANSWERS.includes(status) || needsRebooking || hasWorkflow;
    if (isStored && !isOfflineId(_id)) return firstValueFrom(this.missions.getData(_id));
    return firstValueFrom(this.keeper.getMissionDataFromCache(_id));
  }

  private initCharts(mission: Mission, answers: unknown): void {
    const { scoring = [] } = mission.description ?? {};
    if (!hasScoring(mission.description)) return;
    if (this.isPreview && answers) calculateScoring(mission as Parameters<typeof calculateScoring>[0], answers as MissionData);
    const { score: main, extraScores } = mission;
    this.charts.set(
      scoring
        .filter(({ isLive }) => isLive || !this.isPreview)
        .map((score) => ({ score: { ...score, ...(score.isActive ? main : extraScores?.[score.title ?? '']) } })),
    );
    if (this.network.isOffline()) return;
    this.missions.getNetworkAverageScore(mission).subscribe({
      next: (score) => this.networkScore.set(score),
      error: (error: unknown) => this.log.error('The score of the other stores is not known.', error),
    });
  }
}

