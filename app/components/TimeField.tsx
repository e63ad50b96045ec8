import type { ReactNode } from 'react';
import { Image, StyleSheet, TextInput, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isAndroid } from '../shell/deviceUtils';
import { ICON } from '../shell/icons';
import { TouchArea } from './TouchArea';

const ARROW = 22;

interface Props {
  /** Text in the field, possibly an incomplete time. */
  text: string;
  isMilitary: boolean;
  /** Whether to highlight the field because the typed time isn't allowed. */
  isFaulty: boolean;
  onType: (text: string) => void;
  /** Moves the time one step later. Undefined if the time is already the latest one allowed. */
  onLater?: (() => void) | undefined;
  onEarlier?: (() => void) | undefined;
}

interface ArrowProps {
  label: string;
  icon: number | { uri: string };
  reach: 'above' | 'below';
  onPress: (() => void) | undefined;
}

function Arrow({ label, icon, reach, onPress }: ArrowProps): ReactNode {
  return (
    <TouchArea
      label={label}
      height={ARROW}
      width={ARROW}
      reach={reach}
      isDisabled={!onPress}
      onPress={() => onPress?.()}
    >
      <Image source={icon} style={[styles.arrow, !onPress && styles.disabled]} />
    </TouchArea>
  );
}

/** Input for a time of day, with buttons to move it earlier or later. */
export function TimeField({ text, isMilitary, isFaulty, onType, onLater, onEarlier }: Props): ReactNode {
  return (
    <View style={[styles.field, isFaulty && styles.faulty]}>
      <TextInput
        aria-label="Time"
        value={text}
        maxLength={isMilitary ? 4 : 8}
        maxFontSizeMultiplier={1.5}
        autoCorrect={false}
        keyboardType={isAndroid ? 'visible-password' : 'ascii-capable'}
        style={styles.input}
        onChangeText={onType}
      />
      <View>
        <Arrow label="Later" icon={ICON.ARROW_DROP_UP} reach="above" onPress={onLater} />
        <Arrow label="Earlier" icon={ICON.ARROW_DROP_DOWN} reach="below" onPress={onEarlier} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 52,
    paddingRight: 10,
    borderWidth: 1,
    borderRadius: 4,
    borderColor: COLOR.PRIMARY_GREY_9,
  },
  faulty: { borderColor: COLOR.RED_COLOR },
  input: {
    width: 140,
    height: '100%',
    paddingHorizontal: 10,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
  arrow: { width: ARROW, height: ARROW, opacity: 0.7 },
  disabled: { opacity: 0.3 },
});
