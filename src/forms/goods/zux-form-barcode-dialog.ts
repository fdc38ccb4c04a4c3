/**
 * Reads codes, dates and prices with the camera, or lets the user type them. The code that opens it listens to
 * "scannedSuccess" and closes it.
 *
 * @fires scannedSuccess
 */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/fields/zux-form-input';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-barcode';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/tabs/zux-tabs';
import '@media/scanner/zux-scandit';
import type { ScanMode, ZuxScandit } from '@media/scanner/zux-scandit';
import '../picking/zux-form-autocomplete';
import { barcodeDialogStyles } from './barcode-dialog.styles';
import { type PrintedFormat, priceFormat, printedFormats, readPrinted } from './printed-formats';

/**
 * The camera goes by two names, "default" for codes and "ocr" for texts. Which one fits depends on
 * mainMode.
 */
type TabMode = 'default' | 'ocr' | 'keyboard';

/** The edges of the picture that are covered by the price button and the product, in pixels. */
const MANUAL_MARGINS = [0, 320, 0, 150] as const;

/**
 * Camera and keyboard both end in take, which checks the format, keeps the text for the status
 * line and reports the result. The main mode decides which tabs exist and whether a format is
 * checked at all. The scanner and the input are only there while their tab is drawn, which is why
 * calls to them are optional.
 */
@customElement('zux-form-barcode-dialog')
export class ZuxFormBarcodeDialog extends ZuxElement {
  static override styles = [baseStyles, barcodeDialogStyles];
  /**
   * A new mode may leave the tab on a name that supportMode no longer offers, so the tab is chosen
   * again.
   */
  static override watchers: Watchers<ZuxFormBarcodeDialog> = { mainMode: (dialog) => dialog.onModeSet() };

  /** "batch" goes on after each code, "matrix" reads several codes at once, "ocr" reads dates and prices. */
  @property() mainMode: ScanMode = 'default';
  /** The tenant has a scanner that can also read texts. */
  @property({ type: Boolean }) hasScandit = false;
  /**
   * A key for translateKey, not the text itself.
   */
  @property() heading = 'ZUVEXASCAN';
  @property({ attribute: false }) product?: { _id?: string | null } | null;
  /** Only prices are read, so the user cannot choose another format. */
  @property({ type: Boolean }) priceCheckMode = false;
  /** A text is only read when the user presses a button. */
  @property({ type: Boolean }) manualOCR = false;
  /** The format to read instead of prices, as a regular expression. */
  @property() regexOCR?: string;

  /**
   * Has to be one of the modes in supportMode, otherwise render finds no index for it and passes
   * -1 to the tabs.
   */
  @state() private tab: TabMode = 'default';
  @state() private selectedOcrRegex: PrintedFormat = printedFormats[0] as PrintedFormat;
  /**
   * Survives a change of the tab, so a half-typed code is still there after a look at the camera.
   * A change of the main mode empties it.
   */
  @state() private textManualInput = '';
  /** The button was pressed, but no text has been read yet. */
  @state() private isScanning = false;
  /**
   * The text as it was read or typed. In ocr mode the event carries what readPrinted made of it
   * instead.
   */
  @state() private found = '';
  /** The text that was read or typed does not have the right format. */
  @state() private isWrong = false;
  @query('zux-scandit') private scanner?: ZuxScandit;
  @query('zux-form-input') private input?: ZuxFormInput;

  protected override componentWillLoad(): void {
    // Without a price check or an expression of its own the dialog keeps the first of the printed
    // formats, and the user can choose another in the list.
    if (this.mainMode === 'ocr' && (this.priceCheckMode || this.regexOCR)) this.selectedOcrRegex = this.wantedFormat;
    this.onModeSet();
  }

  protected override updated(): void {
    // Done after each update, since a change of the tab may just have created a new scanner that
    // does not have the margins yet. On the keyboard tab there is no scanner and nothing happens.
    if (this.mainMode === 'ocr' && this.manualOCR) void this.scanner?.updateScannerMargin(MANUAL_MARGINS);
  }

  /** Changes what is read while the dialog is open. */
  async changeMainMode(mode: ScanMode): Promise<void> {
    // Differs from the start: here the ocr mode takes prices, or the given expression, even
    // without priceCheckMode.
    if (mode === 'ocr') this.selectedOcrRegex = this.wantedFormat;
    this.mainMode = mode;
    this.onModeSet();
    this.textManualInput = this.found = '';
    // The restart has to wait for the update, which hands the scanner its new mode and format, and
    // which creates the scanner if the keyboard was shown before.
    await this.updateComplete;
    await this.scanner?.restartScannerByMode(mode);
  }

