import { Component, type ComponentType, type ReactNode } from 'react';
import type { DimensionValue } from 'react-native';

import { getRouteName } from '../../emar/drawerRoute';
import { SpokenText } from '../../platform/SpokenText';
import type { SyncFailMedications, SyncState } from '../../shell/syncDialogInfo';
import { DRAWER_LIST_NAME } from '../../shell/texts/systemTables';
import { BottomComponentTwoButtons } from './BottomComponentTwoButtons';
import { CenterComponentContainer } from './CenterComponentContainer';
import { PopupDialog } from './PopupDialog';
import { popupWidth } from './popupWidth';
import { sharedStyles } from '../sharedStyles';
import { TopComponent } from './TopComponent';

export interface SyncPopupProps {
  visible: boolean;
  /** Passed back to `onTryAgainSyncDlg` when the user retries. */
  routName: string;
  syncStatus: SyncState;
  downloadingStatus: SyncState;
  isUploadingCompleted: boolean;
  isUploadOnly: boolean;
  notSynced: number;
  syncFailMedications: SyncFailMedications;
  showUploadCrossIcon: boolean;
  isNetAvail: boolean;
  onCloseSyncDlg: () => void;
  onTryAgainSyncDlg: (routName: string, isDownload?: boolean) => void;
  handleNoInternet: () => void;
}

interface Props extends Omit<SyncPopupProps, 'routName' | 'isNetAvail' | 'notSynced'> {
  isNetAvail?: boolean;
  notSynced?: number;
  /** Passed in by the drawer to avoid a circular import: the sync popup uses these dialogs itself. */
  SyncProgressDialog: ComponentType<SyncPopupProps>;
  drawerListItemName: string;
  messageUp?: string;
  closeAppDialogueTitle?: string;
  buttonName_1?: string;
  buttonName_2: string;
  dialogWidth?: DimensionValue;
  showAlertHandler: (isShown: false) => void;
  onLogout: (route: string) => void;
}

interface State {
  /** Route of the last confirmed action. */
  routName: string;
}

const NAMED_IN_QUESTION: readonly string[] = [
  DRAWER_LIST_NAME.CHANGE_PROVIDER,
  DRAWER_LIST_NAME.CHANGE_COMMUNITY,
  DRAWER_LIST_NAME.CHANGE_MED_PASS,
  DRAWER_LIST_NAME.CHANGE_PRE_POUR,
  'Services',
];

/** Asks for confirmation before a drawer action. For the sync entry, shows the sync popup instead. */
export class DrawerActionDialog extends Component<Props, State> {
  override state: State = { routName: '' };

  private handleClose = (): void => {
    this.props.showAlertHandler(false);
  };

  private handleConfirm = (): void => {
    const { drawerListItemName, showAlertHandler, onLogout } = this.props;
    showAlertHandler(false);
    const routName = getRouteName(drawerListItemName);
    this.setState({ routName });
    onLogout(routName);
  };

  private renderSyncPopup(): ReactNode {
    const { SyncProgressDialog, isNetAvail = true, notSynced = 0, ...sync } = this.props;
    return (
      <SyncProgressDialog
        visible={sync.visible}
        routName={this.state.routName}
        syncStatus={sync.syncStatus}
        downloadingStatus={sync.downloadingStatus}
        isUploadingCompleted={sync.isUploadingCompleted}
        isUploadOnly={sync.isUploadOnly}
        notSynced={notSynced}
        syncFailMedications={sync.syncFailMedications}
        showUploadCrossIcon={sync.showUploadCrossIcon}
        isNetAvail={isNetAvail}
        onCloseSyncDlg={sync.onCloseSyncDlg}
        onTryAgainSyncDlg={sync.onTryAgainSyncDlg}
        handleNoInternet={sync.handleNoInternet}
      />
    );
  }

  override render(): ReactNode {
    const { visible, drawerListItemName, messageUp = '', closeAppDialogueTitle, dialogWidth } = this.props;
    if (drawerListItemName === DRAWER_LIST_NAME.SYNC_DATA) return this.renderSyncPopup();
    const question = NAMED_IN_QUESTION.includes(drawerListItemName) ? `${messageUp}${drawerListItemName}?` : messageUp;
    return (
      <PopupDialog isVisible={visible} width={popupWidth(dialogWidth)} onRequestClose={this.handleClose}>
        <TopComponent title={closeAppDialogueTitle || 'Alert'} />
        <CenterComponentContainer>
          <SpokenText
            style={[
              sharedStyles.closeMedicationMessageText,
              { textAlign: question.includes('\n') ? 'left' : 'center' },
            ]}
          >
            {question}
          </SpokenText>
        </CenterComponentContainer>
        <BottomComponentTwoButtons
          title1={this.props.buttonName_1 || 'Cancel'}
          action1={this.handleClose}
          title2={this.props.buttonName_2}
          action2={this.handleConfirm}
        />
      </PopupDialog>
    );
  }
}
