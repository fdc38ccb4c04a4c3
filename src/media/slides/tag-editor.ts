/** Edits the tags of a photo, with suggestions from tags that others use. */
import { type ReactiveController, type ReactiveControllerHost, html } from 'lit';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { compactList } from '@helpers/objects';
import { plainText } from '@helpers/plain-text';
import { translateStoredText } from '@helpers/text';
import { sendHostRequest } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import '@design-system/widgets/zux-tag';

type Mode = 'lastused' | 'mostused';
type TagAnswer = { data?: (string | { tag?: string })[] } | undefined;

const MODES: Mode[] = ['lastused', 'mostused'];
/** Milliseconds between two requests for suggestions. */
const PAUSE = 2000;

/**
 * The host owns the tags: it passes them to "render" and gets a new list through "change". Only
 * the typed text, the chosen tab and the suggestions are kept here.
 */
export class TagEditor implements ReactiveController {
  private mode: Mode = 'lastused';
  private text = '';
  /**
   * Suggestions per tab. They are only added to, so that a tab shows what it had while a new
   * request runs.
   */
  private readonly known: Record<Mode, string[]> = { lastused: [], mostused: [] };
  private timer?: ReturnType<typeof setTimeout>;
  /** The text has changed since the last request. */
  private isLate = false;

  constructor(
    private readonly host: ReactiveControllerHost,
    private readonly change: (tags: string[]) => void,
  ) {
    host.addController(this);
  }

  hostConnected(): void {
    // A change noted before the editor left the page would otherwise cause a needless request
    // after the next pause.
    this.isLate = false;
  }

  hostDisconnected(): void {
    clearTimeout(this.timer);
    // A timer that is cleared but still set would look like a running pause, and no request would
    // ever follow.
    this.timer = undefined;
  }

  start(): void {
    this.text = '';
    void this.onUpdateTags();
  }

  /** Requests suggestions, at most once in two seconds. If the text changes meanwhile, another request follows. */
  async onUpdateTags(): Promise<void> {
    // Taken before the wait, so that the answer is stored under the tab it was requested for, even
    // if another is open by then.
    const { mode, text } = this;
    if (this.timer) {
      this.isLate = true;
      return;
    }
    this.timer = setTimeout(() => {
      // Must come before the next call, which would otherwise only note the change and return.
      // With a request at 0 seconds and changes at 0.5 and 1.2, one more request follows at 2
      // seconds, with the latest text.
      this.timer = undefined;
      if (this.isLate) void this.onUpdateTags();
      this.isLate = false;
    }, PAUSE);
    const params = { text, lastUpdated: mode === 'lastused' };
    // Without suggestions, people can type the tag.
    const answer = await sendHostRequest<TagAnswer>({ type: 'tags', params }).catch(() => undefined);
    const found = (answer?.data ?? []).map((tag) => (typeof tag === 'string' ? tag : tag.tag));
    // New suggestions come first, and a repeated one keeps its first place: "b, c" found with "a,
    // b" known gives "b, c, a".
    this.known[mode] = [...new Set(compactList([...found, ...this.known[mode]]))];
    this.host.requestUpdate();
  }

  render(tags: readonly string[], done: () => void) {
    // A tag that was typed counts also without the Enter key.
    const finish = (): void => {
      this.add(tags, this.text);
      done();
    };
    // The suggestions also stem from requests for earlier texts, so they are filtered here once
    // more. An empty text matches each of them, and only the tags that the photo already has are
    // left out.
    const wanted = plainText(this.text.trim());
    const offered = this.known[this.mode].filter(
      (tag) => !tags.includes(tag) && plainText(translateStoredText(tag)).includes(wanted),
    );
    return html`
      <div class="tag-editor">
        <input
          type="search"
          enterkeyhint="done"
          placeholder=${translateKey('ENTERATAG')}
          aria-label=${translateKey('ENTERATAG')}
          .value=${this.text}
          @input=${this.onInput}
          @keydown=${(event: KeyboardEvent) => event.key === 'Enter' && this.add(tags, this.text)}
        />
        <div class="tags">
          <h3>${translateKey('TAGCOUNT', { smart_count: tags.length })}</h3>
          ${tags.map(
            (tag) => html`
              <zux-tag
                color="dark"
                closable
                @closed=${(event: Event) => {
                  event.stopPropagation();
                  this.change(tags.filter((other) => other !== tag));
                }}
              >
                ${translateStoredText(tag)}
              </zux-tag>
            `,
          )}
        </div>
        <div class="modes" role="tablist">
          ${MODES.map(
            (mode) => html`
              <button role="tab" aria-selected=${mode === this.mode} @click=${() => this.show(mode)}>
                ${translateKey(mode.toUpperCase())}
              </button>
            `,
          )}
        </div>
        <div class="tags offered">
          ${offered.map(
            (tag) => html`
              <button class="offer" @click=${() => this.add(tags, tag)}>
                <zux-tag color="app-color">
                  ${translateStoredText(tag)}
                  <zux-icon slot="end" name="circle-plus" size="small"></zux-icon>
                </zux-tag>
              </button>
            `,
          )}
        </div>
        <zux-button color="app-color" @click=${finish}>${translateKey('ZUVEXADONE')}</zux-button>
      </div>
    `;
  }

  /**
   * Draws at once with the suggestions that are known, and again when the answer is there.
   */
  private readonly onInput = (event: InputEvent): void => {
    this.text = (event.target as HTMLInputElement).value;
    this.host.requestUpdate();
    void this.onUpdateTags();
  };

  private show(mode: Mode): void {
    this.mode = mode;
    this.host.requestUpdate();
    void this.onUpdateTags();
  }

  /**
   * Empties the field even when nothing is added. With the tag "old", " mine " gives "old, mine",
   * while "old" or mere spaces change nothing. The host gets a new list, and the one it passed
   * stays as it is.
   */
  private add(tags: readonly string[], added: string): void {
    const tag = added.trim();
    this.text = '';
    this.host.requestUpdate();
    if (tag && !tags.includes(tag)) this.change([...tags, tag]);
  }
}
