/** For elements that act as a button: Enter and Space press them. Keys that are meant for something within the element do nothing here. */
export function onPressKey(press: () => unknown): (event: KeyboardEvent) => void {
  return (event) => {
    if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
    // Space would scroll the page.
    event.preventDefault();
    press();
  };
}
