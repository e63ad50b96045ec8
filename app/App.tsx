import { Component, type ReactNode, use } from 'react';
import { View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { Provider } from 'react-redux';
import { SafeAreaInsetsContext, SafeAreaProvider } from 'react-native-safe-area-context';

import { onTableUnreadable } from './database/localDatabase';
import { onListPartial } from './network/wholeList';
import { PressFilter } from './platform/PressFilter';
import { ToastHost } from './platform/ToastHost';
import { createAppStore } from './services/createAppStore';
import { AppStackNavigator } from './AppStackNavigator';
import { COLOR } from './shell/constants';
import { loadFonts } from './shell/fonts';
import { SIGNS_OF_WORK } from './shell/signsOfWork';
import { showErrorDialog } from './shell/systemAlert';
import { DATA_NOT_READ, listInPart } from './shell/texts/syncTexts';

const store = createAppStore();

/** The device draws its own buttons over the lower edge of the window: no button of ours may lie under them. */
function AboveSystemButtons({ children }: { children: ReactNode }): ReactNode {
  const paddingBottom = use(SafeAreaInsetsContext)?.bottom ?? 0;
  return (
    <View {...SIGNS_OF_WORK} style={{ flex: 1, paddingBottom, backgroundColor: COLOR.PRIMARY_WHITE }}>
      {children}
    </View>
  );
}

interface State {
  hasFonts: boolean;
}

export class App extends Component<object, State> {
  override state: State = { hasFonts: false };

  override componentDidMount(): void {
    onTableUnreadable(() => showErrorDialog(DATA_NOT_READ));
    onListPartial((shortfall) => showErrorDialog(listInPart(shortfall)));
    // Without its font the app is still of use: it opens with the device's own.
    void loadFonts()
      .catch(() => undefined)
      .then(this.handleFontsSettled);
  }

  private handleFontsSettled = (): void => {
    this.setState({ hasFonts: true });
  };

  override render(): ReactNode {
    if (!this.state.hasFonts) return null;
    return (
      <GestureHandlerRootView style={{ flex: 1 }}>
        <SafeAreaProvider>
          <AboveSystemButtons>
            <PressFilter>
              <Provider store={store}>
                <AppStackNavigator />
              </Provider>
            </PressFilter>
          </AboveSystemButtons>
          <ToastHost />
        </SafeAreaProvider>
      </GestureHandlerRootView>
    );
  }
}
