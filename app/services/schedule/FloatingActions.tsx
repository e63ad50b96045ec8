import { Component, type ReactNode, use } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

import { closeIcon } from '../../components/icons/controlIcons';
import { SvgIconView } from '../../components/SvgIconView';
import { TapCover } from '../../components/TapCover';
import { Layer } from '../../platform/Layer';
import { COLOR, FONT_FAMILY_MOBILE } from '../../shell/constants';
import { thickLine, drawing } from '../../shell/icons/shapes';
import type { FabAction } from './fabActions';

const SIZE = 56;
const ITEM_SIZE = 48;
const MARGIN = 20;
/** Space to leave below a list, so that this button doesn't cover the last row. */
export const FLOATING_ROOM = SIZE + 2 * MARGIN;

const plusIcon = drawing(200, COLOR.PRIMARY_WHITE, thickLine(2.6, 12, 4, 12, 20), thickLine(2.6, 4, 12, 20, 12));

/**
 * Positions its content in the lower right corner, above the system's navigation bar. In a layer, that requires an
 * inset, because a layer extends below the bar and a screen doesn't.
 */
function Corner({ isInLayer = false, children }: { isInLayer?: boolean; children: ReactNode }): ReactNode {
  const { bottom = 0, right = 0 } = use(SafeAreaInsetsContext) ?? {};
  const place = { bottom: MARGIN + (isInLayer ? bottom : 0), right: MARGIN + right };
  return <View style={[styles.place, place]}>{children}</View>;
}

interface Props {
  actions: readonly FabAction[];
  onPress: (action: FabAction) => void;
}

interface State {
  isOpen: boolean;
}

/** Floating "Add" button on top of a list. Opens a menu of things that can be added. */
export class FloatingActions extends Component<Props, State> {
  override state: State = { isOpen: false };

  private handleOpen = (): void => this.setState({ isOpen: true });

  private handleClose = (): void => this.setState({ isOpen: false });

  private handleActionPress(action: FabAction): void {
    this.handleClose();
    this.props.onPress(action);
  }

  private renderAction = (action: FabAction): ReactNode => (
    <Pressable
      key={action.name}
      role="button"
      aria-label={action.text}
      style={styles.action}
      onPress={() => this.handleActionPress(action)}
    >
      <Text style={styles.label}>{action.text}</Text>
      <View style={[styles.round, styles.item, { backgroundColor: action.color }]}>
        <SvgIconView iconName={action.icon} moreSize={26} />
      </View>
    </Pressable>
  );

  private renderButton(label: string, iconName: string, onPress: () => void): ReactNode {
    return (
      <Pressable role="button" aria-label={label} style={[styles.round, styles.button]} onPress={onPress}>
        <SvgIconView iconName={iconName} moreSize={26} />
      </Pressable>
    );
  }

  override render(): ReactNode {
    return (
      <>
        <Corner>{this.renderButton('Add', plusIcon, this.handleOpen)}</Corner>
        <Layer isVisible={this.state.isOpen} isFading aria-label="Add" onRequestClose={this.handleClose}>
          <Pressable aria-hidden style={styles.backdrop} onPress={this.handleClose} />
          <Corner isInLayer>
            {this.props.actions.map(this.renderAction)}
            <View>
              {this.renderButton('Close', closeIcon(COLOR.PRIMARY_WHITE), this.handleClose)}
              <TapCover />
            </View>
          </Corner>
        </Layer>
      </>
    );
  }
}

const styles = StyleSheet.create({
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: 'rgba(0, 0, 0, 0.6)' },
  place: { position: 'absolute', alignItems: 'flex-end', gap: 16 },
  round: { alignItems: 'center', justifyContent: 'center', boxShadow: '0 2px 6px #00000066' },
  button: { width: SIZE, height: SIZE, borderRadius: SIZE / 2, backgroundColor: COLOR.ACCENT_COLOR },
  action: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  item: { width: ITEM_SIZE, height: ITEM_SIZE, borderRadius: ITEM_SIZE / 2, marginRight: (SIZE - ITEM_SIZE) / 2 },
  label: {
    paddingVertical: 6,
    paddingHorizontal: 10,
    borderRadius: 4,
    backgroundColor: '#000',
    fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
    fontSize: 16,
    color: '#fff',
  },
});
