/** The base of games: their answer counts once everything has its place, and one that holds nothing to do holds nobody up. */
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { isEmptyValue } from '@design-system/foundation/helpers/objects';
import { translateKey } from '@design-system/foundation/helpers/texts';

export abstract class ZuxGameField<Value = unknown> extends ZuxCompositeField<Value> {
  static override follows = ['texts'] as const;

  protected abstract get isPlayable(): boolean;
  /** Nothing is left to do. */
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
    // Half of an answer that was begun earlier, or a question that holds nothing to do.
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
