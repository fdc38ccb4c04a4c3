import { Injectable, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { ProceduresService } from './procedures.service';

/** The viewer hides these buttons on small screens, though people need them there. */
const VIEWER_STYLE = `<style>
.controls-center .scroll-previous-btn, .controls-center .scroll-next-btn,
.controls-right, .controls-right .zoom-in-btn, .controls-right .zoom-out-btn { display: inline-block !important; }
.fullscreen-btn { display: none !important; }
</style>`;

/** Shows documents through the outside viewing service. */
@Injectable({ providedIn: 'root' })
export class BoxService {
  private readonly procedures = inject(ProceduresService);

  /** Hands a document to the viewing service and answers the id that it has there. */
  upload(documentUrl: string): Observable<string | null> {
    return this.procedures.call('uploadToBox', { documentUrl }).pipe(map((data) => data?.id ?? null));
  }

  createViewingSession(boxId: string): Observable<Record<string, unknown> | null> {
    return this.procedures.call('createViewingSessionBox', { boxId });
  }

  /** The viewer's page, as HTML. */
  getViewingContent(contentUrl: string): Observable<string | null> {
    return this.procedures.call('getViewingContentBox', { contentUrl }).pipe(map((page) => page && adapt(page)));
  }
}

/** The page is shown from its HTML as text, where addresses that begin with "//" lead nowhere: they get the client's own protocol. */
const adapt = (page: string): string =>
  page.replace('<head>', `<head>${VIEWER_STYLE}`).replace(/\b(href|src)=(["'])\/\//g, `$1=$2${location.protocol}//`);
