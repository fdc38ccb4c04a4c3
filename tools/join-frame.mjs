/** The former name of `join-parts.mjs`, for scripts that still call it. */
import './join-parts.mjs';
