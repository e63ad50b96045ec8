/**
 * Features beyond ES2022 that the devices' engine supports. Newer ones aren't declared, so that using them is an error.
 */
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
