/**
 * Decides which buttons are shown below a form: that depends on the current page, the kind of form, and whether answers are
 * missing or invalid.
 */
import { isQuestion } from '@helpers/conditions/quiz-answers';
import { isNativeShell } from '@helpers/device';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import type { PageState } from '../rules/form-state';
import { RECAP } from '../rules/page-numbers';
import { getLessonPageValidity, maySend, openPreview, runOnce, saveForm } from './form-actions';
import { getWorkflowButtons } from './workflow-footer';
import type { FormFooterButton } from './zux-form-footer';

const isOpen = ({ hidden, locked }: PageState): boolean => !hidden && !locked;

/** The next page that can be opened, or the given page when there is none. */
export function nextAvailablePage(page: number, pages: readonly PageState[]): number {
  const next = pages.findIndex((state, number) => number > page && isOpen(state));
  return next < 0 ? page : next;
}

export const lastOpenPage = (pages: readonly PageState[]): number => Math.max(0, pages.findLastIndex(isOpen));

const countShown = (pages: readonly PageState[]): number => pages.filter(({ hidden }) => !hidden).length;

export function getFooterButtons(form: ZuxFormDynamic): FormFooterButton[] {
  const page = form.pages.shown;
  if (page === RECAP) return getRecapButton(form);
  const isLast = page === lastOpenPage(form.slidesState) && !form.isLessonPreview;
  return isLast ? getLastButtons(form) : getNextButtons(form, page);
}

/** A button of the footer. On it a swipe must not turn the page; in the native shell the class for this is not needed. */
function button(text: string, handler: FormFooterButton['handler'], more: Partial<FormFooterButton> = {}): FormFooterButton {
  return { text: translateKey(text), handler, cssClass: isNativeShell() ? '' : 'swiper-no-swiping', ...more };
}

const goBack = (form: ZuxFormDynamic): FormFooterButton =>
  button('GOBACK', () => runOnce(form, () => form.onSlidePrevious()), { actionType: 'goback', size: sizeOf(form) });

const preview = (form: ZuxFormDynamic): FormFooterButton =>
  button('PREVIEW', () => openPreview(form), { actionType: 'preview', color: 'light', size: sizeOf(form) });

const sizeOf = (form: ZuxFormDynamic): string => (form.isWeb && !form.isLivePreview ? 'medium' : 'large');

/** The buttons on all pages before the last one. */
export function getNextButtons(form: ZuxFormDynamic, page: number): FormFooterButton[] {
  const { slidesState: pages, slides = [], formExtraOptions: options = {} } = form;
  const isFirst = page === nextAvailablePage(-1, pages);
  const isEnd = page === slides.length - 1;
  const submit = options.combinedForms ? slides[page]?.submitFn : undefined;
  const next = (text: string, goOn: () => unknown, isDisabled = false): FormFooterButton => {
    const handler = () => runOnce(form, submit ? () => submit(form.currentData, form.pages, form) : goOn);
    return button(text, handler, { actionType: 'next', color: 'app-color', size: sizeOf(form), disabled: isDisabled });
  };

  if (form.isLesson || options.showBack) {
    const isReading = form.isLesson && Boolean(form.lessonType) && !form.isQuizLesson;
    const hasBack = !isFirst && (options.showBack || (isReading && (!isEnd || form.isLessonPreview)));
    const hasQuestion = slides[page]?.items.some(isQuestion);
    const isChecked = hasQuestion && form.isQuizLesson && form.showAnswers && !form.isTimedLesson;
    const goOn = () => (form.isLessonPreview && isEnd ? undefined : form.onSlideNext());
    const isWaiting = !form.isLivePreview && !getLessonPageValidity(form, page);
    return [...(hasBack ? [goBack(form)] : []), next(isChecked ? 'CHECK' : 'ZUVEXANEXT', goOn, isWaiting)];
  }
  if (form.showWizard) {
    const hasBack = !isFirst && !isEnd;
    return [...(hasBack ? [goBack(form)] : []), next('ZUVEXANEXT', () => form.onSlideNext(), !pages[page]?.validity)];
  }
  if (options.hasOwnNext) return [];
  const on = next('ZUVEXANEXT', () => form.goToSlide(nextAvailablePage(page, form.slidesState), true));
  // On the desktop, readers can use the tabs instead, so the button does not stand out.
  return [form.isWeb && form.forceReadonly ? { ...on, color: 'light' } : on];
}

/** The buttons on the last page that can be opened. */
export function getLastButtons(form: ZuxFormDynamic): FormFooterButton[] {
  const { formExtraOptions: options = {}, slidesState: pages, isLesson } = form;
  if (form.formType === 'workflow' && form.currentWorkflowStep) return getWorkflowButtons(form);
  const hasPages = countShown(pages) > 1;
  const save = (text: string, more: Partial<FormFooterButton> = {}): FormFooterButton => ({
    ...button('', () => saveForm(form), { color: maySend(form) ? 'app-color' : 'stable-light', size: sizeOf(form) }),
    text,
    ...more,
  });

  if (form.showWizard) {
    const text = form.saveText ? translateStoredText(translateKey(form.saveText)) : translateKey('ZUVEXASAVE');
    return [...(hasPages ? [goBack(form)] : []), save(text)];
  }
  if (!form.showSave && !options.forceSave) return [];
  const isReading = isLesson && !form.isQuizLesson;
  const main = isLesson
    ? save(translateKey(isReading ? 'FINISH' : 'SUBMIT'), { color: 'app-color', disabled: !maySend(form) })
    : save(translateKey('SUBMIT'));
  if ((isReading || options.showBack) && hasPages) return [goBack(form), main];
  return form.showPreview ? [preview(form), main] : [main];
}

/** The button below the recap: it opens the first page, or sends the form when it is complete. */
export function getRecapButton(form: ZuxFormDynamic): FormFooterButton[] {
  const main = { color: 'app-color', size: 'large' };
  if (form.validity) {
    const submit = button('SUBMIT', () => saveForm(form), main);
    return form.showPreview ? [preview(form), submit] : [submit];
  }
  const start = () => runOnce(form, () => form.goToSlide(nextAvailablePage(-1, form.slidesState), true));
  return [button(form.isWeb ? 'ZUVEXANEXT' : 'START', start, main)];
}
