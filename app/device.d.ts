/** What the devices' engine supports beyond ES2022. Anything newer isn't declared, so that it can't be used. */
interface ReadonlyArray<T> {
  findLast<Found extends T>(test: (item: T, position: number) => item is Found): Found | undefined;
  findLast(test: (item: T, position: number) => unknown): T | undefined;
  toReversed(): T[];
}
interface Array<T> {
  findLast<Found extends T>(test: (item: T, position: number) => item is Found): Found | undefined;
  findLast(test: (item: T, position: number) => unknown): T | undefined;
  toReversed(): T[];
}
