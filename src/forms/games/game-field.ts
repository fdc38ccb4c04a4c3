/**
 * The base of games. An answer is only complete when everything is in its place. A game without any content never keeps the
 * form from being sent.
 */
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';

export abstract class ZuxGameField<Value = unknown> extends ZuxCompositeField<Value> {
  protected abstract get isPlayable(): boolean;
  /** Whether the game is finished. */
  protected abstract get isDone(): boolean;

  async validate(): Promise<boolean> {
    const isRequired = this.required || this.validators.some(({ name }) => name === 'required');
    const isValid = isEmptyValue(this.localValue) ? !isRequired || !this.isPlayable : this.isDone;
    const isNews = this.validity !== isValid;
    this.validity = isValid;
    if (isNews) this.emit('validityChanged', isValid);
    return isValid;
  }

  protected override componentDidLoad(): void {
    // Check at once when the answer was begun earlier and is not finished, or when the game has no content.
    const isHalf = !isEmptyValue(this.localValue) && !this.isDone;
    if (!this.isFixed && (isHalf || !this.isPlayable)) void this.validate();
  }

  protected override hostClasses(): Record<string, boolean> {
    return { 'swiper-no-swiping': !this.isFixed };
  }

  protected override invalidText(): string {
    return isEmptyValue(this.localValue) ? super.invalidText() : translateKey('GAMEUNFINISHED');
  }
}
