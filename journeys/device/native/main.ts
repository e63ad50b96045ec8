/** Simulates the native side of a tablet, as far as the app needs it. Runs in the engine, before the app's bundle. */
import './scheduler';
import './renderer';
import './reactNative';
import './expo';
import './caregiver';
