import type { ReactNode } from 'react';

import { getRouteName } from '../../emar/drawerRoute';
import { SpokenText } from '../../platform/SpokenText';
import { DRAWER_LIST_NAME } from '../../shell/texts/systemTables';
import { BottomComponentTwoButtons } from './BottomComponentTwoButtons';
import { CenterComponentContainer } from './CenterComponentContainer';
import { PopupDialog } from './PopupDialog';
import { popupWidth } from './popupWidth';
import { sharedStyles } from '../sharedStyles';
import { TopComponent } from './TopComponent';

interface Props {
  visible: boolean;
  drawerListItemName: string;
  messageUp?: string | undefined;
  showAlertHandler: () => void;
  onLogout: (route: string) => void;
}

const NAMED_IN_QUESTION: readonly string[] = [
  DRAWER_LIST_NAME.CHANGE_PROVIDER,
  DRAWER_LIST_NAME.CHANGE_COMMUNITY,
  DRAWER_LIST_NAME.CHANGE_MED_PASS,
  DRAWER_LIST_NAME.CHANGE_PRE_POUR,
  'Services',
];

/** Asks for confirmation before a drawer action. */
export function DrawerActionDialog({
  visible,
  drawerListItemName,
  messageUp = '',
  showAlertHandler,
  onLogout,
}: Props): ReactNode {
  const question = NAMED_IN_QUESTION.includes(drawerListItemName) ? `${messageUp}${drawerListItemName}?` : messageUp;
  const handleConfirm = (): void => {
    showAlertHandler();
    onLogout(getRouteName(drawerListItemName));
  };
  return (
    <PopupDialog isVisible={visible} width={popupWidth(400)} onRequestClose={showAlertHandler}>
      <TopComponent title="Confirm" />
      <CenterComponentContainer>
        <SpokenText
          style={[sharedStyles.closeMedicationMessageText, { textAlign: question.includes('\n') ? 'left' : 'center' }]}
        >
          {question}
        </SpokenText>
      </CenterComponentContainer>
      <BottomComponentTwoButtons title1="No" action1={showAlertHandler} title2="Yes" action2={handleConfirm} />
    </PopupDialog>
  );
}
