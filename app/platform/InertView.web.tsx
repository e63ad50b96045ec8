import { type ComponentRef, type ReactNode, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';

import type { InertViewProps } from './InertView';

/** Uses the `inert` attribute. Otherwise the Tab key would also reach off-screen content. */
export function InertView({ isInert, style, children }: InertViewProps): ReactNode {
  const viewRef = useRef<ComponentRef<typeof View>>(null);
  useLayoutEffect(() => {
    (viewRef.current as unknown as HTMLElement | null)?.toggleAttribute('inert', isInert);
  }, [isInert]);
  return (
    <View ref={viewRef} style={style}>
      {children}
    </View>
  );
}
