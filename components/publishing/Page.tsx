import { type Href, useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { Pressable, ScrollView, StyleSheet, Text } from 'react-native';
import { Avatar } from '@/components/ui/Avatar';
import type { ButtonProps } from '@/components/ui/Button';
import { Button } from '@/components/ui/Button';
import { Column, Line } from '@/components/ui/display/layout';
import { SectionLabel } from '@/components/ui/display/SectionLabel';
import { Words } from '@/components/ui/display/Words';
import { useRefresh } from '@/components/ui/load/useRefresh';
import { touch } from '@/lib/look/a11y';
import { space, useSurfaceColors } from '@/lib/look/theme';
import { personName } from '@/lib/user/personName';
import type { UserBrief } from '@/queries/people/people';

interface PageProps {
  children: ReactNode;
  /** Above the content, from edge to edge: a picture, a video. */
  cover?: ReactNode;
  /** What pulling down does. */
  reload?: () => Promise<unknown>;
}

/** The scrolling part of a screen that is read or filled in from top to bottom. */
export function Page({ children, cover, reload }: PageProps) {
  const refresh = useRefresh(async () => reload?.());
  return (
    <ScrollView keyboardShouldPersistTaps="handled" refreshControl={reload && refresh} style={styles.page}>
      {cover}
      <Column style={styles.content}>{children}</Column>
    </ScrollView>
  );
}

/** The controls that stay in view below a page, and above the keyboard. */
export function PageBar({ children }: { children: ReactNode }) {
  const colors = useSurfaceColors();
  return (
    <Line style={[styles.bar, { backgroundColor: colors.card, borderTopColor: colors.border }]}>
      {children}
    </Line>
  );
}

/** A button that shares the width of its line with the others. */
export const WideButton = (props: ButtonProps) => <Button {...props} style={styles.wide} />;

/** What deletes or leaves, at the end of a page: there, but not inviting. */
export const EndButton = (props: ButtonProps) => <Button {...props} small kind="danger" style={styles.end} />;

/** A section's heading on a page, whose own gaps set it apart. */
export const PageLabel = ({ text }: { text: string }) => (
  <SectionLabel style={styles.label}>{text}</SectionLabel>
);

/** Above a title: the course, newsletter or wiki that the page belongs to. */
export function ParentName({ name, href }: { name: string; href?: Href }) {
  const router = useRouter();
  const words = (
    <Words kind="muted" tone="accent" numberOfLines={1} style={styles.strong}>
      {name}
    </Words>
  );
  if (!href) return words;
  return (
    <Pressable
      accessibilityRole="link"
      hitSlop={touch(12)}
      onPress={() => router.push(href)}
      style={styles.parent}
    >
      {words}
    </Pressable>
  );
}

/** Who made something; with a `label` it opens their profile. */
export function Byline(props: {
  id: string;
  person?: UserBrief;
  before?: string;
  name: string;
  after: string;
  label?: string;
}) {
  const { id, person, before, name, after, label } = props;
  const router = useRouter();
  const line = (
    <Line>
      <Avatar url={person?.avatar_url} name={personName(person, '?')} size={30} />
      <Words kind="muted" style={styles.wide}>
        {before}
        <Text style={[styles.strong, { color: useSurfaceColors().text }]}>{name}</Text> · {after}
      </Words>
    </Line>
  );
  if (!label) return line;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      hitSlop={touch(6)}
      onPress={() => router.push(`/user/${id}`)}
    >
      {line}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  content: { padding: space.l, paddingBottom: space.xxl },
  bar: { paddingHorizontal: space.l, paddingVertical: space.m, borderTopWidth: StyleSheet.hairlineWidth },
  end: { alignSelf: 'center', marginTop: space.s },
  wide: { flex: 1, alignSelf: 'stretch' },
  label: { marginTop: space.m, marginBottom: 0 },
  strong: { fontWeight: '700' },
  parent: { alignSelf: 'flex-start', maxWidth: '100%' },
});
