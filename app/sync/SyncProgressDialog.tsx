import type { ReactNode } from 'react';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';

import { BottomComponentSingleButton } from '../components/dialogs/BottomComponentSingleButton';
import { checkIcon, exclamationCircleIcon } from '../components/icons/controlIcons';
import { InternetNotAvailableWhileUpload } from '../components/dialogs/InternetNotAvailableWhileUpload';
import { PopupDialog } from '../components/dialogs/PopupDialog';
import { popupWidth } from '../components/dialogs/popupWidth';
import { SvgIconView } from '../components/SvgIconView';
import { TopComponentSyncUpload } from '../components/dialogs/TopComponentSyncUpload';
import { SpokenText } from '../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { ICON } from '../shell/icons';
import { getSyncDownloadDlgInfo, getSyncUploadDlgInfo, type SyncDialogPart } from '../shell/syncDialogInfo';
import { processValues } from '../shell/processValues';
import { NO_NET_CONNECTION } from '../shell/texts/loginTexts';
import { REFUSED_MSG, REFUSED_TITLE, STORAGE_FULL, SYNC_STATUS } from '../shell/texts/syncTexts';
import { RefusedMedications } from './RefusedMedications';
import type { SyncProgress } from './syncState';
import { SyncUpdateLog } from './SyncUpdateLog';

export interface SyncPopupProps extends Omit<SyncProgress, 'isShown' | 'isChecking'> {
  visible: boolean;
  isNetAvail: boolean;
  onCloseSyncDlg: () => void;
  onTryAgainSyncDlg: () => void;
  handleNoInternet: () => void;
}

const MARK = 24;

function PartIcon({ icon }: { icon: SyncDialogPart['Icon'] }): ReactNode {
  if (!icon) return null;
  if (icon === 'spinner') {
    return <Image source={ICON.LOADING_SPINNER} accessibilityLabel="In progress" style={styles.mark} />;
  }
  const isDone = icon === 'done';
  return (
    <View role="img" aria-label={isDone ? 'Done' : 'Failed'}>
      <SvgIconView
        iconName={isDone ? checkIcon(COLOR.GREEN_COLOR) : exclamationCircleIcon(COLOR.RED_COLOR)}
        moreSize={MARK}
      />
    </View>
  );
}

/** Shows the progress of a sync and, if it fails, the reason and a button to try again. */
export function SyncProgressDialog(props: SyncPopupProps): ReactNode {
  const { syncStatus, isUploadingCompleted, isUploadOnly, downloadingStatus } = props;
  const upload = getSyncUploadDlgInfo(syncStatus, isUploadingCompleted, isUploadOnly);
  const download = isUploadOnly ? {} : getSyncDownloadDlgInfo(downloadingStatus, isUploadingCompleted);
  const shown = download.ErrorMsg === undefined ? upload : download;
  const hasRefusals = upload.Icon === 'done' && props.notSynced > 0;
  const isRefusalShown = hasRefusals && syncStatus === SYNC_STATUS.COMPLETED;
  return (
    <>
      <PopupDialog isVisible={props.visible} width={popupWidth(500)}>
        <TopComponentSyncUpload
          centerTitle={isRefusalShown ? REFUSED_TITLE : (shown.Title ?? '')}
          showUploadCrossIcon={props.showUploadCrossIcon}
          action={props.onCloseSyncDlg}
        />
        <View style={styles.divider} />
        <View style={styles.row}>
          <Text style={styles.text}>Uploading</Text>
          <PartIcon icon={hasRefusals ? 'warning' : upload.Icon} />
        </View>
        {!isUploadOnly && (
          <View style={styles.row}>
            <Text style={styles.text}>Downloading</Text>
            <PartIcon icon={download.Icon} />
          </View>
        )}
        <View style={styles.log}>
          {props.visible && (
            <SyncUpdateLog isUploadPopup notSynced={props.notSynced} isUploadingCompleted={isUploadingCompleted} />
          )}
        </View>
        {isRefusalShown && (
          <>
            <ScrollView style={styles.refused} contentContainerStyle={styles.refusedNames}>
              <RefusedMedications {...props.syncFailMedications} />
              <SpokenText style={styles.failure}>{REFUSED_MSG}</SpokenText>
            </ScrollView>
            <BottomComponentSingleButton title="OK" action={props.onCloseSyncDlg} />
          </>
        )}
        {shown.ErrorMsg && (
          <SpokenText style={styles.failure}>
            {`${processValues.isStorageFull ? STORAGE_FULL : shown.ErrorMsg}\n${shown.ErrorMsgLineTwo ?? ''}`}
          </SpokenText>
        )}
        {shown.ButtonName && <BottomComponentSingleButton title={shown.ButtonName} action={props.onTryAgainSyncDlg} />}
      </PopupDialog>
      <InternetNotAvailableWhileUpload
        isVisible={props.visible && !props.isNetAvail}
        alertTitle="Alert"
        alertMsg={NO_NET_CONNECTION.NO_INTERNET}
        buttonName_2="Ok"
        onRightButtonClick={props.handleNoInternet}
      />
    </>
  );
}

const { MEDIUM_16, LARGE_18 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  divider: { height: 1, marginBottom: 8, backgroundColor: COLOR.PRIMARY_GREY_C },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 36,
    paddingHorizontal: 16,
  },
  text: { fontFamily: FONT_FAMILY_MOBILE.MEDIUM, fontSize: LARGE_18, color: COLOR.PRIMARY_GREY_3 },
  mark: { width: MARK, height: MARK },
  log: { paddingHorizontal: 16, paddingVertical: 8 },
  refused: { flexGrow: 0, maxHeight: 320 },
  refusedNames: { padding: 16, gap: 12 },
  failure: {
    paddingHorizontal: 10,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: MEDIUM_16,
    textAlign: 'center',
    color: COLOR.RED_COLOR,
  },
});
