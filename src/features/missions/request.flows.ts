/** Lets the user make a request to another team: he first chooses a form, and then fills it in. */
import { Injectable, inject } from '@angular/core';
import { runtime } from '@core/platform/runtime';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { SessionService } from '@core/session/session.service';
import { modalAnimations } from '@helpers/modal-animation';
import { translateStoredText } from '@helpers/text';
import type { Filters } from '@models';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { EntityGridDialogOptions } from '@shell/dialogs/grid-dialog.options';
import { UtilsService } from '@shell/utils/utils.service';

/**
 * Nothing is kept between calls. A form comes either from the grid in `showServiceCreate` or
 * directly from the caller of `onServiceSelect`, and both ways end in `afterShowServiceCreate`.
 * The dialogs do the work and hand back what was chosen or made; the code here only connects them
 * and tracks the events.
 */
@Injectable({ providedIn: 'root' })
export class RequestFlows {
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly missions = inject(MissionsService);
  private readonly tracking = inject(EventTrackingService);

  /** Resolves when the request was sent or the user has cancelled. `filters` limits the forms that are offered. */
  async showServiceCreate(locationRef?: string | null, aisleRef?: string | null, filters?: Filters): Promise<void> {
    this.tracking.trackEvent('requestPlus');
    // 1.2 slides per view leave a fifth of the next card in sight. The grid uses this only where
    // the layout is not 'web'.
    const slides = { slidesPerView: 1.2, autoplay: false, spaceBetween: 16, slidesOffsetBefore: 15, slidesOffsetAfter: 15 };
    // Given `filters` replace the default ones instead of adding to them, so a caller has to
    // repeat any default limit that should still hold. Even an empty object counts as given; only
    // null and undefined fall back.
    const picked = await this.utils.showEntityGrid({
      collectionName: 'missiondescriptions',
      entityType: 'missiondescriptions',
      title: 'SERVICES',
      fields: ['*'],
      filters: filters ?? this.missions.getServiceFilters(),
      sorts: this.missions.getServiceSorts(),
      displayType: 'card-list-color',
      displaySize: 'large',
      mainColumnHeader: 'SERVICE',
      emptyState: 'request',
      multiple: false,
      showSearch: true,
      hideSave: true,
      closeOnSelection: true,
      gridExtraOptions: { displaySubItemsAsSlides: runtime.layout !== 'web', subItemSlideOptions: slides },
    } as EntityGridDialogOptions);
    const form = picked?.data as MissionDescription | null | undefined;
    // Without a choice there is no id, and the flow ends here with only 'requestPlus' tracked. The
    // await keeps the promise open until the form has closed too.
    if (form?._id) await this.afterShowServiceCreate(form, locationRef, aisleRef);
  }

  /**
   * For a form that is already known: skips the grid and its 'requestPlus' event. As no location
   * is passed, the form gets none and `request_store` is undefined.
   */
  onServiceSelect(form: MissionDescription, isDevice?: boolean): Promise<void> {
    return this.afterShowServiceCreate(form, undefined, undefined, isDevice);
  }

  async afterShowServiceCreate(
    missionDescription: MissionDescription,
    locationRef?: string | null,
    aisleRef?: string | null,
    isDevice?: boolean,
  ): Promise<void> {
    const { title } = missionDescription;
    const closed = (await this.utils.showMissionFormComponent({
      data: { title, missionDescription, mode: 'service', closeIcon: 'close', hasIcon: true, locationRef, aisleRef },
      ...modalAnimations('X', true),
      isDevice,
    })) as { data?: Mission } | null;
    const request = closed?.data;
    // A cancelled form gives null or no data, so only requests that were really made are tracked.
    if (!request) return;
    this.tracking.trackEvent('requestSubmit', {
      request_title: translateStoredText(request.title),
      request_tenant: this.session.tenant?.name ?? null,
      request_store: locationRef,
    });
  }
}
