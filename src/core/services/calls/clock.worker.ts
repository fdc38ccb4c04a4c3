/** Tells when the next picture is due, also while the page is hidden, when its own timers are slow. */
const FRAME_MS = 1000 / 15;

self.onmessage = () => setTimeout(() => self.postMessage(null), FRAME_MS);
