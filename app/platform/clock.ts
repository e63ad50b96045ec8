/** The device's time. Everything that asks what time it is asks here. */
export function now(): Date {
  return new Date();
}

const hourFormats = new Map<string, Intl.DateTimeFormat>();

/** Making a format takes a device four hundred times as long as using one. */
function hourFormat(zone: string): Intl.DateTimeFormat {
  let format = hourFormats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en-US', { timeZone: zone, hour: 'numeric', hourCycle: 'h23' });
    hourFormats.set(zone, format);
  }
  return format;
}

/** The hour, 0 to 23, that a zone's clocks show at an instant. */
export function zoneHour(zone: string, instant: Date): number {
  return Number(hourFormat(zone).format(instant));
}
