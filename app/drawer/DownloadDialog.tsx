import type { ReactNode } from 'react';
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native';

import { BottomComponentSingleButton } from '../components/dialogs/BottomComponentSingleButton';
import { IconButton } from '../components/IconButton';
import { AppIcons } from '../components/icons/appIcons';
import { checkIcon, closeIcon } from '../components/icons/controlIcons';
import { DialogHeader } from '../components/dialogs/DialogHeader';
import { PopupDialog } from '../components/dialogs/PopupDialog';
import { popupWidth } from '../components/dialogs/popupWidth';
import { SvgIconView } from '../components/SvgIconView';
import { SpokenText } from '../platform/SpokenText';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { ICON } from '../shell/icons';
import type { ModuleDownloadState } from './moduleDownload';

const MARK = 22;

interface Props {
  isVisible: boolean;
  rows: readonly string[];
  state: ModuleDownloadState;
  onClose: () => void;
  onTryAgain: () => void;
}

function Mark({ state }: { state: 'running' | 'failed' | 'done' }): ReactNode {
  if (state === 'running') {
    return <Image source={ICON.LOADING_SPINNER} accessibilityLabel="In progress" style={styles.mark} />;
  }
  const isDone = state === 'done';
  return (
    <View role="img" aria-label={isDone ? 'Done' : 'Failed'}>
      <SvgIconView iconName={isDone ? checkIcon(COLOR.GREEN_COLOR) : AppIcons.alert} moreSize={MARK} />
    </View>
  );
}

/** Shows the progress of a module's first download. */
export function DownloadDialog({ isVisible, rows, state, onClose, onTryAgain }: Props): ReactNode {
  const { isRunning, isComplete, hasNoNetwork, failure, doneRows, isCloseOffered } = state;
  const hasFailed = !isRunning && !isComplete && !hasNoNetwork;
  return (
    <PopupDialog isVisible={isVisible} width={popupWidth(540)}>
      <DialogHeader
        left={
          (isCloseOffered || hasFailed) && (
            <IconButton label="Close" iconName={closeIcon(COLOR.PRIMARY_GREY_6)} size={24} onPress={onClose} />
          )
        }
        title="Downloading & Syncing Data"
        titleLines={3}
        sideWidth={32}
        style={styles.titleRow}
        titleStyle={styles.title}
      />
      <View style={styles.row}>
        <Text style={styles.stage}>Downloading</Text>
        <Mark state={isRunning ? 'running' : isComplete ? 'done' : 'failed'} />
      </View>
      <View style={styles.row}>
        <Text style={styles.stage}>Syncing</Text>
      </View>
      <ScrollView style={styles.list}>
        {rows.map((row) => {
          const isDone = isComplete || doneRows.includes(row);
          return (
            <View key={row} style={[styles.row, !isDone && styles.pending]}>
              <Text style={styles.text}>{row}</Text>
              {isDone && <Mark state="done" />}
            </View>
          );
        })}
      </ScrollView>
      {hasFailed && (
        <View style={styles.footer}>
          <SpokenText style={styles.failure}>{failure}</SpokenText>
          <BottomComponentSingleButton title="Try again" action={onTryAgain} />
        </View>
      )}
    </PopupDialog>
  );
}

const { MEDIUM_16, LARGE_18, XL_20 } = FONT_STYLE.FONT_SIZE;

const styles = StyleSheet.create({
  titleRow: { minHeight: 44, paddingHorizontal: 0 },
  title: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: XL_20, color: COLOR.PRIMARY_GREY_3 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    minHeight: 30,
    paddingHorizontal: 10,
  },
  pending: { opacity: 0.4 },
  stage: {
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: LARGE_18,
    color: COLOR.PRIMARY_GREY_3,
  },
  text: { fontFamily: FONT_FAMILY_MOBILE.NORMAL, fontSize: MEDIUM_16, color: COLOR.PRIMARY_GREY_3 },
  list: { flexGrow: 0, flexShrink: 1, marginLeft: 16 },
  mark: { width: MARK, height: MARK },
  footer: { paddingTop: 8 },
  failure: {
    paddingHorizontal: 10,
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: MEDIUM_16,
    textAlign: 'center',
    color: COLOR.RED_COLOR,
  },
});
