import Ionicons from '@expo/vector-icons/Ionicons';
import { Image, type ImageProps } from 'expo-image';
import { type ReactNode, useState } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import type { IconName } from '@/lib/look/icons';
import { radius, useSurfaceColors } from '@/lib/look/theme';
import { ownMedia } from '@/lib/media/ownMedia';

interface PictureProps
  extends Pick<ImageProps, 'contentFit' | 'blurRadius' | 'onLoad' | 'onError' | 'autoplay'> {
  url: string | null | undefined;
  /** What it shows, for people who hear the screen; empty where the text beside it says so. */
  alt: string;
  /** Stands in for a picture that is missing or can't be loaded. */
  icon?: IconName;
  iconSize?: number;
  /** In place of the icon on its tint. */
  fallback?: ReactNode;
  /** Gives it its size and corners. */
  style?: StyleProp<ViewStyle>;
}

/** Every picture that people made or named is drawn by this, so that one place decides what gets fetched. */
export function Picture({
  url: named,
  alt,
  icon = 'image-outline',
  iconSize = 28,
  fallback,
  style,
  ...image
}: PictureProps) {
  const colors = useSurfaceColors();
  const [broken, setBroken] = useState<string>();
  const url = ownMedia(named);
  const shows = !!url && url !== broken;
  if (!shows && fallback !== undefined) return fallback;
  // A picture that is fitted in leaves edges, and one with a fallback has its owner's ground behind it.
  const isBare = image.contentFit === 'contain' || fallback !== undefined;
  return (
    <View style={[styles.frame, !isBare && { backgroundColor: shows ? colors.fill : colors.tint }, style]}>
      {shows ? (
        <Image
          source={url}
          recyclingKey={url}
          accessible={alt !== ''}
          accessibilityLabel={alt}
          contentFit="cover"
          // What is shown once must not stay on the phone.
          cachePolicy={url.includes('/sign/view-once/') ? 'none' : 'memory-disk'}
          transition={120}
          {...image}
          onError={(event) => {
            setBroken(url);
            image.onError?.(event);
          }}
          style={StyleSheet.absoluteFill}
        />
      ) : (
        <Ionicons aria-hidden name={icon} size={iconSize} color={colors.accent} />
      )}
    </View>
  );
}

/** The picture of a thing, or the icon of its kind: a square of `size`, else a band across its card. */
export function Cover(props: {
  url?: string | null;
  icon: IconName;
  size?: number;
  alt?: string;
  style?: StyleProp<ViewStyle>;
}) {
  const { url, icon, size, alt = '', style } = props;
  const shape = size
    ? { width: size, height: size, borderRadius: size > 56 ? radius.m : radius.s }
    : styles.band;
  return (
    <Picture
      url={url}
      alt={alt}
      icon={icon}
      iconSize={size ? Math.max(20, Math.round(size * 0.34)) : 44}
      style={[shape, style]}
    />
  );
}

const styles = StyleSheet.create({
  frame: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  band: { width: '100%', height: 170 },
});
