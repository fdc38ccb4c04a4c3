/** A table of all texts of a form in their languages, with actions for all of them. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { type ButtonConfig, menuEntry } from '@helpers/actions';
import { FormFieldType } from '@helpers/field-types';
import { hasMarkup, words } from '@helpers/words';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-tooltip';
import type { TranslationEntry } from '@models/form-definition/translations';
import type { FormField } from '@models/form-field';
import { choicesOf, localPicker } from '../../picking/local-picker';

/** What a text belongs to, by the kind of its place. */
const PLACES: Record<string, string> = {
  campaign: 'FORM',
  slide: 'ZUVEXAPAGE',
  field: 'QUESTION',
  scoring: 'SCORING',
  course: 'COURSE',
  section: 'SECTION',
  lesson: 'LESSON',
};
/**
 * The label for the kind of text, by the `type` of a record. A type that is not listed here is
 * shown as 'ANSWER', so a new kind needs an entry to get a label of its own.
 */
const KINDS: Record<string, string> = {
  title: 'TITLE',
  text: 'DESCRIPTION',
  description: 'DESCRIPTION',
  value: 'TEXT',
  successtext: 'THANKSFORSENDING',
  notifyBody: 'WHATNOTICESAYS',
};

/**
 * @fires baseLanguageChanged with its code
 * @fires selectedLanguagesChanged with their codes
 * @fires addNewLanguageClicked
 * @fires translateAllClicked
 * @fires translateNewFieldsClicked
 * @fires bilingualViewClicked
 * @fires translationEdited with the record
 * @fires translationImport
 * @fires translationExport "xlsx" or "csv"
 * @fires translationRemoveAll
 * @fires openZenDesk
 */
@customElement('zux-form-creator-translate')
export class ZuxFormCreatorTranslateComponent extends ZuxElement {
  /**
   * The element is a column of full height: the header and the errors take the room they need, and
   * the table or the empty state gets the rest. Without `min-height: 0` the table could not become
   * smaller than its content.
   */
  static override styles = [
    baseStyles,
    iconButtonStyles,
    css`
      :host {
        display: flex;
        flex-direction: column;
        gap: var(--spacing-16);
        min-width: 0;
        height: 100%;
        padding: var(--spacing-16) var(--spacing-24);
        color: var(--ink);
      }
      header {
        display: flex;
        flex-wrap: wrap;
        align-items: end;
        gap: var(--spacing-08) var(--spacing-16);
      }
      .language {
        display: grid;
        gap: var(--spacing-04);
        width: 13rem;
        font-size: var(--font-size-12);
        color: var(--ink-soft);
      }
      .gap {
        flex: 1;
      }
      .table {
        flex: 1;
        min-height: 0;
        overflow: hidden;
        border-radius: var(--border-radius-08);
        background: var(--surface);
      }
      .empty {
        display: grid;
        flex: 1;
        place-content: center;
        justify-items: center;
        gap: var(--spacing-16);
        text-align: center;
      }
      .empty p {
        max-width: 26rem;
        margin: 0;
        color: var(--ink-soft);
      }
      .errors {
        display: flex;
        align-items: start;
        gap: var(--spacing-08);
        padding: var(--spacing-08) var(--spacing-16);
        border: var(--border-width-01) solid var(--danger);
        border-radius: var(--border-radius-08);
        background: var(--surface);
      }
      .errors div {
        flex: 1;
        max-height: 6rem;
        overflow: auto;
        white-space: pre-line;
      }
    `,
  ];

  /**
   * The code of the original language. It is only read here: the picker reports a choice, and the
   * owner has to set the new value.
   */
  @property() baseLanguage = '';
  /**
   * The codes of the languages to translate into. Each gets a column, in this order.
   */
  @property({ attribute: false }) selectedLanguages: readonly string[] = [];
  /**
   * What the pickers offer; the one for the target languages leaves out the base language.
   */
  @property({ attribute: false }) allLanguages: readonly string[] = [];
  /** In the order in which the texts are in the form. */
  @property({ attribute: false }) translations: readonly TranslationEntry[] = [];
  /** A translator can only translate, and change nothing else. */
  @property({ type: Boolean }) isTranslator = false;
  /** Nothing has been translated yet, and the user may begin. */
  @property({ type: Boolean }) canBegin = true;
  /** Languages are then added in the translations of the whole course. */
  @property({ type: Boolean }) isLesson = false;
  /**
   * Blocks the pickers and the actions, but not the help button.
   */
  @property({ type: Boolean }) disabled = false;
  @property({ type: Boolean }) hasHelp = false;
  /** The texts that could not be translated, one in each line. */
  @property({ attribute: false }) errorMessages: readonly string[] = [];