  /**
   * No method here calls this after a successful read, as take only reports the result.
   */
  close(): Promise<void> {
    return dismissTopModal(undefined, this);
  }

  /**
   * A given expression wins over prices, even in a price check.
   */
  private get wantedFormat(): PrintedFormat {
    return this.regexOCR ? { regex: this.regexOCR } : priceFormat;
  }

  /**
   * The order matters, as onModeSet takes the first entry. That is the camera, except for texts
   * without the tenant's scanner.
   */
  private get supportMode(): { mode: TabMode; icon: string; title: string }[] {
    const isText = this.mainMode === 'ocr';
    const camera = { mode: isText ? 'ocr' : 'default', icon: 'camera', title: translateKey(isText ? 'OCR' : 'CAMERA') } as const;
    const keyboard = { mode: 'keyboard', icon: 'keyboard', title: translateKey('KEYBOARD') } as const;
    // Without the tenant's scanner the camera can only read codes, so texts have to be typed.
    return isText && !this.hasScandit ? [keyboard] : [camera, keyboard];
  }

  /**
   * Goes to the first tab whatever was open, so a user who was typing is taken back to the camera
   * where there is one.
   */
  onModeSet(): void {
    this.tab = this.supportMode[0]?.mode ?? 'default';
  }

  protected override render() {
    // Kept for the whole template, so that the index in the event of the tabs refers to the list
    // they were drawn from.
    const tabs = this.supportMode;
    return html`
      <header>
        <div class="bar">${dialogHeading(this, translateKey(this.heading))}</div>
        <zux-tabs
          .tabs=${tabs}
          .initialIndex=${tabs.findIndex(({ mode }) => mode === this.tab)}
          @tabSelected=${({ detail }: CustomEvent<{ nextIndex: number }>) => this.selectTab(tabs[detail.nextIndex]?.mode)}
        ></zux-tabs>
        ${this.renderProduct()} ${this.renderFormats()}
        <div class="outcome" role="status">${this.renderOutcome()}</div>
      </header>
      <main>${this.tab === 'keyboard' ? this.renderKeyboard() : this.renderCamera()}</main>
    `;
  }

  private renderProduct() {
    if (!this.product) return nothing;
    const properties = { item: this.product, entityType: 'products', displayType: 'card-list' };
    return html`
      <div class="product">${lateElement('zux-entity', properties)}</div>
    `;
  }

  private renderFormats() {
    // A format can be chosen only for the camera, and only if none was laid down from outside. The
    // one chosen last still applies to typed text.
    if (this.mainMode !== 'ocr' || this.tab === 'keyboard' || this.priceCheckMode || this.regexOCR) return nothing;
    return html`
      <zux-form-autocomplete
        iconPrefix="scan"
        placeholder="SELECTDATEFORMAT"
        entityType="regex"
        disableSingleDeselection
        aria-label=${translateKey('SELECTDATEFORMAT')}
        .clearable=${false}
        .isLocal=${true}
        .values=${printedFormats}
        .value=${this.selectedOcrRegex}
        @inputChanged=${this.onFormatChosen}
      ></zux-form-autocomplete>
    `;
  }

  private renderOutcome() {
    // Comes before the text that was found, because take does not clear an earlier one when a
    // later text has the wrong format.
    if (this.isWrong) {
      return html`
        <span class="wrong">${translateKey('INCORRECTFORMAT')}</span>
      `;
    }
    if (!this.found) return this.tab === 'keyboard' ? nothing : translateKey(this.hintKey);
    return html`
      <span class="right">
        <zux-icon name="check" size="small"></zux-icon>
        ${translateKey(this.mainMode === 'ocr' ? 'TEXTFOUND' : 'CODEFOUND')}
      </span>
      <b>${this.found}</b>
    `;
  }

  private get hintKey(): string {
    if (this.mainMode === 'ocr') return this.selectedOcrRegex.pattern ? 'HOLDDATEINFRAME' : 'HOLDPRICEINFRAME';
    return this.mainMode === 'matrix' ? 'HOLDCODESBEFORECAMERA' : 'HOLDCODEBEFORECAMERA';
  }

  private renderCamera() {
    // While a read is under way the button is disabled, so that scanPrice cannot be started a
    // second time.
    const { mainMode, manualOCR, isScanning } = this;
    return html`
      <zux-scandit
        .scanMode=${mainMode}
        .preventAutoScan=${manualOCR}
        .hasProduct=${Boolean(this.product?._id)}
        .currentOcrRegex=${this.selectedOcrRegex}
        @scannedSuccess=${this.onScanned}
      ></zux-scandit>
      ${
        mainMode === 'ocr' && manualOCR
          ? html`
              <footer>
                <zux-button class="full-width" size="large" color="app-color" ?disabled=${isScanning} @click=${this.scanPrice}>
                  ${translateKey(isScanning ? 'PRICESCANSEARCHING' : 'SCANPRICE')}
                </zux-button>
              </footer>
            `
          : nothing
      }
    `;
  }

