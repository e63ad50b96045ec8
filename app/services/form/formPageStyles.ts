import { StyleSheet } from 'react-native';

import { COLOR } from '../../shell/constants';

/** Styles for a page of fields with buttons below them. */
export const formPageStyles = StyleSheet.create({
  page: { flex: 1 },
  content: { padding: 16 },
  buttons: {
    flexDirection: 'row',
    marginTop: 12,
    paddingTop: 16,
    borderTopWidth: 1,
    borderTopColor: COLOR.PRIMARY_GREY_C,
  },
});
