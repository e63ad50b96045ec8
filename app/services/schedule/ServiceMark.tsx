import type { ReactNode } from 'react';
import { View } from 'react-native';

import { SvgIconView } from '../../components/SvgIconView';

interface Props {
  /** Label for screen readers. */
  name: string;
  /** If undefined, nothing is rendered. */
  icon: string | undefined;
  size: number;
}

/** Icon for a status that the row doesn't show as text, such as "Confirmed". */
export function ServiceMark({ name, icon, size }: Props): ReactNode {
  if (icon === undefined) return null;
  return (
    <View role="img" aria-label={name}>
      <SvgIconView iconName={icon} moreSize={size} />
    </View>
  );
}
