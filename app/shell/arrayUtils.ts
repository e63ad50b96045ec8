type Key = string | number;

export async function asyncForEach<Item>(
  list: readonly Item[] | null | undefined,
  action: (item: Item, index: number, list: readonly Item[]) => unknown,
): Promise<void> {
  const length = list?.length ?? 0;
  for (let index = 0; index < length; index += 1) {
    await action(list?.[index] as Item, index, list as readonly Item[]);
  }
}

/** Sorts the list itself. */
export function sortByKey<Item>(list: Item[], key: keyof Item): Item[] {
  return list.sort((left, right) => {
    if (left[key] < right[key]) return -1;
    return left[key] > right[key] ? 1 : 0;
  });
}

export function convertToArray<Item>(list: readonly Item[]): Item[] {
  return JSON.parse(JSON.stringify(list)) as Item[];
}

export function convertObjOfObjsIntoArrOfObj<Value>(record: Readonly<Record<string, Value>>): Value[] {
  return Object.values(record);
}

export function removeEmptyItemFromArr<Item>(list: readonly Item[] | null | undefined): NonNullable<Item>[] {
  const isEmpty = (item: unknown): boolean =>
    item === null || item === undefined || item === ' ' || item === '' || item === 0 || item === false;
  return (list ?? []).filter((item): item is NonNullable<Item> => !isEmpty(item));
}

/** Whole numbers come first, ascending: the order in which a record keeps its keys. */
export function removeDuplicates(list: readonly Key[]): string[] {
  return Object.keys(Object.fromEntries(list.map((value) => [value, true])));
}

export function convertStringIntoArray(text: string | null | undefined, separator: string): string[] {
  return text ? text.split(separator) : [];
}

/** Takes the first such entry out of the list itself. */
export function removeItemFromArray<Item>(list: Item[] | null | undefined, value: Item): Item[] {
  if (!list?.length) return [];
  const position = list.indexOf(value);
  if (position >= 0) list.splice(position, 1);
  return list;
}

/** The last record of each value wins; the order is that of `removeDuplicates`. */
export function removeDuplicateObjectFromArray<Item extends object>(list: readonly Item[], key: keyof Item): Item[] {
  return Object.values(Object.fromEntries(list.map((item) => [String(item[key]), item])));
}

export function trimArrItems(list: readonly string[] | null | undefined): string[] {
  return (list ?? []).map((text) => text.trim());
}
