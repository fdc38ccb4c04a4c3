/*
 * Derives the whole avatar from one length, `--size`, which the `size` attribute picks; the
 * letters and the places of the marks are shares of it. The frame clips the face, while the marks
 * stand beside it in the host and can reach over its edge. The rings depend on classes that the
 * component sets on the host.
 */
import { underWords } from '../foundation/theme/color-value';
import { css } from '../foundation/theme/css';

/**
 * Marks stick out while `--size` is below about 57px: at 40px, 40 * 0.07 - 4 gives -1.2px. `.vip`
 * moves the star to the other side, away from the count. It needs `!important` because the rule
 * for `:host(.live) .sign-mark` is more specific and would turn its ground red.
 */
export const avatarStyles = css`
  :host {
    --size: 2.5rem;
    display: inline-block;
    flex: none;
    position: relative;
    width: var(--size);
    height: var(--size);
    font-size: calc(var(--size) * 0.38);
    vertical-align: middle;
  }
  :host([size='extra-small']) {
    --size: var(--spacing-24);
  }
  :host([size='small']) {
    --size: var(--spacing-32);
  }
  :host([size='large']) {
    --size: var(--spacing-56);
  }
  :host([size='extra-large']) {
    --size: var(--spacing-80);
  }

  .frame {
    --border-radius: 50%;
    width: 100%;
    height: 100%;
    border-radius: var(--border-radius);
    overflow: hidden;
  }
  :host(:not([frame='circle'])) .frame {
    --border-radius: var(--border-radius-08);
  }
  .sign {
    display: flex;
    align-items: center;
    justify-content: center;
    width: 100%;
    height: 100%;
    background: var(--color);
    color: var(--ink-soft);
    font-weight: var(--font-weight-700);
    line-height: 1;
    /* "+3" in every language. */
    unicode-bidi: plaintext;
    user-select: none;
  }
  .colored.initials {
    background: ${underWords('var(--color)')};
  }
  .colored {
    color: var(--light);
  }

  /* A ring for a story, grey once it has been seen. */
  :host(.story) .frame,
  :host(.live) .frame {
    box-shadow:
      0 0 0 2px var(--surface),
      0 0 0 4px var(--app-color);
  }
  :host(.story.viewed) .frame {
    box-shadow:
      0 0 0 2px var(--surface),
      0 0 0 4px var(--stable-alt);
  }
  :host(.live) .frame {
    box-shadow:
      0 0 0 2px var(--surface),
      0 0 0 4px var(--danger);
  }

  .mark {
    position: absolute;
    inset-inline-end: calc(var(--size) * 0.07 - 4px);
  }
  .top {
    top: calc(var(--size) * 0.07 - 4px);
  }
  .bottom {
    bottom: calc(var(--size) * 0.07 - 4px);
  }
  .sign-mark {
    display: flex;
    padding: 2px;
    border-radius: 50%;
    color: var(--light);
    background: var(--app-color);
    box-shadow: 0 0 0 1.5px var(--surface);
  }
  :host(.live) .sign-mark {
    background: var(--danger);
  }
  .vip {
    inset-inline: calc(var(--size) * 0.07 - 4px) auto;
    color: var(--dark);
    background: var(--energized) !important;
  }
  .vip.news {
    box-shadow: 0 0 0 2px var(--danger);
  }
`;
