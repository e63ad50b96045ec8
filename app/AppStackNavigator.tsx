import {
  createDrawerNavigator,
  type DrawerContentComponentProps,
  type DrawerNavigationOptions,
  useDrawerStatus,
} from '@react-navigation/drawer';
import {
  createNavigationContainerRef,
  getFocusedRouteNameFromRoute,
  NavigationContainer,
  type ParamListBase,
  type RouteProp,
} from '@react-navigation/native';
import {
  createStackNavigator,
  type StackCardStyleInterpolator,
  type StackNavigationOptions,
  TransitionPresets,
  TransitionSpecs,
} from '@react-navigation/stack';
import { Component, type ComponentType, type ReactElement, type ReactNode } from 'react';

import { CommunityList } from './login/CommunityList';
import { DumpFiles } from './login/DumpFiles';
import { ResetPasswordScreen } from './login/ResetPasswordScreen';
import { AboutUs } from './login/AboutUs';
import { Login } from './login/Login';
import { ProviderScreen } from './login/ProviderScreen';
import { MedicationPass } from './medpass/pass/MedicationPass';
import { ResidentList } from './medpass/residents/ResidentList';
import { Scanner } from './medpass/scanner/Scanner';
import { ReasonToExit } from './medpass/side/ReasonToExit';
import { ResidentInfoAllergies } from './medpass/side/ResidentInfoAllergies';
import { ShiftSummaryList } from './medpass/side/ShiftSummaryList';
import { onBackPress } from './platform/backButton';
import { InertView } from './platform/InertView';
import { HeedwellMobile } from './recording/notes/HeedwellMobile';
import { DrawerContainer } from './drawer/DrawerContainer';
import type { DrawerKind } from './drawer/drawerFlow';
import { ModuleScreen } from './drawer/ModuleScreen';
import { isIOS, isTabletOrIpad } from './shell/deviceUtils';
import { emar } from './shell/processValues';
import { FinalBundleConfirmation } from './services/bundle/FinalBundleConfirmation';
import { ScheduledServiceDetail } from './services/detail/ScheduledServiceDetail';
import { ScheduledServiceDetailSortByUnit } from './services/detail/ScheduledServiceDetailSortByUnit';
import { CreateHeedwellService } from './services/notes/CreateHeedwellService';
import { Heedwell } from './services/residents/Heedwell';
import { Unscheduled } from './services/residents/Unscheduled';
import { ScheduleByTime } from './services/schedule/ScheduleByTime';
import { ScheduleByType } from './services/schedule/ScheduleByType';
import { UnscheduledServiceDetail } from './services/unscheduled/UnscheduledServiceDetail';

type Route = readonly [name: string, screen: ComponentType<object>];

/** Defines a route. Erases the type of the screen's props, because each screen reads the params of its own route. */
function route<Props extends object>(name: string, screen: ComponentType<Props>): Route {
  return [name, screen as ComponentType<object>];
}

const slideOver: StackCardStyleInterpolator = ({ current, layouts }) => ({
  cardStyle: {
    transform: [
      { translateX: current.progress.interpolate({ inputRange: [0, 1], outputRange: [2 * layouts.screen.width, 0] }) },
    ],
  },
  overlayStyle: {
    opacity: current.progress.interpolate({ inputRange: [0, 0.5, 0.7, 1], outputRange: [0, 0.1, 0.3, 0.5] }),
  },
});

/**
 * Limits each screen to the height of the window. Otherwise it would grow with its list in the browser, which then
 * couldn't be scrolled.
 */
const cardStyle = { flex: 1 };

const STACK_DEFAULTS: StackNavigationOptions = {
  cardStyle,
  presentation: 'card',
  headerShown: false,
  gestureEnabled: true,
  cardOverlayEnabled: true,
};

