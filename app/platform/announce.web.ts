const SPOKEN = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
const TIME_TO_READ = 1000;

/** Says a text to who works with a screen reader; nobody else notices. */
export function announce(text: string): void {
  const spoken = document.createElement('div');
  spoken.style.cssText = SPOKEN;
  spoken.setAttribute('role', 'status');
  document.body.append(spoken);
  // What stands in it from the start isn't read.
  setTimeout(() => {
    spoken.textContent = text;
  });
  setTimeout(() => {
    spoken.remove();
  }, TIME_TO_READ);
}
