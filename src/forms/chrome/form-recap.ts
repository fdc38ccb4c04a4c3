/** The recap of a form, shown before its first page: an overview of all pages, and the score of the answers. */
import { html, nothing } from 'lit';
import { hasElement, loadElement } from '@design-system/element-registry';
import '@design-system/foundation/components/zux-ion-scroll';
import { isNativeShell } from '@helpers/device';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { FormPage } from '../engine/form-options';
import { inputElement } from '../engine/input-element';
import type { ZuxFormDynamic } from '../engine/zux-form-dynamic';
import { type SharedPages, isShared } from '../rules/shared-pages';
import { openStep, updateSteps } from './form-header';
import './zux-form-recap-step';

/** Pages that are further away than this are opened without an animation. */
const ANIMATED_UP_TO = 2;

/**
 * Hidden pages leave gaps, so two numbers are in use: step.page finds the page and opens it, while
 * the index only numbers the cards and decides about the animation. If page 1 is hidden, page 2 is
 * the card with number 2. Cards 1 and 2 (index 0 and 1) open with an animation, later ones
 * without.
 */
export function renderRecap(form: ZuxFormDynamic) {
  return html`
    <zux-ion-scroll class=${`recap-page ${isNativeShell() ? '' : 'swiper-no-swiping'}`} ?showScrollbar=${form.isWeb}>
      <div class="recap">
        ${updateSteps(form).map((step, index) => {
          const page = form.slides?.[step.page];
          const open = (): void => openStep(form, step.page, 'recap', index < ANIMATED_UP_TO);
          return html`
            <zux-form-recap-step
              role="button"
              tabindex="0"
              aria-disabled=${step.locked}
              .stepNumber=${index + 1}
              .mainTitle=${page?.title}
              .subTitle=${page?.description}
              .locked=${step.locked}
              .step=${step}
              .users=${usersOf(form.sharedWith, page)}
              @click=${open}
              @keydown=${(event: KeyboardEvent) => onKey(event, open)}
            ></zux-form-recap-step>
          `;
        })}
        ${renderScore(form)}
      </div>
      <div class="scroll-spacer bottom-bar"></div>
    </zux-ion-scroll>
  `;
}

/**
 * The cards are not native buttons, so the browser makes no click out of Enter or the space bar;
 * this does it for them.
 */
function onKey(event: KeyboardEvent, open: () => void): void {
  if (event.key !== 'Enter' && event.key !== ' ') return;
  // Otherwise the space bar would also scroll the recap.
  event.preventDefault();
  open();
}

/** The users with whom a page is shared. */
const usersOf = (shared: readonly SharedPages[] = [], page: FormPage = { items: [] }): AvatarUser[] =>
  shared.filter((share) => isShared(page, share)).map(([user]) => user as AvatarUser);

const SCORE = 'zux-mission-score';

/**
 * Missing and empty charts both draw nothing.
 */
function renderScore({ charts }: ZuxFormDynamic) {
  if (!charts?.length) return nothing;
  // The element's code is only requested once hasElement has confirmed that it exists. Drawing
  // does not wait for either answer.
  void hasElement(SCORE).then((isThere) => isThere && loadElement(SCORE));
  // Nothing here listens to the score, hence the empty function.
  return inputElement(SCORE, { charts }, { class: 'light' }, () => undefined);
}
