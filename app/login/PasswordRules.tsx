import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { checkCircleIcon, exclamationCircleIcon } from '../components/icons/controlIcons';
import { SvgIconView } from '../components/SvgIconView';
import { COLOR, FONT_FAMILY_MOBILE, FONT_STYLE } from '../shell/constants';
import { type PasswordRule, passwordStrength } from './passwordChange';

const MET = { icon: checkCircleIcon(COLOR.GREEN_COLOR), name: 'done' };
const OPEN = { icon: checkCircleIcon(COLOR.PRIMARY_GREY_C), name: 'not yet' };
const BROKEN = { icon: exclamationCircleIcon(COLOR.RED_COLOR), name: 'wrong' };

function RuleRow({ text, state }: { text: string; state: typeof MET }): ReactNode {
  return (
    <View role="listitem" aria-label={`${text}: ${state.name}`} style={styles.row}>
      <SvgIconView iconName={state.icon} moreSize={20} />
      <Text style={[styles.text, styles.rule]}>{text}</Text>
    </View>
  );
}

interface Props {
  rules: readonly PasswordRule[];
  newPassword: string;
  confirmPassword: string;
  /** Whether to show in red that the passwords don't match. */
  hasMismatch?: boolean;
}

function matchState({ newPassword, confirmPassword, hasMismatch = false }: Props): typeof MET {
  if (!newPassword || !confirmPassword) return OPEN;
  if (newPassword === confirmPassword) return MET;
  return hasMismatch ? BROKEN : OPEN;
}

/** Lists the password rules, each with a mark that shows whether it is met. */
export function PasswordRules(props: Props): ReactNode {
  return (
    <View style={styles.rules}>
      <Text style={styles.text}>The Password must have</Text>
      <View role="list" style={styles.rules}>
        {props.rules.map(({ text, isMet }) => (
          <RuleRow key={text} text={text} state={isMet ? MET : OPEN} />
        ))}
        <RuleRow text="'New Password' and 'Confirm Password' fields must match" state={matchState(props)} />
      </View>
    </View>
  );
}

export function PasswordStrength({ password, isValid }: { password: string; isValid: boolean }): ReactNode {
  const { word, share, color } = passwordStrength(password, isValid);
  return (
    <View style={styles.rules}>
      <Text style={styles.text}>
        {'Password Strength: '}
        <Text style={{ color }}>{word}</Text>
      </Text>
      <View style={styles.bar}>
        <View style={[styles.filled, { width: `${share}%`, backgroundColor: color }]} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  rules: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  text: {
    fontFamily: FONT_FAMILY_MOBILE.NORMAL,
    fontSize: FONT_STYLE.FONT_SIZE.MEDIUM_16,
    color: COLOR.PRIMARY_GREY_3,
  },
  rule: { flexShrink: 1 },
  bar: { height: 8, borderRadius: 4, overflow: 'hidden', backgroundColor: COLOR.PRIMARY_GREY_C },
  filled: { height: '100%' },
});
