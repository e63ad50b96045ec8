import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import { type LayoutChangeEvent, Pressable, ScrollView, StyleSheet, Text } from 'react-native';

import type { PassTab } from '../../recording/types';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { entryText, type ListEntry, listEntries } from '../side/passMenu';
import type { PassPartProps } from '../types';

/** What of the tab before stays in sight. */
const BEFORE = 40;

interface LabelProps {
  entry: ListEntry;
  focused: boolean;
}

function MedPassTabLabel({ entry, focused }: LabelProps): ReactNode {
  return <Text style={[styles.label, focused && styles.focusedLabel]}>{entryText(entry)}</Text>;
}

/** The phone's way from one list to the next. */
export class MedPassTabs extends Component<PassPartProps> {
  private readonly bar = createRef<ComponentRef<typeof ScrollView>>();
  private readonly places = new Map<PassTab, number>();

  override componentDidUpdate(before: PassPartProps): void {
    const { selectedDropDownName: tab } = this.props.view;
    if (tab !== before.view.selectedDropDownName) this.scrollTo(tab);
  }

  private scrollTo(tab: PassTab): void {
    this.bar.current?.scrollTo({ x: Math.max(0, (this.places.get(tab) ?? 0) - BEFORE), animated: true });
  }

  private handleLayout(tab: PassTab, { nativeEvent }: LayoutChangeEvent): void {
    this.places.set(tab, nativeEvent.layout.x);
    if (tab === this.props.view.selectedDropDownName) this.scrollTo(tab);
  }

  override render(): ReactNode {
    const { view, actions } = this.props;
    return (
      <ScrollView ref={this.bar} horizontal role="tablist" showsHorizontalScrollIndicator={false} style={styles.bar}>
        {listEntries(view).map((entry) => {
          const focused = entry.tab === view.selectedDropDownName;
          return (
            <Pressable
              key={entry.tab}
              role="tab"
              aria-selected={focused}
              style={[styles.tab, focused && styles.focused]}
              onLayout={(event) => this.handleLayout(entry.tab, event)}
              onPress={() => actions.pressTab(entry.tab)}
            >
              <MedPassTabLabel entry={entry} focused={focused} />
            </Pressable>
          );
        })}
      </ScrollView>
    );
  }
}

const styles = StyleSheet.create({
  bar: { flexGrow: 0, flexShrink: 0, borderBottomWidth: 1, borderColor: COLOR.PRIMARY_GREY_C },
  tab: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderBottomWidth: 3,
    borderColor: 'transparent',
  },
  focused: { borderColor: COLOR.PRIMARY_ORANGE },
  label: {
    fontFamily: FONT_FAMILY_MOBILE.BOLD,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    textAlign: 'center',
    color: COLOR.PRIMARY_GREY_6,
  },
  // The app's orange can't be read on white.
  focusedLabel: { color: COLOR.ORANGE_TEXT },
});
