import type { ReactNode } from 'react';
import { Image, StyleSheet } from 'react-native';

export function CardRowImage({ path }: { path: string }): ReactNode {
  return <Image alt="Medication" source={{ uri: path }} resizeMode="contain" style={styles.image} />;
}

const styles = StyleSheet.create({ image: { width: 145, height: 109, marginVertical: 5, alignSelf: 'center' } });
