import NetInfo, { type NetInfoState } from '@react-native-community/netinfo';

export interface NetworkState {
  /** `null` while the phone can't tell yet. */
  connected: boolean | null;
  /** Whether the internet answers behind the connection; `null` while nobody has looked. */
  reachable: boolean | null;
  type: 'wifi' | 'cellular' | 'ethernet' | 'none' | 'other' | 'unknown';
}

const KNOWN = ['wifi', 'cellular', 'ethernet', 'none', 'unknown'] as const;

const read = (state: NetInfoState): NetworkState => ({
  connected: state.isConnected,
  reachable: state.isInternetReachable,
  type: KNOWN.find((type) => type === state.type) ?? 'other',
});

/** Tells the present state first, then every change. */
export const watchNetwork = (listener: (state: NetworkState) => void): (() => void) =>
  NetInfo.addEventListener((state) => listener(read(state)));
