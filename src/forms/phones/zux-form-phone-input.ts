/** A field for a phone number of any country. The answer is in international form, such as "+33612345678". */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { repeat } from 'lit/directives/repeat.js';
import '@design-system/foundation/components/zux-icon';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { chainValidators } from '@design-system/foundation/fields/field-validators';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { untilLoaded } from '@helpers/next-try';
import { isEmptyValue } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type CountryCode, type PhoneNumber, parsePhoneNumberFromString } from 'libphonenumber-js/min';
import { type Country, allCountries, countryOfLanguage, findCountry, ownCountry, searchCountries } from './countries';
import { phoneStyles } from './zux-form-phone-input.styles';

/**
 * `typed` holds what the input shows and `code` the country by which it is read. Typing goes
 * through `onInput` and `storedOf` into the answer, and a value from outside comes back through
 * `onValueSet` and `show`. Both ways depend on `code`, so a change of country can change the
 * answer for the same text.
 */
@customElement('zux-form-phone-input')
export class ZuxFormPhoneInputComponent extends ZuxCompositeField<string> {
  static override styles = [baseStyles, fieldStyles, iconButtonStyles, phoneStyles];

  @property() placeholder?: string;
  @property({ attribute: false }) clearable = true;
  @property({ reflect: true }) size = 'large';
  @state() private code: CountryCode = countryOfLanguage();
  /** The text in the input, from which the answer is made. */
  @state() private typed = '';
  @state() private isOpen = false;
  @state() private search = '';
  /**
   * Once known, this country leads the list, even if another one is selected.
   */
  @state() private geolocated?: CountryCode;
  /**
   * Set when the user picks a different country, so that a late answer of `locate` doesn't undo
   * the choice.
   */
  private isCountryChosen = false;

  /**
   * The type is part of the selector because the open list has an input of its own.
   */
  override get inputElement(): HTMLInputElement | null {
    return this.renderRoot?.querySelector('input[type="tel"]') ?? null;
  }

  /**
   * The text is kept apart from the value, so it has to be emptied as well.
   */
  override clear(): void {
    super.clear();
    this.typed = '';
  }

  protected override componentWillLoad(): void | Promise<void> {
    this.show(this.value);
    return super.componentWillLoad();
  }

  /**
   * A field with a number takes its country from that number, and one that can't be edited needs
   * none.
   */
  protected override componentDidLoad(): void {
    if (!this.isFixed && !this.disabled && isEmptyValue(this.value)) void this.locate();
  }

  /**
   * The validator is read after the call to the base class and runs together with the check for a
   * number. An empty value passes this check, since whether an answer is required is not its
   * concern.
   */
  protected override prepareValidation(): void {
    super.prepareValidation();
    const isNumber = (value: unknown): boolean => isEmptyValue(value) || Boolean(this.read(String(value))?.isValid());
    this._validator = chainValidators(isNumber, this._validator ?? (() => true));
  }

  protected override onValueSet(value: unknown): void {
    // With France chosen, "0612345678" is stored as "+33612345678". When that value returns, both
    // sides are equal and the input is left alone, where `show` would insert spaces while the user
    // is still typing.
    super.onValueSet(value);
    // The form gives each reported answer back. The input then keeps the number as the user has typed it.
    if (value !== this.storedOf(this.typed)) this.show(value);
  }

  protected override invalidText(): string {
    // The text about the format is used only if there is an answer and no message was set for the
    // field.
    const isMissing = isEmptyValue(this.localValue) || this.invalidMessage;
    return isMissing ? super.invalidText() : translateKey('PHONEFORMAT', { country: this.country?.name ?? '' });
  }

  private get country(): Country | undefined {
    return findCountry(this.code);
  }

  /**
   * A value that can't be read as a number is shown as it is, without a link. A number for all
   * countries has no flag.
   */
  protected override renderReadonly() {
    const number = this.read(String(this.localValue ?? ''));
    if (!number) {
      return html`
        <p>${this.localValue ?? nothing}</p>
      `;
    }
    return html`
      <p>
        ${findCountry(number.country)?.flag}
        <a href=${number.getURI()}>${number.formatInternational()}</a>
      </p>
    `;
  }

