import { processValues } from '../../shell/processValues';

type Listener = (isOpen: boolean) => void;
const listeners = new Set<Listener>();

/** Tells when a resident's medication pass opens and when it has gone; answers how to stop. */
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
