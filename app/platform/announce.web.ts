const SPOKEN = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
const TIME_TO_READ = 1000;

/** Shows a text for a while, in a place of its own that a screen reader watches. */
export function showStatus(text: string, style: string, duration: number): void {
  const place = document.createElement('div');
  place.style.cssText = style;
  place.setAttribute('role', 'status');
  document.body.append(place);
  // What stands in it from the start isn't read.
  setTimeout(() => {
    place.textContent = text;
  });
  setTimeout(() => {
    place.remove();
  }, duration);
}

/** Says a text to who works with a screen reader; nobody else notices. */
export function announce(text: string): void {
  showStatus(text, SPOKEN, TIME_TO_READ);
}
