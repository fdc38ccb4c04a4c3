/** Takes files from the device, which are chosen in a dialog or dropped on the element. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { chooseFiles } from '@core/platform/choose-files';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { closestElement } from '@helpers/dom';
import { fileIconFromExtension, fileNameOfUrl, getFileExtension } from '@helpers/file-types';
import { withType } from '@helpers/phone-photos';
import type { TextParams } from '@helpers/texts';
import { translateKey } from '@helpers/texts';
import { openFile } from '@design-system/foundation/open-file';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { uploaderStyles } from './zux-form-uploader.styles';

/**
 * A string is the address of a stored file, a File is usually one just chosen. In this module the
 * name hides the DOM's own Document type.
 */
type Document = File | string;

/**
 * Decimal steps, not 1024: "10MB" allows 10,000,000 bytes.
 */
const UNITS: Record<string, number> = { KB: 1e3, MB: 1e6, GB: 1e9 };

/** Turns a text such as "1000MB" into bytes. */
function bytesOf(size: string): number {
  // "0.01KB" gives 0.01 * 1000 = 10 bytes, and "500" without a unit means 500 bytes. An empty
  // text, or one the pattern does not match, gives Infinity and so no limit.
  const [, amount, unit = ''] = /^([\d.]+)\s*([KMG]B)?$/i.exec(size.trim()) ?? [];
  return amount ? Number(amount) * (UNITS[unit.toUpperCase()] ?? 1) : Infinity;
}

/** Where a stored file can be opened; a file that was just chosen has no address. */
const addressOf = (document: Document): string | undefined =>
  typeof document === 'string' ? document : (document as File & { _downloadURL?: string })._downloadURL;

interface FormOfRecord {
  currentData?: Record<string, unknown>;
}

/** The name of a file; stored files have it in another field. Where a record has one file, only its address stands in the answer. */
function nameOf(document: Document, form?: FormOfRecord | null): string {
  // Without a form, or before it has data, both fields are undefined and the name comes from the
  // document itself.
  const { _downloadURL, _filename } = form?.currentData ?? {};
  // The record's file name is used only if the record's address is this very one; other addresses
  // get their name from the URL.
  if (typeof document === 'string') return document === _downloadURL && _filename ? String(_filename) : fileNameOfUrl(document);
  return (document as File & { _filename?: string })._filename ?? document.name;
}

/**
 * Files from the dialog and from a drop both go through take, which checks them, sets the message
 * and hands the new value to setValue of the base class. The list is drawn from localValue, so it
 * holds no copy of its own.
 */
@customElement('zux-form-uploader')
export class ZuxFormUploader extends ZuxField<Document | Document[]> {
  static override styles = [baseStyles, fieldStyles, uploaderStyles];

  @property({ type: Boolean }) multiple = false;
  /** Endings such as "csv", or types such as "image/*". */
  @property({ attribute: false }) extensions?: string[] | null;
  @property() maxFileSize = '';
  /**
   * Counts only together with multiple. Missing or 0 means no limit.
   */
  @property({ type: Number }) maxFiles?: number;
  @property() cssClass = '';
  /** The message about files that were refused. */
  @state() private refusal = '';
  @state() private isOver = false;

  /**
   * Makes one list of every form of the value: null gives [], a single document gives a list of
   * one, and empty entries are dropped.
   */
  private get documents(): Document[] {
    return ([this.localValue ?? []].flat() as Document[]).filter(Boolean);
  }

  /**
   * How many more files can be taken: with maxFiles 3 and two documents, 1. Without multiple it
   * stays 1 even when a file is there, because the next one replaces it. It is negative when the
   * value already holds more than maxFiles.
   */
  private get room(): number {
    return this.multiple ? (this.maxFiles || Infinity) - this.documents.length : 1;
  }

  protected override renderEditable() {
    const accepted = this.extensions?.filter((extension) => !extension.includes('/')).join(', ');
    return html`
      <div class="input-container ${this.cssClass}">
        <button
          type="button"
          class="drop ${this.isOver ? 'over' : ''}"
          aria-label=${this.ariaLabel ?? nothing}
          aria-description=${this.ariaDescription || nothing}
          aria-describedby="error"
          ?disabled=${this.disabled || this.room <= 0}
          @click=${this.choose}
          @focus=${this.onFocus}
          @blur=${this.onBlur}
          @dragover=${this.onDragOver}
          @dragleave=${() => (this.isOver = false)}
          @drop=${this.onDrop}
        >
          <zux-icon name="upload" color="app-color"></zux-icon>
          <b>${translateKey(this.multiple ? 'CHOOSEFILES' : 'CHOOSEFILE')}</b>
          ${
            accepted
              ? html`
                  <small>${accepted}</small>
                `
              : nothing
          }
        </button>
        ${this.renderDocuments()}
      </div>
      ${
        this.refusal
          ? html`
              <p class="refusal" role="alert">${this.refusal}</p>
            `
          : nothing
      }
    `;
  }

