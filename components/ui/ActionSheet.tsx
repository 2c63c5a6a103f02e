/*
 * Wraps its children in a context through which they can open one sheet of choices at the bottom
 * of the screen. The spec held in state decides everything: a value shows the sheet, null closes
 * it. A press on a choice goes from its row up to the provider, which closes the sheet and runs
 * the action a moment later. The host for web alerts is mounted beside the sheet.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import { usePathname } from 'expo-router';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { WebAlertHost } from '@/components/ui/AlertHost';
import { ChoiceList } from '@/components/ui/ChoiceList';
import { Sheet } from '@/components/ui/Sheet';
import type { IconName } from '@/lib/look/icons';
import { space, type, useSurfaceColors } from '@/lib/look/theme';
import { onUserChange } from '@/lib/user/userStore';

export interface ActionSheetAction {
  label: string;
  /**
   * Without one the row shows 'ellipse-outline'.
   */
  icon?: IconName;
  destructive?: boolean;
  /**
   * Whatever it returns is ignored, so a promise is not awaited.
   */
  onPress?: () => unknown;
}

export interface ActionSheetSpec {
  title?: string;
  message?: string;
  actions: ActionSheetAction[];
}

interface ActionSheetApi {
  show: (spec: ActionSheetSpec) => void;
  hide: () => void;
}

/**
 * Outside the provider these defaults apply: show and hide do nothing and throw nothing.
 */
const ActionSheetContext = createContext<ActionSheetApi>({ show: () => {}, hide: () => {} });

/** A list of choices from the bottom of the screen; a new one takes the place of one that is open. */
export const useActionSheet = () => useContext(ActionSheetContext);

export function ActionSheetProvider({ children }: { children: ReactNode }) {
  const [spec, setSpec] = useState<ActionSheetSpec | null>(null);
  // The state setter keeps its identity, so this object is made once, and opening or closing the
  // sheet does not render the context's readers again. As show is the setter itself, a second spec
  // replaces the first and nothing is queued.
  const api = useMemo<ActionSheetApi>(() => ({ show: setSpec, hide: () => setSpec(null) }), []);

  // Its choices belong to the screen that it was opened on, and to the person who opened it.
  useEffect(api.hide, [usePathname()]);
  // What onUserChange returns becomes the effect's cleanup.
  useEffect(() => onUserChange(api.hide), [api]);

  // The timer's closure holds the action, so clearing the spec first does not lose it. An action
  // without onPress just closes the sheet.
  const choose = (action: ActionSheetAction) => {
    api.hide();
    // What the action opens should come after this sheet has begun to go.
    setTimeout(() => action.onPress?.(), 60);
  };

  return (
    <ActionSheetContext.Provider value={api}>
      {children}
      <Sheet visible={!!spec} onClose={api.hide} animation="fade">
        {spec && <Choices spec={spec} onChoose={choose} onCancel={api.hide} />}
      </Sheet>
      <WebAlertHost />
    </ActionSheetContext.Provider>
  );
}

function Choices({
  spec,
  onChoose,
  onCancel,
}: {
  spec: ActionSheetSpec;
  onChoose: (action: ActionSheetAction) => void;
  onCancel: () => void;
}) {
  const colors = useSurfaceColors();
  // Rows are keyed by index because two actions may share a label. Cancel stands after the list
  // and calls onCancel directly, without the 60 ms wait.
  return (
    <>
      {(spec.title || spec.message) && (
        <View style={styles.heading}>
          {spec.title && (
            <Text accessibilityRole="header" style={[styles.title, { color: colors.muted }]}>
              {spec.title.toUpperCase()}
            </Text>
          )}
          {spec.message && <Text style={[type.small, { color: colors.muted }]}>{spec.message}</Text>}
        </View>
      )}
      <ChoiceList>
        {spec.actions.map((action, index) => (
          <Choice
            key={index}
            label={action.label}
            icon={action.icon ?? 'ellipse-outline'}
            destructive={action.destructive}
            onPress={() => onChoose(action)}
          />
        ))}
      </ChoiceList>
      <Choice label="Cancel" icon="close" muted onPress={onCancel} />
    </>
  );
}

/** A line of a menu. */
export function Choice(props: {
  label: string;
  icon: IconName;
  destructive?: boolean;
  muted?: boolean;
  onPress: () => void;
}) {
  const { dark, border, ...colors } = useSurfaceColors();
  // Destructive wins over muted. With neither, this stays undefined so that icon and label can
  // fall back to different colours: accent for the icon, text for the label.
  const color = props.destructive ? colors.danger : props.muted ? colors.muted : undefined;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={props.label}
      onPress={props.onPress}
      style={({ pressed }) => [
        styles.choice,
        { borderTopColor: border },
        pressed && { backgroundColor: dark ? 'rgba(255,255,255,0.06)' : '#F3F4F6' },
      ]}
    >
      <Ionicons name={props.icon} size={22} color={color ?? colors.accent} />
      <Text style={[styles.label, { color: color ?? colors.text }]}>{props.label}</Text>
    </Pressable>
  );
}

/**
 * Heading and rows share the side padding space.xl - 4, which keeps their text and icons on one
 * left edge.
 */
const styles = StyleSheet.create({
  heading: { paddingHorizontal: space.xl - 4, paddingTop: space.xs, paddingBottom: space.m, gap: space.xs },
  title: type.label,
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.l,
    minHeight: 52,
    paddingHorizontal: space.xl - 4,
    paddingVertical: space.m,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  label: { ...type.row, fontWeight: '600', flex: 1 },
});
