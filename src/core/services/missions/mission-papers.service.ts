import { Injectable, inject } from '@angular/core';
import type { PdfRequest } from '@contract/prints';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { RequestService, succeeded } from '@core/data/request.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { ExternalUrlOptions } from '@core/session/public-links';
import { SessionService } from '@core/session/session.service';
import { formatDate } from '@helpers/dates';
import { translateStoredText } from '@helpers/text';
import type { Mission } from '@models/mission.model';
import { type Observable, firstValueFrom, map } from 'rxjs';
import { UrlShortnerService } from '../outside/url-shortner.service';
import { TranslateService } from '../translate.service';

const PDF = 'application/pdf';

/** Missions for people outside the client: as a PDF, or by a link. */
@Injectable({ providedIn: 'root' })
export class MissionPapersService {
  private readonly rq = inject(RequestService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly translate = inject(TranslateService);
  private readonly urlShortner = inject(UrlShortnerService);

  /** The name of a mission's file, without its extension: what was done, where and when. */
  getFilename({ title = '', location, finishedDate }: Mission): string {
    const date = finishedDate && formatDate(finishedDate, 'YYYY-MM-DD');
    const parts = [translateStoredText(title), location?.title, date].filter(Boolean);
    return parts.join(' - ').replace(/[\\/:*?"<>|]/g, ' ');
  }

  async getPdf(ids: string[], name?: string, orientation?: string): Promise<Blob> {
    const response = await this.rq.fetch(await this.print(ids, name, orientation), { noHeader: true });
    if (!response.ok) throw new Error(`HTTP error ${response.status}`);
    return new Blob([await response.arrayBuffer()], { type: PDF });
  }

  async downloadPdf(ids: string[], name?: string, orientation?: string): Promise<void> {
    const url = await this.print(ids, name, orientation);
    await this.rq.downloadFile(this.fileName(name), PDF, url, { noHeader: true });
  }

  /** The link by which people without an account read a mission. With `editable` they may fill it in once. */
  async getExternalLink(entityId: string, editable = false): Promise<string | undefined> {
    const { token } = await firstValueFrom(this.authentication.getMissionExternalToken(entityId, editable));
    return token ? this.shorten({ mode: 'mission', token, entityId, editable }, 'MISSION') : undefined;
  }

  /** The campaigns whose finished missions visitors of a store may read. */
  getExternalMissionDescriptionIds(): Observable<string[]> {
    const filters = [[{ field: 'isExternal', operator: { _id: 'eq' }, value: true }]];
    return this.broker
      .getAll<EntityBase>({ collectionName: 'missiondescriptions', fields: ['_id'], filters, limit: -1, noCount: true })
      .pipe(map((campaigns) => campaigns.map(({ _id }) => _id)));
  }

  /**
   * The link by which visitors read what was done in a store, or in one of its aisles. Undefined while no campaign is open
   * to them.
   */
  async getExternalHistoryLink(
    mode: 'location' | 'aisle',
    entityId: string,
    campaignIds: readonly string[],
    storeId: string,
  ): Promise<string | undefined> {
    if (!campaignIds.length) return undefined;
    const { token } = await firstValueFrom(this.authentication.getLocationExternalToken(storeId));
    return token ? this.shorten({ mode, token, entityId }, 'HISTORY') : undefined;
  }

  private shorten(link: Omit<ExternalUrlOptions, 'external'>, title: string): Promise<string> {
    const { authentication } = this;
    const address = authentication.getExternalUrlPrefix() + authentication.getExternalUrlSuffix({ ...link, external: true });
    return firstValueFrom(this.urlShortner.get(address, this.translate.get(title)));
  }

  /** Prints all missions into one document. The server gives the printed pages a token of their own. */
  private async print(ids: string[], name?: string, orientation?: string): Promise<string> {
    const { authentication, session } = this;
    const size = ids.length === 1 ? 'a4' : undefined;
    const language = this.translate.getCurrentLanguage();
    const timezone = session.user?.['timezone'] as string | undefined;
    const files = ids.map((entityId) => {
      const query = authentication.getExternalUrlSuffix({ mode: 'pdf', entityId, external: false, size, language });
      return { url: authentication.getExternalUrlPrefix(true) + query, waitUntil: 'networkidle0', timezone, orientation };
    });
    const body: PdfRequest = { filename: this.fileName(name), files };
    const answer = this.rq.post<{ publicUrl: string }>({ url: this.broker.getPdfExportUrl(), body });
    return succeeded(await firstValueFrom(answer)).publicUrl;
  }

  private fileName = (name: string = this.translate.get('MISSIONS')): string => `${name}.pdf`;
}
