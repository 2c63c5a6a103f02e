/*
 * Draws one subscription tier as a card: name, monthly price in coins and an optional badge at the
 * top, then the description, then a checkmarked line for each benefit in the order the row stores
 * them. It keeps no state and starts no action of its own. Whatever the caller nests inside
 * becomes the card's footer.
 */
import Ionicons from '@expo/vector-icons/Ionicons';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { layout } from '@/components/commerce/layout';
import { Card } from '@/components/ui/display/Card';
import { Line } from '@/components/ui/display/layout';
import { Pill } from '@/components/ui/display/Pill';
import { Words } from '@/components/ui/display/Words';
import { useSurfaceColors } from '@/lib/look/theme';
import { coins } from '@/lib/text/amounts';
import type { CreatorTierRow } from '@/queries/commerce/creators';

/** What a tier costs and gives. `children` are its buttons or its state. */
export function TierCard(props: {
  tier: CreatorTierRow;
  highlight?: boolean;
  /**
   * An empty string counts as no badge, because `!!badge` turns it into false and no pill is
   * drawn.
   */
  badge?: string;
  children?: ReactNode;
}) {
  const { tier, highlight, badge, children } = props;
  const colors = useSurfaceColors();
  // Without `highlight` the style is undefined or false, so the card gets no extra border.
  // Benefits are keyed by index, which keeps the keys distinct even when two lines have the same
  // text.
  return (
    <Card footer={children} style={highlight && { borderWidth: 2, borderColor: colors.accent }}>
      <Line>
        <View style={layout.share}>
          <Words kind="heading">{tier.name}</Words>
          <Words kind="title" tone="accent">
            {coins(tier.monthly_price)}
            <Words kind="muted" style={styles.period}>
              {' '}
              / month
            </Words>
          </Words>
        </View>
        {!!badge && <Pill label={badge} />}
      </Line>
      {!!tier.description && <Words>{tier.description}</Words>}
      {tier.benefits.map((benefit, index) => (
        <Line key={index}>
          <Ionicons name="checkmark-circle" size={17} color={colors.success} />
          <Words style={layout.share}>{benefit}</Words>
        </Line>
      ))}
    </Card>
  );
}

const styles = StyleSheet.create({ period: { fontWeight: '400' } });
