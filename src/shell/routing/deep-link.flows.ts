/**
 * Opens links that name a record, such as "…?mode=mission&id=…". They come from other apps, from notifications and from the
 * address of the page. A link that comes before the login opens after it.
 */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { settings } from '@core/platform/settings';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { openLink } from '@helpers/open-link';
import { firstValueFrom } from 'rxjs';
import { ALL_FEATURES } from '../utils/feature';
import { UtilsService } from '../utils/utils.service';
import { COURSE_MODES, LINK_MODES } from './link-modes';

export interface DeepLinkParams {
  mode?: string;
  id?: string;
  /** The id of a store in the tenant's own systems. */
  externalId?: string;
  /** What the user was looking at in the other app. With an id he is sent back to it after a course. */
  originEntityType?: string;
  originEntityId?: string;
}

const NOT_HANDLED = { handledByLink: false };

@Injectable({ providedIn: 'root' })
export class DeepLinkFlows {
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly loadFeatures = inject(ALL_FEATURES);

  /** Opens the record that a link names and answers as its flow does, or tells the user that nothing can be opened. */
  async onProcessDeepLink(query?: string | null, given?: DeepLinkParams | null): Promise<unknown> {
    const link = given ?? (query ? (Object.fromEntries(new URLSearchParams(query)) as DeepLinkParams) : undefined);
    if (!link) return NOT_HANDLED;
    if (!this.authentication.isLoggedIn() || !this.authentication.isAdmitted()) return this.keepForLogin(link);
    const { mode = '' } = link;
    if (!LINK_MODES.includes(mode)) return NOT_HANDLED;
    // When the link has opened the app, this code may still be loading.
    await this.loadFeatures();
    if (!this.utils.openerOf(mode)?.openById) return NOT_HANDLED;
    const id = await this.idOf(mode, link);
    if (!id && mode === 'location') await this.dialog.alert('ERROR', 'STORENOTFOUND', 'rejected', 'danger');
    if (!id || (mode === 'mission' && this.session.selectedMission?._id === id)) return NOT_HANDLED;
    const opened = await this.utils.showEntityDetailById(mode, id);
    if (COURSE_MODES.includes(mode)) await this.afterCourse(link, opened);
    return opened;
  }

  private keepForLogin({ mode, id, externalId, originEntityType, originEntityId }: DeepLinkParams): typeof NOT_HANDLED {
    const kept = { lastEntityMode: mode, lastEntityId: id, lastExternalId: externalId, originEntityType, originEntityId };
    Object.assign(this.session, kept);
    return NOT_HANDLED;
  }

  private async idOf(mode: string, { id, externalId }: DeepLinkParams): Promise<string | null | undefined> {
    if (mode === 'location' && externalId) return firstValueFrom(this.broker.getInternalId('locations', externalId));
    return id || (COURSE_MODES.includes(mode) ? this.session.selectedPlan?._id : undefined);
  }

  private async afterCourse({ originEntityId }: DeepLinkParams, opened: unknown): Promise<void> {
    if (opened === null) await this.dialog.alert('ERROR', 'COURSENOTFOUND', 'rejected', 'danger');
    const { session } = this;
    if (!(originEntityId && opened) && !session.originEntityId) return;
    openLink(settings.appLinkUrl, '_system');
    session.originEntityType = session.originEntityId = null;
  }
}
