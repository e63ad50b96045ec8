import { type BarcodeType, CameraView, useCameraPermissions } from 'expo-camera';
import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, Text, type TextStyle, View } from 'react-native';

import { prepareDecoder } from './barcodeDecoder';

const BARCODE_TYPES: BarcodeType[] = [
  'code128',
  'code93',
  'code39',
  'codabar',
  'itf14',
  'ean13',
  'ean8',
  'upc_e',
  'upc_a',
  'qr',
  'pdf417',
  'datamatrix',
  'aztec',
];
const SETTINGS = { barcodeTypes: BARCODE_TYPES };

export interface BarcodeRead {
  data: string;
  /** The name of the barcode's type, which devices write in different ways. */
  type: string;
}

interface Props {
  /** Called repeatedly while a code is in the picture. */
  onRead: (read: BarcodeRead) => void;
  /** The style of the text that is shown if there is no picture. */
  messageStyle: TextStyle;
  /** Lies over the picture. */
  children: ReactNode;
}

/** Shows the camera's picture. Asks for permission to use the camera, if needed. */
export function BarcodeCamera({ onRead, messageStyle, children }: Props): ReactNode {
  const [permission, askPermission] = useCameraPermissions();
  const [isAsked, setIsAsked] = useState(false);
  const [isMissing, setIsMissing] = useState(false);
  const needsAnswer = permission !== null && !permission.granted && !isAsked;
  useEffect(prepareDecoder, []);
  useEffect(() => {
    if (!needsAnswer) return;
    askPermission()
      .catch(() => setIsMissing(true))
      .finally(() => setIsAsked(true));
  }, [needsAnswer, askPermission]);

  const isRefused = isAsked && !permission?.granted;
  if (isMissing || isRefused) {
    return (
      <View style={[styles.fill, styles.empty]}>
        <Text style={messageStyle}>
          {isMissing
            ? 'The camera cannot be used at the moment.'
            : "Scanning needs the camera. Please allow camera access in this device's settings."}
        </Text>
      </View>
    );
  }
  return (
    <View style={styles.fill}>
      {permission?.granted && (
        <CameraView
          style={styles.fill}
          facing="back"
          barcodeScannerSettings={SETTINGS}
          onBarcodeScanned={onRead}
          onMountError={() => setIsMissing(true)}
        />
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  empty: { alignItems: 'center', justifyContent: 'center', padding: 24 },
});
