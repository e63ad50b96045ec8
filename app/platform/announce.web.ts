const SPOKEN = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
const TIME_TO_READ = 1000;

/** Shows a text for `duration` milliseconds in a live region of its own. */
export function showStatus(text: string, style: string, duration: number): void {
  const place = document.createElement('div');
  place.style.cssText = style;
  place.setAttribute('role', 'status');
  document.body.append(place);
  // Add the text later, because screen readers don't announce the initial text of a live region.
  setTimeout(() => {
    place.textContent = text;
  });
  setTimeout(() => {
    place.remove();
  }, duration);
}

/** Announces a text to screen readers without showing it. */
export function announce(text: string): void {
  showStatus(text, SPOKEN, TIME_TO_READ);
}
