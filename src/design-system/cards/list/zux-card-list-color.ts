/** A mission, a task or a form to start, in its colour. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import '../../foundation/components/zux-icon';
import { cssColor } from '../../foundation/fields/choices';
import { escapeMarkup, looksLikeHtml } from '@helpers/markup';
import { translateStoredText } from '@helpers/text';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import '../../widgets/overlays/zux-progress-bar';
import { renderTag } from '../../widgets/render-tag';
import '../../widgets/zux-truncate';
import type { CardText } from '../card-entry';
import { ZuxCard } from '../zux-card';

/**
 * Goes to zux-truncate as maxLength for the sub-heading and for a description that is a string.
 * The heading is not counted in characters: CSS cuts it at the width of its column.
 */
const MAX_LENGTH = 60;

/**
 * An entry is drawn as one grid with an icon at either side and up to five stacked parts between
 * them. A part without data leaves no element behind, so the number of rows differs from card to
 * card and render has to work it out for the icons.
 */
@customElement('zux-card-list-color')
export class ZuxCardListColorCompbonent extends ZuxCard {
  /**
   * `.head` has `display: contents`, so its icons and heading are placed by the outer grid
   * themselves; that is why `.heading` names its column again, as the `> *` rule reaches direct
   * children alone. Both icons span `--rows` rows and so stay centred beside the text. With the
   * class `horizontal` they share the first row and the text runs below them across both columns.
   */
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
        min-width: 0;
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      .outer-container {
        display: grid;
        grid-template-columns: auto minmax(0, 1fr) auto;
        align-items: center;
        column-gap: var(--spacing-12-deprecated);
        min-height: 3rem;
      }
      .outer-container > * {
        grid-column: 2;
      }
      .head {
        display: contents;
      }
      .icon-left,
      .icon-right {
        display: flex;
        grid-row: 1 / span var(--rows);
        align-items: center;
        justify-content: center;
      }
      .icon-left {
        grid-column: 1;
        width: 3rem;
        height: 3rem;
        border-radius: var(--border-radius-08);
        background: color-mix(in srgb, var(--color) var(--tint), transparent);
        color: var(--color);
      }
      .icon-right {
        grid-column: 3;
        color: var(--color);
      }
      .heading,
      .title {
        color: var(--ink);
        font-size: var(--font-size-16);
        font-weight: var(--font-weight-700);
        line-height: 1.3;
      }
      .heading {
        grid-column: 2;
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
      .tags {
        display: flex;
        flex-wrap: wrap;
        gap: var(--spacing-04) var(--spacing-08);
        margin-top: var(--spacing-04);
      }

      :host(.horizontal) {
        min-width: 10rem;
      }
      :host(.horizontal) .outer-container {
        grid-template-columns: minmax(0, 1fr) auto;
        row-gap: var(--spacing-08);
      }
      :host(.horizontal) .outer-container > *,
      :host(.horizontal) .heading {
        grid-column: 1 / span 2;
      }
      :host(.horizontal) .icon-left,
      :host(.horizontal) .icon-right {
        grid-row: 1;
      }
      :host(.horizontal) .icon-right {
        grid-column: 2;
      }
    `,
  ];

  protected override render() {
    const { entry } = this;
    if (!entry) return nothing;
    const { heading, subHeading, subHeadingDescription, tagElements } = entry;
    // A missing value becomes 0 and a numeric string such as "40" becomes 40. Words become NaN,
    // which fails `> 0` just as 0 does, so neither a bar nor a row comes from them.
    const progress = Number(entry.progress ?? 0);
    // Counts the parts that the template below will show, so its conditions must match the ones
    // there. A heading, progress of 40 and two tags give 3, since the tags share one row. A part
    // added to the template needs an entry here too, or the icons span too few rows.
    const rows = [heading, progress > 0, subHeading, subHeadingDescription, tagElements?.length].filter(Boolean).length;
    // With no parts the count is 0, and `span 0` is not valid CSS, hence the 1. A sub-heading gets
    // the class `title` when there is no heading, so the card still has one line in the strong
    // style.
    return html`
      <div class="outer-container" style="--color:${cssColor(entry.color) ?? 'var(--app-color)'};--rows:${rows || 1}">
        <div class="head">
          <span class="icon-left"><zux-icon name=${entry.iconTopLeft ?? 'request'}></zux-icon></span>
          ${
            heading
              ? html`
                  <div class="heading" dir="auto">${typeof heading === 'string' ? translateStoredText(heading) : heading}</div>
                `
              : nothing
          }
          <span class="icon-right"><zux-icon name=${entry.iconTopRight ?? 'circle-plus'}></zux-icon></span>
        </div>
        ${
          progress > 0
            ? html`
                <zux-progress-bar
                  .progressValue=${progress}
                  .percentProgressColorScheme=${false}
                  progressBarCustomColor="success"
                  trailBarCustomColor="stable-light-to-light-20"
                  progressValueColor="success-ink"
                  progressValueFontSize="font-size-12"
                ></zux-progress-bar>
              `
            : nothing
        }
        ${subHeading ? renderCut(escapeMarkup(translateStoredText(subHeading)), heading ? '' : 'title') : nothing}
        ${subHeadingDescription ? renderDescription(subHeadingDescription) : nothing}
        ${
          tagElements?.length
            ? html`
                <div class="tags">${tagElements.map((tag) => renderTag({ ...tag, color: tag.color ?? 'stable' }))}</div>
              `
            : nothing
        }
      </div>
    `;
  }
}

/** Descriptions may come from an editor; anything else is shown as it was typed. */
function renderDescription(text: CardText) {
  const className = 'subheading-container-description';
  // A value that is not a string, such as a lit template, goes straight into the element, because
  // renderCut takes a string of markup.
  if (typeof text !== 'string') {
    return html`
      <div class=${className}>${text}</div>
    `;
  }
  // Translated first, so that the test for HTML and the escaping below both work on the text that
  // is shown, not on its stored form.
  const translated = translateStoredText(text);
  return renderCut(looksLikeHtml(translated) ? translated : escapeMarkup(translated), className);
}

/**
 * Expects markup: callers escape plain text first, so that a typed `&` or `<` reads as that
 * character.
 */
const renderCut = (markup: string, className: string) => html`
  <zux-truncate class=${className} .content=${markup} .maxLength=${MAX_LENGTH} showEllipsisButton></zux-truncate>
`;
