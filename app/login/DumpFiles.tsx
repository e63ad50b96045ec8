import { Component, type ReactNode } from 'react';
import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native';

import { BottomComponentTwoButtons } from '../components/dialogs/BottomComponentTwoButtons';
import { CenterComponent } from '../components/dialogs/CenterComponent';
import { IconButton } from '../components/IconButton';
import { AppIcons } from '../components/icons/appIcons';
import { closeIcon } from '../components/icons/controlIcons';
import { PopupDialog } from '../components/dialogs/PopupDialog';
import { TopComponent } from '../components/dialogs/TopComponent';
import { onBackPress } from '../platform/backButton';
import { lockToPortrait } from '../platform/orientation';
import { mayUseDownloads, openTextFile } from '../platform/textFiles';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { isIOS, isTabletOrIpad } from '../shell/deviceUtils';
import { printLog } from '../shell/logger';
import type { Navigation } from '../shell/navigationUtils';
import { showToast } from '../shell/toastUtil';
import { deleteDump, downloadDump, type DumpFile, listDumpFiles, noteClosed } from './dumpFolder';
import { TitleBar } from './TitleBar';

const ICON_SIZE = 32;
const isTablet = isTabletOrIpad();

interface Props {
  navigation: Navigation;
  route: { params?: { getFileListAvailableToDownload?: () => Promise<void> } };
}

interface State {
  files: readonly DumpFile[];
  /** The file to delete, while the user is asked for confirmation. */
  fileToDelete?: string | undefined;
}

/** The "Download Shift Log" screen. Lists the files with unsent work from sessions discarded on this device. */
export class DumpFiles extends Component<Props, State> {
  override state: State = { files: [] };

  private stopListening?: () => void;

  override componentDidMount(): void {
    if (!isTablet) lockToPortrait();
    this.stopListening = onBackPress(() => {
      void this.close();
      return true;
    });
    void this.buildList();
  }

  override componentWillUnmount(): void {
    this.stopListening?.();
  }

  private async buildList(isAfterDelete = false): Promise<void> {
    try {
      const files = await listDumpFiles();
      this.setState({ files });
      if (files.length === 0 && isAfterDelete) await this.close();
    } catch (error) {
      printLog('DumpFiles: buildList', error);
    }
  }

  private close = async (): Promise<void> => {
    await noteClosed().catch((error: unknown) => printLog('DumpFiles: close', error));
    await this.props.route.params?.getFileListAvailableToDownload?.();
    this.props.navigation.goBack();
  };

  private async download(file: DumpFile): Promise<void> {
    try {
      if (isIOS) await openTextFile(file.name);
      else if (await mayUseDownloads()) {
        showToast(`${await downloadDump(file)} has been downloaded`);
        await this.buildList();
      } else showToast('Read and write permissions have not been granted');
    } catch (error) {
      printLog('DumpFiles: download', error);
      showToast(`something went wrong to download file ${file.name}`);
    }
  }

  private confirmDelete = async (): Promise<void> => {
    const { fileToDelete = '' } = this.state;
    try {
      await deleteDump(fileToDelete);
    } catch (error) {
      printLog('DumpFiles: delete', error);
      showToast(`something went wrong to delete file ${fileToDelete}`);
      return;
    }
    this.cancelDelete();
    await this.buildList(true);
  };

  private cancelDelete = (): void => this.setState({ fileToDelete: undefined });

  private renderRow(file: DumpFile): ReactNode {
    const hasDeleteButtons = this.state.files.some(({ canDelete }) => canDelete);
    return (
      <View style={styles.row}>
        <Text style={styles.name}>{file.name}</Text>
        <View style={styles.controls}>
          <IconButton
            label={`Download ${file.name}`}
            iconName={AppIcons.downloadDumped}
            size={ICON_SIZE}
            onPress={() => void this.download(file)}
          />
          {file.canDelete && (
            <IconButton
              label={`Delete ${file.name}`}
              iconName={AppIcons.deleteIcon}
              size={ICON_SIZE}
              onPress={() => this.setState({ fileToDelete: file.name })}
            />
          )}
          {hasDeleteButtons && !file.canDelete && <View style={styles.space} />}
        </View>
      </View>
    );
  }

  override render(): ReactNode {
    const { files, fileToDelete } = this.state;
    return (
      <View style={styles.screen}>
        <TitleBar
          title="Download Shift Log"
          label="Close"
          iconName={closeIcon(COLOR.PRIMARY_WHITE)}
          onLeave={() => void this.close()}
        />
        <FlatList
          data={files}
          keyExtractor={({ name }) => name}
          renderItem={({ item }) => this.renderRow(item)}
          ListEmptyComponent={<ActivityIndicator size="large" color={COLOR.PRIMARY_BLUE} style={styles.busy} />}
        />
        <PopupDialog
          isVisible={fileToDelete !== undefined}
          width={isTablet ? 400 : '95%'}
          onRequestClose={this.cancelDelete}
        >
          <TopComponent title="Confirm" />
          <CenterComponent message={`Are you sure you want to delete ${fileToDelete ?? ''}?`} />
          <BottomComponentTwoButtons
            title1="No"
            action1={this.cancelDelete}
            title2="Yes"
            action2={() => void this.confirmDelete()}
          />
        </PopupDialog>
      </View>
    );
  }
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: COLOR.PRIMARY_WHITE },
  busy: { margin: 40 },
  row: {
    flexDirection: isTablet ? 'row' : 'column',
    justifyContent: 'space-between',
    alignItems: isTablet ? 'center' : 'flex-start',
    gap: 10,
    padding: 16,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
  },
  name: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  controls: { flexDirection: 'row', gap: 24 },
  space: { width: ICON_SIZE },
});
