import { Dimensions } from 'react-native';

export const mediaWidthFor = (windowWidth: number) =>
  Math.min(340, Math.max(200, Math.round(windowWidth * 0.66)));

const width = mediaWidthFor(Dimensions.get('window').width);

/** The width of photos, videos and preview cards in bubbles; stays the same when the phone is turned. */
export const mediaWidth = () => width;
