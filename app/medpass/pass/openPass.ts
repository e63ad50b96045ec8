import { processValues } from '../../shell/processValues';

type Listener = (isOpen: boolean) => void;
const listeners = new Set<Listener>();

/** Calls the listener when a medication pass opens or closes. Returns a function that removes the listener. */
export function onPassChange(listener: Listener): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

export function setPassOpen(isOpen: boolean): void {
  processValues.fromMedpass = isOpen;
  for (const listener of listeners) listener(isOpen);
}
