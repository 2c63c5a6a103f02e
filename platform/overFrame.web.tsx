/*
 * Renders children by a portal into one shared layer, looked up by its id at each render, or into
 * the page's body while no such layer is there.
 */
import { createPortal } from 'react-dom';
import { StyleSheet, View } from 'react-native';
import type * as phone from './overFrame';

const HOST = 'over-frame';

export const OverFrameHost: typeof phone.OverFrameHost = () => <View id={HOST} style={styles.layer} />;

export const OverFrame: typeof phone.OverFrame = ({ hidden, children }) =>
  createPortal(
    // Unseen rather than gone: its lists would lose their place.
    <div style={{ visibility: hidden ? 'hidden' : undefined }}>{children}</div>,
    document.getElementById(HOST) ?? document.body,
  );

/**
 * Only the children take touches; the layer itself lets them through to the app beneath.
 */
const styles = StyleSheet.create({ layer: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' } });
