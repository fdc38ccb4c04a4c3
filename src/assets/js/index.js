/** Loaded before the client, it takes the root and the head the way to roots of their own, where the device asks for that. */
(() => {
  try {
    if (localStorage.getItem('disableShadowRoot') !== 'true') return;
  } catch {
    return;
  }
  for (const element of [document.documentElement, document.head]) element.attachShadow = undefined;
})();
