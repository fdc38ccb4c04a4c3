import { Injectable, inject } from '@angular/core';
import type { PdfRequest } from '@contract/prints';
import { BrokerService } from '@core/data/broker.service';
import { RequestService, succeeded } from '@core/data/request.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { Mission } from '@models/mission.model';
import { firstValueFrom } from 'rxjs';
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

  /** Without an ending: what was done, where and when. */
  getFilename({ title = '', location, finishedDate }: Mission): string {
    const date = finishedDate && new Date(finishedDate).toISOString().slice(0, 10);
    const parts = [this.translate.polyglot(title), location?.title, date].filter(Boolean);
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

  /** Where people without an account read a mission; with `editable` they may fill it in once. */
  async getExternalLink(entityId: string, editable = false): Promise<string | undefined> {
    const { token } = await firstValueFrom(this.authentication.getMissionExternalToken(entityId, editable));
    if (!token) return undefined;
    const { authentication } = this;
    const query = authentication.getExternalUrlSuffix({ mode: 'mission', token, entityId, editable, external: true });
    return firstValueFrom(this.urlShortner.get(authentication.getExternalUrlPrefix() + query, this.translate.get('MISSION')));
  }

  /** All in one document. The server gives the printed pages a token of their own. */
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

  private fileName = (name = this.translate.get('MISSIONS')): string => `${name}.pdf`;
}
