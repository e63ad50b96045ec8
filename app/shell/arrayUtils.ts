/** Sorts the list in place. */
export function sortByKey<Item>(list: Item[], key: keyof Item): Item[] {
  return list.sort((left, right) => {
    if (left[key] < right[key]) return -1;
    return left[key] > right[key] ? 1 : 0;
  });
}

export function convertStringIntoArray(text: string | null | undefined, separator: string): string[] {
  return text ? text.split(separator) : [];
}

/** Removes duplicates by key, keeping the last record for each value. Integer keys come first, in ascending order. */
export function removeDuplicateObjectFromArray<Item extends object>(list: readonly Item[], key: keyof Item): Item[] {
  return Object.values(Object.fromEntries(list.map((item) => [String(item[key]), item])));
}
