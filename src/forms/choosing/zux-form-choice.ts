/**
 * A question with a fixed list of options, of which one or several can be chosen. They are shown as a list, buttons, cards,
 * pictures, or replies in a conversation.
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import type { ChatMessageDisplay } from '@design-system/chat/chat-message-display';
import { loadElement } from '@design-system/element-registry';
import { type ValueLook, colorOfValue, storedValueOf, titleOfChoice } from '@design-system/foundation/fields/choices';
import { ZuxCompositeField } from '@design-system/foundation/fields/composite-field';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { escapeMarkup } from '@helpers/escape-markup';
import { isEmptyValue } from '@helpers/objects';
import { Selection } from '@helpers/selection';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { openSlidesMedia } from '@design-system/foundation/overlays/media-viewers';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import {
  type CardChoice,
  type PictureChoice,
  cardValueOf,
  gradeOf,
  iconOf,
  isPictureSet,
  pictureValueOf,
  renderAnswer,
  renderButton,
  renderCard,
  renderPicture,
} from './choice-displays';
import { OptionList } from './option-list';
import { optionListStyles } from './option-list.styles';
import { choiceStyles } from './zux-form-choice.styles';

/** The option "Other", with which the user enters an answer that is not in the list. */
const OTHER = Object.freeze({ isOther: true });
/** Lists with at least this many options have a search field. */
const SEARCH_FROM = 20;

@customElement('zux-form-choice')
export class ZuxFormChoice extends ZuxCompositeField {
  static override styles = [baseStyles, fieldStyles, optionListStyles, choiceStyles];

  @property({ attribute: false }) values: readonly unknown[] | null = [];
  @property({ type: Boolean }) multiple = false;
  @property() type: 'radio' | 'buttons' | 'card' | 'chat' | 'image' = 'radio';
  @property({ type: Boolean }) isPdf = false;
  @property({ attribute: false }) animated = true;
  /** The correct options of a question in a lesson. */
  @property({ attribute: false }) answer: unknown[] = [];
  /** A click on an option only sends `choiceSelected`, and does not change the answer. */
  @property({ type: Boolean }) customEvent = false;
  @property({ type: Boolean }) useTranslate = false;
  /** The user may enter an answer that is not in the list. */
  @property({ type: Boolean }) allowOther = false;
  @property({ reflect: true }) size = 'large';
  /** What the client says in a conversation, to which the options are the replies. */
  @property() sentence?: string;
  @property() description?: string;
  /** The greatest width of a card, in pixels. */
  @property({ type: Number }) maxWidth = 0;
  @property({ attribute: false }) valuesColor: ValueLook[] = [];
  @property({ attribute: false }) valuesIcon: ValueLook[] = [];

  /** Whether the text field for an own answer is shown. */
  @state() private isOther = false;
  /** What stands in that field, whether it is an option or not: "No" is one, and the beginning of "No idea". */
  private written = '';
  private readonly list = new OptionList(this);
  private items: readonly unknown[] = [];
  private question?: ChatMessageDisplay;

  isSelected(value: unknown): boolean {
    return this.selection.has(value);
  }

  setShowOther(isShown: boolean): void {
    this.isOther = isShown;
  }

  /** Chooses an option, or removes it from the answer. With `silent`, no event tells of it. */
  async onItemSelect(value: unknown, silent = false): Promise<void> {
    if (this.customEvent) return void this.emit('choiceSelected', value);
    if (this.isFixed || this.disabled) return undefined;
    // Options that are no longer offered go with the next choice, or when they are tapped themselves.
    const offered = this.selection.entries.filter((entry) => this.findChoice(entry) !== undefined);
    const kept = new Selection(offered, this.selection.rules);
    const chosen = (this.former.includes(value) ? kept : kept.toggle(value)).value;
    this.isOther = false;
    if (!silent) return this.setValue(chosen);
    this.localValue = chosen;
    this.requestUpdate();
    return undefined;
  }

  override clear(): void {
    super.clear();
    this.isOther = false;
  }

  protected override hostClasses() {
    return { [this.type]: true, animated: this.animated, history: this.isHistory, pdf: this.isPdf };
  }

