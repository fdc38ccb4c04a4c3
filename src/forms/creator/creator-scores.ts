/** The scorings of a form, and the scores of the answers on a page. */
import { type ReactiveControllerHost, html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { FormSlide, Scoring } from '@models/form-definition/definition';
import { splitScorings } from '@models/form-definition/scorings';
import { categoryBadge } from '@design-system/widgets/category-badge';
import { confirmed } from './creator-dialogs';
import type { CreatorDraft } from './creator-draft';
import { renderClearScores, renderScores } from './score-editor';
import './zux-form-creator-score-card-list';

interface ScoresHost extends ReactiveControllerHost {
  readonly draft: CreatorDraft;
  emit(name: string, detail?: unknown): unknown;
}

/**
 * Reads the draft anew on each call and keeps nothing between calls, so the host has to render
 * again before a changed list of scorings shows up.
 */
export function renderScorings(host: ScoresHost) {
  const { draft } = host;
  const button = (text: string, color: string, action: () => unknown) => html`
    <zux-button size="small" color=${color} @click=${action}>${translateKey(text)}</zux-button>
  `;
  const { selectedScoringIndex: scoringIndex } = splitScorings(draft.scoring);
  // Indexes the list without a check, which works because its button is drawn just when the index
  // is not -1.
  const setUp = (): unknown =>
    host.emit('scoringQuickSetupClicked', { title: draft.scoring[scoringIndex].title, pages: draft.slides, scoringIndex });
  /** Choosing which scoring is shown does not count as a change of the form. */
  const select = ({ detail }: CustomEvent<Scoring>): void => {
    // Compares by identity, so the event has to carry the very object from the draft's list; an
    // equal copy would leave no scoring selected. The flags are written in place, without
    // setScoring, which is why the host is asked to update by hand.
    for (const each of draft.scoring) each.isSelected = each === detail;
    host.requestUpdate();
  };
  const remove = async ({ detail: index }: CustomEvent<number>): Promise<void> => {
    // toSpliced gives a new array and leaves the draft's own untouched: index 1 of [A, B, C]
    // passes on [A, C]. When the author declines, nothing is written.
    if (await confirmed('DELETECONFIRMSCORING')) draft.setScoring(draft.scoring.toSpliced(index, 1));
  };
  // The card list gets a fresh array in each render, because selecting changes objects inside the
  // same array and Lit would see no new value otherwise.
  return html`
    <div class="heading">
      <h2>${translateKey('SCORING')}</h2>
      ${scoringIndex === -1 ? nothing : button('QUICKSETUP', 'light', setUp)}
      ${button('NEWSCORING', 'app-color', () => host.emit('newScoringClicked'))}
    </div>
    <zux-form-creator-score-card-list
      .scoring=${[...draft.scoring]}
      .totalFields=${draft.slides.flatMap(({ items }) => items).length}
      @scoringSelected=${select}
      @scoringChanged=${({ detail }: CustomEvent<Scoring[]>) => draft.setScoring(detail)}
      @deleteScoringClicked=${remove}
    ></zux-form-creator-score-card-list>
  `;
}

/** The first questions of the page, with the score of each answer. */
export function renderPageScores({ draft }: ScoresHost, { items }: FormSlide, count: number) {
  const { selectedScoring } = splitScorings(draft.scoring);
  if (!selectedScoring) return nothing;
  // Swaps the edited scoring in by identity and keeps the others and their order. Once replaced,
  // selectedScoring is no longer in the list, so a further edit needs the handlers of a newer
  // render.
  const change = (changed: Scoring): void =>
    draft.setScoring(draft.scoring.map((each) => (each === selectedScoring ? changed : each)));
  // The badge number is the position on this page, starting at 1, and a count above the number of
  // questions simply draws them all.
  return html`
    <div class="heading"><h2>${translateStoredText(selectedScoring.title ?? '')}</h2></div>
    <div class="blocks">
      ${items.slice(0, count).map(
        (field, index) => html`
          <article class="block">
            <header>
              <span class="grip">
                ${categoryBadge(field.icon, field.category, index + 1)}
                <span class="title">${translateStoredText(field.title ?? '')}</span>
              </span>
              ${renderClearScores(selectedScoring, field, change)}
            </header>
            ${renderScores(selectedScoring, field, change)}
          </article>
        `,
      )}
    </div>
  `;
}
