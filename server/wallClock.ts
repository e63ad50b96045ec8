const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const START_OF_WHEN = Date.UTC(1990, 0, 1);

/** A moment on the community's wall clock; its digits are held as UTC. */
export class WallTime {
  constructor(readonly time: number) {}

  static read(text: string): WallTime {
    const time = Date.parse(`${text.trim().replace(' ', 'T')}Z`);
    if (Number.isNaN(time)) throw new Error(`"${text}" is no time of the form YYYY-MM-DD HH:mm:ss`);
    return new WallTime(time);
  }

  /** What the clocks of a zone show now. */
  static inZone(zone: string): WallTime {
    const parts = new Intl.DateTimeFormat('sv-SE', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' });
    return WallTime.read(parts.format(new Date()));
  }

  plusMinutes(minutes: number): WallTime {
    return new WallTime(this.time + minutes * MINUTE);
  }

  plusDays(days: number): WallTime {
    return new WallTime(this.time + days * DAY);
  }

  /** The start of the hour. */
  hour(): WallTime {
    return new WallTime(this.time - (this.time % (60 * MINUTE)));
  }

  /** Whole minutes since 1990. */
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
}
