module.exports = (api) => {
  const isWeb = api.caller((caller) => caller?.platform === 'web');
  return {
    presets: [['babel-preset-expo', { reanimated: !isWeb }]],
    // The preset would add this plugin without options, and with it a copy of each animation's code as text, which
    // only a phone's second thread can read.
    plugins: isWeb ? [['react-native-worklets/plugin', { omitNativeOnlyData: true }]] : [],
  };
};