  /** Kept between drawings, because the table starts anew when it is given another list of columns. */
  private columns: FormField[] = [];
  /**
   * The records as the table shows them. They are built from `translations` and must not be handed
   * out in place of the records.
   */
  private rows: object[] = [];

  /**
   * Columns and rows are prepared before drawing, so that `render` passes on the same lists until
   * their source changes. A record that is changed in place goes unnoticed: the owner has to set a
   * new `translations` array to refresh the rows.
   */
  protected override willUpdate(changed: PropertyValues): void {
    super.willUpdate(changed);
    if (changed.has('baseLanguage') || changed.has('selectedLanguages')) this.columns = this.columnsOf();
    if (changed.has('translations')) this.rows = this.rowsOf();
  }

  /**
   * Whether there are any translations decides between two views. With them, the header has its
   * actions and the table is drawn; without them, an empty state explains why, and offers to begin
   * only if `canBegin` is set. Errors and the help button appear in both.
   */
  protected override render() {
    const { translations, isTranslator, disabled } = this;
    // The text is a key that is translated here, and the event goes out without a detail.
    const button = (text: string, event: string, color = 'light') => html`
      <zux-button color=${color} ?disabled=${disabled} @click=${() => this.emit(event)}>${translateKey(text)}</zux-button>
    `;
    return html`
      <header>
        ${this.renderPickers()}
        <span class="gap"></span>
        ${
          translations.length
            ? [
                this.isLesson
                  ? html`
                      <zux-tooltip hoverable clickable placement="bottom" .content=${translateKey('LANGUAGESOFCOURSE')}>
                        <zux-button color="light" disabled>${translateKey('ADDNEWLANGUAGE')}</zux-button>
                      </zux-tooltip>
                    `
                  : button('ADDNEWLANGUAGE', 'addNewLanguageClicked'),
                button('TRANSLATENEWTEXTS', 'translateNewFieldsClicked', 'app-color'),
                isTranslator ? button('BILINGUALVIEW', 'bilingualViewClicked') : nothing,
                iconButton({
                  icon: 'more',
                  label: translateKey('MORE'),
                  size: 'medium',
                  disabled,
                  action: ({ currentTarget }) => openActionSheet(this.actions, '', {}, currentTarget as Element, null, 'below'),
                }),
              ]
            : nothing
        }
        ${
          this.hasHelp
            ? iconButton({
                icon: 'help',
                label: translateKey('HELPCENTER'),
                size: 'medium',
                action: () => this.emit('openZenDesk'),
              })
            : nothing
        }
      </header>
      ${this.errorMessages.length ? this.renderErrors() : nothing}
      ${
        translations.length
          ? html`
              <div class="table">
                ${lateElement('zux-ag-grid', { fields: this.columns, items: this.rows, isComplete: true }, { listeners: this.listeners })}
              </div>
            `
          : html`
              <div class="empty">
                <zux-empty-state type="translations"></zux-empty-state>
                <p>
                  ${translateKey(this.canBegin ? 'FORMINONELANGUAGE' : this.isLesson ? 'LANGUAGESOFCOURSE' : 'NOTHINGTOTRANSLATE')}
                </p>
                ${this.canBegin ? button('STARTTRANSLATE', 'translateAllClicked', 'app-color') : nothing}
              </div>
            `
      }
    `;
  }

  /**
   * Both pickers only report what was chosen. Their values come from the properties, so a choice
   * that the owner does not take over is not kept here.
   */
  private renderPickers() {
    const { baseLanguage, selectedLanguages, allLanguages, translations } = this;
    // Applies to both pickers. The target languages are also blocked in a lesson.
    const disabled = this.isTranslator || this.disabled;
    // A text cannot be translated into its own language: with de, en and fr in the list and en as
    // the base, de and fr remain.
    const targets = allLanguages.filter((language) => language !== baseLanguage);
    const picker = (label: string, content: unknown) => html`
      <div class="language">
        <span>${translateKey(label)}</span>
        ${content}
      </div>
    `;
    // The second picker is left out while there are no texts, as there is nothing to show in its
    // languages.
    return [
      picker(
        'DEFAULTLANGUAGE',
        localPicker({
          label: translateKey('DEFAULTLANGUAGE'),
          values: choicesOf(...allLanguages),
          value: baseLanguage,
          disabled,
          choose: (language: string) => this.emit('baseLanguageChanged', language),
        }),
      ),
      translations.length
        ? picker(
            'TRANSLATETO',
            localPicker({
              label: translateKey('TRANSLATETO'),
              values: choicesOf(...targets),
              value: [...selectedLanguages],
              disabled: disabled || this.isLesson,
              multiple: true,
              // Sends the complete selection, not just what was added or removed, so the listener
              // has to work out the difference itself.
              choose: (languages: string[]) => this.emit('selectedLanguagesChanged', languages),
            }),
          )
        : nothing,
    ];
  }