  /**
   * Preventing the default of `mousedown` around the cross keeps the focus where it is while the
   * cross is pressed.
   */
  protected override renderEditable() {
    const { country, disabled, isOpen, name, placeholder, required } = this;
    return html`
      <div class="input input-container">
        <button
          type="button"
          class="country"
          aria-expanded=${isOpen}
          aria-label=${`${translateKey('COUNTRY')}: ${country?.name ?? ''} +${country?.callingCode ?? ''}`}
          ?disabled=${disabled}
          @click=${this.toggle}
        >
          <b>${country?.flag} +${country?.callingCode}</b>
          <zux-icon name=${isOpen ? 'arrow-up' : 'arrow-down'} size="small"></zux-icon>
        </button>
        <input
          type="tel"
          autocomplete="tel"
          name=${name ?? nothing}
          placeholder=${placeholder ? translateKey(placeholder) : nothing}
          aria-label=${this.ariaLabel ?? translateKey('PHONE')}
          aria-description=${this.ariaDescription || nothing}
          aria-invalid=${this.showsError}
          aria-describedby="error"
          ?required=${required}
          ?disabled=${disabled}
          .value=${this.typed}
          @input=${this.onInput}
          @change=${this.tidy}
        />
        ${
          this.clearable && this.typed && !disabled
            ? html`
                <span class="clear" @mousedown=${(event: Event) => event.preventDefault()}>
                  ${iconButton({
                    icon: 'cross',
                    label: translateKey('CLEAR'),
                    skipped: true,
                    size: this.innerSize,
                    action: () => this.empty(),
                  })}
                </span>
              `
            : nothing
        }
      </div>
      ${isOpen ? this.renderDialog() : nothing}
    `;
  }

  private get innerSize(): string {
    return this.size === 'large' ? 'medium' : 'small';
  }

  /**
   * The user's own country is moved to the top and taken out of the rest, because `repeat` needs
   * unique keys. Comparing the objects themselves works, as `allCountries` returns the same list
   * for the same language. The search keeps this order among equally good hits.
   */
  private renderDialog() {
    const own = findCountry(this.geolocated);
    const others = own ? allCountries().filter((country) => country !== own) : allCountries();
    const shown = searchCountries(own ? [own, ...others] : others, this.search);
    return html`
      <div class="dialog" @keydown=${this.onListKey}>
        <label class="search">
          <zux-icon name="search" color="stable" size=${this.innerSize}></zux-icon>
          <input
            name="search"
            placeholder=${translateKey('SEARCH')}
            aria-label=${translateKey('SEARCH')}
            .value=${this.search}
            @input=${({ target }: Event) => (this.search = (target as HTMLInputElement).value)}
          />
        </label>
        <div class="list" role="listbox" aria-label=${translateKey('COUNTRY')}>
          ${repeat(
            shown,
            ({ code }) => code,
            (country) => html`
              <button
                type="button"
                role="option"
                aria-selected=${country.code === this.code}
                @click=${() => this.choose(country.code)}
              >
                ${country.flag} ${country.name}
                <span>+${country.callingCode}</span>
              </button>
            `,
          )}
        </div>
      </div>
    `;
  }

  private async locate(): Promise<void> {
    this.geolocated = await untilLoaded(ownCountry);
    // The conditions are checked after the wait, because the user may have typed a number or
    // picked a country in the meantime.
    if (this.geolocated && !this.isCountryChosen && !this.typed) this.code = this.geolocated;
  }

  /**
   * The country matters only for a text without a calling code: with France, "0612345678" is read
   * as +33612345678, while "+49…" stays German.
   */
  private read(text: string): PhoneNumber | undefined {
    return parsePhoneNumberFromString(text, this.code);
  }

