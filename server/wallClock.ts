const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const START_OF_WHEN = Date.UTC(1990, 0, 1);

/** Returns how many minutes a zone is behind UTC at an instant. */
function minutesBehind(zone: string, instant: number): number {
  const parts = new Intl.DateTimeFormat('sv-SE', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' });
  return Math.round((instant - WallTime.read(parts.format(instant)).time) / MINUTE);
}

/** Time on the community's wall clock, stored as if it were UTC. */
export class WallTime {
  constructor(readonly time: number) {}

  static read(text: string): WallTime {
    const time = Date.parse(`${text.trim().replace(' ', 'T')}Z`);
    if (Number.isNaN(time)) throw new Error(`"${text}" is no time of the form YYYY-MM-DD HH:mm:ss`);
    return new WallTime(time);
  }

  /**
   * Parses a date and a time in any format that devices and data files use. Returns undefined if one of them is
   * invalid.
   */
  static of(date: unknown, time: unknown): WallTime | undefined {
    const day = String(date).replace(/^(\d\d)\/(\d\d)\/(\d{4})$/, '$3-$1-$2');
    const clock = /^(\d{1,2}):(\d\d)(?::\d\d)? ?([AP]M)?$/i.exec(String(time));
    if (!clock || !/^\d{4}-\d\d-\d\d$/.test(day)) return undefined;
    const [, hours, minutes = '', marker] = clock;
    const hour = marker ? (Number(hours) % 12) + (marker.toUpperCase() === 'PM' ? 12 : 0) : Number(hours);
    const instant = Date.parse(`${day}T${String(hour).padStart(2, '0')}:${minutes}:00Z`);
    return Number.isNaN(instant) ? undefined : new WallTime(instant);
  }

  /** Returns the current time in a time zone. */
  static inZone(zone: string): WallTime {
    return new WallTime(Date.now() - minutesBehind(zone, Date.now()) * MINUTE);
  }

  plusMinutes(minutes: number): WallTime {
    return new WallTime(this.time + minutes * MINUTE);
  }

  plusDays(days: number): WallTime {
    return new WallTime(this.time + days * DAY);
  }

  /** Rounds down to a multiple of `minutes`. Defaults to full hours. */
  startOf(minutes = 60): WallTime {
    return new WallTime(this.time - (this.time % (minutes * MINUTE)));
  }

  /** Returns how many minutes the zone is behind UTC when its clocks show this time. */
  minutesWest(zone: string): number {
    return minutesBehind(zone, this.time + minutesBehind(zone, this.time) * MINUTE);
  }

  /** Returns the whole minutes since 1990. */
  when(): number {
    return Math.floor((this.time - START_OF_WHEN) / MINUTE);
  }

  static fromWhen(when: number): WallTime {
    return new WallTime(START_OF_WHEN + when * MINUTE);
  }

  /** "YYYY-MM-DD HH:mm:ss" */
  text(): string {
    return new Date(this.time).toISOString().slice(0, 19).replace('T', ' ');
  }

  /** "YYYY-MM-DD" */
  isoDate(): string {
    return this.text().slice(0, 10);
  }

  /** "MM/DD/YYYY" */
  date(): string {
    const [year = '', month = '', date = ''] = this.isoDate().split('-');
    return `${month}/${date}/${year}`;
  }

  /** "hh:mm A" */
  clock(): string {
    const [hour = 0, minute = 0] = this.text().slice(11, 16).split(':').map(Number);
    const pad = (number: number): string => String(number).padStart(2, '0');
    return `${pad(hour % 12 || 12)}:${pad(minute)} ${hour < 12 ? 'AM' : 'PM'}`;
  }

  /** "h:mm A" */
  shortClock(): string {
    return this.clock().replace(/^0/, '');
  }
}
