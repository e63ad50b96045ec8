/** Returns the device's current time. Use this instead of `new Date()`. */
export function now(): Date {
  return new Date();
}

const hourFormats = new Map<string, Intl.DateTimeFormat>();

/** Returns the cached format for a zone. On a device, creating one takes 400 times as long as using it. */
function hourFormat(zone: string): Intl.DateTimeFormat {
  let format = hourFormats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en-US', { timeZone: zone, hour: 'numeric', hourCycle: 'h23' });
    hourFormats.set(zone, format);
  }
  return format;
}

/** Returns the hour (0 to 23) of an instant in a time zone. */
export function zoneHour(zone: string, instant: Date): number {
  return Number(hourFormat(zone).format(instant));
}
