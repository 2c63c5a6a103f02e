import type { ReactNode } from 'react';
import { useSettings } from '@/components/settings/page/SettingsProvider';
import { Button } from '@/components/ui/Button';
import { Row, Section } from '@/components/ui/Row';
import { Screen } from '@/components/ui/Screen';
import { theme } from '@/lib/look/theme';
import type { PrefKey, PrivacyAudience, UserPrefs } from '@/lib/settings/userPrefs';

/** The colour of each kind of settings, behind its icon. */
export const ICON_COLORS = {
  account: '#3B82F6',
  chat: '#F59E0B',
  privacy: '#22C55E',
  notifications: '#EF4444',
  data: '#06B6D4',
  appearance: '#EC4899',
  calls: '#22C55E',
  video: '#3B82F6',
  discovery: '#F59E0B',
  reactions: '#EC4899',
  language: theme.purple,
  accessibility: '#10B981',
  ai: theme.purple,
  payments: '#84CC16',
  organizations: '#6366F1',
  advanced: '#475569',
} as const;

export interface Option<Value> {
  value: Value;
  label: string;
  description?: string;
}

/** Values with their labels, as the options of a choice. */
export const optionsOf = <Value extends string>(labels: Record<Value, string>): Option<Value>[] =>
  (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }));

export const WHO_LABELS: Record<PrivacyAudience, string> = {
  everyone: 'Everyone',
  contacts_only: 'Contacts only',
  nobody: 'Nobody',
};

/** One of several, all in sight. */
export function RadioSetting<Value>(props: {
  title: string;
  options: readonly Option<Value>[];
  value: Value;
  onChange: (value: Value) => unknown;
}) {
  const { title, options, value, onChange } = props;
  return (
    <Section title={title.toUpperCase()}>
      {options.map((option) => (
        <Row
          key={String(option.value)}
          title={option.label}
          subtitle={option.description}
          chosen={option.value === value}
          onPress={() => onChange(option.value)}
        />
      ))}
    </Section>
  );
}

/** The settings that hold a value of this kind. */
export type KeyOf<Value> = { [Key in PrefKey]: UserPrefs[Key] extends Value ? Key : never }[PrefKey];

type SwitchProps = {
  name: KeyOf<boolean>;
  label: string;
  description?: string;
  /** The setting says what is hidden, the switch what shows. */
  inverted?: boolean;
};

/** A setting of the record that is on or off. */
export function PrefSwitch({ name, label, description, inverted = false }: SwitchProps) {
  const { settings, patch } = useSettings();
  return (
    <Row
      title={label}
      subtitle={description}
      on={settings[name] !== inverted}
      onChange={(on) => patch({ [name]: on !== inverted })}
    />
  );
}

/** A setting of the record that is one of several values; `options` names each. */
export function PrefRadio<Key extends KeyOf<string>>(props: {
  name: Key;
  title: string;
  options: Partial<Record<UserPrefs[Key], string>>;
}) {
  const { name, title, options } = props;
  const { settings, patch } = useSettings();
  return (
    <RadioSetting
      title={title}
      options={optionsOf(options as Record<string, string>)}
      value={settings[name] as string}
      onChange={(value) => patch({ [name]: value })}
    />
  );
}

/** A page of settings that change together, when they are saved. */
export function SettingsPage({ children, onSaved }: { children: ReactNode; onSaved?: () => void }) {
  const { save, saving } = useSettings();
  const handleSave = async () => {
    await save();
    onSaved?.();
  };
  return (
    <Screen
      scroll
      footer={<Button label={saving ? 'Saving…' : 'Save'} disabled={saving} onPress={handleSave} />}
    >
      {children}
    </Screen>
  );
}