  /**
   * The heading and the messages are joined with line breaks, which `white-space: pre-line` keeps
   * visible: two messages make three lines. Trying again raises the same event as the header's
   * button for new texts, so listeners need no separate case.
   */
  private renderErrors() {
    return html`
      <div class="errors" role="alert">
        <zux-icon name="warning" size="small" color="danger"></zux-icon>
        <div>${[translateKey('TEXTSNOTTRANSLATED'), ...this.errorMessages].join('\n')}</div>
        <zux-button size="small" color="light" ?disabled=${this.disabled} @click=${() => this.emit('translateNewFieldsClicked')}>
          ${translateKey('TRYAGAIN')}
        </zux-button>
      </div>
    `;
  }

  /**
   * Read when the menu is opened, so the entries follow the current value of `isTranslator`. A
   * translator gets no entry for deleting.
   */
  private get actions(): ButtonConfig[] {
    // The event is raised only when the entry is chosen. Without `detail` it carries nothing, as
    // with import and deletion.
    const entry = (text: string, icon: string, event: string, detail?: string) =>
      menuEntry(text, icon, () => this.emit(event, detail));
    // Export has no event of its own; its two sub-entries raise the same one and differ in the
    // format they send.
    return [
      entry('IMPORT', 'import', 'translationImport'),
      {
        text: translateKey('EXPORT'),
        icon: 'export',
        subMenu: [
          entry('EXCEL', 'file-excel', 'translationExport', 'xlsx'),
          entry('CSV', 'file-csv', 'translationExport', 'csv'),
        ],
      },
      ...(this.isTranslator ? [] : [{ ...entry('DELETEALL', 'delete', 'translationRemoveAll'), cssClass: 'danger' }]),
    ];
  }

  /**
   * Created once for each element, so the grid is given the same object at every drawing. Arrow
   * functions keep `this` bound to this element when the grid calls them.
   */
  private readonly listeners = {
    rowClicked: ({ detail }: CustomEvent<{ _id: string }>): void => {
      // The grid knows only the rows, whose texts have lost their markup and whose place and kind
      // are already labels. The record is therefore looked up by its key. Keys must be unique,
      // because the first match wins.
      const record = this.translations.find(({ key }) => key === detail._id);
      // A row whose record is no longer in the list is ignored.
      if (record) this.emit('translationEdited', record);
    },
  };

  /**
   * The name of a column is the field it reads from a row, so these names must match what `rowsOf`
   * writes. For the base en with de and fr selected, the columns are en, de, fr, location and
   * type, 1200 wide together (3 × 320 + 110 + 130).
   */
  private columnsOf(): FormField[] {
    const column = (name: string, title: string, width: number): FormField => ({
      name,
      title,
      type: FormFieldType.text,
      columnDefinition: { width },
    });
    return [
      column(this.baseLanguage, this.baseLanguage.toUpperCase(), 320),
      ...this.selectedLanguages.map((language) => column(language, language.toUpperCase(), 320)),
      column('location', 'TRANSLATIONLOCATION', 110),
      column('type', 'TRANSLATIONTYPE', 130),
    ];
  }

  /**
   * Builds one flat row for each record, in the same order. What is spread later wins: the texts
   * without markup replace those copied from the record, and the labels replace its raw `location`
   * and `type`. Spreading the record last would bring the raw values back.
   */
  private rowsOf() {
    // The base language is read under its code like the others, not from the `value` of the
    // record.
    const codes = [this.baseLanguage, ...this.selectedLanguages];
    // A record with location 'slide' and type 'title' gets the labels for 'ZUVEXAPAGE' and
    // 'TITLE'. A location without an entry in `PLACES` is passed to `translateKey` as it stands.
    return this.translations.map((record) => ({
      ...record,
      ...Object.fromEntries(codes.map((code) => [code, hasMarkup(record[code]) ? words(record[code] as string) : record[code]])),
      _id: record.key,
      location: translateKey(PLACES[record.location ?? ''] ?? record.location ?? ''),
      type: translateKey(KINDS[record.type ?? ''] ?? 'ANSWER'),
    }));
  }
}

declare global {
  // Only events with a detail are listed; the others named at the class carry none. These types
  // have to be kept in step with the `emit` calls by hand, as the events are raised there by plain
  // names.
  interface HTMLElementTagNameMap {
    'zux-form-creator-translate': Raising<
      ZuxFormCreatorTranslateComponent,
      {
        baseLanguageChanged: string;
        selectedLanguagesChanged: string[];
        /**
         * The record from `translations` itself, not the row that was clicked.
         */
        translationEdited: TranslationEntry;
        /**
         * The same two words that the export entries send.
         */
        translationExport: 'xlsx' | 'csv';
      }
    >;
  }
}
