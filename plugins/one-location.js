const { withAndroidManifest } = require('expo/config-plugins')

/**
 * The app may ask for the location on every phone: to list Wi-Fi networks, and up to Android 11 to use Bluetooth. The
 * radio's plugin and library ask once more, for old phones alone, and Google's store turns down an app that does both. So
 * this one has to stand above that plugin in the list: what is listed first runs last.
 */
module.exports = config =>
  withAndroidManifest(config, config => {
    config.modResults.manifest['uses-permission-sdk-23'] = ['COARSE', 'FINE'].map(kind => ({
      $: { 'android:name': `android.permission.ACCESS_${kind}_LOCATION`, 'tools:node': 'remove' },
    }))
    return config
  })
