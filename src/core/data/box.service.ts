import { Injectable, inject } from '@angular/core';
import { type Observable, map } from 'rxjs';
import { ProceduresService } from './procedures.service';

/** The viewer hides these on small screens, though people need them there. */
const VIEWER_STYLE = `<style>
.controls-center .scroll-previous-btn, .controls-center .scroll-next-btn,
.controls-right, .controls-right .zoom-in-btn, .controls-right .zoom-out-btn { display: inline-block !important; }
.fullscreen-btn { display: none !important; }
</style>`;

/** Shows documents through the outside viewing service. */
@Injectable({ providedIn: 'root' })
export class BoxService {
  private readonly procedures = inject(ProceduresService);

  /** Answers the id of the document there. */
  upload(documentUrl: string): Observable<string | null> {
    return this.procedures.call('uploadToBox', { documentUrl }).pipe(map((data) => data?.id ?? null));
  }

  createViewingSession(boxId: string): Observable<Record<string, unknown> | null> {
    return this.procedures.call('createViewingSessionBox', { boxId });
  }

  /** The page of the viewer. */
  getViewingContent(contentUrl: string): Observable<string | null> {
    return this.procedures.call('getViewingContentBox', { contentUrl }).pipe(map((page) => page && adapt(page)));
  }
}

/** The page is shown from a text, which has no protocol of its own. */
const adapt = (page: string): string =>
  page.replace('<head>', `<head>${VIEWER_STYLE}`).replace(/\b(href|src)=(["'])\/\//g, `$1=$2${location.protocol}//`);
