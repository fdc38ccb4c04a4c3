/** Draws the steps, the progress bar or the tabs above a form, with which the user opens its pages. */
import { html, nothing } from 'lit';
import { loadElement } from '@design-system/element-registry';
import { translateKey } from '@helpers/texts';
import { animationsDisabled } from '@helpers/timelines';
import '@design-system/widgets/overlays/zux-progress-bar';
import { inputElement } from '../engine/input-element';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { RECAP } from '../rules/page-numbers';
import { stepsOf } from './form-steps';
import './zux-form-progress-indicator';

/**
 * Follows whatever updateSteps returns, so a field added to the steps in form-steps.ts reaches all
 * the renderers here without a second declaration.
 */
type Steps = ReturnType<typeof updateSteps>;

/**
 * Works the steps out anew at each call and keeps nothing. One entry in failedSubmission is enough
 * to turn pages with missing answers from "not complete yet" (null) into wrong (false).
 */
export const updateSteps = (form: ZuxFormDynamic) => stepsOf(form.slides, form.slidesState, form.failedSubmission.length > 0);

/** A form with a single page needs no steps. */
const isHeaderVisible = (form: ZuxFormDynamic, steps: Steps): boolean =>
  steps.length > 1 && !form.isStacked && !form.formExtraOptions?.hideProgressIndicator;

export function renderHeader(form: ZuxFormDynamic) {
  const steps = updateSteps(form);
  if (!isHeaderVisible(form, steps)) return nothing;
  const tabs = form.showTabs || form.showVerticalTabs;
  // Tabs win over the simple progress bar, in the same order as in renderProgressContainer, so
  // that the class fits what is drawn inside. With both switched on and animations allowed the
  // result is "progress-container tabs animated".
  const classes = { tabs, 'progress-bar': !tabs && form.isSimpleProgressBar, animated: !animationsDisabled() };
  const names = Object.entries(classes).flatMap(([name, isOn]) => (isOn ? [name] : []));
  return html`
    <div class=${['progress-container', ...names].join(' ')}>${renderProgressContainer(form, steps)}</div>
  `;
}

/**
 * The order of the tests decides what is drawn: tabs come first and stay even on the recap, then
 * the recap's summary, then the simple bar, and the indicator is what remains.
 */
export function renderProgressContainer(form: ZuxFormDynamic, steps: Steps) {
  const { activeIndex, animated, pages } = form;
  if (form.showTabs || form.showVerticalTabs) return renderTabs(form, steps);
  if (pages.shown === RECAP) {
    return html`
      <div class="summary">
        <h2>${translateKey('SUMMARY')}</h2>
        <zux-progress-bar
          .progressValue=${form.getProgress().value}
          progressBarCustomColor="app-color"
          .percentProgressColorScheme=${false}
          .animated=${animated}
        ></zux-progress-bar>
      </div>
    `;
  }
  // The bar counts from 1 and activeIndex from 0, so index 0 of four steps is shown as step 1 of
  // 4.
  if (form.isSimpleProgressBar) {
    return html`
      <zux-progress-bar
        .currentStep=${activeIndex + 1}
        .maxStep=${steps.length}
        progressUnit="step"
        progressValueFontSize="font-size-14"
        progressBarCustomColor="app-color"
        .percentProgressColorScheme=${false}
        .animated=${animated}
      ></zux-progress-bar>
    `;
  }
  return getProgressIndicator(form, steps);
}

function getProgressIndicator(form: ZuxFormDynamic, steps: Steps) {
  // The event carries a position in the steps, not a page number. Hidden pages have no step: if
  // page 1 of the pages 0 to 2 is hidden, position 1 opens page 2.
  const select = ({ detail }: CustomEvent<number>): void => openStep(form, steps[detail]?.page, 'progress-indicator');
  return html`
    <zux-form-progress-indicator
      class=${form.showWizard ? 'more-stable success' : 'more-stable app-color'}
      .steps=${steps}
      .currentStep=${steps.findIndex(({ page }) => page === form.pages.shown)}
      .lockIndex=${steps.map(({ locked }) => locked)}
      displayMode=${form.showWizard ? 'number' : 'icon'}
      size=${form.showWizard ? 'small' : 'medium'}
      .forceMobile=${form.forceMobile}
      @stepSelected=${select}
    ></zux-form-progress-indicator>
  `;
}

export function openStep(
  form: ZuxFormDynamic,
  page: number | undefined,
  from: 'progress-indicator' | 'recap',
  animate = true,
): void {
  // Compares with undefined because 0 is a valid page. A position without a step ends here and
  // leaves the transition as it was.
  if (page === undefined) return;
  // Set before the move starts, so that goToSlide already finds the new value.
  form.pages.transition = from;
  void form.goToSlide(page, animate);
}

/** The code of tabs only loads for forms that have them. */
function renderTabs(form: ZuxFormDynamic, steps: Steps) {
  void loadElement('zux-tabs');
  // Looks the position up in the steps as they are at the time of the event, since pages may have
  // been hidden or shown after this listener was made. Vertical tabs change the page without an
  // animation.
  const listen = (tabs: HTMLElement): void =>
    tabs.addEventListener('tabSelected', (event) => {
      const { nextIndex } = (event as CustomEvent<{ nextIndex: number }>).detail;
      openStep(form, updateSteps(form)[nextIndex]?.page, 'progress-indicator', !form.showVerticalTabs);
    });
  // When no step belongs to the shown page, findIndex gives -1 and Math.max turns it into 0, the
  // first tab.
  const properties = {
    tabs: steps.map(({ title }) => ({ title })),
    initialIndex: Math.max(
      0,
      steps.findIndex(({ page }) => page === form.pages.shown),
    ),
    vertical: form.showVerticalTabs,
  };
  return inputElement('zux-tabs', properties, {}, listen);
}
