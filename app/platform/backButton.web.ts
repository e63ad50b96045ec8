const listeners: (() => boolean)[] = [];

function handleKey(event: KeyboardEvent): void {
  if (event.key === 'Escape') listeners.findLast((listener) => listener());
}

/** Escape is the browser's back button. */
export function onBackPress(listener: () => boolean): () => void {
  if (listeners.length === 0) document.addEventListener('keydown', handleKey);
  listeners.push(listener);
  return () => {
    const position = listeners.lastIndexOf(listener);
    if (position >= 0) listeners.splice(position, 1);
    if (listeners.length === 0) document.removeEventListener('keydown', handleKey);
  };
}
