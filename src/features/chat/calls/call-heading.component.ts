/*
 * Draws what its inputs hand in and keeps no state of its own. Below the heading, the waiting text
 * takes precedence over the call timer, so a start time that is already set stays unseen while
 * `isWaiting` is true. With neither, the paragraph keeps its minimum height and the heading does
 * not jump. The recording mark is decided separately and can stand beside either.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { CallUser } from '@core/ui/video-call.service';
import '@design-system/widgets/info/zux-date';
import '@design-system/widgets/lists/zux-avatars';

/** The heading of a call: the people, the time since it began, and whether it is being recorded. */
@Component({
  selector: 'app-call-heading',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-avatars size="small" [users]="faces()" [maxDisplay]="3" aria-hidden="true" />
    <div>
      <h1>{{ heading() }}</h1>
      <p>
        @if (isWaiting()) {
          {{ 'ISBEINGCALLED' | translate }}
        } @else if (startTime()) {
          <zux-date timerMode [startTime]="startTime()!" />
        }
        @if (recordTime(); as since) {
          <span class="recording" role="status" [attr.aria-label]="'ISRECORDED' | translate">
            <i></i>
            <zux-date timerMode [startTime]="since" />
          </span>
        }
      </p>
    </div>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--spacing-08);
      min-width: 0;
      color: var(--light);
    }
    div {
      min-width: 0;
    }
    h1 {
      margin: 0;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
      font-size: var(--font-size-16);
      font-weight: var(--font-weight-700);
    }
    p {
      display: flex;
      gap: var(--spacing-08);
      min-height: 1.25em;
      margin: 0;
      font-size: var(--font-size-12);
    }
    .recording {
      display: flex;
      align-items: center;
      gap: var(--spacing-04);
      color: var(--danger-light);
    }
    i {
      width: 0.5rem;
      height: 0.5rem;
      border-radius: 50%;
      background: currentColor;
    }
  `,
})
export class CallHeadingComponent {
  /**
   * Passed on with a limit of three to display. The heading text is a separate input, so both have
   * to be updated when the people change.
   */
  readonly faces = input<readonly CallUser[]>([]);
  readonly heading = input('');
  /**
   * Undefined shows no call timer.
   */
  readonly startTime = input<number>();
  /**
   * Switches the recording mark on and is also the start of its timer; undefined removes both.
   */
  readonly recordTime = input<number>();
  readonly isWaiting = input(false);
}
