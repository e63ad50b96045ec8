const SPOKEN = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
const TIME_TO_READ = 1000;

/** Shows a text for a while, in an element of its own that screen readers watch. */
export function showStatus(text: string, style: string, duration: number): void {
  const place = document.createElement('div');
  place.style.cssText = style;
  place.setAttribute('role', 'status');
  document.body.append(place);
  // Screen readers don't read a text that is there from the start.
  setTimeout(() => {
    place.textContent = text;
  });
  setTimeout(() => {
    place.remove();
  }, duration);
}

/** Makes the screen reader read a text, without showing anything. */
export function announce(text: string): void {
  showStatus(text, SPOKEN, TIME_TO_READ);
}
