/** The first page of a lesson: what it is about, how many points it brings, and the result of earlier attempts. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon';
import type { Window } from '@helpers/availability';
import { answersNeeded, questionsOf } from '@helpers/conditions/quiz-answers';
import type { DateInput } from '@helpers/dates';
import { isConfidenceLesson, lessonTypeIcon } from '@helpers/lessons';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import { pictureOf } from '../cards/entries/record-parts';
import '../widgets/zux-img';
import { centredBodyStyles } from './centred-body.styles';
import './zux-lesson-heading';
import './zux-lesson-highscores';

/**
 * Most of what the page shows sits in `description`, which must be present for anything to render.
 * `Window` is the type imported from the availability helper and hides the browser's global type
 * of that name.
 */
interface ShownLesson {
  points?: number;
  attemptsCount?: number;
  plan?: (Window & { title?: string }) | null;
  description?: {
    order?: number;
    title?: string;
    text?: string;
    description?: string;
    lessonType?: string;
    points?: number;
    minValue?: number;
    preventRetry?: boolean;
    duration?: number;
    background?: unknown;
    slides?: Parameters<typeof questionsOf>[0];
  } | null;
}

@customElement('zux-lesson-detail')
export class ZuxLessonDetailComponent extends ZuxElement {
  static override follows = ['texts', 'theme'] as const;
  /**
   * The order counts: at equal specificity a later sheet wins, so the rules here can override the
   * shared centred layout. The `web` class on the host moves the footer button to the end; without
   * it the button fills the width.
   */
  static override styles = [
    baseStyles,
    centredBodyStyles,
    css`
      .picture {
        display: grid;
        place-items: center;
        width: 7rem;
        height: 7rem;
        border-radius: 50%;
        background: color-mix(in srgb, var(--app-color) var(--tint), var(--surface));
        overflow: hidden;
      }
      .picture zux-img {
        width: 100%;
        height: 100%;
      }
      zux-lesson-heading {
        justify-items: center;
      }
      p {
        max-width: 30rem;
        margin: 0;
        color: var(--ink-soft);
        line-height: 1.5;
        overflow-wrap: anywhere;
      }
      dl {
        width: 100%;
        max-width: 30rem;
        margin: var(--spacing-08) 0 0;
      }
      dl div {
        display: flex;
        justify-content: space-between;
        gap: var(--spacing-16);
        padding-block: var(--spacing-12-deprecated);
        border-bottom: var(--border-width-01) solid var(--line);
        text-align: start;
      }
      dt {
        color: var(--ink-soft);
      }
      dd {
        margin: 0;
        font-weight: var(--font-weight-700);
        font-variant-numeric: tabular-nums;
      }
      :host(:not(.web)) footer zux-button {
        flex: 1;
      }
      :host(.web) footer {
        justify-content: flex-end;
        padding-inline: var(--spacing-24);
      }
    `,
  ];

  /**
   * Also handed whole to `zux-lesson-heading`, so a change to its shape affects that element too.
   */
  @property({ attribute: false }) lesson?: ShownLesson | null;
  /** The learner's best attempt. */
  @property({ attribute: false }) lessonData?: object | null;
  /**
   * Passed on unchanged to `zux-lesson-highscores` as its `ranks`, including null or undefined.
   */
  @property({ attribute: false }) highscores?: object[] | null;
  @property({ type: Boolean }) isAnimationFinished = false;
  @property({ attribute: false }) assignmentDate?: DateInput | null;

  /**
   * Returns keys still to be translated, but values that are finished texts; the template
   * translates only the key.
   */
  private get facts(): [key: string, value: string][] {
    const { lesson } = this;
    // The empty object stands in for a missing lesson or description, so the getter does not throw
    // and each value is simply undefined.
    const { minValue, duration, slides } = lesson?.description ?? {};
    const questions = questionsOf(slides).length;
    // Each entry holds either its text or a falsy value meaning "leave this out". Zero counts as
    // absent: a duration of 0 with 3 attempts and no `minValue` yields just ATTEMPTS with "3". The
    // `Boolean(...)` calls keep a bare 0 from becoming the value, which the tuple type would not
    // accept.
    const facts: [string, string | false | null][] = [
      [
        'ANSWERSNEEDED',
        Boolean(minValue) && translateKey('AMOUNTOF', { amount: answersNeeded(minValue, questions), all: questions }),
      ],
      ['LESSONDURATION', Boolean(duration) && translateKey('SOMANYMINUTES', { smart_count: duration ?? 0 })],
      ['ATTEMPTS', Boolean(lesson?.attemptsCount) && String(lesson?.attemptsCount)],
    ];
    // Drops the falsy entries and narrows the type to pairs of strings in the same step.
    return facts.flatMap(([key, value]) => (value ? [[key, value]] : []));
  }

  protected override render() {
    const { description } = this.lesson ?? {};
    // Without a description the footer is missing as well, so the lesson cannot be started from
    // here until it arrives.
    if (!description) return nothing;
    const { lessonType, background, preventRetry } = description;
    const picture = pictureOf({ background });
    // Uses `||` rather than `??`, so an empty `text` also falls through to the inner
    // `description`. If both are empty the paragraph is left out.
    const about = description.text || description.description;
    // The class is read during rendering, so the size reflects the classes the host has at that
    // moment.
    const size = this.classList.contains('web') ? 'medium' : 'large';
    // RETRY needs both an earlier attempt in `lessonData` and no `preventRetry`; otherwise the
    // label is START. The label is the only difference: the button emits `starting` in both cases,
    // and the listener has to tell a first attempt from a repeated one. Confidence lessons get an
    // extra button that emits `learningMore`.
    return html`
      <div class="body">
        <div class="picture">
          ${
            picture
              ? html`
                  <zux-img .src=${picture}></zux-img>
                `
              : html`
                  <zux-icon name=${lessonTypeIcon(lessonType)} size="extra-large" color="app-color"></zux-icon>
                `
          }
        </div>
        <zux-lesson-heading .lesson=${this.lesson} .assignmentDate=${this.assignmentDate}></zux-lesson-heading>
        ${
          about
            ? html`
                <p dir="auto">${translateStoredText(about)}</p>
              `
            : nothing
        }
        ${
          isConfidenceLesson(lessonType)
            ? html`
                <zux-button fill="transparent" color="app-color" @click=${() => this.emit('learningMore')}>
                  ${translateKey('LEARNMORE')}
                </zux-button>
              `
            : nothing
        }
        <dl>
          ${this.facts.map(
            ([key, value]) => html`
              <div>
                <dt>${translateKey(key)}</dt>
                <dd>${value}</dd>
              </div>
            `,
          )}
        </dl>
        <zux-lesson-highscores .ranks=${this.highscores}></zux-lesson-highscores>
      </div>
      <footer>
        <zux-button color="app-color" size=${size} @click=${() => this.emit('starting')}>
          ${translateKey(this.lessonData && !preventRetry ? 'RETRY' : 'START')}
        </zux-button>
      </footer>
    `;
  }
}
