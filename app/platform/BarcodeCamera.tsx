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
  /** Name of the barcode format. Its spelling differs between devices. */
  type: string;
}

interface Props {
  /** Called repeatedly while a barcode is in view. */
  onRead: (read: BarcodeRead) => void;
  /** Style of the message that is shown when there is no camera preview. */
  messageStyle: TextStyle;
  /** Overlay on top of the camera preview. */
  children: ReactNode;
}

/** Shows the camera preview. Requests permission to use the camera, if needed. */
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
