/** Takes the place of a question whose code could not be loaded. */
import { customElement } from 'lit/decorators.js';
import { ZuxFormUnknown } from './zux-form-unknown';

@customElement('zux-form-late')
export class ZuxFormLate extends ZuxFormUnknown {
  protected override readonly text = 'LATEFIELD';
}
