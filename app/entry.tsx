// Must come first. It replaces a browser function that react-native-web looks up only once, when it is loaded.
import './platform/idleTime';
import 'react-native-gesture-handler';

import { AppRegistry, LogBox, Platform, type RootTag } from 'react-native';

import { startQueryLog } from './database/queryLog';
import { App } from './App';

const ROOT_NAME = 'VYN_EMAR_Services';

/**
 * Warnings of the navigation library that are ignored. Nested routes with the same name and callbacks as params are
 * intended.
 */
const ADVICE = /^(Found screens with the same name|Non-serializable values were found)/;

if (__DEV__) {
  const { warn } = console;
  console.warn = (...message: unknown[]) => {
    if (!ADVICE.test(String(message[0]))) warn(...message);
  };
}

LogBox.ignoreAllLogs();
startQueryLog();
AppRegistry.registerComponent(ROOT_NAME, () => App);
// The generated native projects mount the app under this name.
AppRegistry.registerComponent('main', () => App);

if (Platform.OS === 'web') {
  AppRegistry.runApplication(ROOT_NAME, {
    initialProps: {},
    rootTag: document.getElementById('root') as unknown as RootTag,
  });
}
