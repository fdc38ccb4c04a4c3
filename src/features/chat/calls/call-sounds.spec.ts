/*
 * Checks that a refused start brings up the button, and that a successful start after a click
 * removes it.
 */
import { TestBed } from '@angular/core/testing';
import { CallSoundsComponent } from './call-sounds.component';

it('Offers to turn the sound on where the browser plays none unasked', async () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockRejectedValue(new DOMException('', 'NotAllowedError'));
  const sounds = TestBed.createComponent(CallSoundsComponent);
  sounds.componentRef.setInput('streams', [new MediaStream()]);
  const button = () => (sounds.nativeElement as HTMLElement).querySelector<HTMLElement>('zux-button');
  await vi.waitFor(() => expect(button()).not.toBeNull());
  play.mockResolvedValue();
  button()!.click();
  await vi.waitFor(() => expect(button()).toBeNull());
  // With one stream, the effect accounts for the first call and the click for the second.
  expect(play).toHaveBeenCalledTimes(2);
});
