const { join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// In a browser, styles pass through platform/mirrorStyles.js on their way into the page.
config.resolver.resolveRequest = (context, name, platform) =>
  name === './preprocess' && /react-native-web.dist.exports.StyleSheet/.test(context.originModulePath)
    ? { type: 'sourceFile', filePath: join(__dirname, 'platform/mirrorStyles.js') }
    : context.resolveRequest(context, name, platform);

module.exports = config;
