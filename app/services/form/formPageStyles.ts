import { StyleSheet } from 'react-native';

import { COLOR } from '../../shell/constants';

/** A page of fields with its buttons below them. */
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
