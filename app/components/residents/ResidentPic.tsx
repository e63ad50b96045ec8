import type { ReactNode } from 'react';
import { Image } from 'react-native';

import { BASE_64_IMAGE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import { getResponsiveValue } from '../../shell/responsiveSize';

const SIZE = getResponsiveValue(isTabletOrIpad() ? 15 : 75);

interface Props {
  /** Base64-encoded PNG. Empty if the resident has no picture. */
  picture: string;
}

export function ResidentPic({ picture }: Props): ReactNode {
  return (
    <Image
      alt="Resident"
      source={picture ? { uri: BASE_64_IMAGE + picture } : ICON.RESIDENT_DEFAULT_IMG}
      style={{ width: SIZE, height: SIZE, borderRadius: 8 }}
    />
  );
}
