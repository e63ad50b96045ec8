import { Alert } from 'react-native';

/** An alert that only its button closes. */
export function showOneButtonAlert(title: string, message: string, button: string, onPress?: () => void): void {
  Alert.alert(title, message, [{ text: button, ...(onPress && { onPress }) }], { cancelable: false });
}
