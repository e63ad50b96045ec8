import { Component, type ReactNode } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { FoldingPanel } from '../../components/FoldingPanel';
import { checkCircleIcon, rightChevronIcon } from '../../components/icons/controlIcons';
import { KeyboardSpacer } from '../../components/KeyboardSpacer';
import { MedPassNote } from '../../components/medication/MedPassNote';
import { SvgIconView } from '../../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isIOS } from '../../shell/deviceUtils';
import { isRecordComplete, rowsToRecord, type Section } from '../rules/recordView';
import type { RecordFieldsProps } from '../types';
import { FieldChain, fieldKey } from './fieldChain';
import { MedRecordBlock } from './MedRecordBlock';

interface Props extends RecordFieldsProps {
  /** Expands or collapses one of the two sections. */
  expandCollapse: (section: Section, isFolded: boolean) => void;
}

/** Shows the note for the medication pass, and the fields to record with each selected dose. */
export class RecordSection extends Component<Props> {
  private readonly chain = new FieldChain();

  override componentDidMount(): void {
    this.takeFocus();
  }

  override componentDidUpdate(previous: Props): void {
    const wasFolded = previous.form.collapsibleRecordItem && !this.props.form.collapsibleRecordItem;
    if (previous.focus !== this.props.focus || (wasFolded && this.props.focus)) this.takeFocus();
  }

  private takeFocus(): void {
    const { focus } = this.props;
    if (!focus) return;
    const key = fieldKey(focus.Unique_Id, focus.field);
    if (focus.isWaiting) this.chain.show(key);
    else this.chain.focus(key);
  }

  private renderHeading(title: string, isFolded: boolean, isDone = false): ReactNode {
    return (
      <View style={styles.heading}>
        <Text style={styles.title}>{title}</Text>
        {isDone && <SvgIconView iconName={checkCircleIcon(COLOR.GREEN_COLOR)} moreSize={20} />}
        <View style={[styles.angle, !isFolded && styles.open]}>
          <SvgIconView iconName={rightChevronIcon(COLOR.PRIMARY_GREY_6)} moreSize={18} />
        </View>
      </View>
    );
  }

  private renderNote(): ReactNode {
    const { form, values, change, expandCollapse } = this.props;
    const isFolded = form.collapsibleNote;
    return (
      <FoldingPanel
        header={this.renderHeading('Med Pass Note', isFolded)}
        isOpen={!isFolded}
        onToggle={() => expandCollapse('collapsibleNote', !isFolded)}
      >
        <MedPassNote
          label="Med Pass Note"
          collapsible
          value={values.medPassNote}
          onChangeTextHandler={(medPassNote) => change((typed) => ({ ...typed, medPassNote }))}
        />
      </FoldingPanel>
    );
  }

  private renderItems(): ReactNode {
    const { form, values, rules, change, leaveField, expandCollapse } = this.props;
    const { selected, screen } = form;
    const shown = rowsToRecord(selected, rules.settings, rules.isPrePour);
    if (shown.size === 0) return null;
    const isFolded = form.collapsibleRecordItem;
    const isDone = !rules.isPrePour && isRecordComplete(selected, values, rules.settings);
    return (
      <FoldingPanel
        header={this.renderHeading('Record Items', isFolded, isDone)}
        isOpen={!isFolded}
        onToggle={() => expandCollapse('collapsibleRecordItem', !isFolded)}
      >
        {selected.map((row) => {
          const id = row.Unique_Id ?? '';
          const rowForm = values.rows[id];
          if (!rowForm || !shown.has(id)) return null;
          const shared = { selected, screen, rules, change, leaveField, chain: this.chain };
          return <MedRecordBlock key={id} {...shared} row={row} rowForm={rowForm} />;
        })}
      </FoldingPanel>
    );
  }

  override render(): ReactNode {
    return (
      <>
        <ScrollView
          ref={this.chain.keepScroll}
          style={styles.scroll}
          keyboardShouldPersistTaps="handled"
          automaticallyAdjustKeyboardInsets
        >
          <View ref={this.chain.keepContent} style={styles.content}>
            {!this.props.rules.isPrePour && this.renderNote()}
            {this.renderItems()}
          </View>
        </ScrollView>
        {!isIOS && <KeyboardSpacer />}
      </>
    );
  }
}

const styles = StyleSheet.create({
  scroll: { flexShrink: 1, flexGrow: 1 },
  content: { paddingHorizontal: 12, paddingBottom: 12 },
  heading: { flexDirection: 'row', minHeight: 44, alignItems: 'center', gap: 8 },
  title: {
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  angle: { marginLeft: 'auto', transform: [{ rotate: '90deg' }] },
  open: { transform: [{ rotate: '-90deg' }] },
});
