import { DrawerActions } from '@react-navigation/native';
import type { ReactNode } from 'react';
import { Image, StyleSheet } from 'react-native';

import { COLOR } from '../../shell/constants';
import { ICON } from '../../shell/icons';
import type { Navigation } from '../../shell/navigationUtils';
import { TouchArea } from '../TouchArea';

const SIZE = 26;

interface Props {
  navigation: Navigation;
}

/** Button that opens the side drawer. */
export function MenuButton({ navigation }: Props): ReactNode {
  return (
    <TouchArea label="Menu" height={SIZE} width={SIZE} onPress={() => navigation.dispatch(DrawerActions.openDrawer())}>
      <Image source={ICON.MENU_ICON} style={styles.icon} />
    </TouchArea>
  );
}

const styles = StyleSheet.create({ icon: { width: SIZE, height: SIZE, tintColor: COLOR.PRIMARY_WHITE } });
