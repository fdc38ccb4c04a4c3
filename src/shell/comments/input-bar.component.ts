/*
 * Puts the `zux-input-bar` element into Angular pages and adds two grids, one of GIFs and one of
 * stickers, to its bottom dialog. Settings flow down: `config` merges `inputBarConfig` with
 * defaults, and the template binds the result to the element. The public methods reach the element
 * through `composer`, so those that use it work only once the view has been created. The element's
 * focus, blur and loading events are dispatched again from the host, while `bottomDialogToggled`
 * sets `showGrid`, which decides whether the grids exist.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, ElementRef, computed, inject, input, output, signal, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type {
  CaptureIconSettings,
  InputBarAdvancedOptions,
  MediaInputDetail,
  SecondaryActionSettings,
} from '@design-system/chat/composer/composer-settings';
import { DEFAULT_INPUTS } from '@design-system/chat/composer/composer-settings';
import '@design-system/chat/composer/zux-input-bar';
import type { ZuxInputBarComponent } from '@design-system/chat/composer/zux-input-bar';
import type { QuotedMessage } from '@design-system/chat/zux-chat-message-preview';
import { ChatMessageType } from '@helpers/chat-media';
import { getImageSize } from '@helpers/image-size';
import type { Raising } from '@design-system/foundation/zux-element';
import type { Mention } from '@models/mention';
import { AppGridComponent } from '../lists/app-grid.component';
import type { GridSettings } from '../lists/grid-inputs';

/** Options of the composer. Those that are not set have its default values. */
export interface InputBarConfig {
  cssClass?: string;
  placeholder?: string;
  actionText?: string;
  value?: string | null;
  captureIconSettings?: CaptureIconSettings;
  /** These replace all default actions. */
  secondaryActionSettings?: SecondaryActionSettings;
  advancedOptions?: InputBarAdvancedOptions;
  /** A CSS class for the lists of GIFs. */
  extraClass?: string;
}

interface Gif extends EntityBase {
  embed_url?: string;
}

