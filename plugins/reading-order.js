const { AndroidConfig, withAndroidManifest } = require('expo/config-plugins')

/**
 * Lets Android know which rows run from right to left: its screen reader goes through them that way. The layout of the
 * app stays left to right, as the option `supportsRTL` of `expo-localization` has it. That plugin writes this attribute,
 * too, so it has to stand below this one in the list: what is listed first runs last.
 */
module.exports = config =>
  withAndroidManifest(config, config => {
    const application = AndroidConfig.Manifest.getMainApplicationOrThrow(config.modResults)
    application.$['android:supportsRtl'] = 'true'
    return config
  })
