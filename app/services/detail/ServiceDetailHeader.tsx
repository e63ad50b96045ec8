import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { CommunityClock } from '../../components/headers/CommunityClock';
import { scheduleHeaderStyles } from '../../components/headers/scheduleHeaderStyles';
import { UnderStatusBar } from '../../components/headers/UnderStatusBar';
import { IconButton } from '../../components/IconButton';
import { leftChevronIcon } from '../../components/icons/controlIcons';
import { COLOR } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';

interface Props {
  title: string;
  preferredName?: string;
  /** Hides the back button while the screen can't be left. */
  isBackButtonDisabled?: boolean;
  onBackPress: () => void;
  /** Rendered on the right side. */
  children?: ReactNode;
}

/** Title bar for the screens of a single resident. */
export function ServiceDetailHeader(props: Props): ReactNode {
  const { title, preferredName = '', isBackButtonDisabled = false, onBackPress, children } = props;
  return (
    <UnderStatusBar>
      <View role="banner" style={scheduleHeaderStyles.container}>
        <View style={styles.side}>
          {isBackButtonDisabled ? (
            <View style={styles.noButton} />
          ) : (
            <IconButton
              label="Back"
              iconName={leftChevronIcon(COLOR.PRIMARY_WHITE)}
              size={25}
              style={styles.back}
              onPress={onBackPress}
            />
          )}
        </View>
        <View style={styles.middle}>
          <Text role="heading" numberOfLines={1} style={[scheduleHeaderStyles.text, styles.title]}>
            {preferredName === '' ? title : `${title} "${preferredName}"`}
          </Text>
          <CommunityClock />
        </View>
        <View style={[styles.side, styles.right]}>{children ?? <View style={styles.noButton} />}</View>
      </View>
    </UnderStatusBar>
  );
}

const FONT_SIZE = isTabletOrIpad() ? 22 : 18;

const styles = StyleSheet.create({
  // The sides are only as wide as their content, so that a long name gets the remaining space.
  side: { flexGrow: 1, flexShrink: 0, minWidth: 44, alignItems: 'flex-start' },
  middle: { flexShrink: 1, alignItems: 'center' },
  right: { alignItems: 'flex-end' },
  back: { marginLeft: -10 },
  /** Keeps the title centered if one side has no button. */
  noButton: { width: 25 },
  title: { fontSize: FONT_SIZE, lineHeight: Math.round(FONT_SIZE * 1.2) },
});
