/** The device's time. Everything that asks what time it is asks here. */
export function now(): Date {
  return new Date();
}

/** The hour, 0 to 23, that a zone's clocks show at an instant. */
export function zoneHour(zone: string, instant: Date): number {
  return Number(
    new Intl.DateTimeFormat('en-US', { timeZone: zone, hour: 'numeric', hourCycle: 'h23' }).format(instant),
  );
}
