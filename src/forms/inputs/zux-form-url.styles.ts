/*
 * Gives the web address field its look in both of its states: a bare wrapper around the text box
 * while it is edited, and a grid of preview cards while it is read. A card is a row of picture,
 * words and close button. Inside .big-link-previews the same markup becomes a column, with a wide
 * picture on top and the button laid over its corner.
 */
import { css } from '@design-system/foundation/theme/css';

/**
 * The min-width of 0 lets .words become narrower than an unbroken address, which then ends in an
 * ellipsis; without it the address would push the close button out of the card. The button of a
 * big card is placed against the card's position: relative.
 */
export const urlStyles = css`
  /* The text box inside has a frame of its own. */
  .input-container {
    display: block;
    padding: 0;
    border: 0;
    background: none;
    box-shadow: none !important;
  }
  .link-previews-container {
    display: grid;
    gap: var(--spacing-08);
  }
  :host(.chat-preview) .link-previews-container:not(.no-previews) {
    margin-bottom: var(--spacing-08);
  }
  .link-preview-container {
    position: relative;
    display: flex;
    align-items: center;
    gap: var(--spacing-12-deprecated);
    min-width: 0;
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--surface);
    overflow: hidden;
    cursor: pointer;
  }
  .picture {
    display: grid;
    flex: none;
    place-items: center;
    width: 4.5rem;
    height: 4.5rem;
    background: var(--sunken);
  }
  .picture zux-img {
    width: 100%;
    height: 100%;
  }
  .words {
    flex: 1;
    min-width: 0;
    padding-block: var(--spacing-08);
    padding-inline-end: var(--spacing-12-deprecated);
    font-size: var(--font-size-14);
  }
  .title {
    display: -webkit-box;
    overflow: hidden;
    overflow-wrap: anywhere;
    font-weight: var(--font-weight-700);
    -webkit-box-orient: vertical;
    -webkit-line-clamp: 2;
  }
  .words zux-mention-tag {
    display: block;
    overflow: hidden;
    font-size: var(--font-size-12);
    text-overflow: ellipsis;
    white-space: nowrap;
  }
  .big-link-previews .link-preview-container {
    flex-direction: column;
    align-items: stretch;
    gap: 0;
  }
  .big-link-previews .picture {
    width: 100%;
    height: auto;
    aspect-ratio: 1.9;
  }
  .big-link-previews .words {
    padding-inline: var(--spacing-12-deprecated);
  }
  .close {
    display: grid;
    flex: none;
    place-items: center;
    width: 2.5rem;
    height: 2.5rem;
    border: 0;
    background: none;
    cursor: pointer;
  }
  .big-link-previews .close {
    position: absolute;
    top: 0;
    inset-inline-end: 0;
  }
`;
