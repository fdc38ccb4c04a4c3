/*
 * Gives each stream an audio element and starts them all from one method, which both the effect
 * and the button call. A refused start sets `isSilenced`, which brings up the button.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type ElementRef, effect, input, signal, viewChildren } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';

/** Plays the sound of the other people in a call. Browsers may refuse that until somebody has tapped: then a button asks for it. */
@Component({
  selector: 'app-call-sounds',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    @for (stream of streams(); track stream) {
      <audio #sound [srcObject]="stream"></audio>
    }
    @if (isSilenced()) {
      <zux-button color="light" (click)="play()">{{ 'TURNSOUNDON' | translate }}</zux-button>
    }
  `,
  styles: `
    :host {
      position: absolute;
      z-index: 1;
      inset: 4rem auto auto 50%;
      translate: -50%;
    }
  `,
})
export class CallSoundsComponent {
  readonly streams = input<readonly MediaStream[]>([]);
  protected readonly isSilenced = signal(false);
  private readonly sounds = viewChildren<ElementRef<HTMLAudioElement>>('sound');

  constructor() {
    // `play` reads `sounds()`, so the effect runs again whenever the rendered audio elements
    // change.
    effect(() => this.play());
  }

  protected play(): void {
    // Cleared before the loop, because refusals arrive later; one among several streams is enough
    // to set it again.
    this.isSilenced.set(false);
    for (const { nativeElement: sound } of this.sounds()) {
      // Other failures, such as a start interrupted by removing the element, are dropped without
      // showing the button.
      sound.play().catch(({ name }: Error) => name === 'NotAllowedError' && this.isSilenced.set(true));
    }
  }
}
