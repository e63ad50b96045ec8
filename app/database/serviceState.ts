/** What was recorded for a service. CONTRIBUTING.md says what else to check when you add a state. */
export type ServiceState = 'open' | 'confirmed' | 'canceled';

interface Recorded {
  Completed?: boolean | undefined;
  Canceled_Code?: string | undefined;
}

export function stateOf({ Completed, Canceled_Code }: Recorded = {}): ServiceState {
  if (!Completed) return 'open';
  return Canceled_Code ? 'canceled' : 'confirmed';
}
