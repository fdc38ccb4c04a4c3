import { Component, input } from '@angular/core';

/** Plays the sound of the other people in a call. */
@Component({
  selector: 'app-call-sounds',
  template: `
    @for (stream of streams(); track stream) {
      <audio autoplay [srcObject]="stream"></audio>
    }
  `,
  styles: ':host { display: none }',
})
export class CallSoundsComponent {
  readonly streams = input<readonly MediaStream[]>([]);
}
