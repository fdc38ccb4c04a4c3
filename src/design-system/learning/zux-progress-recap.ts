/** How many of all steps were reached, and whether that is enough. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '../foundation/components/zux-icon';
import { labelled } from '@helpers/format';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-progress-bar';
import '../widgets/zux-tooltip';

@customElement('zux-progress-recap')
export class ZuxProgressRecapComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        gap: var(--spacing-08);
        padding: var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        box-shadow: var(--card-shadow);
      }
      .top {
        display: flex;
        align-items: center;
        justify-content: space-between;
        gap: var(--spacing-08);
        font-weight: var(--font-weight-900);
      }
    `,
  ];

  @property() heading = '';
  /**
   * The number of steps needed, in the same unit as progress. Missing or 0 means that there is no
   * minimum: the note behind the heading is left out and the bar keeps the success color.
   */
  @property({ type: Number }) min?: number;
  /**
   * Passed on to the bar as it is, like progress. Nothing here keeps progress from being larger
   * than max.
   */
  @property({ type: Number }) max = 0;
  @property({ type: Number }) progress = 0;
  @property() tooltip?: string;

  protected override render() {
    const { heading, min, max, progress, tooltip } = this;
    // The heading, the tooltip and the label of the minimum all take this path: first the lookup
    // of the key, then the translation of stored texts on its result.
    const text = (key: string): string => translateStoredText(translateKey(key));
    // Reaching the minimum exactly is enough: with a min of 3, a progress of 2 colors the bar as
    // danger and 3 as success. The help icon has a tabindex so that the keyboard can reach it.
    return html`
      <div class="top">
        <span>${text(heading)}${min ? ` (${labelled(text('ZUVEXAMIN'), min)})` : ''}</span>
        ${
          tooltip
            ? html`
                <zux-tooltip .content=${text(tooltip)} placement="top" hoverable clickable>
                  <zux-icon name="help" size="small" tabindex="0"></zux-icon>
                </zux-tooltip>
              `
            : nothing
        }
      </div>
      <zux-progress-bar
        progressUnit="step"
        .maxStep=${max}
        .currentStep=${progress}
        .percentProgressColorScheme=${false}
        progressBarCustomColor=${min && progress < min ? 'danger' : 'success'}
      ></zux-progress-bar>
    `;
  }
}
