import { PureComponent, type ReactNode } from 'react';
import { Image, Pressable, ScrollView, StyleSheet, Text, View } from 'react-native';

import { PopupDialog } from '../../components/dialogs/PopupDialog';
import { FoldingPanel } from '../../components/FoldingPanel';
import { IconButton } from '../../components/IconButton';
import { AppIcons } from '../../components/icons/appIcons';
import { closeIcon } from '../../components/icons/controlIcons';
import { MedPassIcons } from '../../components/icons/medPassIcons';
import { PhotoIconChips } from '../../components/residents/PhotoIconChips';
import { SvgIconView } from '../../components/SvgIconView';
import { TouchArea } from '../../components/TouchArea';
import { BASE_64_IMAGE, COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../../shell/constants';
import { ICON } from '../../shell/icons';
import type { PassPartProps, ShiftSummaryType } from '../types';
import { AllergyGridModal } from './AllergyGridModal';
import { AllergyBadge, CountBadge } from './CountBadge';
import {
  activeAllergies,
  countText,
  entryText,
  type ListEntry,
  listEntries,
  sideWidth,
  summaryEntries,
  waitingText,
} from './passMenu';
import { ShiftSummaryModal } from './ShiftSummaryModal';

interface State {
  isEMARDropdown: boolean;
  isShiftDrown: boolean;
  modalName?: ShiftSummaryType | 'allergies' | 'picture' | undefined;
}

interface ItemProps {
  title: string;
  /** Label for screen readers: the title with its counts. */
  name: string;
  icon: string;
  badge: ReactNode;
  /** Text below the title, shown while the column is expanded. */
  more?: string;
  isSelected?: boolean;
  isOpen: boolean;
  onPress: () => void;
}

function EmarDropDownItem({
  title,
  name,
  icon,
  badge,
  more = '',
  isSelected = false,
  isOpen,
  onPress,
}: ItemProps): ReactNode {
  return (
    <Pressable
      role="tab"
      aria-label={name}
      aria-selected={isSelected}
      disabled={isSelected}
      style={[styles.item, isSelected && styles.selected]}
      onPress={onPress}
    >
      <View style={styles.icon}>
        <SvgIconView iconName={isSelected ? icon.replace('#000', '#fff') : icon} moreSize={30} />
        <View style={styles.badge}>{badge}</View>
      </View>
      {isOpen && <Text style={[styles.itemText, isSelected && styles.selectedText]}>{title}</Text>}
      {isOpen && more !== '' && <Text style={[styles.more, isSelected && styles.selectedText]}>{more}</Text>}
    </Pressable>
  );
}

/** Side navigation on tablets: the resident, and a button for each list. */
export class MedPassSideNav extends PureComponent<PassPartProps, State> {
  override state: State = { isEMARDropdown: true, isShiftDrown: true };

  private close = (): void => {
    this.setState({ modalName: undefined });
  };

  private showModalHandler = (modalName: State['modalName']): void => {
    this.setState({ modalName });
  };

  private renderGroup(title: string, field: 'isEMARDropdown' | 'isShiftDrown', items: ReactNode): ReactNode {
    const isOpen = this.state[field];
    if (!this.props.view.isSideBarOpen) return items;
    return (
      <FoldingPanel
        isOpen={isOpen}
        header={
          <View style={styles.bar}>
            <Text style={styles.barText}>{title.toUpperCase()}</Text>
            <Image source={isOpen ? ICON.DROP_DOWN_ICON_UP : ICON.DROP_DOWN_ICON_DOWN} style={styles.arrow} />
          </View>
        }
        onToggle={() => this.setState((state) => ({ ...state, [field]: !isOpen }))}
      >
        {items}
      </FoldingPanel>
    );
  }

  private renderList = (entry: ListEntry): ReactNode => {
    const { view, actions } = this.props;
    const isSelected = entry.tab === view.selectedDropDownName;
    return (
      <EmarDropDownItem
        key={entry.tab}
        title={entry.title}
        name={entryText(entry)}
        icon={entry.icon}
        badge={<CountBadge text={countText(entry)} {...(isSelected && { color: COLOR.PRIMARY_WHITE })} />}
        more={waitingText(entry.waiting)}
        isSelected={isSelected}
        isOpen={view.isSideBarOpen}
        onPress={() => actions.getSelectedEmarOptionHandler(entry.tab)}
      />
    );
  };

  private renderResident(): ReactNode {
    const { view, actions } = this.props;
    const { selectedResident, isSideBarOpen: isOpen, excludeResidentInfo } = view;
    const { Picture_B64_FULL: picture, Photo_Icons_Info: chips, Unit_Number } = selectedResident;
    const size = isOpen ? 90 : 48;
    const allergies = activeAllergies(view).length;
    const allergiesName = entryText({ title: 'Allergies', count: allergies });
    const showAllergies = (): void => this.showModalHandler('allergies');
    return (
      <View style={styles.resident}>
        <Pressable
          role="button"
          aria-label="Picture of the resident"
          disabled={!picture}
          onPress={() => this.showModalHandler('picture')}
        >
          <Image
            source={picture ? { uri: BASE_64_IMAGE + picture } : ICON.RESIDENT_DEFAULT_IMG}
            style={{ width: size, height: size, borderRadius: 6 }}
          />
        </Pressable>
        {Boolean(chips) && <PhotoIconChips photoIcons={chips ?? ''} />}
        <Text style={styles.itemText}>{`Unit: ${Unit_Number ?? ''}`}</Text>
        {isOpen && !excludeResidentInfo && (
          <TouchArea height={20} reach="above" onPress={() => actions.showModalHandler('residentInfo')}>
            <Text style={styles.link}>Resident Info</Text>
          </TouchArea>
        )}
        {isOpen ? (
          <TouchArea label={allergiesName} height={32} reach="below" onPress={showAllergies}>
            <View style={styles.allergies}>
              <Text style={styles.link}>Allergies</Text>
              <AllergyBadge count={allergies} />
            </View>
          </TouchArea>
        ) : (
          <EmarDropDownItem
            title="Allergies"
            name={allergiesName}
            icon={MedPassIcons.allergies}
            badge={<AllergyBadge count={allergies} />}
            isOpen={false}
            onPress={showAllergies}
          />
        )}
      </View>
    );
  }

  private renderModal(): ReactNode {
    const { view } = this.props;
    const { modalName } = this.state;
    switch (modalName) {
      case undefined:
        return null;
      case 'allergies':
        return (
          <AllergyGridModal allergyList={activeAllergies(view)} isPortrait={view.isPortrait} onClose={this.close} />
        );
      case 'picture':
        return (
          <PopupDialog isVisible width={560} onRequestClose={this.close}>
            <View style={styles.full}>
              <Image
                source={{ uri: BASE_64_IMAGE + (view.selectedResident.Picture_B64_FULL ?? '') }}
                style={styles.picture}
              />
              <IconButton
                label="Close"
                iconName={closeIcon(COLOR.PRIMARY_GREY_3)}
                size={26}
                style={styles.closePicture}
                onPress={this.close}
              />
            </View>
          </PopupDialog>
        );
      default:
        return <ShiftSummaryModal view={view} type={modalName} onClose={this.close} />;
    }
  }

  override render(): ReactNode {
    const { view, actions } = this.props;
    const { isSideBarOpen: isOpen, isPrePour } = view;
    return (
      <View style={[styles.column, { width: sideWidth(isOpen) }]}>
        <IconButton
          label={isOpen ? 'Collapse Sidebar' : 'Expand Sidebar'}
          iconName={isOpen ? closeIcon(COLOR.PRIMARY_GREY_6) : AppIcons.blackExpand}
          size={20}
          style={styles.collapse}
          onPress={actions.showHideSideBarHandler}
        />
        <ScrollView>
          {this.renderResident()}
          {this.renderGroup(
            isPrePour ? 'Pre-Pour' : 'Med Pass',
            'isEMARDropdown',
            listEntries(view).map(this.renderList),
          )}
          {this.renderGroup(
            'Shift Summary',
            'isShiftDrown',
            summaryEntries(view).map(({ type, title, icon, count, color }) => (
              <EmarDropDownItem
                key={type}
                title={title}
                name={entryText({ title, count })}
                icon={icon}
                badge={<CountBadge text={countText({ count })} color={color} textColor={COLOR.PRIMARY_WHITE} />}
                isOpen={isOpen}
                onPress={() => this.showModalHandler(type)}
              />
            )),
          )}
        </ScrollView>
        {this.renderModal()}
      </View>
    );
  }
}

const text = {
  fontFamily: FONT_FAMILY_MOBILE.MEDIUM,
  fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
  textAlign: 'center',
  color: COLOR.PRIMARY_GREY_6,
} as const;

const styles = StyleSheet.create({
  column: { borderRightWidth: 1, borderColor: COLOR.PRIMARY_GREY_C, backgroundColor: COLOR.PRIMARY_WHITE },
  collapse: { alignSelf: 'flex-end', margin: 8 },
  resident: { alignItems: 'center', gap: 8, paddingHorizontal: 8, paddingBottom: 10 },
  allergies: { flexDirection: 'row', minHeight: 32, alignItems: 'center', gap: 8 },
  link: { ...text, color: COLOR.PRIMARY_BLUE, textDecorationLine: 'underline' },
  bar: {
    flexDirection: 'row',
    minHeight: 34,
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 8,
    backgroundColor: '#f1eef2',
  },
  barText: { ...text, fontSize: 14, color: COLOR.PRIMARY_GREY_3 },
  arrow: { width: 14, height: 14, resizeMode: 'contain' },
  item: { alignItems: 'center', paddingVertical: 10, paddingHorizontal: 4 },
  selected: { backgroundColor: COLOR.PRIMARY_BLUE },
  icon: { flexDirection: 'row' },
  badge: { position: 'absolute', left: 24, top: -6 },
  itemText: text,
  selectedText: { color: COLOR.PRIMARY_WHITE },
  more: { ...text, color: COLOR.RED_COLOR },
  full: { alignItems: 'center' },
  picture: { width: 430, height: 440, maxWidth: '100%' },
  closePicture: { position: 'absolute', top: 0, right: 0 },
});