  /** The number in international form. A text that is no valid number is stored as it was typed. */
  private storedOf(typed: string): string | null {
    const number = this.read(typed);
    // With France chosen, "06 12 34 56 78" gives "+33612345678", "12" stays "12", and mere spaces
    // give null, so that they count as empty.
    return number?.isValid() ? number.number : typed.trim() || null;
  }

  private show(value: unknown): void {
    const number = this.read(String(value ?? ''));
    // The national form drops the calling code, so the country has to follow the number. Otherwise
    // a German number would be shown without +49 and then be read as a French one.
    if (number?.country) this.code = number.country;
    // Freephone numbers for all countries have no national form.
    const format = number?.country ? 'NATIONAL' : 'INTERNATIONAL';
    // An invalid number is not formatted, so the user finds the text as it was.
    this.typed = number?.isValid() ? number.format(format) : String(value ?? '');
  }

  /**
   * `typed` is set before the answer, because `onValueSet` compares the returning value with it.
   */
  private onInput(): void {
    this.beginUse();
    this.typed = this.inputElement?.value ?? '';
    const number = this.read(this.typed);
    // A number that begins with a calling code also chooses the country.
    if (this.typed.trim().startsWith('+') && number?.country) this.code = number.country;
    // Stored with each key, so a half-written number is for a while an invalid answer in the form
    // in which it was typed.
    void this.setValue(this.storedOf(this.typed));
  }

  /**
   * Runs when the input reports a completed change, usually as it loses the focus. "0612345678"
   * then becomes "06 12 34 56 78", or the input shows what the form has filled in meanwhile.
   */
  private tidy(): void {
    this.show(this.localValue);
  }

  /**
   * Used by the cross. The text is emptied first, so that the returning null matches it and `show`
   * isn't called. The focus goes to the input for the next number.
   */
  private empty(): void {
    this.typed = '';
    this.inputElement?.focus();
    this.beginUse();
    void this.setValue(null);
  }

  private async toggle(): Promise<void> {
    this.isOpen = !this.isOpen;
    this.search = '';
    // The search input doesn't exist until the open list has been drawn. The list may have been
    // closed again by then, so `isOpen` is asked once more.
    await this.updateComplete;
    if (this.isOpen) this.renderRoot.querySelector<HTMLElement>('.search input')?.focus();
  }

  /**
   * Choosing the current country only closes the list. Otherwise the same text is read again:
   * "0151 12345678" is stored as typed under France and becomes "+4915112345678" under Germany.
   */
  private choose(code: CountryCode): void {
    this.isOpen = false;
    this.inputElement?.focus();
    if (code === this.code) return;
    this.isCountryChosen = true;
    this.code = code;
    if (this.typed) void this.setValue(this.storedOf(this.typed));
  }

  /**
   * The arrow keys move through the list of countries, Enter in the search chooses the first one, and Escape closes the list
   * only, not a dialog around it.
   */
  private onListKey(event: KeyboardEvent): void {
    const options = [...this.renderRoot.querySelectorAll<HTMLElement>('[role="option"]')];
    // This is -1 while the focus is in the search, so that the arrow down leads from there to
    // option 0.
    const at = options.indexOf(event.target as HTMLElement);
    const moves: Record<string, () => void> = {
      // After the last option there is none to focus, and the focus stays.
      ArrowDown: () => options[at + 1]?.focus(),
      // From the first option the way up leads back to the search.
      ArrowUp: () => (at > 0 ? options[at - 1] : this.renderRoot.querySelector<HTMLElement>('.search input'))?.focus(),
      Escape: () => {
        this.isOpen = false;
        this.inputElement?.focus();
      },
      ...(at < 0 && { Enter: () => options[0]?.click() }),
    };
    const move = moves[event.key];
    // Other keys keep their usual effect, without which nothing could be typed into the search.
    if (!move) return;
    // Keeps the arrows from scrolling the list and Enter from submitting a form around the field.
    event.preventDefault();
    event.stopPropagation();
    move();
  }
}
