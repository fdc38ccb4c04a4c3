/** For what plays a button: Enter and Space press it. Keys meant for something within it are left alone. */
export function onPressKey(press: () => unknown): (event: KeyboardEvent) => void {
  return (event) => {
    if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
    // Space would scroll the page.
    event.preventDefault();
    press();
  };
}
