import { Alert } from 'react-native';

/** Shows a system alert that can only be closed with its button. */
export function showOneButtonAlert(title: string, message: string, button: string, onPress?: () => void): void {
  Alert.alert(title, message, [{ text: button, ...(onPress && { onPress }) }], { cancelable: false });
}
