/** Decides which page of a form is shown, and moves between pages. On phones the pages slide, on the desktop they are replaced. */
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import { readSession } from '@helpers/host-bridge';
import { RECAP, pageAtPosition, positionOfPage } from '../rules/page-numbers';
import type { PageState } from '../rules/form-state';
import type { SlideTransition } from './form-options';
import type { ZuxFormDynamic } from './zux-form-dynamic';

/** Milliseconds for sliding to another page. */
const SLIDE = 200;
/** Milliseconds after a move until the form leads to an invalid field of the new page. */
const AFTER_MOVE = 500;
/** Milliseconds after which a move counts as finished: a page that is already in place never reports that it has arrived. */
const LONGEST_MOVE = 1000;

type MissionSession = { selectedMission?: object | null; selectedMissionPage?: number | null };

export class FormPages {
  /** The index of the shown page, or `RECAP`. */
  shown = 0;
  /** What the user has tapped to start the latest move. */
  transition?: SlideTransition;
  isMoving = false;
  /**
   * The indexes of pages that have been opened. They stay in the document, because their fields may hold uploads and
   * half-typed texts.
   */
  readonly opened = new Set<number>();
  /** Counts the moves. A further tap may start one before the last has ended: then only the latest opens its page. */
  private latestMove = 0;
  private arrive?: () => void;
  private followUp?: ReturnType<typeof setTimeout>;

  constructor(private readonly form: ZuxFormDynamic) {}

  get activeIndex(): number {
    return Math.max(0, positionOfPage(this.shown, this.states, this.form.hasRecap));
  }

  private get states(): readonly PageState[] {
    return this.form.slidesState;
  }

  private get slider(): ZuxIonSlides | null {
    // The slider's code loads when a form gets its second page. Until then the element exists, but cannot be used.
    return this.form.hasSlider ? this.form.renderRoot.querySelector<ZuxIonSlides>('zux-ion-slides:defined') : null;
  }

  /**
   * Opens the first page: the one that was asked for, the one that was open last, or the first with something to do.
   * Otherwise this is the recap, or the first visible page.
   */
  start(): void {
    const asked = this.form.formExtraOptions?.slideIndex ?? -1;
    const wanted = [asked >= 0 ? asked : undefined, this.savedPage(), this.firstOpenPage()].find(
      (number) => number !== undefined && this.canOpen(number),
    );
    this.shown = wanted ?? pageAtPosition(0, this.states, this.form.hasRecap) ?? 0;
    this.opened.add(this.shown);
  }

  /** If the answers have hidden the shown page, the page before it is shown instead. */
  stayOnPage(): void {
    const isThere = (number: number): boolean => positionOfPage(number, this.states, this.form.hasRecap) >= 0;
    if (isThere(this.shown)) return;
    const before = [...this.states.keys()].filter(isThere);
    this.shown = before.findLast((number) => number < this.shown) ?? before[0] ?? this.shown;
    this.opened.add(this.shown);
  }

  /** The page that was open when the user left the same mission in this session. */
  savedPage(): number | undefined {
    const { selectedMission, selectedMissionPage } = readSession<MissionSession>() ?? {};
    const isKept = this.form.keepsPage && selectedMission && this.states.length > 1;
    return isKept && typeof selectedMissionPage === 'number' && selectedMissionPage >= 0 ? selectedMissionPage - 1 : undefined;
  }

  /** In a mission that is being filled in: the first page, or once it is begun the first page with a missing answer. */
  private firstOpenPage(): number | undefined {
    const { keepsPage, hasRecap, forceReadonly, isLivePreview } = this.form;
    if (!keepsPage || !hasRecap || forceReadonly || isLivePreview) return undefined;
    // Answers without the time that they took were copied from the last time.
    const isBegun = '_duration' in this.form.currentData && this.states.some(({ hidden, hasValue }) => !hidden && hasValue);
    const found = this.states.findIndex(
      ({ hidden, locked, validityPercentage }) => !hidden && !locked && (!isBegun || validityPercentage < 100),
    );
    return found < 0 ? undefined : found;
  }

  canOpen(number: number): boolean {
    if (number === RECAP) return this.form.hasRecap;
    const page = this.states[number];
    return Boolean(page && !page.hidden && (this.form.isLivePreview || !page.locked));
  }

  async open(number: number, animate = false): Promise<void> {
    if (this.canOpen(number)) await this.moveTo(number, animate);
  }

