/** Draws a form: its header, its pages and its buttons. */
import { html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-ion-scroll';
import { FormFieldType } from '@helpers/field-types';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { RECAP } from '../rules/page-numbers';
import type { FormPage } from './form-options';
import { renderField } from './render-field';
import type { ZuxFormDynamic } from './zux-form-dynamic';

/** Options of the slider. It ignores keys and mouse drags, which belong to the fields. */
const SLIDER = { keyboard: { enabled: false }, simulateTouch: false, noSwipingClass: 'swiper-no-swiping' };

/**
 * `chrome` and `extras` are optional. Without them their calls give undefined, which lit draws as
 * nothing, so the form still has its body and the `footer` slot. With or without a slider, the
 * pages go through `renderPage`.
 */
export function renderForm(form: ZuxFormDynamic) {
  const { chrome, extras } = form;
  return html`
    ${chrome?.renderHeader(form)}
    <div class="body">${extras?.renderPanel(form)} ${form.hasSlider ? renderSlider(form) : renderPages(form)}</div>
    <div class=${`footer ${form.scrolling.isTabbarHidden ? 'away' : ''}`}>
      ${extras?.renderToolbar(form)} ${chrome?.renderFooter(form)}
      <slot name="footer"></slot>
    </div>
  `;
}

/** Loads the code of the slider, which small forms do not need. */
export async function loadSlider(): Promise<boolean> {
  const kit = import('@design-system/widgets/slides/slides-kit');
  // `kit` resolves to a module object, which is truthy, so the result depends on what the two
  // `loadElement` calls give. If the import of the kit fails, the promise rejects instead of
  // giving false.
  return (await Promise.all([loadElement('zux-ion-slides'), loadElement('zux-ion-slide'), kit])).every(Boolean);
}

/** The indexes of the visible pages, beginning with the recap. */
const shownPages = (form: ZuxFormDynamic): number[] => [
  ...(form.hasRecap ? [RECAP] : []),
  ...form.slidesState.flatMap(({ hidden }, number) => (hidden ? [] : [number])),
];

/**
 * `initialSlide` is a position among the visible pages, not a page number: with a recap and page 1
 * hidden, page 2 stands at position 2, and at position 3 once page 1 is visible. `repeat` has the
 * page number as its key, so the other slides keep their elements when a page appears between
 * them.
 */
const renderSlider = (form: ZuxFormDynamic) => html`
  <zux-ion-slides
    .options=${SLIDER}
    .initialSlide=${form.activeIndex}
    @ionSlideDrag=${markMove}
    @ionSlideTransitionStart=${markMove}
    @ionSlideTransitionEnd=${form.onIonSlideTransitionEnd}
  >
    ${repeat(
      shownPages(form),
      (number) => number,
      (number) => html`
        <zux-ion-slide>${renderPage(form, number)}</zux-ion-slide>
      `,
    )}
  </zux-ion-slides>
`;

/** While the pages move, both are visible. */
const markMove = ({ currentTarget }: Event): void => (currentTarget as Element).classList.add('moving');

const renderPages = (form: ZuxFormDynamic) =>
  repeat(
    shownPages(form),
    (number) => number,
    (number) => renderPage(form, number),
  );

function renderPage(form: ZuxFormDynamic, number: number) {
  const isShown = form.isStacked || number === form.pages.shown;
  // A page that was not opened yet is not drawn. Once its number is in `opened` it stays in the
  // document while another page is shown, so its elements survive. In the slider the empty slide
  // remains, which keeps the positions right.
  if (!isShown && !form.pages.opened.has(number)) return nothing;
  const page = form.slides?.[number];
  const content = number === RECAP ? form.chrome?.renderRecap(form) : page && renderContent(form, page, number, isShown);
  // `inert` keeps focus and clicks out of a page that is not shown. With a slider such a page is
  // not `hidden`, because two pages are visible while it moves.
  return html`
    <div class=${isShown ? 'page shown' : 'page'} ?inert=${!isShown} ?hidden=${!isShown && !form.hasSlider}>${content}</div>
  `;
}

function renderContent(form: ZuxFormDynamic, page: FormPage, number: number, isShown: boolean) {
  const drawn = form.drawing.fieldsOf(number);
  const fields = drawn.filter(({ field }) => !field.fold);
  // Undefined when no field outside the folds is visible. The page then has no title, and may show
  // the blank note instead.
  const last = fields.findLast(({ field }) => form.answers.stateOf(field)?.visible);
  const numbers = shownPages(form);
  // A browser fills only the first of several slots with the same name. So the page that is shown
  // holds both slots, while in a stacked form, where all pages count as shown, `start` belongs to
  // the first visible page and `end` to the last.
  const isFirst = !form.isStacked || number === numbers[0];
  const isLast = !form.isStacked || number === numbers.at(-1);
  // The page of a readonly record without any values. Missions (which have a suffix) show for each question that it was not answered.
  const isBlank = !last && form.forceReadonly && !form.isPdf && !form.suffix;
  const isOneQuestion = page.items.length === 1 && page.items[0]?.title === page.title;
  // A page whose single question has the same title as the page would show that title twice, so
  // the heading is left out.
  const title = last && !isOneQuestion && hasTitle(form, numbers.length) && page.title;
  const inner = html`
    ${isShown && isFirst ? [slot('start'), form.extras?.renderDetail(form)] : nothing}
    <div class="content inputs-container">
      <div class="fields">
        ${
          title
            ? html`
                <h2>${translateStoredText(title)}</h2>
              `
            : nothing
        }
        ${repeat(
          fields,
          ({ key }) => key,
          (drawn, index) => renderField(form, page, drawn.field, index, drawn === last),
        )}
        ${
          isBlank
            ? html`
                <p class="blank">${translateKey('NOTHINGENTERED')}</p>
              `
            : nothing
        }
      </div>
      ${form.extras?.renderFolds(form, page, drawn)}
    </div>
    ${isShown && isLast ? slot('end') : nothing}
    <div class="scroll-spacer"></div>
  `;
  // Enter in a field can submit a form, which would load the page anew, so the event is prevented.
  // An empty title gives `nothing`, which removes the label instead of leaving it blank.
  return html`
    <form novalidate tabindex="-1" aria-label=${translateStoredText(page.title ?? '') || nothing} @submit=${prevent}>
      ${form.hasNaturalHeight ? inner : renderScroll(form, page, inner)}
    </form>
  `;
}

const slot = (name: string) =>
  name === 'start'
    ? html`
        <slot name="start"></slot>
      `
    : html`
        <slot name="end"></slot>
      `;

const renderScroll = (form: ZuxFormDynamic, { items }: FormPage, inner: unknown) => html`
  <zux-ion-scroll
    class=${items.length === 1 && items[0]?.type === FormFieldType.grid ? 'flex flex-grid' : nothing}
    scrollEvents
    ?showScrollbar=${form.isWeb}
    @hideTabbar=${form.onHideTabbar}
  >
    ${inner}
  </zux-ion-scroll>
`;

/** Whether the title of a page is shown above its fields. That is only needed when neither steps nor tabs show it. */
const hasTitle = (form: ZuxFormDynamic, pages: number): boolean =>
  !form.hidePageTitle && pages > 1 && !form.isInline && !form.isInlineRow && (form.isStacked || !form.namesPages);

const prevent = (event: Event): void => event.preventDefault();
