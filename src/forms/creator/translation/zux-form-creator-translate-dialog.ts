/**
 * Shows the texts of one question after the other in two languages side by side. In other modes it asks for the languages of
 * the form.
 */
import { html } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { DelayedTask } from '@design-system/foundation/fields/delayed-task';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { translateStoredText } from '@helpers/text';
import { hasMarkup, words } from '@helpers/words';
import { currentLanguageCode, translateKey } from '@helpers/texts';
import { dismissTopModal, leaveModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { TranslationEntry } from '@models/form-definition/translations';
import '../../inputs/zux-form-text-area';
import { choicesOf, localPicker } from '../../picking/local-picker';

export interface ChosenLanguages {
  baseLanguage: string;
  /** The languages to translate into. */
  languages: string[];
}

export interface TranslatedField {
  name: string;
  title: string;
  translations: TranslationEntry[];
}

export interface ChangedTranslation {
  updatedTranslation: TranslationEntry;
  /** The changed texts, by the codes of their languages. */
  texts: Record<string, string>;
  /** Set by the listener. What is still not stored afterwards was refused. */
  saving?: Promise<unknown>;
}

/** A text that is to be translated automatically. */
export interface TranslationWish {
  translation: TranslationEntry;
  targetLanguage: string;
}

/** A change is sent this many milliseconds after the last key. */
const PAUSE = 1000;

/**
 * Closes with `ChosenLanguages`, with `{ addNewLanguage: true }`, or with nothing.
 *
 * @fires translationUpdated
 * @fires translateValue
 */
@customElement('zux-form-creator-translate-dialog')
export class ZuxFormCreatorTranslateDialogComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    iconButtonStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        height: 100%;
        overflow: hidden;
        border-radius: var(--border-radius-08);
        color: var(--ink);
        background: var(--surface);
      }
      header,
      footer {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
        padding: var(--spacing-08) var(--spacing-16);
      }
      header {
        border-bottom: var(--border-width-01) solid var(--line);
      }
      h2 {
        margin: 0;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
        font-size: var(--font-size-16);
      }
      main {
        flex: 1;
        min-height: 0;
        overflow: auto;
        padding: var(--spacing-16);
      }
      .pair {
        display: grid;
        grid-template-columns: var(--columns, 1fr 1fr);
        gap: var(--spacing-16);
        align-items: start;
        padding-block: var(--spacing-08);
      }
      .languages {
        align-items: end;
        padding-bottom: var(--spacing-16);
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      .languages strong {
        display: block;
        padding-top: var(--spacing-04);
        font-size: var(--font-size-14);
        color: var(--ink);
      }
      footer {
        justify-content: space-between;
        min-height: 3.5rem;
        border-top: var(--border-width-01) solid var(--line);
      }
      footer :last-child {
        margin-inline-start: auto;
      }
      footer.end {
        justify-content: flex-end;
      }
      :host([mode='edit']) {
        --columns: 1fr 1fr 5rem;
      }
      @media (max-width: 40rem) {
        .pair {
          grid-template-columns: minmax(0, 1fr);
        }
      }
      [hidden] {
        visibility: hidden;
      }
    `,
  ];

  /** "create" asks for further languages; "createInitial" for the form's own language and the first ones to translate into. */
  @property({ reflect: true }) mode: 'edit' | 'create' | 'createInitial' = 'edit';
  @property() baseLanguage = '';
  @property({ attribute: false }) allLanguages: readonly string[] = [];
  @property({ attribute: false }) translatedLanguages: readonly string[] = [];
  /** In the order in which the questions are in the form. */
  @property({ attribute: false }) fields: readonly TranslatedField[] = [];
  /** A translator can only read the texts of the base language. */
  @property({ type: Boolean }) isTranslator = false;
  /** Languages are then added in the translations of the whole course. */
  @property({ type: Boolean }) isLesson = false;
  /** The index of the question that is shown first. */
  @property({ type: Number }) index = 0;
  @state() private language = '';
  @state() private newLanguages: string[] = [];
  /** Whether there are typed texts that have not been sent yet; meanwhile the same question stays. */
  @state() private isTyping = false;
  private readonly applying = new DelayedTask();
  /** What was typed, by the codes of the languages, until it is stored. */
  private readonly edits = new Map<TranslationEntry, Record<string, string>>();
  private storing = Promise.resolve();
  /** How often a text was replaced. Then the fields are drawn anew, because they still show what was typed. */
  @state() private replaced = 0;

  protected override componentWillLoad(): void {
    const current = currentLanguageCode();
    this.language = this.translatedLanguages.includes(current) ? current : (this.translatedLanguages[0] ?? '');
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.applying.drop();
  }

  /** Texts that were typed a moment ago are stored before the dialog closes. If that fails, the user is asked. */
  async isDirty(): Promise<boolean> {
    await this.apply();
    return this.hasChanges;
  }

  get hasChanges(): boolean {
    return this.edits.size > 0;
  }

  /** Called when a translation has been changed from outside. */
  async forceUpdateTranslations(): Promise<void> {
    this.requestUpdate();
    await this.updateComplete;
  }

  protected override render() {
    return this.mode === 'edit' ? this.renderTexts() : this.renderLanguages();
  }

  private renderHeader(title: string) {
    return html`
      <header>
        ${iconButton({ icon: 'close', label: translateKey('CLOSE'), size: 'medium', action: () => leaveModal(this) })}
        <h2>${title}</h2>
      </header>
    `;
  }

  private renderLanguages() {
    const { baseLanguage, newLanguages, mode } = this;
    const isInitial = mode === 'createInitial';
    const bases = this.allLanguages.filter((language) => !newLanguages.includes(language));
    const targets = this.allLanguages.filter(
      (language) => language !== baseLanguage && !this.translatedLanguages.includes(language),
    );
    return html`
      ${this.renderHeader(translateKey('STARTTRANSLATE'))}
      <main>
        <div class="pair languages">
          <div>
            ${translateKey('DEFAULTLANGUAGE')}
            ${localPicker({
              label: translateKey('DEFAULTLANGUAGE'),
              values: choicesOf(...bases),
              value: baseLanguage,
              disabled: !isInitial,
              choose: (language: string) => (this.baseLanguage = language),
            })}
          </div>
          <div>
            ${translateKey('TRANSLATETO')}
            ${localPicker({
              label: translateKey('TRANSLATETO'),
              values: choicesOf(...targets),
              value: newLanguages,
              multiple: true,
              choose: (languages: string[]) => (this.newLanguages = languages),
            })}
          </div>
        </div>
      </main>
      <footer class="end">
        <zux-button color="app-color" ?disabled=${!newLanguages.length} @click=${this.saveAndTranslate}>
          ${translateKey('SAVEANDTRANSLATE')}
        </zux-button>
      </footer>
    `;
  }

  private readonly saveAndTranslate = (): void => {
    const { baseLanguage, newLanguages: languages } = this;
    void dismissTopModal({ baseLanguage, languages } satisfies ChosenLanguages, this);
  };

  private renderTexts() {
    const { index, fields, language, isTyping } = this;
    const field = fields[index];
    const arrow = (icon: string, label: string, next: number) => html`
      <span ?hidden=${isTyping || !fields[next]}>
        ${iconButton({ icon, label: translateKey(label), size: 'medium', action: () => (this.index = next) })}
      </span>
    `;
    return html`
      ${this.renderHeader(`${translateKey('TRANSLATION')} - ${index + 1}. ${translateStoredText(field?.title ?? '')}`)}
      <main>
        <div class="pair languages">
          <div>
            ${translateKey('DEFAULTLANGUAGE')}
            <strong>${translateKey(this.baseLanguage.toUpperCase())}</strong>
          </div>
          <div>
            ${translateKey('TRANSLATETO')}
            ${localPicker({
              label: translateKey('TRANSLATETO'),
              values: choicesOf(...this.translatedLanguages),
              value: language,
              choose: (next: string) => {
                void this.apply();
                this.language = next;
              },
            })}
          </div>
          ${iconButton({
            icon: 'plus',
            label: translateKey(this.isLesson ? 'LANGUAGESOFCOURSE' : 'ADDNEWLANGUAGE'),
            size: 'medium',
            disabled: this.isLesson,
            action: () => this.addLanguage(),
          })}
        </div>
        ${(field?.translations ?? []).map((translation) => this.renderPair(translation))}
      </main>
      <footer>${arrow('left', 'PREVIOUS', index - 1)} ${arrow('right', 'NEXT', index + 1)}</footer>
    `;
  }

  private async addLanguage(): Promise<void> {
    if (!(await this.isDirty())) await dismissTopModal({ addNewLanguage: true }, this);
  }

  private renderPair(translation: TranslationEntry) {
    const { language, baseLanguage } = this;
    const text = translation.value ?? '';
    const title = words(text);
    const tag = hasMarkup(text) ? 'zux-form-text-editor' : 'zux-form-text-area';
    const input = (code: string, stored: string, readonly = false) => {
      const value = this.edits.get(translation)?.[code] ?? stored;
      const inputChanged = ({ detail }: CustomEvent<string | null>): void => this.edit(translation, code, detail ?? '');
      const properties = { size: 'medium', ariaLabel: `${translateKey(code.toUpperCase())}: ${title}`, value, readonly };
      // A field of its own for each text: one that is in use, or waits for an answer, must not get another text.
      return keyed(`${translation.key}/${code}/${this.replaced}`, lateElement(tag, properties, { listeners: { inputChanged } }));
    };
    return html`
      <div class="pair">
        ${input(baseLanguage, text, this.isTranslator)} ${input(language, (translation[language] as string | undefined) ?? '')}
        <div>
          ${iconButton({
            icon: 'translate',
            label: `${translateKey('TRANSLATEFIELD')}: ${title}`,
            action: () => {
              const wish: TranslationWish = { translation, targetLanguage: language };
              void this.replace(translation, language, async () => void this.emit('translateValue', wish));
            },
          })}
          ${iconButton({
            icon: 'copy',
            label: `${translateKey('COPYBASETEXT')}: ${title}`,
            action: () => {
              const copy = () => this.report(translation, { [language]: translation.value ?? '' });
              void this.replace(translation, language, copy);
            },
          })}
        </div>
      </div>
    `;
  }

  private edit(translation: TranslationEntry, language: string, text: string): void {
    this.forget(translation, language);
    // An empty field leaves the text as it was, because a form cannot do without its texts.
    if (text.trim()) this.edits.set(translation, { ...this.edits.get(translation), [language]: text });
    this.isTyping = true;
    this.applying.put(async () => this.apply(), PAUSE);
  }

  /** Another text takes the place of what was typed. The original is stored first, as it may have been changed a moment ago. */
  private replace(translation: TranslationEntry, language: string, work: () => Promise<void>): Promise<void> {
    this.forget(translation, language);
    this.replaced++;
    void this.apply();
    return this.inTurn(work);
  }

  /** Drops what was typed, because another text takes its place. */
  private forget(translation: TranslationEntry, language: string): void {
    this.keep(translation, ([code]) => code !== language);
  }

  private keep(translation: TranslationEntry, isKept: (edit: [code: string, text: string]) => boolean): void {
    const kept = Object.entries(this.edits.get(translation) ?? {}).filter(isKept);
    if (kept.length) this.edits.set(translation, Object.fromEntries(kept));
    else this.edits.delete(translation);
  }

  /** Sends what was typed. What is refused stays, and is sent again with the next text. */
  private apply(): Promise<void> {
    this.applying.drop();
    this.isTyping = false;
    return this.inTurn(async () => {
      for (const [translation, texts] of [...this.edits]) {
        const isNews = ([code, text]: [string, string]): boolean =>
          text !== (code === this.baseLanguage ? translation.value : translation[code]);
        const changed = Object.entries(texts).filter(isNews);
        if (changed.length) await this.report(translation, Object.fromEntries(changed));
        if (changed.some(isNews)) return;
        this.keep(translation, isNews);
      }
    });
  }

  private inTurn(work: () => Promise<void>): Promise<void> {
    return (this.storing = this.storing.then(work));
  }

  private async report(updatedTranslation: TranslationEntry, texts: Record<string, string>): Promise<void> {
    const change: ChangedTranslation = { updatedTranslation, texts };
    this.emit('translationUpdated', change);
    await change.saving;
    this.requestUpdate();
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-form-creator-translate-dialog': ZuxFormCreatorTranslateDialogComponent;
  }
}
