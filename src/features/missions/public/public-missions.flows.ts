/** Shows missions to people who open a public link: the answers, or the form if the link allows to fill it in. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { translateStoredText } from '@helpers/text';
import { type Filters, is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import { UtilsService } from '@shell/utils/utils.service';
import type { PublicLink, PublicView } from '@shell/viewer/public-view';
import { firstValueFrom } from 'rxjs';
import type { Check } from './history-cards';
import type { ExternalPlace } from './store-history.page';

/**
 * Field types that are hidden in the results when the link asks for no photos.
 */
const PHOTOS = ['photo', 'image', 'video', 'videoplayer', 'multiimage', 'multiphotos'];
/**
 * With one of these statuses the form is no longer offered, even if the link is editable.
 */
const DONE = ['finished', 'archived'];

@Injectable({ providedIn: 'root' })
export class PublicMissionFlows {
  private readonly utils = inject(UtilsService);
  private readonly broker = inject(BrokerService);
  private readonly missions = inject(MissionsService);

  async getPublicMission({ mode, id, editable, nophoto }: PublicLink): Promise<PublicView | undefined> {
    const include = ['description', 'location', 'owner', 'aisle'];
    // Without an `id` nothing is requested, and the check below ends the method in the same way as
    // for an unknown mission.
    const mission = id && (await firstValueFrom(this.broker.getById<Mission>('missions', id, ['*'], include)));
    if (!mission) return undefined;
    const isPdf = mode === 'pdf';
    const title = isPdf ? undefined : translateStoredText(mission.title ?? '');
    // Awaited before the first `viewOf`, which looks up pages by name and throws if it finds none.
    await this.utils.lazyLoadFromModule('@campaign');
    if (mission.type === 'todo') return viewOf('MissionTodoPageComponent', { mission, isPdf: true }, title);
    // `editable` is compared as text, so only the exact word `true` opens this way.
    if (editable === 'true' && !isPdf && mission.status === 'finished') {
      return { component: (await import('./answered.component')).AnsweredLinkComponent, inputs: {}, title };
    }
    // A mission without a status counts as open, because the fallback is not in `DONE`.
    if (editable === 'true' && !isPdf && !DONE.includes(mission.status ?? '')) {
      const form = { mission, missionDescription: mission.description, mode: 'mission', loadSlides: false, showRecap: false };
      return {
        ...viewOf('MissionFormPageComponent', { ...form, hideClose: true }),
        isWholePage: true,
        endsWith: this.utils.missionFinished$,
      };
    }
    // Loaded only for the results, as the cases above return without needing the answers.
    const data = await firstValueFrom(this.missions.getData(id));
    // `String` lets both the text `true` and the boolean match.
    const given = { mission, data, hiddenFieldTypes: String(nophoto) === 'true' ? PHOTOS : [] };
    return viewOf('MissionResultsPageComponent', { ...given, hideHeader: true, scrollable: false, isPdf: true }, title);
  }

  /** The history of a store or aisle. Of each mission it only loads what its row and the figures need. */
  async getPublicHistory({ mode, id }: PublicLink): Promise<PublicView | undefined> {
    if (!id) return undefined;
    const isAisle = mode === 'aisle';
    // Shared by the two list requests below. Without `sorts` the order is left open, which is
    // enough for the campaigns.
    const all = <T>(
      collectionName: string,
      fields: string[],
      filters: Filters,
      sorts: { colId: string; sort: string }[] = [],
    ): Promise<T[]> =>
      firstValueFrom(this.broker.getAll<T>({ collectionName, fields, filters, sorts, limit: -1, noCount: true }));
    // The four loads run side by side, and one failure rejects them all. The missions must be
    // asked for with the newest first, because `historyCards` takes the first check of a campaign
    // as its last visit and the page cuts its short list from the front.
    const [component, externalEntity, missiondescriptions, missions] = await Promise.all([
      import('./store-history.page').then((page) => page.AppMissionsViewerExternalComponent),
      firstValueFrom(this.broker.getById<ExternalPlace>(isAisle ? 'aisles' : 'locations', id)),
      all<MissionDescription>('missiondescriptions', ['_id', 'title', 'processIcon', 'color'], [[is('isExternal', 'eq', true)]]),
      all<Check>(
        'missions',
        ['_id', 'title', 'descriptionRef', 'finishedDate', 'ownerDisplayName'],
        [[is('status', 'eq', 'finished'), is(isAisle ? 'aisleRef' : 'locationRef', 'eq', id)]],
        [{ colId: 'finishedDate', sort: 'desc' }],
      ),
    ]);
    // An unknown place gives no view, even if missions were found for its id.
    return externalEntity
      ? { component, inputs: { externalEntity, missions, missiondescriptions }, isWholePage: true }
      : undefined;
  }
}

/**
 * Fails loudly on an unknown name, so that no view is returned without a component.
 */
function viewOf(name: string, inputs: Record<string, unknown>, title?: string): PublicView {
  const component = UtilsService.getComponent(name);
  if (!component) throw new Error(`There is no page "${name}"`);
  return { component, inputs, title };
}
