/** Tells when the next picture is due, also while nobody sees the page, whose own timers then sleep. */
const FRAME_MS = 1000 / 15;

self.onmessage = () => setTimeout(() => self.postMessage(null), FRAME_MS);
