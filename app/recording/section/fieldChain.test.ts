import type { ComponentRef } from 'react';
import type { ScrollViewInstance, View } from 'react-native';
import { expect, it, vi } from 'vitest';

import { FieldChain, fieldKey, nameKey } from './fieldChain';

type Field = ComponentRef<typeof View>;

function fieldAt(y: number, height: number): Field {
  const measureLayout: Field['measureLayout'] = (_content, answer) => answer(0, y, 300, height);
  return { measureLayout } as unknown as Field;
}

it.each([
  ['the first field of a dose, along with the name of the dose', 440, 400],
  ['a field that would be below the keyboard, without the name', 560, 560],
])('scrolls to %s', (_case, y, top) => {
  const chain = new FieldChain();
  const scrollTo = vi.fn();
  chain.keepScroll({ scrollTo } as unknown as ScrollViewInstance);
  chain.keepContent(fieldAt(0, 2000));
  chain.bind(nameKey('B'), false)(fieldAt(400, 30));
  chain.bind(fieldKey('B', 'Amount'), false)(fieldAt(y, 60));
  chain.show(fieldKey('B', 'Amount'));
  expect(scrollTo).toHaveBeenCalledExactlyOnceWith({ y: top - 8 });
});
