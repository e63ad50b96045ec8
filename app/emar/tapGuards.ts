import { processValues } from '../shell/processValues';

function guard(flag: 'AnyActionPerformed' | 'medActionPerformed', milliseconds: number): void {
  processValues[flag] = true;
  setTimeout(() => {
    processValues[flag] = false;
  }, milliseconds);
}

/** Called by a guarded handler, which ignores the tap while `AnyActionPerformed` is set. */
export function preventSimultaneousClick(): void {
  guard('AnyActionPerformed', 1000);
}

/** Called when a dose is being recorded: the lists ignore taps until their rows have changed. */
export function setActionPerformedOnMedication(): void {
  guard('medActionPerformed', 2500);
}