  protected override componentWillLoad(): void | Promise<void> {
    const loading = super.componentWillLoad();
    this.readOther();
    return loading;
  }

  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    if (changed.has('sentence'))
      this.question = { content: escapeMarkup(translateStoredText(this.sentence ?? '')), type: 'text' };
    if (!['values', 'type', 'allowOther'].some((name) => changed.has(name))) return;
    const values = this.values ?? [];
    this.items = this.type === 'image' ? values.filter((choice) => (choice as PictureChoice | null)?.image) : values;
    if (this.allowOther) this.items = [...this.items, OTHER];
  }

  protected override onValueSet(value: unknown): void {
    const isNews = value !== this.localValue;
    super.onValueSet(value);
    if (isNews) this.readOther();
  }

  private readOther(): void {
    this.isOther = this.otherText !== undefined;
    this.written = this.otherText ?? '';
  }

  protected override renderEditable() {
    const { type, items, isOther } = this;
    return html`
      <div class="input-container">
        ${type === 'chat' ? this.renderQuestion() : nothing}
        ${type === 'radio' && items.length > SEARCH_FROM ? this.list.renderSearch() : nothing}
        ${items.length ? this.renderChoices() : nothing} ${isOther ? this.renderOther() : nothing}
      </div>
    `;
  }

  protected override renderReadonly() {
    const { type, localValue, selection, valuesColor } = this;
    if (type === 'image') return this.renderAnsweredPictures();
    if (type === 'chat') {
      return html`
        <div class="input-container">${this.renderQuestion()} ${this.renderChoices()}</div>
      `;
    }
    if (isEmptyValue(localValue)) return nothing;
    const isGraded = type === 'radio' && !valuesColor?.length;
    return selection.entries.map(
      (value) => html`
        <div class="answer" @click=${() => this.customEvent && this.onItemSelect(value)}>
          ${renderAnswer(
            titleOfChoice(this.findChoice(value) ?? value, this.useTranslate),
            isGraded ? gradeOf(value, this.answer) : undefined,
            colorOfValue(valuesColor, value),
          )}
        </div>
      `,
    );
  }

  private get selection(): Selection {
    return new Selection(this.localValue, { multiple: this.multiple });
  }

  private findChoice(value: unknown): unknown {
    return this.values?.find((choice) => this.storedOf(choice) === value);
  }

  /** Chosen options that the author has renamed or removed since. They count until the user chooses anew, so he must see them. */
  private get former(): unknown[] {
    const { type, allowOther, values, selection } = this;
    const areTexts = ['radio', 'buttons'].includes(type) && values?.every((choice) => typeof choice === 'string');
    return areTexts && !allowOther ? selection.entries.filter((entry) => this.findChoice(entry) === undefined) : [];
  }

  /** The answer that the user has entered himself, where that is allowed. */
  private get otherText(): string | undefined {
    const own = this.allowOther ? this.selection.entries.find((entry) => this.findChoice(entry) === undefined) : undefined;
    return own === undefined ? undefined : String(own);
  }

  private readonly storedOf = (choice: unknown): unknown => {
    if (choice === OTHER) return OTHER;
    if (this.type === 'card') return cardValueOf(choice);
    return this.type === 'image' ? pictureValueOf(choice) : storedValueOf(choice);
  };

  private readonly titleOf = (choice: unknown): string => {
    if (choice === OTHER) return translateKey('OTHER');
    return titleOfChoice(this.type === 'image' ? ((choice as PictureChoice | null)?.text ?? choice) : choice, this.useTranslate);
  };

  private readonly colorOf = (choice: unknown): string | undefined => colorOfValue(this.valuesColor, this.storedOf(choice));

  private readonly choose = (choice: unknown): void => {
    if (choice !== OTHER || this.customEvent) return void this.onItemSelect(this.storedOf(choice));
    if (this.isFixed || this.disabled) return;
    this.isOther = !this.isOther;
    this.written = '';
    void this.setValue(null);
  };

  private renderChoices() {
    const { type, multiple, selection, items, former } = this;
    const drawings: Partial<Record<string, (choice: unknown, isSelected: boolean) => unknown>> = {
      buttons: (choice) => renderButton(this.titleOf(choice), iconOf(choice, this.valuesIcon)),
      card: (choice, isSelected) => this.renderCard(choice, isSelected),
      image: (choice, isSelected) => this.renderPicture(choice as PictureChoice, isSelected),
    };
    return this.list.render({
      items: former.length ? [...items, ...former] : items,
      selection: this.isOther ? new Selection([OTHER], { multiple }) : selection,
      titleOf: this.titleOf,
      keyOf: this.storedOf,
      colorOf: this.valuesColor?.length ? this.colorOf : undefined,
      choose: this.choose,
      look: type === 'radio' ? 'list' : type,
      renderOption: drawings[type],
      groupOf: type === 'card' ? (choice) => (choice as CardChoice | null)?.group : undefined,
      label: this.ariaLabel,
      description: this.ariaDescription,
      disabled: this.disabled,
      required: this.required,
      invalid: this.showsError,
    });
  }

  private renderOther() {
    // The text field only loads when a question allows an own answer.
    void loadElement('zux-form-text-area');
    return html`
      <zux-form-text-area
        class="other"
        aria-label=${translateKey('OTHER')}
        placeholder="YOURANSWER"
        ?focusOnRendered=${!this.written}
        .value=${this.written}
        ?disabled=${this.disabled}
        @inputChanged=${({ detail }: CustomEvent<string>) => {
          this.written = detail;
          void this.setValue(this.multiple && detail ? [detail] : detail || null);
        }}
      ></zux-form-text-area>
    `;
  }

  private renderQuestion() {
    const { description, items } = this;
    return html`
      ${
        description
          ? nothing
          : html`
              <div class="heading">${translateKey('THECLIENTASKS')}</div>
            `
      }
      ${lateElement('zux-chat-message', { message: this.question, animation: this.animated ? 'loading' : undefined })}
      ${
        items.length
          ? html`
              <div class="heading">${translateKey('WHATSTHECORRECTRESPONSE')}</div>
            `
          : nothing
      }
    `;
  }

  private renderCard(choice: unknown, isSelected: boolean) {
    const card: CardChoice = choice !== null && typeof choice === 'object' ? choice : { title: String(choice) };
    return renderCard(choice === OTHER ? { title: 'OTHER' } : card, isSelected, {
      title: this.titleOf(choice),
      maxWidth: this.maxWidth,
      hasMark: !isPictureSet(this.items),
    });
  }

  private renderPicture(choice: PictureChoice, isSelected: boolean) {
    const open = (event: Event): void => {
      event.stopPropagation();
      void this.openPictures(this.items, choice);
    };
    return renderPicture(choice, { isSelected, hasMark: !this.isPdf, isPdf: this.isPdf, open: this.isPdf ? undefined : open });
  }

  /**
   * Draws the chosen pictures of an answer that can only be read, marked as correct or wrong where that is known. Without an
   * answer all pictures are shown.
   */
  private renderAnsweredPictures() {
    const { selection, items, isPdf, isHistory } = this;
    const shown = isEmptyValue(this.localValue) ? items : items.filter((choice) => selection.has(this.storedOf(choice)));
    return html`
      <div class="options image">
        ${shown.map((choice) => {
          const value = this.storedOf(choice);
          const open = (): unknown =>
            this.customEvent ? this.onItemSelect(value) : isHistory && this.openPictures(shown, choice);
          const grade = gradeOf(value, this.answer);
          return html`
            <div class="option ${grade ?? ''}" @click=${open}>
              ${renderPicture(choice as PictureChoice, { isSelected: false, hasMark: false, isPdf })}
            </div>
          `;
        })}
      </div>
    `;
  }

  private openPictures(choices: readonly unknown[], first: unknown): Promise<unknown> {
    const items = choices.map((choice) => ({ value: (choice as PictureChoice).image, title: this.titleOf(choice) }));
    return openSlidesMedia(
      { items, currentSlideIndex: choices.indexOf(first), showBottomContainer: false, isReadonly: true },
      { cssClass: 'fullscreen' },
    );
  }
}
