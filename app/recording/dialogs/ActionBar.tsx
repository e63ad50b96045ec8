import type { ReactNode } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { checkIcon, closeIcon } from '../../components/icons/controlIcons';
import { SvgIconView } from '../../components/SvgIconView';
import { TouchArea } from '../../components/TouchArea';
import type { ButtonNames } from '../../emar/writers/recordItems';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import type { RecordAction } from '../types';

interface Props {
  /** An empty one isn't offered. */
  names: ButtonNames;
  onPress: (action: RecordAction) => void;
}

const isTablet = isTabletOrIpad();
const ICON_SIZE = 18;

interface Offer {
  action: RecordAction;
  title: string;
  colour: string;
  icon: ReactNode;
}

function offersOf({ Attempted, NotGiven, GivenOrPoured }: ButtonNames): Offer[] {
  const isPoured = GivenOrPoured === 'Poured';
  const icon = (iconName: string): ReactNode => <SvgIconView iconName={iconName} moreSize={ICON_SIZE} />;
  const offers: Offer[] = [
    {
      action: 'Attempted',
      title: Attempted,
      colour: COLOR.PRIMARY_BLUE,
      icon: <Image source={ICON.ATTEMPTED_ICON} style={styles.icon} />,
    },
    { action: 'NotGiven', title: NotGiven, colour: '#c62828', icon: icon(closeIcon(COLOR.PRIMARY_WHITE)) },
    {
      action: isPoured ? 'Poured' : 'Given',
      title: isPoured ? 'POURED' : GivenOrPoured,
      colour: '#1b7f2a',
      icon: icon(checkIcon(COLOR.PRIMARY_WHITE)),
    },
  ];
  // On tablets each action keeps its place, so that "Given" never lies where "Not Given" was.
  return isTablet ? offers : offers.filter(({ title }) => title !== '');
}

/** What can be recorded of the selected doses. */
export function ActionBar({ names, onPress }: Props): ReactNode {
  return (
    <View role="toolbar" style={styles.bar}>
      {offersOf(names).map(({ action, title, colour, icon }) =>
        title === '' ? (
          <View key={action} style={styles.gap} />
        ) : (
          <TouchArea key={action} label={title} height={44} style={styles.area} onPress={() => onPress(action)}>
            <View style={[styles.button, { backgroundColor: colour }]}>
              {icon}
              <Text
                numberOfLines={1}
                adjustsFontSizeToFit
                minimumFontScale={0.7}
                maxFontSizeMultiplier={1.3}
                style={styles.title}
              >
                {title}
              </Text>
            </View>
          </TouchArea>
        ),
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', gap: 8, padding: 8 },
  area: { flexGrow: 1, flexShrink: 1 },
  gap: { width: '31%' },
  button: {
    flexDirection: 'row',
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    paddingHorizontal: 4,
    borderRadius: 4,
  },
  icon: { width: ICON_SIZE, height: ICON_SIZE, tintColor: COLOR.PRIMARY_WHITE },
  title: {
    flexShrink: 1,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: isTablet ? FONT_STYLE.FONT_SIZE.MEDIUM_16 - 2 : FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_WHITE,
  },
});
