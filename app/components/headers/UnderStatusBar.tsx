import { type ReactNode, use } from 'react';
import { StatusBar, View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { COLOR } from '../../shell/constants';

interface Props {
  children: ReactNode;
}

/** Keeps a header below the device's own status bar and gives that the header's blue. */
export function UnderStatusBar({ children }: Props): ReactNode {
  // 0 wherever the system keeps the status bar apart from the app.
  const top = use(SafeAreaInsetsContext)?.top ?? 0;
  return (
    <View style={{ paddingTop: top, backgroundColor: COLOR.PRIMARY_BLUE }}>
      <StatusBar barStyle="light-content" />
      {children}
    </View>
  );
}
