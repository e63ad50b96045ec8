import type { ReactNode } from 'react';
import { View } from 'react-native';

import { SvgIconView } from '../../components/SvgIconView';

interface Props {
  /** What a screen reader says for it. */
  name: string;
  /** Undefined if there is nothing to mark. */
  icon: string | undefined;
  size: number;
}

/** An icon in a service's row that says something not written there. */
export function ServiceMark({ name, icon, size }: Props): ReactNode {
  if (icon === undefined) return null;
  return (
    <View role="img" aria-label={name}>
      <SvgIconView iconName={icon} moreSize={size} />
    </View>
  );
}