const CARD: StackNavigationOptions = {
  cardStyle,
  headerShown: false,
  cardOverlayEnabled: true,
  gestureEnabled: false,
  gestureDirection: 'horizontal',
  transitionSpec: { open: TransitionSpecs.TransitionIOSSpec, close: TransitionSpecs.TransitionIOSSpec },
  cardStyleInterpolator: slideOver,
};

const SERVICES_CARD: StackNavigationOptions = { ...TransitionPresets.SlideFromRightIOS, headerShown: false, cardStyle };

function drawerWidth(): number | `${number}%` {
  if (isTabletOrIpad()) return 360;
  return isIOS ? 300 : '70%';
}

const DRAWER: DrawerNavigationOptions = { headerShown: false, drawerStyle: { width: drawerWidth() } };
const LOCKED: DrawerNavigationOptions = { ...DRAWER, swipeEnabled: false };

/**
 * Lets the drawer be swiped open on the home screen only. While a resident is open, the caregiver has to use the menu
 * button, which first shows an unfinished observation note.
 */
function drawerOptions(home: string) {
  return ({ route }: { route: RouteProp<ParamListBase> }): DrawerNavigationOptions =>
    (getFocusedRouteNameFromRoute(route) ?? home) === home ? DRAWER : LOCKED;
}

function drawerContent(drawerContainer: DrawerKind) {
  return function DrawerContent(props: DrawerContentComponentProps): ReactNode {
    return <DrawerContainer {...props} drawerContainer={drawerContainer} />;
  };
}

/** Keeps the Tab key and screen readers out of the screen behind an open drawer. */
function BehindDrawer({ children }: { children: ReactNode }): ReactNode {
  return (
    <InertView isInert={useDrawerStatus() === 'open'} style={cardStyle}>
      {children}
    </InertView>
  );
}

/** React Navigation calls `screenLayout` as a plain function, so it can't use hooks itself. */
const behindDrawer = ({ children }: { children: ReactNode }): ReactElement => <BehindDrawer>{children}</BehindDrawer>;

/** Creates a drawer navigator with a single screen. */
function drawerOf([name, screen]: Route, drawerContainer: DrawerKind, screenName?: string): ComponentType {
  const Drawer = createDrawerNavigator();
  const content = drawerContent(drawerContainer);
  return function SingleScreenDrawer(): ReactNode {
    return (
      <Drawer.Navigator
        initialRouteName={name}
        screenOptions={drawerOptions(name)}
        screenLayout={behindDrawer}
        drawerContent={content}
      >
        <Drawer.Screen name={name} component={screen} {...(screenName && { initialParams: { screenName } })} />
      </Drawer.Navigator>
    );
  };
}

const MedicationPassStack = createStackNavigator();

const MEDICATION_PASS_ROUTES = [
  route('ResidentList', ResidentList),
  route('MedicationPass', MedicationPass),
  route('ShiftSummaryList', ShiftSummaryList),
  route('ResidentInfoAllergies', ResidentInfoAllergies),
  route('HeedwellMobile', HeedwellMobile),
];

function MedicationPassNavigator(): ReactNode {
  return (
    <MedicationPassStack.Navigator initialRouteName="ResidentList" screenOptions={CARD}>
      {MEDICATION_PASS_ROUTES.map(([name, screen]) => (
        <MedicationPassStack.Screen key={name} name={name} component={screen} />
      ))}
    </MedicationPassStack.Navigator>
  );
}

const SERVICES_ROUTES = [
  route('Heedwell', Heedwell),
  route('CreateHeedwellService', CreateHeedwellService),
  route('Unscheduled', Unscheduled),
  route('UnscheduledServiceDetail', UnscheduledServiceDetail),
  route('AboutUs', AboutUs),
];

