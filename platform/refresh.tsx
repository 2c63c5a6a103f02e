import type { ComponentType } from 'react';
import { RefreshControl as PhoneControl, type RefreshControlProps } from 'react-native';

/** Pull to refresh, for the `refreshControl` of a list. */
export const RefreshControl: ComponentType<RefreshControlProps> = PhoneControl;