  protected override renderReadonly() {
    return html`
      <div class="input-container">${this.renderDocuments()}</div>
    `;
  }

  /**
   * Shared by the editable and the readonly view. A name is a button only if the document has an
   * address to open, and the button for removal is missing while the field is fixed or disabled.
   */
  private renderDocuments() {
    return html`
      <ul>
        ${this.documents.map((document) => {
          const name = nameOf(document, closestElement<HTMLElement & FormOfRecord>(this, 'zux-form-dynamic'));
          const address = addressOf(document);
          return html`
            <li>
              <zux-icon name=${fileIconFromExtension({ name })} size="small"></zux-icon>
              ${
                address
                  ? html`
                      <button type="button" class="name" @click=${() => openFile(address, name)}>
                        <bdi>${name}</bdi>
                      </button>
                    `
                  : html`
                      <bdi class="name">${name}</bdi>
                    `
              }
              ${
                this.isFixed || this.disabled
                  ? nothing
                  : html`
                      <button
                        type="button"
                        aria-label=${translateKey('REMOVEFILE', { name })}
                        @click=${() => this.leaveOut(document)}
                      >
                        <zux-icon name="close" size="small"></zux-icon>
                      </button>
                    `
              }
            </li>
          `;
        })}
      </ul>
    `;
  }

  private readonly choose = async (): Promise<void> => {
    // Where the system knows no type for photos of iPhones, its dialog finds them by their names.
    const extensions = (this.extensions ?? []).flatMap((one) => (one === 'image/*' ? [one, 'heic', 'heif'] : one));
    const accept = extensions.map((extension) => (extension.includes('/') ? extension : `.${extension}`)).join();
    await this.askInDialog(async () => this.take(await chooseFiles(accept, { multiple: this.multiple })));
  };

  private onDragOver(event: DragEvent): void {
    // A browser allows a drop only where dragover is cancelled; without this, onDrop would not be
    // called.
    event.preventDefault();
    this.isOver = true;
  }

  private onDrop(event: DragEvent): void {
    // Keeps the browser from opening the dropped file in place of the page.
    event.preventDefault();
    this.isOver = false;
    if (!this.disabled) void this.take([...(event.dataTransfer?.files ?? [])]);
  }

  /** Takes all allowed files, and names the refused ones in a message. */
  private async take(given: File[]): Promise<void> {
    const files = given.map(withType);
    const limit = bytesOf(this.maxFileSize);
    const fitting = files.filter((file) => this.isAccepted(file));
    // Size is checked before the places are counted, so a file that is too large takes no place
    // from a later one. Math.max matters because slice with a negative end would still return
    // files.
    const taken = fitting.filter(({ size }) => size <= limit).slice(0, Math.max(this.room, 0));
    const refuse = (key: string, params?: TextParams): string => translateKey(key, params);
    // One message covers the whole batch, and the first reason that applies wins: kind, then size,
    // then number. When the last test is reached, all files fit in kind and size, so a difference
    // can only come from missing places.
    this.refusal =
      fitting.length < files.length
        ? refuse('FILEKINDREFUSED')
        : fitting.some(({ size }) => size > limit)
          ? refuse('FILETOOLARGE', { size: this.maxFileSize })
          : taken.length < files.length
            ? refuse('TOOMANYFILES', { count: this.multiple ? (this.maxFiles ?? 1) : 1 })
            : '';
    // If nothing was taken, the value is not set again and only the message changes. With
    // multiple, the new files follow the present ones in a new array.
    if (taken.length) await this.setValue(this.multiple ? [...this.documents, ...taken] : taken[0]);
  }

  private isAccepted(file: File): boolean {
    const { extensions } = this;
    // No list, or an empty one, accepts every file.
    if (!extensions?.length) return true;
    const ending = getFileExtension({ name: file.name }).toLowerCase();
    return extensions.some((one) =>
      one.includes('/') ? file.type.startsWith(one.replace('*', '')) : one.toLowerCase() === ending,
    );
  }

  private leaveOut(document: Document): Promise<void> {
    // The message goes, since a removal may have made room for what was refused.
    this.refusal = '';
    const left = this.documents.filter((other) => other !== document);
    // An emptied list becomes null, not [], so no files has one form with and without multiple.
    return this.setValue(this.multiple && left.length ? left : null);
  }
}
