import { Component, type ReactNode, use } from 'react';
import { View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { Provider } from 'react-redux';
import { SafeAreaInsetsContext, SafeAreaProvider } from 'react-native-safe-area-context';

import { onTableUnreadable } from './database/localDatabase';
import { endRequests } from './network/post';
import { onListPartial } from './network/wholeList';
import { PressFilter } from './platform/PressFilter';
import { ToastHost } from './platform/ToastHost';
import { createAppStore } from './services/createAppStore';
import { AppStackNavigator } from './AppStackNavigator';
import { AlertModal } from './shell/AlertModal';
import { watchBackgroundLimit } from './shell/backgroundLimit';
import { COLOR } from './shell/constants';
import { loadFonts } from './shell/fonts';
import { printLog } from './shell/logger';
import { processValues } from './shell/processValues';
import { SIGNS_OF_WORK } from './shell/signsOfWork';
import { showErrorDialog } from './shell/systemAlert';
import { DATA_NOT_READ, listInPart, NOT_DRAWN } from './shell/texts/syncTexts';

/** Keeps the app's buttons above the system's navigation buttons, which overlap the bottom of the window. */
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
  /** Whether a screen has failed to render. Only an error is shown then, until the caregiver restarts at the login. */
  hasFailed: boolean;
  /** Changes with each new start, so that React replaces all pages. */
  starts: number;
  store: ReturnType<typeof createAppStore>;
}

export class App extends Component<object, State> {
  override state: State = { hasFonts: false, hasFailed: false, starts: 0, store: createAppStore() };

  private stopWatching?: () => void;

  static getDerivedStateFromError(): Partial<State> {
    return { hasFailed: true };
  }

  override componentDidCatch(error: Error): void {
    printLog('App: componentDidCatch', error.message);
  }

  /**
   * Closes all pages with their dialogs, and shows a new login screen. After too long in the background, this keeps the
   * next person from using what was open or typed. A closed page that is still working can't open another one. The store
   * is replaced too, because it contains the service that was open.
   *
   * Then aborts all requests of the closed pages. If a logout got its answer a minute later, it would delete what the
   * next person has recorded by then. Since an aborted logout may go on to its next request, aborts that one as well.
   */
  private startAnew = (): void => {
    this.setState(({ starts }) => ({ starts: starts + 1, store: createAppStore() }), endRequests);
    setTimeout(endRequests, 1_000);
  };

  private handleFailureRead = (): void => {
    this.startAnew();
    this.setState({ hasFailed: false });
  };

  override componentDidMount(): void {
    processValues.startAnew = this.startAnew;
    this.stopWatching = watchBackgroundLimit(this.startAnew);
    onTableUnreadable(() => showErrorDialog(DATA_NOT_READ));
    onListPartial((shortfall) => showErrorDialog(listInPart(shortfall)));
    // If this fails, the app falls back to the device's fonts.
    void loadFonts()
      .catch(() => undefined)
      .then(this.handleFontsSettled);
  }

  override componentWillUnmount(): void {
    this.stopWatching?.();
  }

  private handleFontsSettled = (): void => {
    this.setState({ hasFonts: true });
  };

  override render(): ReactNode {
    const { hasFonts, hasFailed, starts, store } = this.state;
    if (!hasFonts) return null;
    if (hasFailed) {
      // Don't use a system alert: Android may drop it, for example in the background, and leave nothing to press.
      return (
        <AlertModal isVisible alertTitle="Error" alertMessage={NOT_DRAWN} onRequestClose={this.handleFailureRead} />
      );
    }
    return (
      <GestureHandlerRootView style={{ flex: 1 }}>
        <SafeAreaProvider>
          <AboveSystemButtons>
            <PressFilter>
              <Provider store={store}>
                <AppStackNavigator key={starts} />
              </Provider>
            </PressFilter>
          </AboveSystemButtons>
          <ToastHost />
        </SafeAreaProvider>
      </GestureHandlerRootView>
    );
  }
}
