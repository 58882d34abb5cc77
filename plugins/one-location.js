const { withAndroidManifest } = require('expo/config-plugins')

/**
 * The app may ask for the location on every phone: to list Wi-Fi networks, and up to Android 11 to use Bluetooth. The
 * radio's plugin asks once more, for old phones alone, and Google's store turns down an app that does both. So this one has
 * to stand above that plugin in the list: what is listed first runs last.
 *
 * With `maxSdkVersion` the app asks up to that version alone, whatever its libraries want.
 */
module.exports = (config, { maxSdkVersion }) =>
  withAndroidManifest(config, config => {
    const { manifest } = config.modResults
    delete manifest['uses-permission-sdk-23']
    if (maxSdkVersion)
      for (const { $ } of manifest['uses-permission'])
        if (/\.ACCESS_(COARSE|FINE)_LOCATION$/.test($['android:name']))
          Object.assign($, { 'android:maxSdkVersion': maxSdkVersion, 'tools:node': 'replace' })
    return config
  })