  private renderKeyboard() {
    const { textManualInput: text, mainMode, selectedOcrRegex } = this;
    const isText = mainMode === 'ocr';
    const isPrice = isText && !selectedOcrRegex.pattern;
    const label = isText ? (selectedOcrRegex.title ?? '') : translateKey('TYPECODE');
    // The submit event is stopped because the browser would otherwise leave the page. Both the
    // Enter key in the field and the button lead to onDone.
    return html`
      <form class="typed" @submit=${(event: Event) => event.preventDefault()}>
        ${
          isText
            ? nothing
            : html`
                <div class="preview">
                  ${
                    text
                      ? html`
                          <zux-barcode .value=${text}></zux-barcode>
                        `
                      : html`
                          <zux-empty-state type="barcodelong"></zux-empty-state>
                        `
                  }
                </div>
              `
        }
        <zux-form-input
          type="text"
          inputmode=${isPrice ? 'decimal' : 'text'}
          .hasIconPrefix=${false}
          placeholder=${label}
          aria-label=${label}
          .value=${text}
          @inputChanged=${this.onTyped}
          @enterPressed=${this.onDone}
        ></zux-form-input>
        <zux-button size="large" color="app-color" ?disabled=${!text.trim()} @click=${this.onDone}>
          ${translateKey('ZUVEXADONE')}
        </zux-button>
      </form>
    `;
  }

  private async selectTab(mode: TabMode = 'default'): Promise<void> {
    // The outcome and a running read belong to the tab that is being left.
    this.isWrong = this.isScanning = false;
    this.found = '';
    // Changing the tab removes the scanner, which switches the camera off.
    this.tab = mode;
    // The input exists only after the update. On a camera tab the query finds none, and the focus
    // stays where it is.
    await this.updateComplete;
    await this.input?.setFocus();
  }

  private readonly onFormatChosen = async (event: CustomEvent<PrintedFormat | null>): Promise<void> => {
    event.stopPropagation();
    // An empty choice changes nothing, since there has to be a format to check texts against.
    if (!event.detail) return;
    this.selectedOcrRegex = event.detail;
    this.isWrong = false;
    // The scanner gets the new format with the update. Restarted before that, it would go on with
    // the old one.
    await this.updateComplete;
    await this.scanner?.restartOcrScanner();
  };

  private readonly onTyped = (event: CustomEvent<string | null>): void => {
    event.stopPropagation();
    this.textManualInput = event.detail ?? '';
    // The complaint goes as soon as the user corrects the text, and the next check waits for
    // onDone.
    this.isWrong = false;
  };

  /**
   * Enter also arrives here when the button is disabled, so a text of mere spaces has to be turned
   * away again.
   */
  private readonly onDone = (event: Event): void => {
    event.stopPropagation();
    const text = this.textManualInput.trim();
    if (text) this.take(text);
  };

  private readonly scanPrice = async (): Promise<void> => {
    this.isScanning = true;
    this.isWrong = false;
    // The button stays disabled only if the scanner answers true. With any other answer, or
    // without a scanner, it can be pressed again at once. After a start that worked, onScanned
    // frees it.
    this.isScanning = (await this.scanner?.startScanning()) === true;
  };

  private readonly onScanned = (event: CustomEvent<string>): void => {
    event.stopPropagation();
    this.isScanning = false;
    // With manualOCR a wrong text does not start another read: the button is free again, and the
    // user decides when to press it.
    if (this.take(event.detail)) return;
    // Go on reading, as the text did not have the right format.
    if (!this.manualOCR) void this.scanner?.resumeScanning();
  };

  /** Reports a text that was read or typed. Answers false when it does not have the right format. */
  private take(text: string): boolean {
    // Codes are accepted as they are. Only in ocr mode can the result be undefined, which stands
    // for a text that does not fit the format.
    const result = this.mainMode === 'ocr' ? readPrinted(text, this.selectedOcrRegex) : text;
    this.isWrong = result === undefined;
    if (result === undefined) return false;
    this.found = text;
    // One result is enough in these two modes. "batch" and "matrix" keep their scanner, so
    // "scannedSuccess" can follow several times while the dialog is open.
    if (this.mainMode === 'default' || this.mainMode === 'ocr') void this.scanner?.cleanUpScandit();
    this.emit('scannedSuccess', result);
    return true;
  }
}
