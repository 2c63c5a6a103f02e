/*
 * Gives the app's touch feedback plain names, so that callers needn't know the strengths and kinds
 * the platform module takes.
 */
import { impact, notice, selectionTick } from '@/platform/haptics';

export const tap = () => impact('light');
/**
 * The same function as `tap`, so a change to one changes both.
 */
export const light = tap;
export const medium = () => impact('medium');
export const success = () => notice('success');
export const warning = () => notice('warning');
export const selection = () => selectionTick();
