import { PureComponent, type ReactNode } from 'react';
import { Image, Pressable, StyleSheet, Text, View } from 'react-native';

import { rightChevronIcon } from '../../components/icons/controlIcons';
import { SvgIconView } from '../../components/SvgIconView';
import { isOn, type MedPassResident } from '../../emar/types';
import { BASE_64_IMAGE, COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { isTabletOrIpad } from '../../shell/deviceUtils';
import { ICON } from '../../shell/icons';
import { type ListReference, type ResidentNeeds, residentNeeds } from './residentNeeds';

const isTablet = isTabletOrIpad();
const TINT: Readonly<Record<ResidentNeeds['urgency'], string>> = {
  due: 'rgba(226, 239, 217, 1)',
  missed: 'rgba(253, 213, 213, 1)',
  none: COLOR.PRIMARY_WHITE,
};

interface Look {
  /** Base64-encoded. Empty if the resident has no picture. */
  picture: string;
  /** Whether the list shows "All Active" residents. If so, nothing about their doses is shown. */
  isActiveResident: boolean;
  isFutureDue: boolean;
  /** Whether to show a full-width row instead of a card (tablets only). */
  isRow: boolean;
}

interface Props extends Look {
  listItem: MedPassResident;
  reference: ListReference;
  moveToMedPass: (resident: MedPassResident) => void;
}

/** Only primitive values, so that unchanged residents don't re-render when a sync reloads the list. */
interface FaceProps extends Look, ResidentNeeds {
  name: string;
  unit: string;
  hasPicture: boolean;
  onPress: () => void;
}

const Red = ({ children }: { children: ReactNode }): ReactNode => <Text style={styles.red}>{children}</Text>;

/** Shows the number of overdue results in red, followed by the number due now. */
function Results({ redCnt, blackCnt }: ResidentNeeds): ReactNode {
  return (
    <>
      {redCnt > 0 && <Red>{blackCnt > 0 ? `${redCnt}, ` : redCnt}</Red>}
      {blackCnt > 0 && blackCnt}
    </>
  );
}

function infections({ isIsolate, isQuarantine }: ResidentNeeds): string {
  const names = [isIsolate && 'Isolation', isQuarantine && 'Quarantine'].filter(Boolean);
  return isTablet ? names.join(' ') : names.reverse().join('\n');
}

interface LineProps {
  label: string;
  isRed?: boolean;
  children: ReactNode;
}

const Line = ({ label, isRed = false, children }: LineProps): ReactNode => (
  <View style={styles.line}>
    <Text style={[styles.text, styles.label, isRed && styles.red]}>{label}</Text>
    <Text style={[styles.text, styles.value]}>{children}</Text>
  </View>
);

class ResidentFace extends PureComponent<FaceProps> {
  private renderPicture(): ReactNode {
    const { hasPicture, picture } = this.props;
    if (!hasPicture) return null;
    const source = picture ? { uri: BASE_64_IMAGE + picture } : ICON.RESIDENT_DEFAULT_IMG;
    return <Image alt="" source={source} resizeMode="contain" style={styles.picture} />;
  }

  private renderName(children?: ReactNode): ReactNode {
    return (
      <>
        {this.renderPicture()}
        <View style={styles.names}>
          <Text style={styles.name}>{this.props.name}</Text>
          {children}
        </View>
      </>
    );
  }

  /** Renders everything on one line, for rows. */
  private renderSummary(): ReactNode {
    const { unit, leave, due, missed, held, isFutureDue, future } = this.props;
    const infected = infections(this.props);
    return (
      <Text style={styles.text}>
        {`Unit: ${unit}  |  Due: `}
        {leave ? <Red>{leave}</Red> : due}
        {'  |  Results Due: '}
        <Results {...this.props} />
        {'  |  Missed: '}
        {missed > 0 && <Red>{missed}</Red>}
        {`  |  Held: ${held > 0 ? held : ''}`}
        {isFutureDue && `  |  Future Due: ${future}`}
        {infected && `  |  Infectious Diseases: ${infected}`}
      </Text>
    );
  }

  /** Renders each item on its own line, for cards. */
  private renderLines(): ReactNode {
    const { leave, due, missed, held, isFutureDue, future } = this.props;
    const infected = infections(this.props);
    return (
      <>
        <Line label="Due">{leave ? <Red>{leave}</Red> : due}</Line>
        <Line label="Results Due">
          <Results {...this.props} />
        </Line>
        <Line label="Missed" isRed={!isTablet || missed > 0}>
          {missed > 0 && <Red>{missed}</Red>}
        </Line>
        <Line label="Held">{held > 0 && held}</Line>
        {isFutureDue && <Line label="Future Due">{future}</Line>}
        {infected && <Line label="Infectious Diseases">{infected}</Line>}
      </>
    );
  }

  private renderRow(): ReactNode {
    const { unit, leave, urgency, isActiveResident, onPress } = this.props;
    const unitLine = (
      <Text style={styles.text}>
        {`Unit: ${unit}`}
        {leave && (
          <>
            {'  |  '}
            <Red>{leave}</Red>
          </>
        )}
      </Text>
    );
    return (
      <Pressable
        role="button"
        style={[styles.row, !isActiveResident && { backgroundColor: TINT[urgency] }]}
        onPress={onPress}
      >
        {this.renderName(isActiveResident ? unitLine : this.renderSummary())}
        <SvgIconView iconName={rightChevronIcon(COLOR.PRIMARY_GREY_6)} moreSize={22} />
      </Pressable>
    );
  }

  private renderCard(): ReactNode {
    const { unit, leave, urgency, isActiveResident, onPress } = this.props;
    return (
      <Pressable role="button" style={styles.card} onPress={onPress}>
        <View style={styles.header}>
          {this.renderName(
            <>
              <Text style={styles.text}>{`Unit: ${unit}`}</Text>
              {isActiveResident && leave && <Text style={[styles.text, styles.red]}>{leave}</Text>}
            </>,
          )}
        </View>
        {!isActiveResident && (
          <View style={[styles.body, { backgroundColor: TINT[urgency] }]}>{this.renderLines()}</View>
        )}
      </Pressable>
    );
  }

  override render(): ReactNode {
    return this.props.isRow ? this.renderRow() : this.renderCard();
  }
}

/** List item for one resident. Shows what the resident needs now. */
export class ResidentItems extends PureComponent<Props> {
  private handlePress = (): void => this.props.moveToMedPass(this.props.listItem);

  override render(): ReactNode {
    const { listItem, reference, moveToMedPass: _, ...look } = this.props;
    return (
      <ResidentFace
        {...look}
        {...residentNeeds(listItem, reference, look.isFutureDue)}
        name={listItem.Sort_Name ?? ''}
        unit={listItem.Unit_Number ?? ''}
        hasPicture={isOn(reference.communityData.selectedCommunitySetting.EMAR_ShowResPics_inList)}
        onPress={this.handlePress}
      />
    );
  }
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 64,
    paddingVertical: 10,
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderColor: COLOR.PRIMARY_GREY_C,
    backgroundColor: COLOR.PRIMARY_WHITE,
  },
  card: {
    flexGrow: 1,
    margin: 8,
    overflow: 'hidden',
    borderRadius: 6,
    backgroundColor: '#e6e6e6',
    boxShadow: '0 1px 4px #00000059',
  },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 10,
    paddingHorizontal: 14,
  },
  body: { flexGrow: 1, paddingHorizontal: 14 },
  picture: { width: 60, height: 60, borderRadius: 6 },
  names: { flex: 1, gap: 2 },
  name: { fontFamily: FONT_FAMILY_MOBILE.BOLD, fontSize: FONT_STYLE.FONT_SIZE.LARGE_18, color: COLOR.BLACK_COLOR },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  line: {
    flexDirection: 'row',
    gap: 8,
    paddingVertical: 5,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: COLOR.PRIMARY_GREY_9,
  },
  label: { width: '33%' },
  value: { flex: 1, fontFamily: FONT_FAMILY_MOBILE.MEDIUM },
  red: { color: COLOR.MONZA_RED },
});
