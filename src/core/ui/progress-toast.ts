/** A toast that shows the progress of work on the server. The server reports it on a channel. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import {
  type Observable,
  type ObservableInput,
  concatMap,
  defer,
  filter,
  firstValueFrom,
  map,
  merge,
  tap,
  throwError,
  timeout,
} from 'rxjs';
import { RealtimeService } from '../services/realtime.service';
import { DialogService } from './dialog.service';

/** A message about the progress. The last one contains the result instead of numbers. */
export interface ChannelProgress {
  count?: number;
  total?: number;
  error?: string;
}

export interface ToastLook {
  message: string;
  showBackdrop?: boolean;
  icon?: string;
}

/** Milliseconds without a message after which the work counts as lost. */
const SILENCE = 120_000;

@Injectable({ providedIn: 'root' })
export class ProgressToast {
  private readonly realtime = inject(RealtimeService);
  private readonly dialog = inject(DialogService);
  /** Fails as soon as no message can arrive any more. */
  private readonly deaf$ = toObservable(this.realtime.isOutdated).pipe(
    filter(Boolean),
    map(() => {
      throw new Error('This page is too old for the server');
    }),
  );

  /**
   * Joins the channel before `start` requests the work, so that no message is missed. Resolves with the message for which
   * `isLast` is true. Fails when the work can't be started, when a message has an `error`, and after two minutes without a
   * message, or at once on a page that gets none.
   */
  follow<Message extends ChannelProgress>(
    { channel, isLast, ...look }: ToastLook & { channel: string; isLast: (message: Message) => boolean },
    start: () => Observable<unknown>,
  ): Promise<Message> {
    return this.during(look, (progress) => {
      const heard = this.realtime.join(channel).pipe(
        map((news) => news as Message),
        tap(({ count = 0, total = 0 }) => progress.emit(total ? (count / total) * 100 : 0)),
      );
      // The answer to the request is ignored; only its failure counts.
      const started = start().pipe(
        filter(() => false),
        map((nothing) => nothing as Message),
      );
      return merge(this.deaf$, heard, started).pipe(
        concatMap((news) => (news.error ? throwError(() => new Error(news.error)) : [news])),
        filter(isLast),
      );
    });
  }

  /** Shows the toast until the work has its result. Fails after two minutes without progress. */
  async during<Result>(
    { message, showBackdrop = true, icon }: ToastLook,
    work: (progress: EventEmitter<number>) => ObservableInput<Result>,
  ): Promise<Result> {
    const progressEvent = new EventEmitter<number>();
    const toast = await this.dialog.createToast({
      message,
      progressEvent,
      position: 'top',
      showBackdrop,
      closable: false,
      ...(icon && { icon, iconColor: 'app-color' }),
    });
    const words = progressEvent.pipe(map(() => ({ result: undefined })));
    const end = defer(() => work(progressEvent)).pipe(map((result) => ({ result, isDone: true })));
    try {
      const { result } = await firstValueFrom(
        merge(words, end).pipe(
          timeout({ each: SILENCE }),
          filter((news) => 'isDone' in news),
        ),
      );
      return result as Result;
    } finally {
      await toast.dismiss();
    }
  }
}
