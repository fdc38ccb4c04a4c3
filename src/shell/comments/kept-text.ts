/**
 * Keeps the text of a composer when its page closes, the client is loaded anew or ended in the background, or the session
 * ends, and shows it again where it was written. To be created in a field of a page.
 */
import { DestroyRef, inject } from '@angular/core';
import { LogService } from '@core/services/log.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { KeptWork, type WorkPlace } from '../pages/kept-work';

export class KeptText<Written extends { text: string }> {
  /** The text that is being kept. The next page may open for the same record before that has ended. */
  private static keeping?: Promise<void>;
  private readonly kept = inject(KeptWork);
  private readonly log = inject(LogService);
  private place?: WorkPlace<Written>;
  /** Whether the text, or an earlier one, is kept while the page stays open. */
  private isKept = false;

  constructor(
    private readonly read: () => Written | undefined,
    private readonly write: (written: Written) => unknown,
  ) {
    const { beforeReload } = inject(AuthenticationService);
    const keep = () => this.keep();
    beforeReload.add(keep);
    // A browser goes on with this page until the next one comes. Phones end the client while it is not seen.
    const moments = [[window, 'beforeunload'], [document, 'visibilitychange']] as const; // prettier-ignore
    for (const [place, name] of moments) place.addEventListener(name, keep);
    inject(DestroyRef).onDestroy(() => {
      beforeReload.delete(keep);
      for (const [place, name] of moments) place.removeEventListener(name, keep);
      void keep();
    });
  }

  /** Keeps the text. Also called when the user turns to another record. */
  async keep(): Promise<void> {
    const { place, isKept } = this;
    const written = place && this.read();
    if (!place || (!written?.text && !isKept)) return;
    this.isKept = Boolean(written?.text);
    const keeping = written?.text ? place.keep(written) : place.forget();
    KeptText.keeping = keeping.catch((error: unknown) => this.log.error('A text is not kept.', error));
    await KeptText.keeping;
  }

  /** Shows the text that was kept for a record; `about` names it, such as "feeds/ID". */
  async startAt(about: string): Promise<void> {
    const place = this.kept.at<Written>(`texts/${about}`);
    this.place = place;
    this.isKept = false;
    try {
      await KeptText.keeping;
      const written = await place.find();
      if (!written || place !== this.place) return;
      await place.forget();
      this.write(written);
    } catch (error) {
      this.log.error('A kept text cannot be read.', error);
    }
  }
}
