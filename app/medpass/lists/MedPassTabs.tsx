import { Component, type ComponentRef, createRef, type ReactNode } from 'react';
import {
  type LayoutChangeEvent,
  type LayoutRectangle,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Pressable,
  ScrollView,
  StyleSheet,
  Text,
} from 'react-native';

import type { PassTab } from '../../recording/types';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { entryText, type ListEntry, listEntries } from '../side/passMenu';
import type { PassPartProps } from '../types';

/** Width of the neighboring tab that stays visible after scrolling to a tab. */
const NEIGHBOR_IN_VIEW = 40;

interface LabelProps {
  entry: ListEntry;
  focused: boolean;
}

function MedPassTabLabel({ entry, focused }: LabelProps): ReactNode {
  return <Text style={[styles.label, focused && styles.focusedLabel]}>{entryText(entry)}</Text>;
}

/** Tab bar for switching between the lists on phones. */
export class MedPassTabs extends Component<PassPartProps> {
  private readonly bar = createRef<ComponentRef<typeof ScrollView>>();
  private readonly places = new Map<PassTab, LayoutRectangle>();
  /** Currently visible part of the tab bar. */
  private shown = { start: 0, width: 0 };

  override componentDidUpdate(before: PassPartProps): void {
    const { selectedDropDownName: tab } = this.props.view;
    if (tab !== before.view.selectedDropDownName) this.scrollTo(tab);
  }

  /** Scrolls to a tab unless it is visible. If it moved, the second tap of a double tap could open its neighbor. */
  private scrollTo(tab: PassTab): void {
    const place = this.places.get(tab);
    if (!place) return;
    const { start, width } = this.shown;
    const end = place.x + place.width;
    if (place.x < start) this.bar.current?.scrollTo({ x: Math.max(0, place.x - NEIGHBOR_IN_VIEW), animated: true });
    else if (end > start + width) this.bar.current?.scrollTo({ x: end + NEIGHBOR_IN_VIEW - width, animated: true });
  }

  private handleScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>): void => {
    this.shown.start = nativeEvent.contentOffset.x;
  };

  private handleBarLayout = ({ nativeEvent }: LayoutChangeEvent): void => {
    this.shown.width = nativeEvent.layout.width;
    this.scrollTo(this.props.view.selectedDropDownName);
  };

  private handleLayout(tab: PassTab, { nativeEvent }: LayoutChangeEvent): void {
    this.places.set(tab, nativeEvent.layout);
    if (tab === this.props.view.selectedDropDownName && this.shown.width > 0) this.scrollTo(tab);
  }

  override render(): ReactNode {
    const { view, actions } = this.props;
    return (
      <ScrollView
        ref={this.bar}
        horizontal
        role="tablist"
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={16}
        style={styles.bar}
        onLayout={this.handleBarLayout}
        onScroll={this.handleScroll}
      >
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
  // The app's usual orange has too little contrast on white.
  focusedLabel: { color: COLOR.ORANGE_TEXT },
});
