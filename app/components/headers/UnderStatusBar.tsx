import { type ReactNode, use } from 'react';
import { StatusBar, View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { COLOR } from '../../shell/constants';

interface Props {
  children: ReactNode;
}

/** Places a header below the device's status bar, and extends the header's blue background behind it. */
export function UnderStatusBar({ children }: Props): ReactNode {
  // 0 if the system already places the app below the status bar.
  const top = use(SafeAreaInsetsContext)?.top ?? 0;
  return (
    <View style={{ paddingTop: top, backgroundColor: COLOR.PRIMARY_BLUE }}>
      <StatusBar barStyle="light-content" />
      {children}
    </View>
  );
}