/** The composer with GIFs and stickers, for chats, comments, posts and questions. */
@Component({
  selector: 'app-input-bar',
  imports: [AppGridComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-input-bar
      #bar
      [className]="config().cssClass ?? ''"
      [placeholder]="config().placeholder"
      [actionText]="config().actionText"
      [value]="config().value"
      [captureIconSettings]="config().captureIconSettings"
      [secondaryActionSettings]="config().secondaryActionSettings"
      [advancedOptions]="config().advancedOptions"
      (inputFocused)="passOn($event)"
      (inputBlurred)="passOn($event)"
      (mediaLoading)="passOn($event)"
      (bottomDialogToggled)="showGrid.set($event.detail)"
      (dismissReplyClicked)="dismissReply()"
    >
      @if (showGrid()) {
        @for (tab of bottomGridConfigs(); track tab.slotName) {
          <div [slot]="tab.slotName">
            <app-grid [settings]="tab.config" (selected)="onItemSelected($event)" />
          </div>
        }
      }
    </zux-input-bar>
  `,
  styles: ':host { display: block; flex: none }',
})
export class AppInputBarComponent {
  readonly inputBarConfig = input<InputBarConfig | null>();
  /** Listening is optional. */
  readonly replyChatMessageDismissed = output<void>();

  /**
   * Follows the element's `bottomDialogToggled` event and is not set anywhere else. The grids are
   * therefore created when the dialog opens and destroyed when it closes.
   */
  protected readonly showGrid = signal(false);
  private readonly bar = viewChild.required<ElementRef<ZuxInputBarComponent>>('bar');
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * The message last given to `updateReplyToChatMessage`, or undefined after the reply is
   * dismissed. It is a plain field, so `computed` values do not notice when it changes.
   */
  replyChatMessage?: QuotedMessage | null;
  /** The GIF that is on its way: a second press would send it twice. */
  private chosen?: string;

  /**
   * Each `slotName` is the slot of a grid and also the value of its tab in `config`, so the two
   * cannot drift apart. The stickers reuse the settings of the GIFs and differ only in one search
   * parameter.
   */
  protected readonly bottomGridConfigs = computed(() => {
    const gifs: GridSettings = {
      collectionName: 'giphy',
      displayType: 'card-cell',
      showSearch: true,
      hideTotal: true,
      gridExtraOptions: { searchBarCssClass: 'full-width' },
      extraClass: this.inputBarConfig()?.extraClass,
      mapTransform: (page: { data: object[] }) => ({ ...page, data: page.data.map((gif) => ({ ...gif, title: undefined })) }),
    };
    return [
      { slotName: 'gifs', config: gifs },
      { slotName: 'stickers', config: { ...gifs, searchExtraParams: { giphyType: 'stickers' } } },
    ];
  });

  /**
   * `??` replaces only null and undefined, so a placeholder of '' stays empty.
   * `extraBottomDialogTab` stands last, so tabs given by a page are overwritten by the two made
   * here, such as the title 'GIFS' with the value 'gifs'.
   */
  protected readonly config = computed(() => {
    const given = this.inputBarConfig() ?? {};
    const extraBottomDialogTab = this.bottomGridConfigs().map(({ slotName }) => ({
      title: slotName.toUpperCase(),
      value: slotName,
    }));
    return {
      ...given,
      placeholder: given.placeholder ?? 'ADDCOMMENT',
      actionText: given.actionText ?? 'ZUVEXASEND',
      captureIconSettings: given.captureIconSettings ?? { icon: 'plus' },
      secondaryActionSettings: given.secondaryActionSettings ?? DEFAULT_INPUTS,
      advancedOptions: { ...given.advancedOptions, extraBottomDialogTab },
    };
  });

  /** The text in the composer that is not sent yet. */
  get text(): string {
    return this.composer.text;
  }

  get isSentWithoutPreview(): boolean {
    return this.composer.isSentWithoutPreview;
  }

  /** Shows above the text the message to which it replies. */
  updateReplyToChatMessage(message?: QuotedMessage | null): Promise<void> {
    this.replyChatMessage = message;
    return this.composer.updateReplyChatMessage(message);
  }

  focusInputField(atEnd = false, now?: boolean): Promise<void> {
    return this.composer.focusInputField(atEnd, now);
  }

  updateValueAndFocus(text: string): Promise<void> {
    return this.composer.updateValueAndFocus(text);
  }

  /** A text that comes back or comes late, with what the user has written since. */
  withSince(text: string): string {
    // Empty parts are dropped so that no stray line break appears: 'Hello' with 'more' in the
    // composer gives two lines, and with an empty composer just 'Hello'. The result is only
    // returned; the composer keeps its text.
    return [text, this.text].filter(Boolean).join('\n');
  }

  onToggleBottomDialog(): Promise<void> {
    return this.composer.onToggleBottomDialog();
  }

  /** Sends the chosen GIF as a photo that is stored already. */
  protected async onItemSelected(item?: Gif | null): Promise<void> {
    const payload = item?.embed_url;
    if (!payload || payload === this.chosen) return;
    // Set before the first `await`, so that a press during the wait already finds it.
    this.chosen = payload;
    try {
      // If the size can't be read, nothing is emitted, and `finally` lets the same GIF be chosen
      // again.
      const options = { requireUpload: false, dimensionData: await getImageSize(payload) };
      this.composer.emit<MediaInputDetail>('mediaInput', { type: ChatMessageType.photo, payload, options });
      // Looked up after the wait, because the user may have closed the dialog meanwhile and
      // toggling would open it again.
      if (this.showGrid()) await this.onToggleBottomDialog();
    } finally {
      this.chosen = undefined;
    }
  }

  protected async dismissReply(): Promise<void> {
    // Done before the output is emitted, so listeners find `replyChatMessage` already cleared.
    await this.updateReplyToChatMessage(undefined);
    this.replyChatMessageDismissed.emit();
  }

  /** Dispatches the composer's events again from this component, where pages listen. */
  protected passOn(event: Event): void {
    // Without this, an event that bubbles would reach the pages twice, once from the element and
    // once from the host. The new event starts at the host, above the element, so it does not come
    // back to this handler.
    event.stopPropagation();
    this.element.dispatchEvent(new CustomEvent(event.type, { bubbles: true, detail: (event as CustomEvent).detail as unknown }));
  }

  private get composer(): ZuxInputBarComponent {
    return this.bar().nativeElement;
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'app-input-bar': Raising<
      HTMLElement,
      { mediaInput: MediaInputDetail; mentionsChanged: { mentions: Mention[] }; sendText: string }
    >;
  }
}
