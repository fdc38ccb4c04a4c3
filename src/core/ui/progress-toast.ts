/** A toast that follows work on the server, which tells of itself on a channel. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { type Observable, concatMap, filter, firstValueFrom, map, merge, tap, throwError, timeout } from 'rxjs';
import { RealtimeService } from '../services/realtime.service';
import { DialogService } from './dialog.service';

/** The last one has something else than numbers. */
export interface ChannelProgress {
  count?: number;
  total?: number;
  error?: string;
}

/** Work that says nothing for so long has been lost. */
const SILENCE = 120_000;

@Injectable({ providedIn: 'root' })
export class ProgressToast {
  private readonly realtime = inject(RealtimeService);
  private readonly dialog = inject(DialogService);

  /**
   * Joins the channel before `start` asks for the work, so that no word of it is missed. Resolves with the message for which
   * `isLast` holds; fails with an `error` of it, when it cannot start, and when nothing is heard for two minutes.
   */
  async follow<Message extends ChannelProgress>(
    options: { message: string; channel: string; isLast: (message: Message) => boolean; showBackdrop?: boolean; icon?: string },
    start: () => Observable<unknown>,
  ): Promise<Message> {
    const { message, channel, isLast, showBackdrop = true, icon } = options;
    const progressEvent = new EventEmitter<number>();
    const toast = await this.dialog.createToast({
      ...{ message, progressEvent, position: 'top', showBackdrop, closable: false },
      ...(icon && { icon, iconColor: 'app-color' }),
    });
    const heard = this.realtime.join(channel).pipe(
      map((news) => news as Message),
      tap(({ count = 0, total = 0 }) => progressEvent.emit(total ? (count / total) * 100 : 0)),
    );
    // What starts the work says nothing itself but that it could not.
    const started = start().pipe(
      filter(() => false),
      map((nothing) => nothing as Message),
    );
    try {
      return await firstValueFrom(
        merge(heard, started).pipe(
          timeout({ each: SILENCE }),
          concatMap((news) => (news.error ? throwError(() => new Error(news.error)) : [news])),
          filter(isLast),
        ),
      );
    } finally {
      await toast.dismiss();
    }
  }
}
