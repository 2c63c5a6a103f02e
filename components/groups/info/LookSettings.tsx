/*
 * Draws the rows for a chat's theme colour, background image and bubble radius; a press on a row
 * opens an action sheet of choices. A listed choice is written straight through patchFeature. A
 * custom colour or a pasted link first goes through a text prompt that is placed in the shared
 * group store, and its onSubmit checks the text before writing. The prompt closes only once the
 * write has succeeded, so a refused value leaves it open for another try. The rows read chat from
 * the same store, so they follow every patch without any state of their own.
 */
import { type ActionSheetAction, useActionSheet } from '@/components/ui/ActionSheet';
import { Row, Section } from '@/components/ui/Row';
import { showAlert } from '@/lib/feedback/alerts';
import { imageFromLink } from '@/queries/upload';
import { closePrompt, type GroupTools, patchFeature, uploadPicture } from './groupActions';
import { type GroupStore, useGroup, useGroupStore } from './groupStore';

/**
 * Keep these values in upper case: the stored colour is upper-cased before it is compared with
 * them, so a lower-case entry would never be marked or named.
 */
const COLORS: [label: string, color: string][] = [
  ['Purple', '#9333EA'],
  ['Blue', '#2563EB'],
  ['Teal', '#0D9488'],
  ['Green', '#16A34A'],
  ['Orange', '#EA580C'],
  ['Red', '#DC2626'],
  ['Pink', '#DB2777'],
];
const RADII = [4, 8, 12, 16, 20, 24];

const mark = (chosen: boolean) => (chosen ? 'checkmark-circle' : 'ellipse-outline');

const askColor = (group: GroupStore) =>
  group.setState({
    prompt: {
      title: 'Custom colour',
      message: 'A hex colour, like #2563EB.',
      initialValue: group.getState().chat.theme_color ?? '#',
      placeholder: '#2563EB',
      maxLength: 7,
      onSubmit: async (text) => {
        // The # may be left out: "2563eb" becomes "#2563eb" and passes the test, while "#fff"
        // fails because exactly six digits are required.
        const color = text.startsWith('#') ? text : `#${text}`;
        if (!/^#[0-9a-f]{6}$/i.test(color))
          return showAlert('Not a colour', 'Use # and six letters or numbers, like #2563EB.');
        // Upper case keeps a typed palette colour equal to its entry in COLORS, so "#2563eb" is
        // stored as "#2563EB" and later shows as Blue.
        if (await patchFeature(group, { theme_color: color.toUpperCase() })) closePrompt(group);
      },
    },
  });

function chooseColor({ group, show }: GroupTools) {
  // Undefined when no colour is set; then no palette entry is marked and the sheet has no
  // "Default" entry.
  const now = group.getState().chat.theme_color?.toUpperCase();
  const actions: ActionSheetAction[] = COLORS.map(([label, color]) => ({
    label,
    icon: mark(color === now),
    onPress: () => patchFeature(group, { theme_color: color }),
  }));
  actions.push({ label: 'Custom colour…', icon: 'color-palette-outline', onPress: () => askColor(group) });
  if (now) {
    const reset = () => patchFeature(group, { theme_color: null });
    actions.push({ label: 'Default', icon: 'refresh', destructive: true, onPress: reset });
  }
  show({ title: 'Theme colour', actions });
}

// Members never load a picture from the address that an admin pasted: the backend keeps a copy.
const askPictureLink = (group: GroupStore) =>
  group.setState({
    prompt: {
      title: 'Image link',
      message:
        'A direct link to a picture (https://…). We keep a copy, so members never load it from that site.',
      placeholder: 'https://',
      onSubmit: async (link) => {
        // Checks only the form: a scheme, then at least one character and no spaces. Whether there
        // is a usable picture behind the link is found out by imageFromLink.
        if (!/^https?:\/\/\S+$/i.test(link))
          return showAlert('Not a link', 'Paste a link that starts with https://');
        const { url, error } = await imageFromLink(link);
        if (!url) return showAlert('Couldn’t use that picture', error ?? 'Try another link.');
        // What gets saved is the address that imageFromLink returned, not the one that was typed.
        if (await patchFeature(group, { background_image_url: url })) closePrompt(group);
      },
    },
  });

function chooseBackground({ group, show }: GroupTools) {
  const { chat } = group.getState();
  const upload = async () => {
    const url = await uploadPicture(group);
    // A null covers both a cancelled pick and a failed upload. uploadPicture has already shown the
    // alert for the latter, so nothing is left to do here.
    if (url) await patchFeature(group, { background_image_url: url });
  };
  const actions: ActionSheetAction[] = [
    { label: 'Choose a photo', icon: 'image-outline', onPress: upload },
    { label: 'Paste an image link', icon: 'link', onPress: () => askPictureLink(group) },
  ];
  if (chat.background_image_url) {
    const remove = () => patchFeature(group, { background_image_url: null });
    actions.push({ label: 'Remove background', icon: 'trash-outline', destructive: true, onPress: remove });
  }
  show({ title: 'Background image', actions });
}

/** How the chat looks for everybody in it. */
export function LookSettings() {
  const { show } = useActionSheet();
  const group = useGroupStore();
  const chat = useGroup((state) => state.chat);
  // The mark needs an exact match: with a stored radius of 10 no entry is marked, though the row
  // still reads "10px".
  const chooseRadius = () =>
    show({
      title: 'Bubble corner radius',
      actions: RADII.map((radius) => ({
        label: `${radius}px`,
        icon: mark(radius === chat.bubble_radius),
        onPress: () => patchFeature(group, { bubble_radius: radius }),
      })),
    });
  return (
    <Section title={`How the ${chat.type === 'channel' ? 'channel' : 'group'} looks`}>
      <Row
        icon="color-palette-outline"
        iconColor={chat.theme_color ?? undefined}
        title="Theme colour"
        value={
          COLORS.find(([, color]) => color === chat.theme_color?.toUpperCase())?.[0] ??
          chat.theme_color ??
          'Default'
        }
        onPress={() => chooseColor({ group, show })}
      />
      <Row
        icon="image-outline"
        title="Background image"
        value={chat.background_image_url ? 'Set' : 'None'}
        onPress={() => chooseBackground({ group, show })}
      />
      <Row
        icon="chatbox-outline"
        title="Bubble radius"
        value={`${chat.bubble_radius}px`}
        onPress={chooseRadius}
      />
    </Section>
  );
}
