import { Alert } from 'react-native';

/** Shows an alert that can be closed only with its button. */
export function showOneButtonAlert(title: string, message: string, button: string, onPress?: () => void): void {
  Alert.alert(title, message, [{ text: button, ...(onPress && { onPress }) }], { cancelable: false });
}
