import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';

interface SectionProps {
  title: string;
  children: ReactNode;
}

/** A titled section of the visit summary, such as the confirmed services. */
export function ConfirmationSection({ title, children }: SectionProps): ReactNode {
  return (
    <>
      <View style={styles.band}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
      </View>
      {children}
    </>
  );
}

interface RowProps {
  label: string;
  children: ReactNode;
}

export function ConfirmationRow({ label, children }: RowProps): ReactNode {
  return (
    <View style={styles.row}>
      <Text style={styles.label}>{label}</Text>
      {typeof children === 'object' ? children : <Text style={styles.value}>{children}</Text>}
    </View>
  );
}

/** Read-only box that shows a number of minutes. */
export function MinutesBox({ minutes }: { minutes: number }): ReactNode {
  return (
    <View style={styles.box}>
      <Text style={styles.value}>{minutes}</Text>
    </View>
  );
}

const text = { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: 17 } as const;

const styles = StyleSheet.create({
  band: {
    marginTop: 16,
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_6,
    backgroundColor: COLOR.PRIMARY_GREY_F2,
  },
  title: { ...text, fontSize: 18, fontFamily: FONT_FAMILY_MOBILE.MEDIUM, color: COLOR.BLACK_COLOR },
  row: {
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderColor: COLOR.PRIMARY_GREY_C,
  },
  label: { ...text, width: 130, color: COLOR.PRIMARY_GREY_6 },
  value: { ...text, flexShrink: 1, color: COLOR.BLACK_COLOR },
  box: {
    width: 122,
    height: 42,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: COLOR.PRIMARY_GREY_F2,
  },
});
