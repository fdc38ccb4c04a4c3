/**
 * The value of a parameter of an address, that of the page when none is given. Nothing is an empty text, and what cannot be
 * decoded stays as it is written.
 */
function getParameterByName(name, url = location.href) {
  const escaped = name.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  const [, , value] = new RegExp(`[?&]${escaped}(=([^&#]*)|&|#|$)`).exec(url) ?? [];
  const text = (value ?? '').replace(/\+/g, ' ');
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
