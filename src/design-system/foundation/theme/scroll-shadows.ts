import { css } from './css';

/** Shadows where a list of entries goes on; the covers scroll along and hide them at its ends. */
export const scrollShadows = css`
  --cover: var(--surface) 30%, transparent;
  --edge: color-mix(in srgb, var(--ink) 14%, transparent), transparent;
  background:
    linear-gradient(var(--cover)) top / 100% 3rem local,
    linear-gradient(to top, var(--cover)) bottom / 100% 3rem local,
    linear-gradient(var(--edge)) top / 100% 0.75rem,
    linear-gradient(to top, var(--edge)) bottom / 100% 0.75rem;
  background-repeat: no-repeat;
`;
