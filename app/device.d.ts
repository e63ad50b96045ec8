/** What the engine of the devices has beyond ES2022; everything newer stays unknown there, so that it can't be used. */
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
