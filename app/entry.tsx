import 'react-native-gesture-handler';

import { AppRegistry, LogBox, Platform, type RootTag } from 'react-native';

import { startQueryLog } from './database/queryLog';
import { App } from './App';

const ROOT_NAME = 'VYN_EMAR_Services';

/** Advice of the navigation against what is meant here: routes of one name inside each other, callbacks as params. */
const ADVICE = /^(Found screens with the same name|Non-serializable values were found)/;

if (__DEV__) {
  const { warn } = console;
  console.warn = (...said: unknown[]) => {
    if (!ADVICE.test(String(said[0]))) warn(...said);
  };
}

LogBox.ignoreAllLogs();
startQueryLog();
AppRegistry.registerComponent(ROOT_NAME, () => App);
// The name under which the generated native projects mount it.
AppRegistry.registerComponent('main', () => App);

if (Platform.OS === 'web') {
  AppRegistry.runApplication(ROOT_NAME, {
    initialProps: {},
    rootTag: document.getElementById('root') as unknown as RootTag,
  });
}