  async openPosition(position: number): Promise<void> {
    const number = pageAtPosition(position, this.states, this.form.hasRecap);
    if (number !== undefined) await this.moveTo(number, true);
  }

  /** Whether the first or last page is shown. Undefined in forms without a slider. */
  isAt(side: 'start' | 'end'): boolean | undefined {
    if (!this.slider) return undefined;
    const beyond = this.activeIndex + (side === 'start' ? -1 : 1);
    return beyond < 0 || pageAtPosition(beyond, this.states, this.form.hasRecap) === undefined;
  }

  async step(by: 1 | -1): Promise<void> {
    await this.openPosition(this.activeIndex + by);
  }

  private async moveTo(number: number, animate: boolean): Promise<void> {
    if (number === this.shown && !this.isMoving) return;
    const move = ++this.latestMove;
    const isLatest = (): boolean => move === this.latestMove;
    this.isMoving = true;
    try {
      await this.form.drawPage(number);
      const { slider } = this;
      if (slider && isLatest()) await this.slideTo(slider, number, animate);
      if (isLatest()) await this.finishMove(number);
    } finally {
      if (isLatest()) this.isMoving = false;
    }
    // A slider that was locked, or did not know the new page yet, may not have moved: then put it into the right place.
    await this.holdPosition();
  }

  private async slideTo(slider: ZuxIonSlides, number: number, animate: boolean): Promise<void> {
    const arrived = new Promise<void>((resolve) => {
      this.arrive = resolve;
      setTimeout(resolve, LONGEST_MOVE);
    });
    await slider.lockSwipes(false);
    await slider.slideTo(positionOfPage(number, this.states, this.form.hasRecap), animate ? SLIDE : 0);
    await arrived;
  }

  /** The slider has stopped, either after a move of the form or after a swipe. */
  async onTransitionEnd(): Promise<void> {
    this.arrive?.();
    if (this.isMoving || !this.slider) return;
    const number = pageAtPosition(await this.slider.getActiveIndex(), this.states, this.form.hasRecap);
    if (number === undefined) return;
    await this.finishMove(number);
    await this.form.drawPage(number);
  }

  private async finishMove(number: number): Promise<void> {
    if (number === this.shown) return this.lockSwipes();
    const hadFocus = this.form.blurInput();
    this.shown = number;
    // The footer may have been hidden while the user scrolled on the page before.
    this.form.scrolling.isTabbarHidden = false;
    this.opened.add(number);
    this.form.requestUpdate();
    await this.form.updateComplete;
    // If the focus was in the former page, it moves to the new one, so that keyboard users go on there and screen readers
    // say its title.
    if (hadFocus) this.form.renderRoot.querySelector<HTMLElement>('.page.shown form')?.focus({ preventScroll: true });
    await this.lockSwipes();
    this.keepPage();
    const isSummaryPage = number === RECAP;
    const { activeIndex: index, transition } = this;
    this.transition = undefined;
    this.form.emit('slideChanged', { index, isValid: this.states[number]?.hasValue, transition, isSummaryPage });
    clearTimeout(this.followUp);
    this.followUp = setTimeout(() => this.form.onPageStands(), AFTER_MOVE);
  }

  private keepPage(): void {
    const session = readSession<MissionSession>();
    if (session && this.form.keepsPage) session.selectedMissionPage = this.shown + 1;
  }

  /** Only pages that are tabs can be swiped. Other forms are left and entered through their buttons and steps. */
  get isSwiped(): boolean {
    return Boolean(this.form.showTabs) && !this.form.lockSwipes;
  }

  async lockSwipes(): Promise<void> {
    if (this.isSwiped) this.drawBeside();
    await this.slider?.lockSwipes(!this.isSwiped);
  }

  /** A finger pulls in the next page before that is opened, so it is drawn already. */
  private drawBeside(): void {
    for (const side of [-1, 1]) {
      const number = pageAtPosition(this.activeIndex + side, this.states, this.form.hasRecap);
      if (number !== undefined) this.opened.add(number);
    }
    this.form.requestUpdate();
  }

  /** Keeps the shown page in place when pages before it are hidden or shown. */
  async holdPosition(): Promise<void> {
    const { slider } = this;
    if (!slider || this.isMoving) return;
    await slider.update();
    // Another move may have begun meanwhile.
    if ((await slider.getActiveIndex()) === this.activeIndex || this.isMoving) return;
    await slider.lockSwipes(false);
    await slider.slideTo(this.activeIndex, 0);
    await this.lockSwipes();
  }

  stop(): void {
    clearTimeout(this.followUp);
  }
}