/** Creates a drawer navigator for the Services. */
function servicesDrawer(home: string, routes: readonly Route[]): ComponentType {
  const Stack = createStackNavigator();
  const Drawer = createDrawerNavigator();
  const content = drawerContent('residentMedPass');

  function ServicesStack(): ReactNode {
    return (
      <Stack.Navigator initialRouteName={home} screenOptions={SERVICES_CARD}>
        {[...routes, ...SERVICES_ROUTES].map(([name, screen]) => (
          <Stack.Screen key={name} name={name} component={screen} />
        ))}
      </Stack.Navigator>
    );
  }

  return function ServicesDrawer(): ReactNode {
    return (
      <Drawer.Navigator screenLayout={behindDrawer} drawerContent={content}>
        <Drawer.Screen name="Home" component={ServicesStack} options={drawerOptions(home)} />
      </Drawer.Navigator>
    );
  };
}

const ScheduleByTimeDrawerNavigator = servicesDrawer('ScheduleByTime', [
  route('ScheduleByTime', ScheduleByTime),
  route('ScheduledServiceDetail', ScheduledServiceDetail),
]);

const ScheduleByTypeDrawerNavigator = servicesDrawer('ScheduleByType', [
  route('ScheduleByType', ScheduleByType),
  route('ScheduledServiceDetailSortByUnit', ScheduledServiceDetailSortByUnit),
  route('FinalBundleConfirmation', FinalBundleConfirmation),
]);

const APP_ROUTES = [
  route('Login', Login),
  route('AboutUs', AboutUs),
  route('DownloadDumpedFile', DumpFiles),
  route('CommunityList', drawerOf(route('CommunityListHome', CommunityList), 'communityProvider')),
  route('ModuleScreen', drawerOf(route('ModuleScreen', ModuleScreen), 'ModuleSelection', 'ModuleScreen')),
  route('ProviderScreen', drawerOf(route('ProviderScreen', ProviderScreen), 'medProvider', 'MedProvider')),
  route(
    'ProviderScreenPrePour',
    drawerOf(route('ProviderScreen', ProviderScreen), 'medProvider', 'MedProviderPrePour'),
  ),
  route('ResidentList', drawerOf(route('ResidentList', MedicationPassNavigator), 'residentMedPass')),
  route('DrawerRootNavigatorScheduleByTime', ScheduleByTimeDrawerNavigator),
  route('DrawerRootNavigatorScheduleByType', ScheduleByTypeDrawerNavigator),
  route('Scanner', Scanner),
  route('ReasonToExit', ReasonToExit),
  route('resetPassword', ResetPasswordScreen),
];

const AppStack = createStackNavigator();
const navigation = createNavigationContainerRef<ParamListBase>();

/**
 * Pages where an automatic sync may start, because it interrupts nobody there. On all other pages, a sync only uploads,
 * unless its request sets `fromModuleScreen`.
 */
const PAGES_WITH_AUTO_SYNC = ['ResidentList', 'ScheduleByTime', 'ScheduleByType'];

function handlePageChange(): void {
  emar.enableAutoSync = PAGES_WITH_AUTO_SYNC.includes(navigation.getCurrentRoute()?.name ?? '');
}

/** Contains all routes of the app. The initial one is the login. */
export class AppStackNavigator extends Component {
  private stopListening: (() => void) | undefined;

  override componentDidMount(): void {
    this.stopListening = onBackPress(this.handleBackPress);
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  /** Fallback for the back button when no screen has handled it. */
  private handleBackPress = (): boolean => {
    if (!navigation.isReady() || !navigation.canGoBack()) return false;
    navigation.goBack();
    return true;
  };

  override render(): ReactNode {
    return (
      <NavigationContainer
        ref={navigation}
        documentTitle={{ enabled: false }}
        onReady={handlePageChange}
        onStateChange={handlePageChange}
      >
        <AppStack.Navigator initialRouteName="Login" screenOptions={STACK_DEFAULTS}>
          {APP_ROUTES.map(([name, screen]) => (
            <AppStack.Screen key={name} name={name} component={screen} {...(name !== 'Login' && { options: CARD })} />
          ))}
        </AppStack.Navigator>
      </NavigationContainer>
    );
  }
}
