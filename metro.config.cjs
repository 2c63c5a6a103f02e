/**
 * Extends Expo's default Metro configuration with a resolver that answers two react-native-web
 * imports with local files.
 */
const { join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

const MIRROR_STYLES = join(__dirname, 'platform/mirrorStyles.js');
const PRESSABLE = join(__dirname, 'platform/browserPressable.jsx');

/** The two places where the web app steps in between itself and react-native-web. */
function standIn(name, importer) {
  // The unescaped dots match either path separator.
  if (name === './preprocess' && /react-native-web.dist.exports.StyleSheet/.test(importer))
    return MIRROR_STYLES;
  // The replacement's own import still reaches the real Pressable; otherwise it would resolve to
  // itself.
  if (name === 'react-native-web/dist/exports/Pressable' && importer !== PRESSABLE) return PRESSABLE;
  return null;
}

config.resolver.resolveRequest = (context, name, platform) => {
  const filePath = standIn(name, context.originModulePath);
  return filePath ? { type: 'sourceFile', filePath } : context.resolveRequest(context, name, platform);
};

module.exports = config;
