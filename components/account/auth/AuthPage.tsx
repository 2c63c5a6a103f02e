/*
 * Gives the sign-in forms their shared frame: a scrolling column with an optional back arrow, a
 * heading, text links and the line that leads to another form. The pieces hold no state and send
 * no requests. They take texts and callbacks, and the form that uses them keeps what was typed.
 * AuthSwitch is built from AuthLink and adds the navigation.
 */
import { type Href, useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { Arrow } from '@/components/ui/Arrow';
import { Screen } from '@/components/ui/Screen';
import { touch } from '@/lib/look/a11y';
import { space, theme, type } from '@/lib/look/theme';
import { leave } from '@/lib/navigation/leave';

/** The page of every sign-in form: one column in the middle that gives way to the keyboard. */
export function AuthPage({ children, back }: { children: ReactNode; back?: boolean }) {
  return (
    <Screen scroll top width={440} style={styles.page}>
      {back && <BackArrow />}
      <View style={styles.form}>{children}</View>
    </Screen>
  );
}

function BackArrow() {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="Back"
      hitSlop={touch(8)}
      // Opened by its address, the page has nothing beneath it.
      onPress={() => leave('/(auth)/login')}
      style={styles.back}
    >
      <Arrow name="arrow-back" size={24} color={theme.white} />
    </Pressable>
  );
}

/**
 * Without a text the heading is the title alone, so no blank line takes up the gap. The header
 * role lets a screen reader announce the title as a heading.
 */
export function AuthHeading({ title, text }: { title: string; text?: string }) {
  return (
    <View style={styles.heading}>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      {text && <Text style={styles.text}>{text}</Text>}
    </View>
  );
}

type LinkProps = { label: string; onPress: () => void; align?: 'center' | 'right'; underlined?: boolean };

/**
 * The underlined style comes after the link style, so its grey and normal weight replace the teal
 * and the semi-bold. The alignSelf on the Pressable keeps it as wide as its label, so the rest of
 * the row does not react to a press.
 */
export function AuthLink({ label, onPress, align = 'center', underlined }: LinkProps) {
  return (
    <Pressable
      accessibilityRole="link"
      hitSlop={touch(8)}
      onPress={onPress}
      style={{ alignSelf: align === 'right' ? 'flex-end' : 'center' }}
    >
      <Text style={[styles.link, underlined && styles.underlined]}>{label}</Text>
    </Pressable>
  );
}

/** "Don't have an account? Sign up": the way from one form to another. */
export function AuthSwitch({ text, label, to }: { text: string; label: string; to: Href }) {
  const router = useRouter();
  return (
    <View style={styles.switch}>
      <Text style={styles.text}>{text}</Text>
      <AuthLink label={label} onPress={() => router.navigate(to)} />
    </View>
  );
}

/**
 * The form grows into the height left over, which puts a short one in the middle. On a narrow
 * screen the switch row wraps, and its link drops below the text.
 */
const styles = StyleSheet.create({
  page: { justifyContent: 'center', paddingTop: space.l },
  form: { flexGrow: 1, justifyContent: 'center', gap: space.l, paddingVertical: space.l },
  back: { alignSelf: 'flex-start' },
  heading: { gap: space.s },
  title: { ...type.large, fontWeight: '700', color: theme.white },
  text: { ...type.body, color: '#9CA3AF' },
  link: { ...type.body, fontWeight: '600', color: theme.teal },
  underlined: { textDecorationLine: 'underline', color: '#9CA3AF', fontWeight: '400' },
  switch: { flexDirection: 'row', justifyContent: 'center', flexWrap: 'wrap', columnGap: space.xs },
});
