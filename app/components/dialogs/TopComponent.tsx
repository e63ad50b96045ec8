import { type ReactNode, use } from 'react';
import { StyleSheet, Text } from 'react-native';

import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { DialogTitleContext } from './dialogTitle';

interface Props {
  title?: string;
}

export function TopComponent({ title = '' }: Props): ReactNode {
  return (
    <Text role="heading" id={use(DialogTitleContext)} style={styles.title}>
      {title}
    </Text>
  );
}

const styles = StyleSheet.create({
  title: {
    paddingVertical: 6,
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.LARGE_18 + 1,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_3,
  },
});
